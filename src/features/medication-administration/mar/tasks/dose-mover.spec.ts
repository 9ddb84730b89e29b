/*
 * Tests the questions, permissions and requests that changing a recorded dose leads to. The
 * overlay is replaced by one that writes each dialog into `told` and answers from `no` and
 * `answer`, while a fake server keeps the requests. Tests therefore compare two things: what the
 * user was asked, and what was sent. Moves that reach the server are not awaited at once, because
 * they stay pending until the test answers them.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { settled } from '../../../../data/testing/fake-server';
import { startStore } from '../../../../data/testing/store';
import { CurrentFacility } from '../../../../store/session/current-facility';
import { PermissionService } from '../../../../store/session/permission.service';
import { OverlayService } from '../../../../ui/overlay/overlay.service';
import { byPressure, dose } from '../../testing/doses';
import { DoseMover } from './dose-mover';

const PAGE = 'Routine Mar List Page';
let told: string[];
/**
 * Refusals: titles of questions that get a no, and ids of permissions that the user lacks.
 */
let no: string[];
/** To the question about a log: the filled button keeps it, `undefined` goes back. */
let answer: boolean | undefined;
let server: ReturnType<typeof startStore>['server'];
let mover: DoseMover;

beforeEach(() => {
  told = [];
  no = [];
  // Records the text and agrees to it, unless it is listed in `no`.
  const say = (text: string) => (told.push(text), !no.includes(text));
  const overlay: Partial<OverlayService> = {
    confirm: async (message, texts) => say((typeof texts === 'string' ? texts : texts?.title) ?? message.slice(0, 26)),
    ask: async (_, texts) => (told.push((texts as { title: string }).title), answer),
    showModal: async () => void say('form'),
    showErrorMessage: async () => void say('denied'),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: OverlayService, useValue: overlay },
      { provide: CurrentFacility, useValue: { settings: signal({}), record: signal({ state: 'US-CA' }) } },
      { provide: PermissionService, useValue: { hasPermission: (id: string) => !no.includes(id) } },
    ],
  });
  ({ server } = startStore());
  mover = TestBed.inject(DoseMover);
});
/**
 * Method, path and data of all requests so far, in order. It grows during a test and is not reset
 * between moves.
 */
const sent = () => server.calls.map(({ method, path, data }) => [method, path, data]);

// The columns are the current state, the target, the dialogs in order, and the state that is sent.
// It is undefined where the form opens, since the mover itself then sends nothing.
it.each([
  ['pop', 'pass', ['form'], undefined],
  ['omit', 'pass', ['Undo omitted medications?', 'form'], undefined],
  ['popOmitted', 'pass', ['Undo omitted medications?', 'form'], undefined],
  ['passOmitted', 'pass', ['Undo omitted medications?'], 'pass'],
  ['pass', 'pop', ['Undo given medications?'], 'pop'],
  ['pop', 'created', ['Undo prepped medication?'], 'created'],
] as const)('from %s to %s: %j', async (currentState, target, asked, currentStateSent) => {
  // Awaiting this would hang where a request is sent, because nobody answers it here.
  void mover.move(dose({ task: { currentState } }), target, PAGE);
  await settled();
  expect(told).toEqual(asked);
  const change = { id: 't1', currentState: currentStateSent };
  expect(sent()).toEqual(currentStateSent ? [['patch', 'medication-tasks', change]] : []);
});

// The first move is declined in the dialog, the other two are stopped by the missing permission.
it('nothing is taken back without a yes, or without the right to it', async () => {
  no = ['Undo given medications?'];
  await mover.move(dose({ task: { currentState: 'pass' } }), 'created', PAGE);
  no = ['medication.tasks.delete'];
  await mover.move(dose({ task: { currentState: 'pass' } }), 'created', PAGE);
  // giving what was omitted deletes why, and by whom
  await mover.move(dose({ task: { currentState: 'omit' } }), 'pass', PAGE);
  // One question for three moves: the permission is checked before anybody is asked.
  expect(told).toEqual(['Undo given medications?', 'denied', 'denied']);
  expect(sent()).toEqual([]);
});

describe('a dose with a log', () => {
  const logged = (currentState: 'created' | 'pass') =>
    dose({ task: { currentState }, schedule: { dose: byPressure }, log: { id: 'log', systolic: 120 } });

  it('loses the log only after the change was saved, and if somebody chose that', async () => {
    // Going back from the second question cancels the whole move, although the first was
    // confirmed.
    answer = undefined;
    await mover.move(logged('pass'), 'created', PAGE);
    expect([told, sent()]).toEqual([['Undo given medications?', 'Delete Log?'], []]);

    answer = true;
    void mover.move(logged('pass'), 'created', PAGE);
    await settled();
    await server.last.answer({ id: 't1', currentState: 'created' });
    await settled();
    // Only the change was sent: keeping the log means that no removal follows.
    expect(sent()).toHaveLength(1);

    answer = false;
    void mover.move(logged('pass'), 'created', PAGE);
    await settled();
    await server.last.fail(new Error('refused'));
    // The second request is the refused change. A removal would have made it three, so the log
    // survives a failure.
    expect(sent()).toHaveLength(2);

    // `answer` is still false, so this is the same choice with a change that succeeds.
    void mover.move(logged('pass'), 'created', PAGE);
    await settled();
    await server.last.answer({ id: 't1', currentState: 'created' });
    await settled();
    expect(server.last).toMatchObject({ method: 'remove', path: 'blood-pressure-logs', id: 'log' });
  });

  // A log can also be removed by itself, which asks its own question and leaves the state alone.
  it('keeps it when its removal was not meant', async () => {
    no = ['Remove log?'];
    await mover.move(logged('created'), 'log', PAGE);
    expect([told, sent()]).toEqual([['Remove log?'], []]);
  });
});
