import type { DoseElsewhere, Medication, Prn } from '../../../src/data/entities/records.ts';
import { everywhere, serverIn } from '../../records/access.ts';
import type { Call } from '../../records/call.ts';
import { only } from '../../records/relations.ts';

const HOUR = 3_600_000;
/** A prescription may get a longer interval or period after the move. */
const WEEK = 7 * 24;

const recorded = ['id', 'givenBy', 'createdAt', 'createdBy'] as const;

/** What limits the next as-needed dose: those of all versions of a medication, and those from before its resident moved here. */
export function asNeededDoses(
  call: Call,
  { batchId, givenElsewhere }: Medication,
): (DoseElsewhere & Partial<Pick<Prn, (typeof recorded)[number]>>)[] {
  const packages = call.list('medicationInventoryItems', { medicationBatchId: batchId });
  const inventoryItemsById = Object.fromEntries(packages.map((item) => [item.id, item]));
  const $eager = { amounts: true, medication: true } as const;
  const own = call.list('prns', { medicationBatchId: batchId, $eager }).map((prn) => {
    const { givenAt, amounts, medication } = prn;
    const context = { medication: medication!, doseMeasurementId: medication!.doseMeasurementId, inventoryItemsById };
    return { ...only(prn, recorded), givenAt, amounts, context };
  });
  return [...own, ...(givenElsewhere ?? [])];
}

const measured = ['measurementId', 'formId', 'strength'];
const given = ['amountTypeId', 'amount', 'strength', 'medicationInventoryItemId'];

/** The same for the next facility: the recent ones, with nothing but what their amounts depend on. */
export function dosesToBring(call: Call, medication: Medication): DoseElsewhere[] {
  const { doseIntervalHours, maxDosePeriodHours } = medication;
  const hours = Math.max(WEEK, doseIntervalHours ?? 0, maxDosePeriodHours ?? 0);
  return asNeededDoses(call, medication)
    .filter(({ givenAt }) => Date.parse(givenAt) > Date.now() - hours * HOUR)
    .map(({ givenAt, amounts, context }) => {
      const packages = amounts.flatMap(
        (one) => context.inventoryItemsById?.[one.medicationInventoryItemId ?? ''] ?? [],
      );
      const items = packages.map(({ id, strength, amountMeasurementId }) => [
        id,
        { id, strength, amountMeasurementId },
      ]);
      const medication = only(context.medication, measured);
      return {
        givenAt,
        amounts: amounts.map((one) => only(one, given) as typeof one),
        context: { ...context, medication, inventoryItemsById: Object.fromEntries(items) },
      };
    });
}

/** The same medication where its resident has moved to. There are several if they came back and moved again. */
export function nextOnes(call: Call, { batchId }: Medication) {
  const moved = call.as(everywhere).list('medications', { movedFrom: batchId });
  return [...Map.groupBy(moved, (one) => one.batchId).values()].map(([next]) => ({
    next: next!,
    there: call.as(serverIn(next!.orgId!, next!.facilityId!)),
  }));
}

export const hasMoved = (call: Call, medication: Medication) => nextOnes(call, medication).length > 0;

/** A dose can still be recorded, corrected or removed here after its resident has moved: the next facility learns of it. */
export function tellNextFacility(call: Call, medication: Medication) {
  for (const { next, there } of nextOnes(call, medication)) {
    const givenElsewhere = dosesToBring(call, medication);
    there.patchAll('medications', { batchId: next.batchId }, { givenElsewhere });
    tellNextFacility(there, { ...next, givenElsewhere });
  }
}

const givenSince = (call: Call, medication: Medication): DoseElsewhere[] =>
  nextOnes(call, medication).flatMap(({ next, there }) => [
    ...dosesToBring(there, { ...next, givenElsewhere: null }),
    ...givenSince(there, next),
  ]);

/** Somebody who moved away is back, and became active again here: what the other facility gave them counts, too. */
export function bringBack(call: Call, medication: Medication) {
  const known = medication.givenElsewhere ?? [];
  const times = new Set(known.map(({ givenAt }) => givenAt));
  const later = givenSince(call, medication).filter(({ givenAt }) => !times.has(givenAt));
  if (later.length)
    call.patchAll('medications', { batchId: medication.batchId }, { givenElsewhere: [...known, ...later] });
}
