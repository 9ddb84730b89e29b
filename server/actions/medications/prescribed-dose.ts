import { BadRequest, Conflict } from '@feathersjs/errors';
import { satisfyDose } from '../../../src/core/doses/checks.ts';
import { isPreparedBefore } from '../../../src/core/doses/corrections.ts';
import { doseInForce } from '../../../src/core/doses/dose-in-force.ts';
import { isLogDependencyDose } from '../../../src/core/doses/dose.ts';
import { medicationName } from '../../../src/core/doses/texts.ts';
import { logDetails } from '../../../src/core/logs/log-types.ts';
import type { Medication, MedicationTask, Prn } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { askFirst } from '../../records/confirmations.ts';
import { ONLY_IF_TAKEN } from './in-force.ts';

type Amounts = Parameters<typeof satisfyDose>[0];
interface Taken {
  /** The amounts of this step. `undefined` if those of an earlier one are given. */
  given?: Amounts;
  stored(): Amounts;
  /** Why another amount than the prescribed one is given. */
  note: string | null;
  mayDiffer: boolean;
  /** It was given before. Its log may have been corrected since. */
  isFact?: boolean;
}

const changed = (medication: Medication) =>
  new Conflict(`${medicationName(medication)} has changed since this was prepared. Prepare it again.`);

/**
 * Refuses an amount that isn't prescribed, or no longer is: a colleague may have changed the prescription or measured
 * again since the giver's phone last heard of it. Another amount takes a note, and the permission to override.
 */
function checkAmounts(
  call: Call,
  medication: Medication,
  holder: Pick<Medication, 'dose' | 'doseMeasurementId'>,
  logOf: { medicationTaskId: string } | { prnId: string },
  { given, stored, note, mayDiffer, isFact }: Taken,
) {
  const name = medicationName(medication);
  const type = isLogDependencyDose(holder.dose) ? logDetails[holder.dose.type] : undefined;
  const [log] = type ? call.list(type.table, { ...logOf, $sort: { recordAt: -1 }, $limit: 1 } as object) : [];
  const { status, dose, omitNotes } = doseInForce(holder, { ...medication, statusId: 'active' }, log);
  if (omitNotes && !isFact) throw new Conflict(`Hold ${name}. ${omitNotes}.`);
  if (omitNotes) askFirst(call, `Hold ${name}. ${omitNotes}.`, ONLY_IF_TAKEN);
  const packages = call.list('medicationInventoryItems', { medicationBatchId: medication.batchId });
  const isCounted = medication.isNarcotic && call.setting('general.medication.inventoryCount').value;
  const isLoose = given?.some((one) => !one.medicationInventoryItemId);
  if (isCounted && isLoose && packages.every(({ emptyOn }) => emptyOn))
    throw new Conflict(`${name} needs an inventory item.`);
  if (omitNotes) return; // no amount is prescribed
  const context = {
    medication,
    doseMeasurementId: holder.doseMeasurementId,
    inventoryItemsById: Object.fromEntries(packages.map((item) => [item.id, item])),
  };
  // packages have a strength of their own, which an amount can leave out
  const amounts = (given ?? stored()).map((one) => ({ ...one, strength: one.strength || medication.strength || '1' }));
  const complaint = dose && satisfyDose(amounts, dose, context);
  if (status === 'give' && dose && (!complaint || (note && (!given || mayDiffer)))) return;
  if (type) {
    const why = log ? 'was changed' : 'is missing';
    throw new Conflict(`The ${type.name.toLowerCase()} for ${name} ${why}. Check the dose again.`);
  }
  if (!complaint) throw new Conflict(`The dose of ${name} can't be determined.`);
  if (!given) throw changed(medication);
  throw new BadRequest(`${complaint.message}: ${name}.`);
}

/** The dose of a task, as it is prepared or given. */
export function checkDose(call: Call, task: MedicationTask, given: Amounts | undefined, isFact: boolean) {
  const { id: medicationTaskId, medicationId, medicationScheduleId, amountNotes: note } = task;
  const [schedule] = call.list('medicationSchedules', { id: medicationScheduleId });
  if (!schedule) return;
  const stored = () => call.list('medicationTaskAmounts', { medicationTaskId });
  const mayDiffer = call.may('medication.tasks.overrideAmounts');
  const medication = call.get('medications', medicationId);
  const packages = call.list('medicationInventoryItems', { medicationBatchId: medication.batchId });
  const byId = Object.fromEntries(packages.map((item) => [item.id, item]));
  if (!given && isPreparedBefore(stored(), schedule, byId)) throw changed(medication);
  checkAmounts(call, medication, schedule, { medicationTaskId }, { given, stored, note, mayDiffer, isFact });
}

/** An as-needed dose, after its log has been linked to it. */
export function checkAsNeededDose(call: Call, { id: prnId, amountNotes: note }: Prn, medication: Medication) {
  const stored = () => call.list('prnAmounts', { prnId });
  const mayDiffer = call.may('medication.prn.overrideAmounts');
  checkAmounts(call, medication, medication, { prnId }, { given: stored(), stored, note, mayDiffer });
}
