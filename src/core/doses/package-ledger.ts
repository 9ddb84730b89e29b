/* What has left a package since it was counted, and what came back. */
import type { Amount } from './amounts';
import { Exact } from './exact';

/** Units that came into a package or, if negative, left it. */
export interface Movement {
  /** What moved them: one movement for each thing that can be undone. */
  key: string;
  at: string;
  quantity: number;
}

const nothing = Exact.from(0) as Exact;

/** Narcotics are counted in pieces or in milliliters. Grams of a powder can't be counted at a glance. */
export const isCountable = (item: { amountTypeId: string | null; amountMeasurementId: string | null }) =>
  item.amountTypeId === 'qty' || (item.amountTypeId === 'total' && item.amountMeasurementId === 'ml');

/** "1,000" is one thousand. */
export const quantityIn = (amount: string | null) => Exact.from(amount)?.toNumber() ?? 0;

interface Entry {
  state: string;
  performedAt: string;
  omittedMedicationId: string | null;
  /** How much of a dose was omitted, if somebody has entered that. */
  omittedMedication?: { amounts?: readonly Amount[] } | null;
}
type Recorded = Amount & { createdAt: string };
type OfTask = Recorded & { medicationTaskId: string; entries: readonly Entry[] };

export interface PackageRecords {
  /** How many units of the package an amount is. */
  quantityOf(amount: Amount): number;
  /** Taken for a scheduled dose, with the entries in its administration record. */
  forTasks: readonly OfTask[];
  forPrns: readonly (Recorded & { prnId: string; givenAt?: string | undefined })[];
  setAside: readonly (Recorded & { id: string; emptyOnDestroy: boolean; omittedAt: string | undefined })[];
  /** Movements whose records have been removed since: see the server's README. */
  kept: readonly { id: string; movedAt: string; quantity: number }[];
}

const earliest = (times: readonly string[]) => times.reduce((first, time) => (time < first ? time : first));

/** What comes back of an omitted dose: as much as was entered, or all of it. */
function broughtBack(taken: OfTask, { omittedMedication }: Entry, { forTasks, quantityOf }: PackageRecords) {
  const entered = omittedMedication?.amounts ?? [];
  if (!entered.length) return quantityOf(taken);
  // a dose can be taken in several amounts, and what was entered is about all of them
  const ofDose = forTasks.filter(({ medicationTaskId }) => medicationTaskId === taken.medicationTaskId);
  if (ofDose[0] !== taken) return 0;
  const omitted = entered.filter((one) => one.medicationInventoryItemId === taken.medicationInventoryItemId);
  return Math.min(total(ofDose.map(quantityOf)), total(omitted.map(quantityOf)));
}

/**
 * A prepared dose leaves its package when it is prepared, any other when it is given. What is omitted of it comes back; what
 * is destroyed instead leaves the package at the same moment.
 */
export function movementsOf(records: PackageRecords): Movement[] {
  const { forTasks, forPrns, setAside, kept, quantityOf } = records;
  return [
    ...forTasks.flatMap((amount) => {
      const { medicationTaskId, entries, createdAt } = amount;
      const taken = entries.filter(({ state }) => state !== 'omit').map(({ performedAt }) => performedAt);
      const omitted = entries.find(({ state }) => state === 'omit');
      const at = taken.length ? earliest(taken) : (omitted?.performedAt ?? createdAt);
      return [
        { key: `taken for ${medicationTaskId}`, at, quantity: -quantityOf(amount) },
        ...(omitted
          ? [
              {
                key: `omitted ${medicationTaskId}`,
                at: omitted.performedAt,
                quantity: broughtBack(amount, omitted, records),
              },
            ]
          : []),
      ];
    }),
    ...forPrns.map((amount) => ({
      key: `given ${amount.prnId}`,
      at: amount.givenAt ?? amount.createdAt,
      quantity: -quantityOf(amount),
    })),
    // a package that goes as a whole is no longer counted
    ...setAside
      .filter(({ emptyOnDestroy }) => !emptyOnDestroy)
      .map((one) => ({
        key: `set aside ${one.id}`,
        at: one.omittedAt ?? one.createdAt,
        quantity: -quantityOf(one),
      })),
    ...kept.map(({ id, movedAt, quantity }) => ({ key: id, at: movedAt, quantity })),
  ];
}

/** Adds up exactly: three thirds of a tablet are one, and 0.1 + 0.2 are 0.3. */
export const total = (quantities: readonly number[]) =>
  quantities
    .reduce((sum, quantity) => {
      const size = Exact.from(Math.abs(quantity)) ?? nothing;
      return quantity < 0 ? sum.minus(size) : sum.plus(size);
    }, nothing)
    .toNumber();

/** What came and went after one moment, up to another one. */
export const movedBetween = (movements: readonly Movement[], after: string, until = '9') =>
  total(movements.filter(({ at }) => at > after && at <= until).map(({ quantity }) => quantity));

/** What was given after one moment, up to another one. A dose that was omitted and put back doesn't count. */
export function givenBetween(movements: readonly Movement[], after: string, until?: string) {
  const givenAs = (kind: RegExp) =>
    0 -
    movedBetween(
      movements.filter(({ key }) => kind.test(key)),
      after,
      until,
    );
  return { quantityFromTasks: givenAs(/^(taken|omitted)/), quantityFromPrns: givenAs(/^given/) };
}

export type CountStatus = 'counted' | 'completed' | 'discrepancy' | 'resolved';
interface Count {
  countedQuantity: number;
  expectedQuantity: number | null;
  witnessedQuantity: number | null;
  resolvedQuantity: number | null;
}

/** Whether the witness has found what the first person says. */
export const isAgreed = ({ countedQuantity, expectedQuantity, witnessedQuantity }: Count) =>
  witnessedQuantity === (expectedQuantity ?? countedQuantity);

/** Where a count stands: counted, then completed by a witness who agrees, else a discrepancy until it is resolved. */
export function countStatus(count: Count): CountStatus {
  if (count.resolvedQuantity != null) return 'resolved';
  if (count.witnessedQuantity == null) return 'counted';
  return isAgreed(count) ? 'completed' : 'discrepancy';
}

interface Compared extends Count {
  recordedQuantity: number | null;
}

/**
 * Whether a count differs from the records or from its witness, and nobody has explained it yet. Before it is witnessed, that is
 * known only of packages that were emptied.
 */
export const isOpenDifference = (count: Compared) =>
  count.resolvedQuantity == null &&
  count.recordedQuantity != null &&
  (count.recordedQuantity !== (count.witnessedQuantity ?? count.countedQuantity) ||
    countStatus(count) === 'discrepancy');

/** Whether two people have agreed on another number than the records say, and nobody has explained it yet. */
export const isUnexplained = (count: Compared) => countStatus(count) === 'completed' && isOpenDifference(count);

interface Found extends Count {
  countedAt: string;
  witnessedAt: string | null;
  resolvedAt: string | null;
}

/** The number that a count has found in the end, and when. Who explains later what two people have found counts nothing. */
export const foundBy = (count: Found) => ({
  at: (isAgreed(count) ? null : count.resolvedAt) ?? count.witnessedAt ?? count.countedAt,
  quantity: count.resolvedQuantity ?? count.witnessedQuantity ?? count.countedQuantity,
});

/**
 * What the counts of a package have found, and what should have been there by its records. Takes them in the order in which
 * they were counted. An open discrepancy is no base for the next count.
 */
export function findingsOf<T extends Found>(amount: string | null, counts: readonly T[], moved: readonly Movement[]) {
  let last = { at: '', quantity: quantityIn(amount) };
  return counts.map((count) => {
    const found = foundBy(count);
    const expected = total([last.quantity, movedBetween(moved, last.at, found.at)]);
    if (countStatus(count) !== 'discrepancy') last = found;
    return { count, ...found, expected };
  });
}

/** "24 fewer than expected", or an empty text if the numbers are the same. */
export function differenceText(found: number, expected = found) {
  const difference = total([found, -expected]);
  return difference ? `${Math.abs(difference)} ${difference < 0 ? 'fewer' : 'more'} than expected` : '';
}
