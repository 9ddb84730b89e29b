/*
 * Tests the composer together with the drafts behind it, through the rendered field and button and
 * a server whose answers the test gives. They cover what outlives the component, what a second tap
 * does, and when a repeated note counts as the same one. The last is judged by the request id:
 * attempts for one note share it, and another note gets a new one.
 */
import { TestBed } from '@angular/core/testing';
import { UnsavedInput } from '../../../core/device/unsaved-input';
import type { RecordOf } from '../../../data/entities/records';
import { added } from '../../../data/testing/store';
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import { ShiftNotesListPageActions } from '../../../store/notebook/shift-notes';
import { VrmShiftNoteComposer } from './shift-note-composer';

it('a note that was begun is there again after another page, for its resident only', async () => {
  startForms();
  const create = ShiftNotesListPageActions.createShiftNote;
  const open = (residentId: string | null) => FormScreen.open(VrmShiftNoteComposer, { residentId, create });
  const text = ({ fixture }: Awaited<ReturnType<typeof open>>) =>
    (fixture.nativeElement as HTMLElement).querySelector('textarea')!;
  const screen = await open('r1');
  text(screen).value = 'Slept badly';
  text(screen).dispatchEvent(new Event('input'));
  // The composer reads its resident once, when it starts, so this change must not move the words
  // to `r2`.
  await screen.give({ residentId: 'r2' }); // in the background
  screen.fixture.destroy();
  // Drafts are kept by resident id, and `null` is the key for the facility, so both of these start
  // empty.
  expect([text(await open('r2')).value, text(await open(null)).value]).toEqual(['', '']);
  expect(text(await open('r1')).value).toBe('Slept badly');
});

it('a double tap saves a note once and says nothing about the empty field, however fast the server is', async () => {
  const { told, server } = startForms();
  const create = ShiftNotesListPageActions.createShiftNote;
  const screen = await FormScreen.open(VrmShiftNoteComposer, { residentId: 'r1', create });
  await screen.type('Notes', 'Slept badly');
  // With the clock standing still, no time passes between the two taps, however long the test
  // takes.
  vi.spyOn(performance, 'now').mockReturnValue(0);
  await screen.press('Save note');
  const { method, path, data, answer } = server.last;
  await answer({ id: 'n1', ...(data as object) });
  // The note has been answered by now and the field is empty, so only the time since the first tap
  // can tell that this is a double tap. Otherwise an alert would appear in `told`.
  await screen.press('Save note');
  expect([told, server.calls.length, method, path]).toEqual([[], 1, 'create', 'shift-notes']);
});

it('the same words are the same note for ten minutes, and blanks are none', async () => {
  // Only `Date` is faked, so the timers that `vi.waitFor` relies on keep running.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-03-10T10:00:00Z') });
  const { server, store } = startForms();
  // The name in the warning is looked up in the store; without this resident it would be "a
  // resident".
  store.dispatch(
    added('residents', [{ id: 'r1', firstName: 'Harold', lastName: 'Lindqvist' }] as RecordOf<'residents'>[]),
  );
  const create = ShiftNotesListPageActions.createShiftNote;
  const screen = await FormScreen.open(VrmShiftNoteComposer, { residentId: 'r1', create });
  const unsaved = () =>
    TestBed.inject(UnsavedInput)
      .lostWith('app')
      .map(({ name }) => name?.());
  // Blanks are trimmed away, so the draft still counts as empty and there is nothing to lose.
  await screen.type('Notes', ' \n');
  expect(unsaved()).toEqual([]);
  await screen.type('Notes', 'Checked, asleep');
  expect(unsaved()).toEqual(['the notes about Harold Lindqvist']);
  const requests = [];
  // The ten minutes run from the latest attempt, not the first: 18 is still the same note, as it
  // is 9 after the one before, while 120 comes 102 minutes later.
  for (const minutes of [0, 9, 18, 120]) {
    vi.setSystemTime(new Date(Date.UTC(2024, 2, 10, 10, minutes)));
    await screen.press('Save note');
    const { params, fail } = server.last;
    requests.push(params.requestId);
    await fail({ className: 'timeout' });
    // A failed note goes back into the field, and the next press needs it there.
    await vi.waitFor(() => expect(screen.field('Notes').value).toBe('Checked, asleep'));
  }
  const [first, , , last] = requests;
  expect(requests).toEqual([first, first, first, last]);
  expect(last).not.toBe(first);
  vi.useRealTimers();
});

it('the words of a note that its author has given up are another note later', async () => {
  const { server } = startForms();
  const create = ShiftNotesListPageActions.createShiftNote;
  const screen = await FormScreen.open(VrmShiftNoteComposer, { residentId: 'r1', create });
  const save = async () => {
    await screen.type('Notes', 'Checked, asleep');
    await screen.press('Save note');
    return server.last;
  };
  const first = await save();
  await first.fail({ className: 'timeout' }); // it has arrived, and is in the list
  await vi.waitFor(() => expect(screen.field('Notes').value).toBe('Checked, asleep'));
  // Emptying the field drops the link to the earlier attempts, so the same words get a new request
  // id although ten minutes have not passed.
  await screen.type('Notes', '');
  expect((await save()).params.requestId).not.toBe(first.params.requestId);
});
