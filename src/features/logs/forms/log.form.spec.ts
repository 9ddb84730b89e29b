import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import type { LogFormId } from '../public/open-log-form';
import { VrmLogForm } from './log.form';

let world: ReturnType<typeof startForms>;
beforeEach(() => (world = startForms()));
afterEach(() => document.body.replaceChildren());

const fillIn = async (type: LogFormId, answers: Record<string, string>) => {
  const screen = await FormScreen.open(VrmLogForm, { type, residentId: 'r1' });
  for (const [label, answer] of Object.entries(answers)) await screen.type(label, answer);
  await screen.press('Record');
  return screen;
};

it.each<[LogFormId, Record<string, string>, string, object]>([
  [
    'bp',
    { Systolic: '10', Diastolic: '400', Pulse: '0' },
    'blood-pressure-logs',
    { systolic: 10, diastolic: 400, pulse: 0 },
  ],
  ['bs', { Level: '95.5' }, 'blood-sugar-logs', { level: 95.5 }],
  ['oxygen', { Level: '97', Pulse: '70' }, 'oxygen-logs', { level: 97, pulse: 70 }],
  ['temp', { Temperature: '98.6' }, 'temperature-logs', { temperature: 98.6, temperatureUnit: 'fahrenheit' }],
  ['weight', { Weight: '150.5' }, 'weight-logs', { weight: 150.5, weightUnitId: 'lbs' }],
  ['water', { Amount: '8' }, 'water-logs', { amount: 8, refused: false }],
  ['mood', {}, 'mood-logs', { mood: 'neutral' }],
])('%s %o is sent to %s', async (type, answers, path, log) => {
  await fillIn(type, answers);
  const { last } = world.server;
  expect([last.path, last.method]).toEqual([path, 'create']);
  expect(last.data).toMatchObject({ ...log, residentId: 'r1', recordedBy: 'u1', notes: '' });
});

it.each<[LogFormId, string, string, string]>([
  ['bp', 'Systolic', '9', 'Minimum is 10'],
  ['bp', 'Systolic', '401', 'Maximum is 400'],
  ['bp', 'Systolic', '120.5', 'Must be a whole number'],
  ['bs', 'Level', '3001', 'Maximum is 3000'],
  ['temp', 'Temperature', '79.9', 'Minimum is 80'],
  ['oxygen', 'Level', '101', 'Maximum is 100'],
  ['food', 'Amount', '501', 'Maximum is 500'],
])('%s: %s %s: %s', async (type, label, answer, complaint) => {
  const screen = await fillIn(type, { [label]: answer });
  expect([screen.note(label), world.server.calls.length]).toEqual([complaint, 0]);
});

it('a shower has no answer from the outset, and "No" is one', async () => {
  const screen = await fillIn('shower', {});
  expect(world.server.calls).toEqual([]);
  await screen.press('No');
  await screen.press('Record');
  expect(world.server.last.data).toMatchObject({ wasGiven: false });
});

it('a position is told twice, and moods stand in the order of their names', async () => {
  const screen = await fillIn('position', {});
  for (const [at, side] of ['Left', 'Right'].entries()) {
    await screen.choose('Position', 'Lying', at);
    await screen.choose('Side', side, at);
  }
  await screen.press('Record');
  expect(world.server.last.data).toMatchObject({
    ...{ fromPositionId: 'lie', fromSideId: 'left', toPositionId: 'lie', toSideId: 'right' },
  });
  const mood = await FormScreen.open(VrmLogForm, { type: 'mood' });
  await mood.tick('Mood');
  const options = [...document.querySelectorAll('[role=option] .name')].map(({ textContent }) => textContent!.trim());
  expect([options[0], options.at(-1)]).toEqual(['Abusive', 'Sad']);
});
