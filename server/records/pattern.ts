import { createContext, Script } from 'node:vm';

const longestPattern = 100;
const longestText = 1000;
const milliseconds = 50;
const search = new Script('new RegExp(pattern, "i").test(text)');
const room = createContext({ pattern: '', text: '' });
/** Patterns that were stopped or are invalid: no other record needs to try them. */
const tooSlow = new Set<string>();
const remembered = 10_000;

/**
 * Searches by regular expression, ignoring case. Patterns come from clients, and some would run for years: those are
 * stopped and match nothing.
 */
export function matchesPattern(sent: unknown, text: unknown): boolean {
  const pattern = String(sent).slice(0, longestPattern);
  if (text === null || tooSlow.has(pattern)) return false;
  Object.assign(room, { pattern, text: String(text).slice(0, longestText) });
  try {
    return search.runInContext(room, { timeout: milliseconds });
  } catch {
    if (tooSlow.size >= remembered) tooSlow.clear();
    tooSlow.add(pattern);
    return false;
  }
}
