/*
 * Checks what startOf proposes when a pharmacy changes an existing prescription: the start of each
 * schedule that goes on, and the names that must not be kept. Dates are wall-clock times in one
 * fixed zone and are compared as UTC strings, so the results don't depend on where the tests run
 * or on the day.
 */
import { DateTime } from 'luxon';
import type { Medication, MedicationSchedule } from '../../../data/entities/records';
import { startOf } from './prescription';

const zone = 'America/Los_Angeles';
const now = DateTime.fromISO('2027-01-12T10:00', { zone });
const at = (local: string) => DateTime.fromISO(local, { zone }).toUTC().toISO()!;
const scheduled = (dtstart: string, more: Partial<MedicationSchedule> = {}) =>
  ({
    id: 's1',
    dtstart: at(dtstart),
    frequencyTypeId: 'daily',
    times: [{ time: '08:00' }],
    dose: { value: '5' },
    ...more,
  }) as MedicationSchedule;
const medication = {
  genericName: 'Metformin',
  brandName: 'Glucophage',
  displayName: 'GLUCOPHAGE 500 MG TABLET',
  rxcui: '861007',
  strength: '500',
} as Medication;
/**
 * The presence of proposedChange is what makes startOf compute a next dose; an update without it
 * would give each schedule a null start.
 */
const proposed = (changes: Partial<Medication>, schedule?: MedicationSchedule) =>
  startOf(
    {
      residentId: 'r1',
      medication,
      action: 'update',
      existingSchedules: schedule && { s1: schedule },
      proposedChange: { id: 'c1', action: 'update', changes },
    },
    now,
  );

// Now is January 12, 10:00, so today's 08:00 dose has passed and daily goes on with the 13th.
// Every third day from the 2nd gives 5, 8, 11, 14. The last schedule ended on the 11th: with no
// lasting one, all are looked at, but it has no next dose and drops out.
it.each([
  ['daily, with tomorrow’s dose', scheduled('2027-01-01T08:00'), ['2027-01-13T08:00']],
  [
    'every third day, with the dose of that day',
    scheduled('2027-01-02T08:00', { frequencyTypeId: 'interval', dayInterval: 3 }),
    ['2027-01-14T08:00'],
  ],
  ['later, as it is planned', scheduled('2027-01-18T08:00'), ['2027-01-18T08:00']],
  ['no more, not at all', scheduled('2027-01-01T08:00', { until: at('2027-01-11T23:59') }), []],
])('a schedule that is due %s goes on when a pharmacy changes the instructions', (_, schedule, starts) => {
  const { schedules } = proposed({ instructions: 'APPLY 1 PATCH Q72H' }, schedule);
  expect(schedules!.map(({ dtstart }) => dtstart)).toEqual(starts.map(at));
});

// Null clears a name, whereas undefined means that startOf says nothing about it. The last case
// has no rxcui, so the comparison of generic names decides.
it.each([
  ['another strength', { rxcui: '861004', strength: '1000', brandName: '', displayName: null }, [null, null]],
  ['another drug', { genericName: 'Glipizide', brandName: '' }, [null, null]],
  ['the same drug', { genericName: 'METFORMIN HCL', brandName: '', displayName: '' }, [undefined, undefined]],
])('a name that the pharmacy leaves empty goes with %s only', (_, changes, names) => {
  const { brandName, displayName } = proposed(changes);
  expect([brandName, displayName]).toEqual(names);
});
