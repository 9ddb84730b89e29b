import { BadRequest, Conflict } from '@feathersjs/errors';
import { doseInForce } from '../../../src/core/doses/dose-in-force.ts';
import { hasLeft } from '../../../src/core/helpers/has-left.ts';
import { isSame } from '../../../src/core/helpers/merged.ts';
import { fullName } from '../../../src/core/helpers/person-names.ts';
import type { Call } from '../../records/call.ts';

interface Reading {
  medicationTaskId?: string | null;
  prnId?: string | null;
  notes: string | null;
}

/** The dose that somebody gave or omitted by a reading. */
function doseBy(call: Call, { medicationTaskId, prnId }: Reading) {
  const [task] = medicationTaskId ? call.list('medicationTasks', { id: medicationTaskId, $eager: { mars: true } }) : [];
  const last = (['omit', 'pass'] as const).flatMap(
    (state) => task?.mars.filter((step) => step.state === state) ?? [],
  )[0];
  if (task && last) {
    const [holder] = call.list('medicationSchedules', { id: task.medicationScheduleId });
    return { who: last.performedBy, did: last.state === 'omit' ? 'omitted' : 'gave', of: task.medicationId, holder };
  }
  const [prn] = prnId ? call.list('prns', { id: prnId }) : [];
  return prn && { who: prn.givenBy, did: 'gave', of: prn.medicationId, holder: undefined };
}

/** Whether a dose was given or omitted by a log. */
export const isDecisive = (call: Call, log: object) => !!doseBy(call, log as Reading);

/**
 * The record of a dose stays as it is when its reading is corrected. So the reading has to go on explaining the dose, or say
 * in a note why it doesn't. Only who gave or omitted the dose knows that. Without `after`, the reading is removed, or
 * linked to another dose.
 */
export function checkReading(call: Call, before: Reading, after?: Reading) {
  const dose = doseBy(call, before);
  if (!dose) return;
  const [member] = call.list('facilityUsers', { id: dose.who });
  const told = `${fullName(member) || 'Someone'} ${dose.did} a dose by this reading.`;
  if (!after) throw new Conflict(`${told} It can be corrected, but not deleted.`);
  const medication = { ...call.get('medications', dose.of), statusId: 'active' as const };
  const followsFrom = (log: Reading) => {
    const { status, dose: amount } = doseInForce(dose.holder ?? medication, medication, log);
    return { status, amount };
  };
  if (isSame(followsFrom(before), followsFrom(after))) return;
  const isGone = !member || hasLeft.includes(member.employmentStatus);
  const mayCorrect = dose.who === call.author || (isGone && call.may('facilityUser.general.overrideRecordedBy'));
  if (!mayCorrect) throw new Conflict(`${told} Only they can correct it. You can add a note.`);
  if (!after.notes?.trim() || isSame(before.notes?.trim(), after.notes.trim()))
    throw new BadRequest('Add a note that says why the reading was wrong.', { key: 'notes' });
}
