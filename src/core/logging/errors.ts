/** Stack frames that don't help to find the caller. */
const NOISE = /node:|\/@vite\/|vitest|at new Promise|at (async )?Promise\.all/;

/** The frames of a stack as a list, without the message above them. */
export function cleanStack(stack: string | string[] | undefined): string[] | undefined {
  if (!stack) return undefined;
  if (Array.isArray(stack)) return stack;
  // Chromium writes "    at place", the other browsers "name@place"
  const frame = /^\s+at /m.test(stack) ? /^\s+at / : /@/;
  return stack
    .split('\n')
    .filter((line) => frame.test(line) && !NOISE.test(line))
    .map((line) => line.replace(/^\s+at\s+/, ''));
}

const OMITTED = new Set(['config', 'request', 'hook', 'isLogged']);

/** JSON skips an error's own fields; this copies them into ordinary ones. */
export function serializeError(error: any): Record<string, unknown> | undefined {
  if (!error) return undefined;
  const { name, message, code, errors, cause, stack } = error;
  const fields = { name, message, code, ...error, errors, cause, stack: cleanStack(stack) };
  return Object.fromEntries(Object.entries(fields).filter(([key, value]) => value !== undefined && !OMITTED.has(key)));
}
