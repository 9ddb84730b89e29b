import type { AmountContext } from '../../../src/core/doses/amounts.ts';
import { hasUnits, strengthWithUnit, withUnits } from '../../../src/core/doses/with-units.ts';
import type { MedicationAmount } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import type { Records } from '../../records/record-types.ts';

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
