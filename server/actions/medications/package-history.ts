import { takenFrom } from '../../../src/core/doses/amount-rows.ts';
import type { Amount } from '../../../src/core/doses/amounts.ts';
import { sortByEach } from '../../../src/core/helpers/sorting.ts';
import type {
  Medication,
  MedicationInventoryItem,
  MedicationInventoryItemCount,
} from '../../../src/data/entities/records.ts';
import {
  countStatus,
  findingsOf,
  foundBy,
  movedBetween,
  movementsOf,
  quantityIn,
  total,
  type Movement,
} from '../../../src/core/doses/package-ledger.ts';
import type { Call } from '../../records/call.ts';
import { countEmptied } from './emptied-packages.ts';

function unitsIn(item: MedicationInventoryItem, medication: Medication | null) {
  const inventoryItemsById = { [item.id]: item };
  const context = {
    medication: medication ?? {},
    doseMeasurementId: medication?.doseMeasurementId,
    inventoryItemsById,
  };
  return (amount: Amount) => takenFrom(item, amount, context as never) ?? 0;
}

/** What came into a package and left it, by the records as they are now. */
export function movements(caller: Call, medicationInventoryItemId: string): Movement[] {
  const call = caller.asServer();
  const [item] = call.list('medicationInventoryItems', { id: medicationInventoryItemId, $eager: { medication: true } });
  if (!item) return [];
  const of = { medicationInventoryItemId };
  const amounts = call.list('medicationTaskAmounts', of);
  const setAside = call.list('medicationDestructionItems', of);
  const entries = call.list('medicationMars', {
    $or: [
      { medicationTaskId: { $in: amounts.map((amount) => amount.medicationTaskId) } },
      { omittedMedicationId: { $in: setAside.flatMap((one) => one.omittedMedicationId ?? []) } },
    ],
    $eager: { omittedMedication: { amounts: true } },
  });
  const byTask = Map.groupBy(entries, (entry) => entry.medicationTaskId);
  const omittedAt = new Map(entries.map((entry) => [entry.omittedMedicationId, entry.performedAt]));
  return movementsOf({
    quantityOf: unitsIn(item, item.medication),
    forTasks: amounts.map((amount) => ({ ...amount, entries: byTask.get(amount.medicationTaskId) ?? [] })),
    forPrns: call.list('prnAmounts', { ...of, $eager: { prn: true } }).map((amount) => ({
      ...amount,
      givenAt: amount.prn?.givenAt,
    })),
    setAside: setAside.map((one) => ({
      ...one,
      omittedAt: one.omittedMedicationId ? omittedAt.get(one.omittedMedicationId) : undefined,
    })),
    kept: call.list('medicationInventoryMovements', of),
  });
}

const inOrder = { $sort: { countedAt: 1 } } as const;

/** What a package should have in it now: a number of units, or a total. */
export function quantityLeft(caller: Call, { id, amount }: MedicationInventoryItem) {
  const counts = caller.asServer().list('medicationInventoryItemCounts', { medicationInventoryItemId: id, ...inOrder });
  const last = counts.findLast((count) => ['completed', 'resolved'].includes(countStatus(count)));
  const { at, quantity } = last ? foundBy(last) : { at: '', quantity: quantityIn(amount) };
  return total([quantity, movedBetween(movements(caller, id), at)]);
}

/** What a count found beyond what the records say. */
interface Counted {
  at: string;
  surplus: number;
}

function countsOf(call: Call, medicationInventoryItemId: string, moved: readonly Movement[]): Counted[] {
  const [item] = call.list('medicationInventoryItems', { id: medicationInventoryItemId });
  if (!item) return []; // removed in the same call
  const counts = call.list('medicationInventoryItemCounts', { medicationInventoryItemId, ...inOrder });
  return findingsOf(item.amount, counts, moved)
    .filter(({ count }) => countStatus(count) !== 'discrepancy')
    .map(({ at, quantity, expected }) => ({ at, surplus: total([quantity, -expected]) }));
}

/** How the records up to each count differ from before. What only moves between the same two counts changes nothing. */
function changesOf(counts: readonly Counted[], before: readonly Movement[], after: readonly Movement[]) {
  const upTo = ({ at }: Counted, index: number) => {
    const since = counts[index - 1]?.at ?? '';
    return total([movedBetween(after, since, at), -movedBetween(before, since, at)]);
  };
  return counts.map(upTo);
}

/** Packages that a call has changed so far, as they were before. */
const earlier = new WeakMap<object, Map<string, Movement[]>>();

/**
 * Keeps a count right when somebody changes what was recorded for a time before it. If the count had found that
 * difference, the records were wrong and are right now: a dose that is recorded late, or was never taken. If not, the
 * count was right, and the tablet moves now: a dose that is taken back, or given later than its record says. Nothing comes back
 * into a package that was emptied: that has to be explained, because no later count would find it. Call it before records of the
 * package change.
 */
export function keepHistory(call: Call, ...packages: (string | null | undefined)[]) {
  const known = earlier.get(call.options) ?? new Map<string, Movement[]>();
  earlier.set(call.options, known);
  const server = call.asServer();
  for (const id of packages) {
    if (!id || known.has(id)) continue;
    const ofPackage = { medicationInventoryItemId: id };
    const isCounted = server.count('medicationInventoryItemCounts', ofPackage) > 0;
    const [emptied] = server.list('medicationInventoryItems', { id, emptyOn: { $null: false } });
    const left = emptied && quantityLeft(server, emptied);
    known.set(id, isCounted ? movements(call, id) : []);
    call.atEnd(`package ${id}`, () => {
      const before = known.get(id)!;
      known.delete(id);
      if (isCounted) {
        settle(server, id, before);
        keepRecorded(server, id);
      }
      const isOpen = server.count('medicationInventoryItemCounts', { ...ofPackage, witnessedQuantity: null }) > 0;
      if (emptied && !isOpen) countEmptied(call, emptied, left);
    });
  }
}

/** A dose as somebody may take it back and record it again. Times are entered in minutes. */
const nameOf = ({ key, at }: Movement) => `${key} ${at.slice(0, 'yyyy-mm-ddThh:mm'.length)}`;

function settle(call: Call, medicationInventoryItemId: string, before: readonly Movement[]) {
  const isEmpty =
    call.count('medicationInventoryItems', { id: medicationInventoryItemId, emptyOn: { $null: false } }) > 0;
  const counts = countsOf(call, medicationInventoryItemId, before);
  const after = movements(call, medicationInventoryItemId);
  const move = (from: string, to: string, quantity: number) => {
    for (const [movedAt, moved] of [
      [from, -quantity],
      [to, quantity],
    ] as const)
      call.create('medicationInventoryMovements', { medicationInventoryItemId, movedAt, quantity: moved });
  };
  const [had, has] = [before, after].map((all) => new Set(all.map(nameOf)));
  const undone = before.map(nameOf).find((name) => !has!.has(name));
  const added = after.map(nameOf).filter((name) => !had!.has(name));
  const takenBack = call.list('medicationInventoryMovements', { medicationInventoryItemId, undone: { $in: added } });
  for (const [index, quantity] of changesOf(counts, before, after).entries()) {
    const later = counts.slice(index);
    const { at } = later[0]!;
    let left = quantity;
    for (const { id, movedAt, explained } of takenBack) {
      if (movedAt !== at || left * explained! >= 0) continue;
      // given again with its old time: the count has found more than the records say, as before
      left = total([left, Math.min(-left, explained!)]);
      call.remove('medicationInventoryMovements', id);
    }
    for (const count of later) {
      const isExplained = left * count.surplus > 0;
      const explained = isExplained ? Math.sign(left) * Math.min(Math.abs(left), Math.abs(count.surplus)) : 0;
      count.surplus = total([count.surplus, -explained]);
      left = total([left, -explained]);
      if (explained && count !== later[0]) move(at, count.at, explained);
      else if (explained > 0 && undone) {
        const note = { medicationInventoryItemId, movedAt: at, quantity: 0, undone, explained };
        call.create('medicationInventoryMovements', note);
      }
    }
    if (left && !(isEmpty && left > 0)) move(at, new Date().toISOString(), left);
  }
}

/** What the counts of a package have found, and what the records say now. One of them may not be stored yet. */
function comparedWithRecords(caller: Call, medicationInventoryItemId: string, changed?: MedicationInventoryItemCount) {
  const call = caller.asServer();
  const [item] = call.list('medicationInventoryItems', { id: medicationInventoryItemId });
  const others = { medicationInventoryItemId, id: { $ne: changed?.id ?? '' }, ...inOrder };
  const counts = call.list('medicationInventoryItemCounts', others);
  const all = [...counts, ...(changed ? [changed] : [])].sort(sortByEach('countedAt'));
  return item && all.length ? findingsOf(item.amount, all, movements(call, medicationInventoryItemId)) : [];
}

/** How many there should have been when a count was witnessed. */
export const recordedAt = (call: Call, count: MedicationInventoryItemCount) =>
  comparedWithRecords(call, count.medicationInventoryItemId, count).find((one) => one.count === count)?.expected ??
  null;

/** Keeps that up to date when records change for a time before it. Counts from before it was kept have no such number. */
export function keepRecorded(call: Call, medicationInventoryItemId: string) {
  call.atEnd(`recorded in ${medicationInventoryItemId}`, () => {
    for (const { count, expected } of comparedWithRecords(call, medicationInventoryItemId))
      if ((count.recordedQuantity ?? expected) !== expected)
        call.asServer().patch('medicationInventoryItemCounts', count.id, { recordedQuantity: expected });
  });
}

/** The same for all packages from which a scheduled dose was taken, or set aside after it was omitted. */
export function keepHistoryOfTask(call: Call, medicationTaskId: string) {
  const amounts = call.list('medicationTaskAmounts', { medicationTaskId });
  const setAside = call.list('medicationDestructionItems', { 'omittedMedication.medicationTaskId': medicationTaskId });
  keepHistory(call, ...[...amounts, ...setAside].map((one) => one.medicationInventoryItemId));
}
