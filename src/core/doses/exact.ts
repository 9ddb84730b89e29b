const plain = /^(?:\d+\.?\d*|\.\d+)$/;
const grouped = /^[1-9]\d{0,2}(?:,\d{3})+(?:\.\d+)?$/;
/**
 * Reads the commas of a typed number, also within "1,000/5": "1,125" → "1125". Phones in many languages have a comma where
 * others have a point: "98,6" → "98.6", "0,125" → "0.125". Where it may mean either, it stays to be refused.
 */
export const readCommas = (text: string) =>
  text
    .replace(/(?<![\d.,])[1-9]\d{0,2}(?:,\d{3})+(?![\d,])/g, (number) => number.replaceAll(',', ''))
    .replace(/(?<![\d.,])(?:\d*,\d\d?|0,\d+)(?![\d.,])/g, (number) => number.replace(',', '.'));

/** A number that never ends is cut off after at least this many decimals. */
export const ENDLESS = 4;
/** How `toString` cuts off a third, a sixth or two thirds: "0.3333", "0.1667", "0.6667". */
const cutThird = /[1-9]\d*(?:333|667)$/;

const commonDivisor = (a: bigint, b: bigint): bigint => (b ? commonDivisor(b, a % b) : a);

/**
 * A number without rounding errors. Doses are compared, and 0.1 + 0.2 must equal 0.3. It is stored as a fraction, so
 * that three times a third of a dose is the whole dose.
 */
export class Exact {
  private readonly top: bigint;
  private readonly bottom: bigint;

  private constructor(top: bigint, bottom: bigint) {
    const shared = commonDivisor(bottom, top < 0n ? -top : top);
    this.top = top / shared;
    this.bottom = bottom / shared;
  }

  /**
   * `undefined` for a text that is not one plain number. A comma only separates thousands: "1,5" must not become 15.
   * "0.3333" is a third.
   */
  static from(written: string | number | null | undefined): Exact | undefined {
    const text = String(written ?? '').trim();
    if (!plain.test(text) && !grouped.test(text)) return undefined;
    const [whole = '', decimals = ''] = text.replaceAll(',', '').split('.');
    const digits = BigInt(whole + decimals);
    const scale = 10n ** BigInt(decimals.length);
    if (decimals.length < ENDLESS || !cutThird.test(whole + decimals)) return new Exact(digits, scale);
    return new Exact(3n * digits + (digits % 10n === 3n ? 1n : -1n), 3n * scale);
  }

  plus(other: Exact) {
    return new Exact(this.top * other.bottom + other.top * this.bottom, this.bottom * other.bottom);
  }
  minus(other: Exact) {
    return this.plus(new Exact(-other.top, other.bottom));
  }
  times(other: Exact) {
    return new Exact(this.top * other.top, this.bottom * other.bottom);
  }
  /** `undefined` if divided by zero. */
  over(other: Exact): Exact | undefined {
    return other.top ? new Exact(this.top * other.bottom, this.bottom * other.top) : undefined;
  }

  /** Negative, 0 or positive if this is less than, equal to or more than the other. */
  compare(other: Exact): number {
    const difference = this.top * other.bottom - other.top * this.bottom;
    return difference < 0n ? -1 : Number(difference > 0n);
  }

  /** Whether its text is cut off. */
  get isEndless() {
    return 10n ** 12n % this.bottom !== 0n;
  }

  get isZero() {
    return this.top === 0n;
  }

  /**
   * Formats a number as medication texts require: "0.5", never ".5" or "5.0". A number that never ends, such as a
   * third, is cut off after four decimals, or later if they are all zeros.
   */
  toString(): string {
    const size = this.top < 0n ? -this.top : this.top;
    const shifted = (places: number) => size * 10n ** BigInt(places);
    let places = 0;
    while (shifted(places) % this.bottom && places < 12) places++;
    // a third is cut off where its last digits tell it: 6.25 / 3 is "2.08333", not "2.0833"
    const isThird = (3n * 10n ** 12n) % this.bottom === 0n;
    const isTold = () => !isThird || (3n * shifted(places - 3)) % this.bottom === 0n;
    if (this.isEndless) for (places = ENDLESS; shifted(places) < this.bottom * 1000n || !isTold();) places++;
    const rounded = (2n * shifted(places) + this.bottom) / (2n * this.bottom);
    const digits = rounded.toString().padStart(places + 1, '0');
    const point = digits.length - places;
    return (this.top < 0n ? '-' : '') + digits.slice(0, point) + (places ? `.${digits.slice(point)}` : '');
  }

  toNumber(): number {
    return Number(this.toString());
  }
}
