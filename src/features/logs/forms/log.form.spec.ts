/*
 * Drives the log form as a user would, by labels and buttons, and checks what reaches a simulated
 * server. Most tests open the form, answer, press "Record" or "Update" and then look at the last
 * call or at the complaint beside a field. `world` holds that server and the denied permissions,
 * and is replaced before each test. Records sent through `world.server.send` play the part of data
 * that is already stored or that changes while the form is open. Expectations with `toEqual` on an
 * update also prove that unchanged fields are left out.
 */
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import type { LogTypeId } from '../../../core/logs/log-types';
import VrmLogForm from './log.form';

let world: ReturnType<typeof startForms>;
// A fresh server per test, so that the checks for no calls at all start from zero.
beforeEach(() => (world = startForms()));
// Forms stay in the document after a test, and a search through the whole document would otherwise
// find their options too.
afterEach(() => document.body.replaceChildren());

/**
 * Suits forms whose answers can all be typed. "Record" is pressed even with no answers, which is
 * how some tests provoke the complaints about required fields.
 */
const fillIn = async (type: LogTypeId, answers: Record<string, string>) => {
  const screen = await FormScreen.open(VrmLogForm, { type, residentId: 'r1' });
  // One after the other and in the given order, since an answer may change which fields are there.
  for (const [label, answer] of Object.entries(answers)) await screen.type(label, answer);
  await screen.press('Record');
  return screen;
};

// The blood pressure stands exactly on its limits, 400, 10 and 0, to show that they are included.
// Numbers must arrive as numbers, and hidden units must be sent along. A mood needs no answer
// because it starts as neutral.
it.each<[LogTypeId, Record<string, string>, string, object]>([
  [
    'bp',
    { Systolic: '400', Diastolic: '10', Pulse: '0' },
    'blood-pressure-logs',
    { systolic: 400, diastolic: 10, pulse: 0 },
  ],
  ['bs', { Level: '95.5' }, 'blood-sugar-logs', { level: 95.5 }],
  ['oxygen', { Level: '97', Pulse: '70' }, 'oxygen-logs', { level: 97, pulse: 70 }],
  ['temp', { Temperature: '98.6' }, 'temperature-logs', { temperature: 98.6, temperatureUnit: 'fahrenheit' }],
  ['weight', { Weight: '150.5' }, 'weight-logs', { weight: 150.5, weightUnitId: 'lbs' }],
  ['water', { Amount: '8' }, 'water-logs', { amount: 8, refused: false }],
  ['mood', {}, 'mood-logs', { mood: 'neutral' }],
  ['sleep', { Asleep: '7.5', 'Times Up': '2' }, 'sleep-logs', { sleepCheck: null, hoursAsleep: 7.5, timesUp: 2 }],
])('%s %o is sent to %s', async (type, answers, path, log) => {
  await fillIn(type, answers);
  const { last } = world.server;
  expect([last.path, last.method]).toEqual([path, 'create']);
  // Resident, author and notes are common to all types: the author is preset to the user, and
  // untouched notes are sent as an empty text.
  expect(last.data).toMatchObject({ ...log, residentId: 'r1', recordedBy: 'u1', notes: '' });
});

// Most values lie one step beyond a limit, such as 9 where 10 is the least. A note of a single
// space counts as blank.
it.each<[LogTypeId, string, string, string]>([
  ['bp', 'Systolic', '9', 'Minimum is 10'],
  ['bp', 'Systolic', '401', 'Maximum is 400'],
  ['bp', 'Systolic', '120.5', 'Must be a whole number'],
  ['bs', 'Level', '3001', 'Maximum is 3000'],
  ['temp', 'Temperature', '79.9', 'Minimum is 80'],
  ['oxygen', 'Level', '101', 'Maximum is 100'],
  ['food', 'Amount', '501', 'Maximum is 500'],
  ['sleep', 'Asleep', '25', 'Maximum is 24'],
  ['seizure', 'Seconds', '60', 'Maximum is 59'],
  ['note', 'Notes', ' ', 'Required'],
])('%s: %s %s: %s', async (type, label, answer, complaint) => {
  const screen = await fillIn(type, { [label]: answer });
  // The complaint alone would not do: the form must also have kept the log from the server.
  expect([screen.note(label), world.server.calls.length]).toEqual([complaint, 0]);
});

it('a blood pressure is not taken the wrong way round, but one that was stays with new notes', async () => {
  // The systolic value has to be the higher one, and 90 is below 175.
  const wrong = { Systolic: '90', Diastolic: '175', Pulse: '70' };
  const screen = await fillIn('bp', wrong);
  expect([screen.note('Diastolic'), world.server.calls]).toEqual(['Must be lower than the systolic value', []]);
  // The same pair, but already stored, as it may be from earlier records.
  const log = { id: 'l1', residentId: 'r1', systolic: 90, diastolic: 175, pulse: 70, recordedBy: 'u1' };
  const earlier = await FormScreen.open(VrmLogForm, {
    type: 'bp',
    log: { ...log, recordAt: '2024-03-10T20:00:00.000Z' },
  });
  // 95 is still below 175, and as the pair now differs from the stored one, the rule applies
  // again.
  await earlier.type('Systolic', '95');
  await earlier.press('Update');
  expect(world.server.calls).toEqual([]);
  // Back at the stored 90, the pair counts as untouched and no longer blocks the update.
  await earlier.type('Systolic', '90');
  await earlier.type('Notes', 'Left arm');
  await earlier.press('Update');
  // Only the note is sent, since the systolic value ended where it began.
  expect(world.server.last.data).toEqual({ notes: 'Left arm' });
});

// `false` must not be mistaken for a missing answer, nor a missing answer for "No".
it('a shower has no answer from the outset, and "No" is one', async () => {
  const screen = await fillIn('shower', {});
  expect(world.server.calls).toEqual([]);
  await screen.press('No');
  await screen.press('Record');
  expect(world.server.last.data).toMatchObject({ wasGiven: false });
});

it('a position is told twice, and moods stand in the order of their names', async () => {
  const screen = await fillIn('position', {});
  // Both sections use the same labels, so `at` tells which one is meant: 0 is the position before,
  // 1 the one after.
  for (const [at, side] of ['Left', 'Right'].entries()) {
    await screen.choose('Position', 'Lying', at);
    await screen.choose('Side', side, at);
  }
  await screen.press('Record');
  expect(world.server.last.data).toMatchObject({
    fromPositionId: 'lie',
    fromSideId: 'left',
    toPositionId: 'lie',
    toSideId: 'right',
  });
  const mood = await FormScreen.open(VrmLogForm, { type: 'mood' });
  await mood.tick('Mood');
  // The options are looked up in the whole document, not through the screen.
  const options = [...document.querySelectorAll('[role=option] .name')].map(({ textContent }) => textContent!.trim());
  expect([options[0], options.at(-1)]).toEqual(['Abusive', 'Sad']);
});

it('a refused meal is 0 %, and somebody says why', async () => {
  const screen = await FormScreen.open(VrmLogForm, { type: 'food', residentId: 'r1' });
  await screen.choose('Meal Type', 'Lunch');
  await screen.type('Amount', '50');
  await screen.tick('Refused Food');
  // Ticked and unticked again: the 50 typed before must come back, so a slip costs nothing.
  await screen.tick('Refused Food');
  expect(screen.field('Amount').value).toBe('50');
  await screen.tick('Refused Food');
  // While the meal is refused, the amount is fixed at 0 and cannot be edited.
  expect([screen.field('Amount').value, screen.field('Amount').disabled]).toEqual(['0', true]);
  await screen.press('Record');
  // The note is now required and still blank, so nothing is sent.
  expect([screen.note('Notes'), world.server.calls.length]).toEqual(['Required', 0]);
  await screen.type('Notes', 'Not hungry');
  await screen.press('Record');
  expect(world.server.last.data).toMatchObject({ refused: true, amount: 0, notes: 'Not hungry' });
});

it('takes the time of its task, on the clock of the facility, but none to come', async () => {
  // Only `Date` is faked, so timers and promises go on as usual. The clock stands 30 seconds past
  // 22:00 UTC.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2024-03-10T22:00:30Z') });
  // Two tasks an hour apart, so that the time shown reveals which of them was used.
  const [medicationTask, careTask] = [21, 20].map((hour) => ({
    id: `t${hour}`,
    scheduledFor: `2024-03-10T${hour}:00:00.000Z`,
  }));
  world.server.send('care-tasks', 'created', careTask!);
  const tasks = { medicationTask, careTask, defaultTimestamp: 'scheduledFor' };
  const screen = await FormScreen.open(VrmLogForm, { type: 'bs', residentId: 'r1', ...tasks });
  // 21:00 UTC is 14:00 at the facility, seven hours behind. It is the time of the medication task,
  // which goes before that of the care task.
  expect([screen.field('Date').value, screen.field('Time').value]).toEqual(['2024-03-10', '14:00']);
  // 15:00 is 22:00 UTC, the current minute, and therefore just not in the future.
  await screen.type('Time', '15:00');
  await screen.type('Level', '90');
  await screen.press('Record');
  // The log is linked to both tasks, although only one of them gave the time.
  const links = { residentId: 'r1', careTaskId: 't20', medicationTaskId: 't21' };
  expect(world.server.last.data).toMatchObject({ ...links, recordAt: '2024-03-10T22:00:00.000Z', recordedBy: 'u1' });
  vi.useRealTimers();
});

// The second column is the care task that the saved log should name. It is null if the task is
// gone or a colleague's log has taken it, but stays `t1` if the log found there is the user's own.
it.each([
  ['it was taken off the care plan', null, 'care-tasks', 'removed', { id: 't1' }],
  ['a colleague has recorded its log', null, 'mood-logs', 'created', { id: 'm1', careTaskId: 't1', createdBy: 'u2' }],
  ['its log is what an earlier attempt saved', 't1', 'mood-logs', 'created', { careTaskId: 't1', createdBy: 'u1' }],
])('a log for a care task is saved, although in the meantime %s', async (_, careTaskId, path, event, record) => {
  const careTask = { id: 't1', scheduledFor: '2024-03-10T20:00:00.000Z' };
  world.server.send('care-tasks', 'created', careTask);
  const screen = await FormScreen.open(VrmLogForm, { type: 'mood', residentId: 'r1', careTask });
  await screen.type('Notes', 'Sang all morning');
  // Sent after the form was opened and before "Record", so the link has to be decided on saving.
  // An `id` in the row replaces `m1`, as for the removed task.
  world.server.send(path, event, { id: 'm1', ...record });
  await screen.press('Record');
  expect(world.server.last.data).toMatchObject({ notes: 'Sang all morning', careTaskId });
});

it('not everybody may record in the name of others', async () => {
  // Has to be denied before the form opens, so that it starts out without the permission.
  world.denied.add('facilityUser.general.overrideRecordedBy');
  const screen = await FormScreen.open(VrmLogForm, { type: 'mood', residentId: 'r1' });
  expect(screen.field('Recorded By').disabled).toBe(true);
});

it('a sleep check and a sleep report exclude each other', async () => {
  const screen = await FormScreen.open(VrmLogForm, { type: 'sleep', residentId: 'r1' });
  // "Asleep" names both a number field and a button: `type` reaches the field, `press` the button.
  await screen.type('Asleep', '0');
  await screen.press('Awake');
  expect(screen.has('Times Up')).toBe(false);
  // A second press takes the choice back. The hours are asked for again, but the 0 typed earlier
  // is gone.
  await screen.press('Awake');
  expect(screen.field('Asleep').value).toBe('');
  await screen.press('Asleep');
  await screen.press('Record');
  // The check is sent with its hours as null, so a log never claims both.
  expect(world.server.last.data).toMatchObject({ sleepCheck: 'asleep', hoursAsleep: null, notes: '' });
});

it('urine: what does not apply to the type is neither asked nor sent', async () => {
  const screen = await FormScreen.open(VrmLogForm, { type: 'urine', residentId: 'r1' });
  // Until a type is chosen, there is nothing to measure.
  expect(screen.has('Amount')).toBe(false);
  await screen.press('Catheter');
  await screen.press('Record');
  // A catheter needs all three details.
  expect([screen.note('Amount'), screen.note('Measurement'), screen.note('Color')]).toEqual(Array(3).fill('Required'));
  await screen.type('Amount', '250');
  await screen.choose('Measurement', 'mL');
  await screen.press('Urinated');
  // For "Urinated" the amount may be left out, but if given it must be at least 1. With 0 no color
  // is asked for either.
  await screen.type('Amount', '0');
  expect([screen.note('Amount'), screen.has('Color')]).toEqual(['Minimum is 1', false]);
  // Valid details are filled in first, so that the nulls below come from the change of type and
  // not from blank fields.
  await screen.type('Amount', '250');
  await screen.choose('Measurement', 'CC');
  await screen.press('Did Not Urinate');
  await screen.press('Record');
  expect(world.server.last.data).toMatchObject({
    typeId: 'didNotUrinate',
    amount: null,
    measurementId: null,
    color: null,
  });
});

it('urine: an amount that is typed anew, or a slip in the type, leaves measurement and color alone', async () => {
  const log = { id: 'l1', residentId: 'r1', recordedBy: 'u1', recordAt: '2027-01-01T08:00:00Z' };
  const measured = { typeId: 'urinated', amount: 250, measurementId: 'ml', color: 'blood' };
  // The details are only in the stored record, not in the `log` handed to the form, which
  // therefore has to take them from the store.
  world.server.send('urine-logs', 'created', { ...log, ...measured });
  const screen = await FormScreen.open(VrmLogForm, { type: 'urine', residentId: 'r1', log });
  // Without an amount the color disappears, as it would while a user retypes the number.
  await screen.type('Amount', '');
  expect(screen.has('Color')).toBe(false);
  await screen.type('Amount', '300');
  await screen.press('Did Not Urinate');
  await screen.press('Urinated');
  await screen.press('Update');
  // Measurement and color are back at their stored values after both detours, so the amount is the
  // only change.
  expect(world.server.last.data).toEqual({ amount: 300 });
});

it('a behavior says which details its logs need', async () => {
  const striking = { name: 'Striking', requireAntecedent: true, requiredSeverityRatingScale: 5 };
  const screen = await fillIn('behavior', { Occurrences: '1' });
  // The last call is the request for the behaviors. They arrive only after "Record" was pressed
  // once.
  await world.server.last.answer([
    { id: 'b1', residentId: 'r1', ...striking },
    { id: 'b2', residentId: 'r1', name: 'Calling out' },
  ]);
  await screen.stable();
  expect([screen.note('Behavior'), screen.has('Antecedent')]).toEqual(['Required', false]);
  await screen.choose('Behavior', 'Striking');
  // The label shows the scale of the chosen behavior, whose upper end, 5, is also the maximum.
  await screen.type('Severity Rating (1 - 5)', '6');
  await screen.press('Record');
  expect([screen.note('Antecedent'), screen.note('Severity Rating (1 - 5)')]).toEqual(['Required', 'Maximum is 5']);
  await screen.type('Antecedent', 'The door was locked');
  // This behavior asks for no details, so the fields go, but going back must bring the answers
  // with it, even the 6 that was refused.
  await screen.choose('Behavior', 'Calling out');
  expect(screen.has('Antecedent')).toBe(false);
  await screen.choose('Behavior', 'Striking');
  expect([screen.field('Antecedent').value, screen.field('Severity Rating (1 - 5)').value]).toEqual([
    'The door was locked',
    '6',
  ]);
  await screen.choose('Behavior', 'Calling out');
  await screen.press('Record');
  // Of the two hidden answers, the text is sent along, while the rating becomes null. The refused
  // 6 no longer holds up the log.
  expect(world.server.last.data).toMatchObject({
    behaviorId: 'b2',
    occurrences: 1,
    antecedent: 'The door was locked',
    severityRating: null,
  });
});

it('a corrected behavior log keeps and shows what its behavior no longer asks for', async () => {
  const log = { id: 'l1', residentId: 'r1', behaviorId: 'b2', recordedBy: 'u1', recordAt: '2027-01-01T08:00:00Z' };
  world.server.send('behaviors', 'created', { id: 'b2', residentId: 'r1', name: 'Calling out' });
  world.server.send('behaviors', 'created', { id: 'b3', residentId: 'r1', name: 'Pacing' });
  world.server.send('behavior-logs', 'created', { ...log, occurrences: 2, antecedent: 'Alone', severityRating: 2 });
  const screen = await FormScreen.open(VrmLogForm, { type: 'behavior', residentId: 'r1', log });
  // The behavior asks for neither detail. The antecedent is shown because it has a text, the
  // consequence is not because it has none.
  expect([screen.field('Antecedent').value, screen.has('Consequence')]).toEqual(['Alone', false]);
  // Another behavior that does not ask for it either: the text must survive the change.
  await screen.choose('Behavior', 'Pacing');
  expect([screen.field('Antecedent').value, screen.has('Severity Rating')]).toEqual(['Alone', false]);
  await screen.choose('Behavior', 'Calling out');
  // An existing detail may be emptied if the behavior does not require it, and is then sent as an
  // empty text.
  await screen.type('Antecedent', '');
  await screen.press('Update');
  expect(world.server.last.data).toEqual({ antecedent: '' });
});

it('a log is corrected without details that its behavior did not ask for at that time', async () => {
  const log = { id: 'l1', residentId: 'r1', behaviorId: 'b2', recordedBy: 'u1', recordAt: '2027-01-01T08:00:00Z' };
  // Both behaviors now ask for details that the stored log does not have.
  const asks = { requireAntecedent: true, requireNotes: true, requiredSeverityRatingScale: 5 };
  for (const id of ['b2', 'b3']) world.server.send('behaviors', 'created', { id, residentId: 'r1', name: id, ...asks });
  world.server.send('behavior-logs', 'created', { ...log, occurrences: 2, notes: '' });
  const screen = await FormScreen.open(VrmLogForm, { type: 'behavior', residentId: 'r1', log });
  await screen.type('Occurrences', '3');
  // With another behavior its demands apply in full, as for a new log.
  await screen.choose('Behavior', 'b3');
  await screen.press('Update');
  expect([screen.note('Antecedent'), screen.note('Notes')]).toEqual(['Required', 'Required']);
  // With the original behavior the gaps are accepted again, and the new count goes out alone.
  await screen.choose('Behavior', 'b2');
  await screen.press('Update');
  expect(world.server.last.data).toEqual({ occurrences: 3 });
});

it('a body part that the new body plane lacks is chosen anew, unless that was a wrong tap', async () => {
  const screen = await FormScreen.open(VrmLogForm, { type: 'bodyCheck', residentId: 'r1' });
  await screen.press('Add Observation');
  await screen.choose('Body Plane', 'Front Left');
  await screen.choose('Body Part', 'Chest');
  // This plane has no chest, so the part is no longer shown as chosen.
  await screen.choose('Body Plane', 'Back Left');
  expect(screen.field('Body Part').textContent).not.toContain('Chest');
  // Returning to the first plane restores the choice, so a wrong tap does no harm.
  await screen.choose('Body Plane', 'Front Left');
  expect(screen.field('Body Part').textContent).toContain('Chest');
  await screen.choose('Body Plane', 'Back Left');
  await screen.choose('Body Part', 'Knee');
  // The knee exists on both planes and therefore stays chosen without another tap.
  await screen.choose('Body Plane', 'Front Right');
  await screen.choose('Abnormality', 'Bruise');
  await screen.choose('Severity', '1 - Minor');
  await screen.type('Notes', 'Small');
  await screen.press('Record');
  // The severity is stored by its id, 2 here, which is not the 1 in its label. A size left blank
  // is sent as null.
  const seen = { isNew: true, bodyPlaneId: 'front-right', bodyPartId: 'knee', severityLevelId: 2, size: null };
  // The notes typed belong to the observation, while those of the log itself stay empty.
  expect(world.server.last.data).toMatchObject({ notes: '', observations: [{ ...seen, notes: 'Small' }] });
});

it('a corrected seizure keeps what the user has not touched, and is sent in minutes and seconds', async () => {
  const log = { id: 's1', residentId: 'r1', duration: '03:07', recordedBy: 'u1', recordAt: '2027-01-01T08:00:00Z' };
  world.server.send('seizure-logs', 'created', { ...log, notes: 'In the hall', careTaskId: 't1' });
  // Symptoms of a seizure are records of their own that point to the log, and the form has to
  // gather them.
  world.server.send('seizure-log-symptoms', 'created', { id: 'l1', seizureLogId: 's1', symptomId: 'y1' });
  const screen = await FormScreen.open(VrmLogForm, { type: 'seizure', residentId: 'r1', log });
  expect([screen.field('Minutes').value, screen.field('Seconds').value]).toEqual(['3', '7']);
  // Blank minutes count as 0, so the duration becomes "00:07".
  await screen.type('Minutes', '');
  await screen.press('Update');
  // Neither the two helper fields nor the untouched notes, task and symptoms are sent.
  expect([world.server.last.id, world.server.last.data]).toEqual(['s1', { duration: '00:07' }]);
});
