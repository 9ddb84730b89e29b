import { createContext, Script } from 'node:vm';

const longestPattern = 100;
const longestText = 1000;
const milliseconds = 50;
const search = new Script('new RegExp(pattern, "i").test(text)');
const room = createContext({ pattern: '', text: '' });
let tooSlow: string | undefined;

/**
 * Searches by regular expression, ignoring case. Patterns come from clients, and some would run for years: those are
 * stopped and match nothing.
 */
export function matchesPattern(pattern: unknown, text: unknown): boolean {
  if (text === null || pattern === tooSlow) return false;
  Object.assign(room, { pattern: String(pattern).slice(0, longestPattern), text: String(text).slice(0, longestText) });
  try {
    return search.runInContext(room, { timeout: milliseconds });
  } catch {
    tooSlow = String(pattern); // or invalid: the other records need not try it either
    return false;
  }
}
