import type { DoseElsewhere, Medication } from '../../../src/data/entities/records.ts';
import { everywhere, serverIn } from '../../records/access.ts';
import type { Call } from '../../records/call.ts';
import { only } from '../../records/relations.ts';

const HOUR = 3_600_000;
/** A prescription may get a longer interval or period after the move. */
const WEEK = 7 * 24;

/** What limits the next as-needed dose: those of all versions of a medication, and those from before its resident moved here. */
export function asNeededDoses(
  call: Call,
  { batchId, givenElsewhere }: Medication,
): (DoseElsewhere & { id?: string })[] {
  const packages = call.list('medicationInventoryItems', { medicationBatchId: batchId });
  const inventoryItemsById = Object.fromEntries(packages.map((item) => [item.id, item]));
  const $eager = { amounts: true, medication: true } as const;
  const own = call.list('prns', { medicationBatchId: batchId, $eager }).map(({ id, givenAt, amounts, medication }) => {
    const { doseMeasurementId } = medication!;
    return { id, givenAt, amounts, context: { medication: medication!, doseMeasurementId, inventoryItemsById } };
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

/** A dose can still be recorded, corrected or removed here after its resident has moved: the next facility learns of it. */
export function tellNextFacility(call: Call, medication: Medication) {
  const [next] = call.as(everywhere).list('medications', { movedFrom: medication.batchId });
  if (!next) return;
  const there = call.as(serverIn(next.orgId!, next.facilityId!));
  const givenElsewhere = dosesToBring(call, medication);
  there.patchAll('medications', { batchId: next.batchId }, { givenElsewhere });
  tellNextFacility(there, { ...next, givenElsewhere });
}
