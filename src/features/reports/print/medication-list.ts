import { medicationStrength } from '../../../core/doses/texts';
import { describeSchedule } from '../../../core/time/describe-schedule';
import type { RecurrenceSchedule } from '../../../core/time/recurrence-schedule';
import type { MedicationSchedule } from '../../../data/entities/records';
import { Column, table } from './blocks';
import { loadMedications, MedicationDetails, titleOf } from './medication-details';
import { Report, reportHead } from './report-context';

/**
 * Only what belongs to the kind of schedule: a daily one may still hold the interval and the weekdays that it had when it
 * was of another kind.
 */
export function recurrenceOf(schedule: MedicationSchedule): Partial<RecurrenceSchedule> | undefined {
  const { frequencyTypeId, dayInterval, weekInterval, times, su, mo, tu, we, th, fr, sa } = schedule;
  if (frequencyTypeId === 'daily') return { freq: 'daily', times };
  if (frequencyTypeId === 'interval') return { freq: 'daily', interval: dayInterval ?? 1, times };
  const byWeekday = { su, mo, tu, we, th, fr, sa };
  if (frequencyTypeId === 'weekdays') return { freq: 'weekly', interval: weekInterval ?? 1, byWeekday, times };
  return undefined;
}

export function scheduleText(schedule: MedicationSchedule) {
  const recurrence = recurrenceOf(schedule);
  return recurrence ? describeSchedule(recurrence) : 'Unknown schedule';
}

const name: Column<MedicationDetails> = ['Medication Name', (one) => ({ text: titleOf(one), bold: true }), 130];
const strength: Column<MedicationDetails> = ['Strength', medicationStrength, 70];
const instructions: Column<MedicationDetails> = ['Instructions', (one) => one.instructions];
const prescriber: Column<MedicationDetails> = ['Prescriber', (one) => one.prescriberName, 90];

/** What the resident takes now. */
export const medicationList: Report = async (context, config) => {
  const all = await loadMedications(context, { active: true, statusId: 'active' });
  const now = context.now.toMillis();
  const inForce = ({ schedules }: MedicationDetails) =>
    schedules.filter(({ isActive, until }) => isActive && (!until || Date.parse(until) >= now));
  const times: Column<MedicationDetails> = ['Times', (one) => inForce(one).map(scheduleText).join('; ')];
  return [
    ...reportHead(context, 'MEDICATION LIST', config),
    table(
      'Routine Medications',
      [name, strength, times, instructions, prescriber],
      // one that is also given at fixed times stands in both lists, as on the screen
      all.filter((one) => !one.isPrn || inForce(one).length),
    ),
    table(
      'PRN Medications',
      [name, strength, instructions, prescriber],
      all.filter(({ isPrn }) => isPrn),
    ),
  ];
};
