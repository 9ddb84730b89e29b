/**
 * Converts between byte counts and short texts with a unit, in steps of 1024. A unit's place in
 * this list is its power of 1024, and `unitOf` finds that place from the first letter, so both
 * directions share one scale.
 */
const UNITS = ['B', 'Kb', 'Mb', 'Gb', 'Tb'];
/**
 * No letter gives 0, as does an unknown one, whose -1 is raised to 0: both mean bytes.
 */
const unitOf = (letters = '') => Math.max('bkmgt'.indexOf(letters.charAt(0).toLowerCase()), 0);

/** Parses a size such as "1.5 MB" to bytes. */
export function parseSize(size: number | string): number;
export function parseSize(size: number | string | null | undefined): number | null | undefined;
export function parseSize(size: number | string | null | undefined) {
  if (size == null) return size;
  if (typeof size === 'number') {
    if (!Number.isInteger(size)) throw new Error('A size that is of type number must be an integer.');
    return size;
  }
  const amount = size.replace(/[a-z\s]/gi, '');
  const power = unitOf(/[kmgt]b?\s*$/i.exec(size)?.[0]);
  if (!power && amount.includes('.'))
    throw new Error('A size without a supported unit (KB, MB, GB, TB) is not allowed to have a decimal point.');
  // Rounds up to whole bytes: "1.5 MB" is 1.5 * 1024 ** 2 = 1572864, and "0.3 KB" is 307.2, so
  // 308.
  return Math.ceil(Number(amount) * 1024 ** power);
}

/** Formats a number of bytes as "1.5 Mb". A text that has a unit keeps it. */
export function formatSize(size: number | string, decimals?: number): string;
export function formatSize<T extends number | string | null | undefined>(size: T, decimals?: number): string | T;
export function formatSize(size: number | string | null | undefined, decimals = 2) {
  if (size == null) return size;
  const [, digits, letters] = /([\d.]+)\s*([a-z]*)$/i.exec(`${size}`.trim()) ?? [];
  let amount = Number(digits);
  let unit = unitOf(letters);
  // Scales bare numbers only: 1536 becomes 1.5 Kb, while "2048 KB" stays 2048 Kb. The last unit
  // takes whatever is left.
  for (; !letters && amount >= 1024 && unit < UNITS.length - 1; unit++) amount /= 1024;
  // `Number` drops the zeros that `toFixed` adds: "2.00" becomes 2.
  return `${Number(amount.toFixed(decimals))} ${UNITS[unit]}`;
}
