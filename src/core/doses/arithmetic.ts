import { ENDLESS, Exact } from './exact';
import { type Measurement, type Quantity, type Reading, type Written } from './reading';
import { convert, countedIn } from './units';

/** 100 mg in 5 mL can also be expressed by the volume alone, or by the drug alone. */
function tellings(reading: Reading): Reading[] {
  if (!reading.isInVolume) return [reading];
  const { quantities, joints } = reading;
  return [
    reading,
    { quantities: quantities.slice(-1), joints: [], isInVolume: false },
    { quantities: quantities.slice(0, -1), joints: joints.slice(0, -1), isInVolume: false },
  ];
}

/** `undefined` if one of the units doesn't convert. */
function inUnits(reading: Reading, unitAt: (index: number) => Measurement): Reading | undefined {
  const quantities = reading.quantities.flatMap(({ value, unit }, index): Quantity[] => {
    const wanted = unitAt(index);
    const converted = wanted && convert(value, unit, wanted);
    return converted ? [{ value: converted, unit: wanted }] : [];
  });
  return quantities.length === reading.quantities.length ? { ...reading, quantities } : undefined;
}

/**
 * The values of two readings, part by part and in the same units. `undefined` if their parts differ or don't convert:
 * 5/325 is not 330, and one 500 mg tablet is not a dose of 500 mcg.
 */
function sideBySide(reading: Reading, other: Reading) {
  for (const left of tellings(reading))
    for (const right of tellings(other)) {
      const same = left.quantities.length === right.quantities.length;
      const beside = same && inUnits(right, (index) => left.quantities[index]?.unit);
      if (beside)
        return { left, pairs: left.quantities.map(({ value }, i) => [value, beside.quantities[i]!.value] as const) };
    }
  return undefined;
}

const everyPart = (reading: Reading, other: Reading, holds: (order: number) => boolean) =>
  sideBySide(reading, other)?.pairs.every(([value, beside]) => holds(value.compare(beside))) ?? false;

export const isComparable = (reading: Reading, other: Reading) => !!sideBySide(reading, other);
export const isSame = (reading: Reading, other: Reading) => everyPart(reading, other, (order) => order === 0);
export const isAtMost = (reading: Reading, other: Reading) => everyPart(reading, other, (order) => order <= 0);

const withValues = (reading: Reading, values: Exact[]): Reading => ({
  ...reading,
  quantities: reading.quantities.map(({ unit }, index) => ({ value: values[index] as Exact, unit })),
});

export const times = (reading: Reading, factor: Exact) =>
  withValues(
    reading,
    reading.quantities.map(({ value }) => value.times(factor)),
  );

const nothing: Reading = { quantities: [], joints: [], isInVolume: false };

/** `undefined` if they don't add up, such as 5/325 and 5. The sum of an empty list has no parts. */
export function sum(readings: readonly Reading[]): Reading | undefined {
  const [first = nothing, ...others] = readings.filter(({ quantities }) => quantities.length);
  return others.reduce<Reading | undefined>((total, reading) => {
    const both = total && sideBySide(total, reading);
    return (
      both &&
      withValues(
        both.left,
        both.pairs.map(([value, added]) => value.plus(added)),
      )
    );
  }, first);
}

/** How many units of a strength make a total. `undefined` if the parts disagree: 10/325 is no multiple of 5/325. */
export function unitsIn(total: Reading | undefined, strength: Reading | undefined): Exact | undefined {
  const pairs = total && strength && sideBySide(total, strength)?.pairs;
  const [first, ...others] = pairs?.map(([value, unit]) => value.over(unit)) ?? [];
  return first && others.every((other) => other?.compare(first) === 0) ? first : undefined;
}

/** Adds what the strength says about a total: 10 mL of 100 mg/5 mL are also 200 mg. */
export function withStrength(total: Reading | undefined, strength: Reading | undefined): Reading | undefined {
  const units = unitsIn(total, strength);
  return strength && units ? times(strength, units) : total;
}

/**
 * Undoes rounding. 10 mg of 35 mg/5 mL are written as "1.4286" mL, which would be 10.0002 mg. For a text that was cut
 * off, this returns the shortest number that it can stand for. Thirds are exact already.
 */
export function unrounded(reading: Reading, written: Written): Reading {
  const [, number] = /^([\d.,]+)\D*$/.exec(String(written ?? '').trim()) ?? [];
  const cut = number?.split('.')[1]?.length ?? 0;
  const value = reading.quantities[0]?.value;
  const text = Exact.from(number);
  const scale = value && text && !text.isEndless && cut >= ENDLESS && value.over(text);
  if (!scale) return reading;
  const slack = scale.times(Exact.from(`0.${'0'.repeat(cut)}5`)!);
  const meant = [0, 1, 2, 3]
    .map((places) => Exact.from(value.toNumber().toFixed(places))!)
    .find((short) => short.minus(value).compare(slack) <= 0 && value.minus(short).compare(slack) <= 0);
  const factor = meant?.over(value);
  return factor && !factor.isZero ? times(reading, factor) : reading;
}

/** The reading in the unit of a measurement: 200 mg in 10 mL become 10 mL. `undefined` if it doesn't convert. */
export function toldIn(reading: Reading, measurement: Measurement): Reading | undefined {
  for (const telling of tellings(reading)) {
    const told = inUnits(telling, () => countedIn(measurement));
    if (told) return told;
  }
  return undefined;
}

/** The numbers without units, for fields that show the unit beside them. */
export const plainText = ({ quantities, joints }: Reading) =>
  quantities.map(({ value }, index) => value + (joints[index] ?? '')).join('');
