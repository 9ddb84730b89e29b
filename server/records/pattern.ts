import { createContext, Script } from 'node:vm';

const [longestPattern, longestText, milliseconds] = [100, 1000, 50];
const search = new Script('new RegExp(pattern, "i").test(text)');
const room = createContext({ pattern: '', text: '' });
let tooSlow: string | undefined;

/**
 * A search by pattern, without regard to case. The pattern comes from a client, and some take years on a short text:
 * those are cut off, and then match nothing.
 */
export function matchesPattern(pattern: unknown, text: unknown): boolean {
  if (text === null || pattern === tooSlow) return false;
  Object.assign(room, { pattern: String(pattern).slice(0, longestPattern), text: String(text).slice(0, longestText) });
  try {
    return search.runInContext(room, { timeout: milliseconds });
  } catch {
    tooSlow = String(pattern); // or no pattern at all: in either case the other records need not try it
    return false;
  }
}
