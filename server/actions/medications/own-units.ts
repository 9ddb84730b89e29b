import type { AmountContext } from '../../../src/core/doses/amounts.ts';
import { plainText, times, toldIn, unitsIn } from '../../../src/core/doses/arithmetic.ts';
import { type Measurement, readDose, readStrength, type Written } from '../../../src/core/doses/reading.ts';
import { countedIn, isSameKind } from '../../../src/core/doses/units.ts';
import { hasUnits, strengthWithUnit, withUnits } from '../../../src/core/doses/with-units.ts';
import type { Medication, MedicationAmount } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import type { Records } from '../../records/record-types.ts';
import type { Fields } from '../../records/relations.ts';

type Measured = 'medicationTaskAmounts' | 'prnAmounts' | 'omittedAmounts';
type Strong = 'medicationInventoryItems' | 'medicationDestructionItems';

/** What an amount was given for: a scheduled dose, or the medication itself as needed. */
const purposes: {
  [Type in Measured]: (
    call: Call,
    amount: Records[Type],
  ) => { medicationId: string; medicationTaskId?: string } | undefined;
} = {
  medicationTaskAmounts(call, { medicationTaskId }) {
    const task = call.ownerOf('medicationTasks', medicationTaskId);
    return task && { medicationId: task.medicationId, medicationTaskId };
  },
  prnAmounts: (call, { prnId }) => call.ownerOf('prns', prnId),
  omittedAmounts: (call, { omittedMedicationId }) => call.ownerOf('omittedMedications', omittedMedicationId),
};

/** The units in which its texts were written. */
function contextOf<Type extends Measured>(call: Call, key: Type, amount: Records[Type]): AmountContext {
  const { medicationId = null, medicationTaskId = null } = purposes[key](call, amount) ?? {};
  const [medication] = call.list('medications', { id: medicationId });
  const [task] = call.list('medicationTasks', { id: medicationTaskId });
  const [schedule] = call.list('medicationSchedules', { id: task?.medicationScheduleId ?? null });
  const items = call.list('medicationInventoryItems', { id: amount.medicationInventoryItemId });
  return {
    medication: medication ?? {},
    doseMeasurementId: (schedule ?? medication)?.doseMeasurementId,
    inventoryItemsById: Object.fromEntries(items.map((item) => [item.id, item])),
  };
}

/** Adds the units that a client has not sent: those of the medication and the package that an amount was taken from. */
export function addUnits<Type extends Measured>(call: Call, key: Type, amount: Records[Type]) {
  if (!hasUnits(amount)) Object.assign(amount, withUnits<MedicationAmount>(amount, contextOf(call, key, amount)));
}

/** The same for what has its amount in a measurement of its own. */
export function addStrengthUnit(call: Call, item: Records[Strong]) {
  const [medication] = call.list('medications', { id: item.medicationId });
  const own = 'measurementId' in item ? item.measurementId : null;
  item.strength = strengthWithUnit(item.strength, medication?.measurementId ?? own);
}

/**
 * A total that was taken of a mistaken strength, as it was meant: "25 mg" of 50 mg are "25 mcg" of 50 mcg. 5 mg of a syrup
 * of 20 mg stay 5 mg if that has 20 mg/mL. They were never 5 mL.
 */
function asMeant(total: string, mistaken: Written, strength: Written, measurement: Measurement) {
  const [said, wrong, right] = [readDose(total, null), readStrength(mistaken, null), readStrength(strength, null)];
  const units = unitsIn(said, wrong);
  if (!units || !right || unitsIn(said, right)?.compare(units) === 0) return total;
  const told = toldIn(times(right, units), measurement);
  return told ? plainText(told) : total;
}

/**
 * "50 mg" was meant to be 50 mcg: packages that were entered with the same mistake, and what was taken out of them, are
 * corrected, too. Otherwise, a dose that was given before would count a thousandfold, or as next to nothing.
 */
export function correctUnits(caller: Call, before: Medication, after: Medication) {
  if (!after.strength || after.strength !== before.strength || after.measurementId === before.measurementId) return;
  const call = caller.asServer();
  const [mistaken, strength] = [before, after].map((one) => strengthWithUnit(one.strength, one.measurementId));
  const [from, to] = [before, after].map((one) => countedIn(one.measurementId));
  const isConverted = !!from && !!to && isSameKind(from, to);
  const entered = { strength: mistaken! };
  const ofMedication = { ...entered, medicationId: after.id };
  const context = { medication: after, doseMeasurementId: after.measurementId };
  const correct = <Type extends Measured>(key: Type, owner: string) => {
    for (const one of call.list(key, { ...entered, [`${owner}.medicationId`]: after.id } as object)) {
      const isTotal = one.amountTypeId === 'total' && one.amount;
      const amount = isTotal ? asMeant(isTotal, mistaken, strength, after.measurementId) : one.amount;
      const meant = withUnits<MedicationAmount>({ ...one, amount, strength: strength! }, context);
      call.patch(key, one.id, { amount: meant.amount, strength: meant.strength } as object);
    }
  };
  correct('medicationTaskAmounts', 'medicationTask');
  correct('prnAmounts', 'prn');
  correct('omittedAmounts', 'omittedMedication');
  for (const [key, which, unit] of [
    ['medicationDestructionItems', { ...ofMedication, medicationDestructionId: null }, 'measurementId'],
    ['medicationInventoryItems', ofMedication, 'amountMeasurementId'],
  ] as const)
    for (const { id, [unit]: measurementId, omittedMedicationId } of call.list(key, which as object) as Fields[]) {
      // what is left of an omitted dose was measured like the dose: in milligrams, not in milliliters
      const follows = measurementId === from && (!omittedMedicationId || isConverted);
      call.patch(key, id, { strength, ...(follows && { [unit]: to }) } as object);
    }
}
