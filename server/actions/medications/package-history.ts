import type { Medication, MedicationAmount, MedicationInventoryItem } from '../../../src/data/entities/records.ts';
import { movementsOf, total, type Movement } from '../../../src/core/doses/package-ledger.ts';
import type { Call } from '../../records/call.ts';
import { getQuantity } from './dose-arithmetic.ts';

function unitsIn(item: MedicationInventoryItem, medication: Medication | null) {
  const inventoryItemsById = { [item.id]: item };
  const context = {
    medication: medication ?? {},
    doseMeasurementId: medication?.doseMeasurementId,
    inventoryItemsById,
  };
  return (amount: object) => getQuantity(amount as MedicationAmount, context as never) ?? 0;
}

/** What came into a package and left it, by the records as they are now. */
export function movements(caller: Call, medicationInventoryItemId: string): Movement[] {
  const call = caller.asServer();
  const [item] = call.list('medicationInventoryItems', { id: medicationInventoryItemId, $eager: { medication: true } });
  if (!item) return [];
  const quantityOf = unitsIn(item, item.medication);
  const of = { medicationInventoryItemId };
  const amounts = call.list('medicationTaskAmounts', of);
  const setAside = call.list('medicationDestructionItems', of);
  const entries = call.list('medicationMars', {
    $or: [
      { medicationTaskId: { $in: amounts.map((amount) => amount.medicationTaskId) } },
      { omittedMedicationId: { $in: setAside.flatMap((one) => one.omittedMedicationId ?? []) } },
    ],
  });
  const byTask = Map.groupBy(entries, (entry) => entry.medicationTaskId);
  const omittedAt = new Map(entries.map((entry) => [entry.omittedMedicationId, entry.performedAt]));
  return movementsOf({
    forTasks: amounts.map((amount) => ({
      ...{ ...amount, quantity: quantityOf(amount), entries: byTask.get(amount.medicationTaskId) ?? [] },
    })),
    forPrns: call.list('prnAmounts', { ...of, $eager: { prn: true } }).map((amount) => ({
      ...{ ...amount, quantity: quantityOf(amount), givenAt: amount.prn?.givenAt },
    })),
    setAside: setAside.map((one) => ({
      ...{ ...one, quantity: quantityOf(one) },
      omittedAt: one.omittedMedicationId ? omittedAt.get(one.omittedMedicationId) : undefined,
    })),
    kept: call.list('medicationInventoryMovements', of),
  });
}

const sums = (all: readonly Movement[]) => {
  const byKey = Map.groupBy(all, ({ key }) => key);
  return [...byKey].map(([key, same]) => ({ key, at: same[0]!.at, quantity: total(same.map((one) => one.quantity)) }));
};

/** Packages that a call has changed so far, as they were before. */
const earlier = new WeakMap<object, Map<string, Movement[]>>();

/**
 * Keeps what moved before a count, although its record will be removed: whoever takes back a dose now puts the tablet
 * back now, and it was missing at the count. Call it before records of the package change.
 */
export function keepHistory(call: Call, medicationInventoryItemId: string | null) {
  const known = earlier.get(call.options) ?? new Map<string, Movement[]>();
  earlier.set(call.options, known);
  if (!medicationInventoryItemId || known.has(medicationInventoryItemId)) return;
  const server = call.asServer();
  const of = { medicationInventoryItemId };
  const isCounted = server.count('medicationInventoryItemCounts', of) > 0;
  known.set(medicationInventoryItemId, isCounted ? movements(call, medicationInventoryItemId) : []);
  call.atEnd(`package ${medicationInventoryItemId}`, () => {
    const before = known.get(medicationInventoryItemId)!;
    known.delete(medicationInventoryItemId);
    if (!before.length) return;
    const left = new Set(movements(call, medicationInventoryItemId).map(({ key }) => key));
    const [last] = server.list('medicationInventoryItemCounts', { ...of, $sort: { countedAt: -1 }, $limit: 1 });
    for (const { key, at, quantity } of sums(before)) {
      if (left.has(key) || !last || at > (last.resolvedAt ?? last.witnessedAt ?? last.countedAt)) continue;
      server.create('medicationInventoryMovements', { ...of, movedAt: at, quantity });
      server.create('medicationInventoryMovements', { ...of, movedAt: new Date().toISOString(), quantity: -quantity });
    }
  });
}

/** The same for all packages from which a scheduled dose was taken. */
export function keepHistoryOfTask(call: Call, medicationTaskId: string) {
  for (const amount of call.list('medicationTaskAmounts', { medicationTaskId }))
    keepHistory(call, amount.medicationInventoryItemId);
}
