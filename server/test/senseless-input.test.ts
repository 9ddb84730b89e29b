/*
 * Checks that the server refuses input that makes no sense, and that it does so with a message the
 * user can act on. The tests share one server and one admin client, and most of them make a
 * resident of their own to work on. Records that the rules would refuse are placed with
 * `server.put`, to see how older data behaves when it is changed later.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { ids } from '../demo/demo-facility.ts';
import { startServer, type Client, type Server } from './client.ts';

let server: Server;
let admin: Client;
before(async () => {
  server = await startServer();
  [admin] = (await server.signedIn('admin')) as [Client];
});
after(() => server.stop());

/**
 * A well-formed time in the year 27, as results from typing two digits. It can be parsed, so only
 * a check of the year can refuse it.
 */
const ANCIENT = '0027-01-01T08:00:00.000Z';
const FOUR_DIGITS = { message: 'Enter the year with four digits' };
const dtstart = '2026-03-02T16:00:00.000Z';
const daily = { frequencyTypeId: 'daily', times: [{ time: '08:00' }] };
/**
 * Makes a new resident for each call, so the tests don't meet each other's records. The admission
 * on 2 March 2026 is the date that the discharges below are measured against.
 */
const ada = () =>
  admin.sure('create', 'residents', { firstName: 'Ada', lastName: 'Lind', admissionDate: '2026-03-02T08:00:00.000Z' });

test('a year such as 27 is refused wherever it stands in a call, and deletes nothing', async () => {
  const { id: residentId } = await ada();
  // Recorded long after the year 27. It is read again at the end, because a discharge at such a
  // date could take later records with it.
  const { id } = await admin.create('mood-logs', { residentId, mood: 'happy' });
  const schedules = [{ ...daily, dtstart: ANCIENT }];
  const leaving = { $actions: [{ deactivateResident: { deactivatedAt: ANCIENT } }] };
  const moving = { $actions: [{ moveResident: { toFacilityId: ids.B, movedAt: ANCIENT } }] };
  // Functions and not promises, so each call starts only after the one before was refused.
  for (const call of [
    () => admin.patch('residents', residentId, { statusId: 'discharged', dischargedAt: ANCIENT }),
    () => admin.patch('residents', residentId, { statusId: 'discharged' }, leaving),
    () => admin.patch('residents', residentId, {}, moving),
    () => admin.create('care-plan-items', { residentId, name: 'Walk', schedules }),
    () => admin.create('medications', { residentId, brandName: 'Zestril', schedules }),
    () => admin.create('medical-events', { residentId, name: 'Fall', occurredAt: ANCIENT }),
  ])
    await assert.rejects(call(), FOUR_DIGITS);
  // The year 1027 does have four digits, so it passes that check and meets the lower limit
  // instead.
  await assert.rejects(admin.patch('residents', residentId, { birthDate: '1027-01-01T08:00:00.000Z' }), {
    message: /from 1900 on/,
  });
  assert.equal((await admin.get('mood-logs', id)).mood, 'happy');
});

test('an end before its start is refused in every record, and so is a blood pressure the wrong way round', async () => {
  const { id: residentId } = await ada();
  // Exactly a day before `dtstart` and 16 hours before the admission, so it is too early for both.
  const early = '2026-03-01T16:00:00.000Z';
  const leaving = { $actions: [{ deactivateResident: { deactivatedAt: early } }] };
  // Each row is valid apart from the one pair that is the wrong way round, and the pattern makes
  // sure that it is refused for this reason.
  for (const [path, fields, refusal] of [
    ['appointments', { title: 'Dentist', startAt: dtstart, endAt: early }, /end can't be before the start/],
    ['medical-events', { name: 'Fall', occurredAt: dtstart, dateReturned: early }, /return can't be before the event/],
    ['care-plan-items', { name: 'Walk', schedules: [{ ...daily, dtstart, until: early }] }, /Invalid date range/],
    ['blood-pressure-logs', { systolic: 90, diastolic: 175, pulse: 70 }, /lower than the systolic/],
  ] as const)
    await assert.rejects(admin.create(path, { residentId, ...fields }), { message: refusal });
  const onHold = { batchId: crypto.randomUUID(), version: 1, active: true, statusId: 'hold', heldAt: dtstart };
  // Placed directly, as a medication on hold since `dtstart`. Resuming it at `early` would end the
  // hold a day before it began.
  const held = server.put('medications', { residentId, brandName: 'Zestril', strength: '5', ...onHold });
  const resuming = { $actions: [{ updateMedication: true }], $activateAt: early };
  await assert.rejects(admin.patch('medications', held.id, { statusId: 'active', heldAt: null }, resuming), {
    message: 'The hold has to end after it starts',
  });
  const left = { statusId: 'discharged', dischargedAt: early };
  const refusal = { message: "The discharge can't be before the admission" };
  // The rule has to hold both for the plain fields and for the action that discharges.
  await assert.rejects(admin.patch('residents', residentId, left), refusal);
  await assert.rejects(admin.patch('residents', residentId, {}, leaving), refusal);
  // on the day of the admission, but before the hour that the day begins with in UTC
  const { dischargedAt } = await admin.patch('residents', residentId, {
    ...left,
    dischargedAt: '2026-03-02T08:30:00.000Z',
  });
  // Half an hour after the admission at 08:00, so it is accepted and stored unchanged.
  assert.equal(dischargedAt, '2026-03-02T08:30:00.000Z');
});

test('texts that are no time, times to come, and numbers without a meaning are refused', async () => {
  const { id: residentId } = await ada();
  const dose = { doseTypeId: 'value', dose: { value: '5' } };
  // A schedule in order, from which the rows below change one thing at a time.
  const schedules = [{ ...daily, ...dose, dtstart }];
  const zestril = { brandName: 'Zestril', strength: '5', schedules };
  // 864e5 milliseconds are one day, so this is the same time tomorrow.
  const later = new Date(Date.now() + 864e5).toISOString();
  // A date without a time, such as '2027-01-01', is refused as well, not just words. A new
  // resident gets no `residentId`, because spreading false adds nothing.
  for (const [path, fields, refusal] of [
    ['appointments', { title: 'Dentist', startAt: 'tomorrow' }, /has to be a date and time/],
    ['medical-events', { name: 'Fall', occurredAt: '0027-01-01' }, /has to be a date and time/],
    [
      'care-plan-items',
      { name: 'Walk', schedules: [{ ...daily, dtstart: '2027-01-01' }] },
      /has to be a date and time/,
    ],
    [
      'care-plan-items',
      { name: 'Walk', schedules: [{ ...daily, dtstart, times: [{ time: '25:00' }] }] },
      /Invalid time/,
    ],
    [
      'medications',
      { ...zestril, schedules: [{ ...schedules[0], frequencyTypeId: 'interval', dayInterval: 0 }] },
      /at least 1/,
    ],
    ['medications', { ...zestril, ...dose, isPrn: true, schedules: [], doseIntervalHours: -4 }, /at least 0/],
    ['residents', { firstName: 'Bo', lastName: 'Lind', birthDate: later }, /in the future/],
  ] as const)
    await assert.rejects(admin.create(path, { ...(path !== 'residents' && { residentId }), ...fields }), {
      message: refusal,
    });
  // The limit applies to a change as it does to a new record.
  await assert.rejects(admin.patch('residents', residentId, { statusId: 'discharged', dischargedAt: later }), {
    message: /in the future/,
  });
});

test('what was stored under earlier rules stays, while the rest of its record changes or moves', async () => {
  const born = { firstName: 'Ida', lastName: 'Lund', birthDate: ANCIENT, phone: '555', statusId: 'active' };
  // `server.put` stores what a call would be refused for: here a birth in the year 27, further
  // down a pressure of 90 over 175 and a strength of '0'.
  const resident = server.put('residents', born);
  const residentId = resident.id;
  const contact = server.put('residentContacts', { residentId, firstName: 'Jo', email: 'jo@example.con' });
  const pressure = server.put('bloodPressureLogs', { residentId, systolic: 90, diastolic: 175, pulse: 70 });
  const prescription = { residentId, batchId: crypto.randomUUID(), version: 1, active: true, statusId: 'active' };
  const dose = { doseTypeId: 'value', dose: { value: '1' } } as const;
  const schedule = { ...daily, ...dose, weekInterval: 0, dtstart: ANCIENT, isActive: true } as const;
  const medication = server.put('medications', {
    ...prescription,
    brandName: 'Zestril',
    strength: '0',
    startDate: ANCIENT,
  });
  const { id } = server.put('medicationSchedules', { ...schedule, medicationId: medication.id });

  // Sends the old values back along with one new field, as a form does. Values that stay the same
  // must not be checked again, or such a record could never be saved.
  assert.equal((await admin.patch('residents', residentId, { ...born, religion: 'Quaker' })).religion, 'Quaker');
  assert.equal((await admin.patch('resident-contacts', contact.id, { ...contact, notes: 'Son' })).notes, 'Son');
  assert.equal((await admin.patch('blood-pressure-logs', pressure.id, { notes: 'Left arm' })).notes, 'Left arm');
  // As soon as one of the two numbers changes, the pair is checked: 95 is still below 175.
  await assert.rejects(admin.patch('blood-pressure-logs', pressure.id, { systolic: 95 }), {
    message: /lower than the systolic/,
  });
  // The schedule keeps its id and its values, the interval of 0 and the early start included.
  const changes = { instructions: 'With water', schedules: [{ id, ...schedule }] };
  const next = await admin.patch('medications', medication.id, changes, { $actions: [{ updateMedication: true }] });
  // The update makes version 2 out of version 1 and carries the old strength and start date over.
  assert.deepEqual([next.version, next.strength, next.startDate], [2, '0', ANCIENT]);
  // A new medication gets no such allowance, even if only one part of its strength is 0.
  const other = { residentId, brandName: 'Zestril', strength: '0/5' };
  await assert.rejects(admin.create('medications', other), { message: /Must be above 0/ });

  const movedAt = new Date().toISOString();
  await admin.patch('residents', residentId, {}, { $actions: [{ moveResident: { toFacilityId: ids.B, movedAt } }] });
  // The move goes through despite the old values, and the record that stays behind here counts as
  // discharged.
  assert.equal((await admin.get('residents', residentId)).statusId, 'discharged');
});

test('a phone number has ten digits, and an email address no slip in its ending', async () => {
  const { id: residentId } = await ada();
  const jo = { residentId, firstName: 'Jo' };
  // Twelve digits, two more than allowed.
  const phones = [{ number: '523338251234', type: 'mobile' }];
  await assert.rejects(admin.create('resident-contacts', { ...jo, phones }), { message: /10 digit phone number/ });
  // Two letters swapped in the ending: the refusal suggests the address that was probably meant.
  await assert.rejects(admin.create('resident-contacts', { ...jo, email: 'jo@example.ogr' }), {
    message: /jo@example.org\?/,
  });
  // A less common ending is no slip and has to be accepted as it is.
  assert.equal((await admin.create('resident-contacts', { ...jo, email: 'jo@alder.care' })).email, 'jo@alder.care');
});
