/*
 * Dispatches page events into a started store, plays the server by hand and checks what was sent,
 * what the store holds and what the user was told. Calls pile up in `server.calls` and stay open
 * until a test answers or fails them, so the order of those lines decides which reply arrives
 * late. `server.send` stands for events caused by others, and `screen` records messages and open
 * indicators. Writes may wait for a preparation or for an earlier change of the same record, hence
 * `settled()` before their calls are read. The cases cover reads, then writes and their
 * repetition, then cleared stores and dropped records.
 */
import { TestBed } from '@angular/core/testing';
import { ActionsSubject } from '@ngrx/store';
import { actionTypes } from '../entities/action-types';
import { entitySelectors } from '../entities/slice';
import { AppActions } from '../session/user.state';
import { settled } from '../testing/fake-server';
import { startStore } from '../testing/store';
import { ask, pageEvents, paramsProps } from './page-events';
import { RequestParams } from './requests';

/**
 * Resolvers of uploads that are still being prepared, by file name. `prepare` of 'Upload Plan'
 * puts one here, and a test calls it to let that upload go on. Tests need different file names, or
 * a later upload would replace the resolver of an earlier one.
 */
const prepared: Record<string, () => void> = {};
/**
 * Each name becomes a creator in camel case, and the whole text becomes the action type: 'Load
 * Rooms' gives `Page.loadRooms` with the type '[Test Requests] Load Rooms', which is also sent as
 * `userAction`.
 */
const Page = pageEvents('Test Requests', {
  'Load Rooms': ask.load('rooms'),
  'Fetch Room': ask.fetch('rooms'),
  'Fetch Document': ask.fetch('documents'),
  'Get Tasks': ask.get('careTasks'),
  'Count Tasks': ask.get('careTasks', { detached: true, replyActions: () => [] }),
  'Update Room': ask.update('rooms', { payload: paramsProps<{ id: string | null; changes: object }>() }),
  'Give Dose': ask.update('medicationTasks', { payload: paramsProps<{ id: string; changes: object }>() }),
  'Give Doses': ask.update('medicationTasks', {
    payload: paramsProps<{ changes: readonly object[] }>(),
    // With no single id, the records concerned are found through the ids inside `changes`.
    prepare: ({ changes, params }) => ({ id: null, changes, params }),
  }),
  'Create Room': ask.create('rooms', { payload: (event: { room: object; params?: RequestParams }) => event }),
  'Upload Plan': ask.update('rooms', {
    payload: paramsProps<{ id: string; file: string }>(),
    // The promise stays open until the test calls `prepared[file]`, so a test can hold an upload
    // back while other events are dispatched.
    prepare: async ({ id, file }) => {
      await new Promise<void>((resolve) => (prepared[file] = resolve));
      return { id, changes: { file } };
    },
  }),
});
const rooms = entitySelectors('rooms');
const start = () => startStore();
/**
 * A paged reply with a limit of one record. `page([{ id: 'a' }], 2)` says that one of two records
 * came, so another page must be asked for; without `total` the list counts as complete.
 */
const page = (data: object[], total = data.length, skip = 0) => ({ total, limit: 1, skip, data });

describe('a request', () => {
  it('goes out with the exact text of its event, follows a list to its end and closes what it opened', async () => {
    const { server, screen, store, read } = start();
    const told: string[] = [];
    store.dispatch(
      Page.loadRooms({
        params: {
          query: { active: true },
          loading: 'Loading',
          // an indicator would cover what the page asks now, and lock the app
          onSuccess: () => told.push(`success, indicators: ${screen.indicators}`),
          onComplete: () => told.push('end'),
        },
      }),
    );
    // No waiting is needed before this: a request with nothing ahead of it in its lane reaches the
    // sender within the dispatch itself.
    expect(server.last).toMatchObject({
      method: 'find',
      path: 'rooms',
      params: { query: { active: true }, userAction: '[Test Requests] Load Rooms' },
    });
    await server.last.answer(page([{ id: 'a' }], 2));
    // The next page starts where the first ended, at 0 + 1, and keeps the condition of the
    // original query.
    expect(server.last.params.query).toEqual({ active: true, $skip: 1, $limit: 1 });
    await server.last.answer(page([{ id: 'b' }], 2, 1));
    expect([read(rooms.selectIds), read(rooms.selectLoading), screen.indicators]).toEqual([['a', 'b'], false, 0]);
    expect([read(rooms.selectTotalRecords), read(rooms.selectSkip)]).toEqual([2, 1]); // nothing is left to ask for
    // The text is built at the moment of the callback, so the 0 in it proves that the indicator
    // was closed before `onSuccess` ran, not merely by the end.
    expect(told).toEqual(['success, indicators: 0', 'end']);
  });

  it('that reads gives way to a newer one, whose answer alone counts', async () => {
    const { server, store, read } = start();
    store.dispatch(Page.loadRooms({ params: { loading: 'Loading' } }));
    store.dispatch(Page.loadRooms());
    // Answering in reverse order makes the outdated reply the last to arrive. Its lane is no
    // longer wanted by then, so it is dropped before it reaches the store.
    const [older, newer] = server.calls;
    await newer!.answer([{ id: 'new' }]);
    await older!.answer([{ id: 'old' }]);
    expect([read(rooms.selectIds), read(rooms.selectLoading)]).toEqual([['new'], false]);
  });

  it('for several pages does not take back what others changed before the last one came', async () => {
    const { server, store, read } = start();
    store.dispatch(Page.loadRooms());
    // One of three records came, so the two remaining pages are requested together. The events
    // below therefore fall between the first page and the others.
    await server.last.answer(page([{ id: 'a', name: 'old' }], 3));
    server.send('rooms', 'patched', { id: 'a', name: 'new' });
    server.send('rooms', 'created', { id: 'd' });
    server.send('rooms', 'removed', { id: 'b' });
    const [, second, third] = server.calls;
    await second!.answer(page([{ id: 'b' }], 3, 1));
    await third!.answer(page([{ id: 'c' }], 3, 2));
    // 'b' was removed before the page that still contains it arrived, so it must not come back.
    // 'd' is on none of the pages but was created after the load began, so its absence there is no
    // reason to drop it.
    expect(read(rooms.selectIds).toSorted()).toEqual(['a', 'c', 'd']);
    expect(read(rooms.selectEntities)['a']).toEqual({ id: 'a', name: 'new' });
  });

  it('does not take back what the user did after it was sent, even if no event has told of that yet', async () => {
    const { server, store, read } = start();
    store.dispatch(Page.loadRooms());
    // The load is sent first but answered last, so its 'old' name is a state from before the
    // change. No server event is played here: the reply to the update alone must protect the new
    // name.
    store.dispatch(Page.updateRoom({ id: 'a', changes: { name: 'new' } }));
    const [load, update] = server.calls;
    await update!.answer({ id: 'a', name: 'new' });
    await load!.answer([{ id: 'a', name: 'old' }]);
    expect(read(rooms.selectAll)).toEqual([{ id: 'a', name: 'new' }]);
  });

  it('applies what others do meanwhile once, however many requests are on their way', async () => {
    const { server, store } = start();
    let count = 0;
    TestBed.inject(ActionsSubject).subscribe(({ type }) => void (type === actionTypes.rooms.created && count++));
    // Different readers keep these loads from replacing each other, unlike the two plain loads
    // further up, so all 12 stay open while the event comes in.
    const readers = Array.from({ length: 12 }, (_, index) => `card ${index}`);
    for (const reader of readers) store.dispatch(Page.loadRooms({ params: { reader } }));
    server.send('rooms', 'created', { id: 'new' });
    for (const call of server.calls) await call.answer([{ id: 'old' }]);
    // 13 in total: one action for the event and one for each of the 12 answers. If every open
    // request applied the event again, the number would be higher.
    expect(count).toBe(1 + readers.length);
  });

  it('that writes is never swallowed by another record, nor by another change of its own', async () => {
    const { server, store, screen } = start();
    const turn = (id: string, isOn: boolean) =>
      store.dispatch(Page.updateRoom({ id, changes: { isOn }, params: { toast: `${id} ${isOn}` } }));
    turn('a', true);
    turn('a', true); // a double tap
    turn('b', true);
    turn('a', false);
    turn('a', true);
    await settled();
    // Five taps make four calls. The second tap repeats the change just before it, which is still
    // unanswered, and is dropped; the last one has the same content as the first but follows an
    // 'off', so it must go out. None of them has been answered yet: these changes keep their order
    // without waiting for replies.
    expect(server.calls.map(({ id, data }) => [id, data])).toEqual([
      ['a', { isOn: true }],
      ['b', { isOn: true }],
      ['a', { isOn: false }],
      ['a', { isOn: true }],
    ]);
    for (const call of server.calls) await call.answer({ id: call.id });
    expect(screen.shown).toEqual(['toast: a true', 'toast: b true', 'toast: a false', 'toast: a true']);
    turn('a', true); // wanted again, now that the first is done
    expect(server.calls.length).toBe(5);
  });

  it('keeps its place among the changes of a record, however long its preparation takes', async () => {
    const { server, store } = start();
    store.dispatch(Page.uploadPlan({ id: 'a', file: 'first' }));
    store.dispatch(Page.updateRoom({ id: 'a', changes: { file: 'second' } }));
    await settled();
    // The second change needs no preparation, but it entered the lane after the upload and has to
    // wait for it. Otherwise 'first' would reach the server last and overwrite 'second'.
    expect(server.calls).toEqual([]);
    prepared['first']!();
    await settled();
    expect(server.calls.map(({ data }) => data)).toEqual([{ file: 'first' }, { file: 'second' }]);
  });

  // The page's title 'Not saved' appears only with the refusal. For a timeout it would be a false
  // claim, so `textsFor` replaces both title and message.
  it.each([
    ['a refusal', { className: 'forbidden', message: 'No' }, 'failed: Not saved: No'],
    [
      'a late answer',
      { className: 'timeout', message: 'Late' },
      'failed: No Response: The server did not respond in time. Your change may have been saved. Check before you try again.',
    ],
  ])('that failed is told: %s', async (_, error, told) => {
    const { server, screen, store, read } = start();
    store.dispatch(
      Page.createRoom({
        room: { identifier: '7' },
        params: { loading: 'Saving', errorMessages: { title: 'Not saved' } },
      }),
    );
    expect(server.last.data).toEqual({ identifier: '7' });
    await server.last.fail(error);
    expect([screen.shown, screen.indicators]).toEqual([['busy: Saving', told], 0]);
    expect(read(rooms.selectError)).toEqual(error);
  });

  it('that is tried again has the same id, until the user knows what became of the first attempt', async () => {
    const { server, store, screen } = start();
    // A lost creation counts as arrived only if the new record's `createdBy` is this user, so the
    // test needs an id for them.
    store.addReducer('user', () => ({ facilityUserId: 'me' }));
    const create = () => store.dispatch(Page.createRoom({ room: { identifier: '7' } }));
    const turn = (isOn: boolean) => store.dispatch(Page.updateRoom({ id: 'a', changes: { isOn } }));
    const lost = { className: 'timeout', message: 'Late' };
    const refusal = { className: 'bad-request', message: 'No' };
    const ids: unknown[] = [];
    // Tells whether this attempt had the same request id as the one before. The very first attempt
    // has nothing to compare with and gives false.
    const after = async (tap: () => void, error?: object) => {
      tap();
      await settled();
      ids.push(server.last.params.requestId);
      await (error ? server.last.fail(error) : server.last.answer({ id: 'a' }));
      return ids.at(-1) === ids.at(-2);
    };
    expect(await after(create, lost)).toBe(false);
    // Having no connection says nothing about the attempt before, so its entry stays and the id is
    // used once more. For the same reason the user still reads that the change may have been
    // saved.
    expect(await after(create, { className: 'no-connection', message: 'Nothing was changed.' })).toBe(true);
    expect(screen.shown.at(-1)).toContain('may have been saved');
    expect(await after(create, lost)).toBe(true);
    server.send('rooms', 'created', { id: 'b', identifier: '7', createdBy: 'a colleague' });
    expect(await after(create, lost)).toBe(true);
    // Only fields whose names end in 'Id' must agree, and the sent room has none, so '7 B' is
    // accepted as the lost '7'. The record of the colleague above failed on its author.
    server.send('rooms', 'created', { id: 'c', identifier: '7 B', createdBy: 'me' });
    // the user has seen and corrected the first, and wants a second one
    expect(await after(create, lost)).toBe(false);
    // The record 'c' was already visible when the last attempt began, so it can't be the result of
    // that one, and the id is kept. This success then ends the series.
    expect(await after(create)).toBe(true);
    expect(await after(create, refusal)).toBe(false);

    // Changes are remembered by lane, not by content. Turning off in between discards the lost
    // 'on', so the third step is a new request although it equals the first.
    for (const isOn of [true, false, true]) expect(await after(() => turn(isOn), isOn ? lost : undefined)).toBe(false);
    expect(await after(() => turn(true), lost)).toBe(true);
    server.send('rooms', 'patched', { id: 'a', isOn: false });
    expect(await after(() => turn(true))).toBe(false); // a colleague has turned it off since
  });

  it('is sent again with what the user has confirmed, and is not saved if they find a mistake', async () => {
    const { server, store, screen } = start();
    const refuse = async (...reasons: string[]) =>
      server.last.fail({ className: 'conflict', code: 409, message: reasons.join(' '), data: { reasons } });
    const update = async (identifier: string) => {
      store.dispatch(Page.updateRoom({ id: 'a', changes: { identifier } }));
      await settled();
    };
    await update('7');
    await refuse('Too soon.');
    await server.last.fail({ className: 'timeout' });
    await update('7');
    await server.last.answer({ id: 'a' });
    await update('8');
    await refuse('Too soon.', 'Too much.');
    // Four calls in all: the first, its repetition after the user confirmed, the new attempt after
    // the timeout, and the change to '8'. The second question leads to no fifth call, since the
    // user does not confirm it.
    const [first, ...others] = server.calls.map(({ params }) => params);
    const again = { requestId: first!.requestId, query: { $confirmed: ['Too soon.'] } };
    expect(others).toMatchObject([again, again, { query: {} }]);
    // `toMatchObject` would accept any query for an empty object. The strict comparison shows that
    // the confirmation for '7' is not carried over to '8'.
    expect(others.at(-1)!.query).toEqual({});
    expect(screen.shown.filter((text) => text.startsWith('is it'))).toEqual([
      'is it meant: Too soon.',
      'is it meant: Too soon. Too much.',
    ]);
  });

  it('that creates a record is repeated as the same one, whatever else the user has created meanwhile', async () => {
    const { server, store } = start();
    store.addReducer('user', () => ({ facilityUserId: 'me' }));
    const create = async (room: object, answer: 'lost' | object) => {
      store.dispatch(Page.createRoom({ room }));
      await settled();
      const { requestId } = server.last.params;
      await (answer === 'lost' ? server.last.fail({ className: 'timeout' }) : server.last.answer(answer));
      return requestId;
    };
    // `facilityId` is the field that decides whether a new record can be the lost one; the
    // identifier is not compared.
    const room = { identifier: '', facilityId: 'f1' };
    const first = await create(room, 'lost');
    await create({ ...room, identifier: '8' }, { ...room, id: 'b', createdBy: 'me' });
    // Neither new record may pass for the lost one: 'b' has the right author and facility but came
    // as a reply to another request, and 'c' belongs to 'f2' instead of 'f1'.
    server.send('rooms', 'created', { id: 'c', facilityId: 'f2', createdBy: 'me' });
    expect(await create(room, 'lost')).toBe(first);
  });

  it('with a file offers to send it again, as the same request', async () => {
    const { server, store, screen } = start();
    const $actions = [{ uploadProfilePicture: { imageUrl: 'data:image/jpeg;base64,AAAA' } }];
    store.dispatch(Page.updateRoom({ id: 'a', changes: {}, params: { query: { $actions } } }));
    await settled();
    await server.last.fail({ className: 'no-connection', code: 503, message: 'Nothing was changed.' });
    await server.last.fail({ className: 'timeout', code: 408, message: 'Late' });
    const [first, second] = server.calls;
    expect(second!.params.requestId).toBe(first!.params.requestId);
    const busy = 'busy: Uploading file...';
    const asked = ['Nothing was changed.', 'may be saved'].map((reason) => `asked to send again: ${reason}`);
    // The user agrees to the first question, which shows the indicator again, and not to the
    // second. A question takes the place of the failure message, so no 'failed:' follows.
    expect([screen.shown, screen.indicators]).toEqual([[busy, asked[0], busy, asked[1]], 0]);
  });

  it('of a dose carries what its user saw: when the form opened, and after their own changes', async () => {
    const { server, store, screen, read } = start();
    const [first, later] = ['2026-03-02T08:00:00.000Z', '2026-03-02T08:05:00.000Z'];
    const dose = (id: string, currentState: string, updatedAt: string | null = null) => ({
      id,
      currentState,
      updatedAt,
    });
    const seen = () => server.last.params.query?.['$seen'];
    for (const id of ['a', 'b']) server.send('medication-tasks', 'created', dose(id, 'created'));
    const give = (currentState: string, params = {}) =>
      store.dispatch(Page.giveDose({ id: 'a', changes: { currentState }, params }));

    give('pop');
    give('pass'); // before the first is answered
    await settled();
    // Unlike the changes of rooms above, the second dose change is held until the first is
    // answered. Only then can its `$seen` contain the state 'pop' and the new time, instead of
    // 'created'.
    expect([server.calls.length, seen()]).toEqual([1, { a: { currentState: 'created', updatedAt: null } }]);
    await server.last.answer(dose('a', 'pop', first));
    expect(seen()).toEqual({ a: { currentState: 'pop', updatedAt: first } });
    await server.last.fail({
      className: 'conflict',
      message: 'Dana Ortiz omitted it.',
      data: { outdated: [dose('a', 'omit', later)] },
    });
    expect(screen.shown).toEqual(['failed: Dana Ortiz omitted it.']);
    // The conflict's `outdated` records go into the store, so the screen shows the colleague's
    // entry without another request.
    expect(read(entitySelectors('medicationTasks').selectEntities)['a']!.currentState).toBe('omit');

    // The store already holds 'omit', but the form was opened on 'pop'. The `seen` of the event
    // takes precedence, so the server can notice that the user decided on an older state.
    give('pass', { seen: [dose('a', 'pop', first)], errorMessages: { message: 'An error occurred' } });
    await settled();
    expect(seen()).toEqual({ a: { currentState: 'pop', updatedAt: first } });
    await server.last.fail({ className: 'conflict', message: 'Dana Ortiz omitted it.' });
    expect(screen.shown.at(-1)).toBe('failed: Dana Ortiz omitted it.');
    store.dispatch(Page.giveDoses({ changes: [{ id: 'a' }, { id: 'b' }] }));
    await settled();
    expect(Object.keys(seen() as object)).toEqual(['a', 'b']);
  });

  it('from before a clearing brings nothing into the new store, and a saved change is not told as lost', async () => {
    const { server, screen, store, read } = start();
    store.dispatch(Page.loadRooms());
    store.dispatch(Page.updateRoom({ id: 'a', changes: {}, params: { loading: 'Saving' } }));
    await settled();
    store.dispatch(AppActions.clearStore());
    for (const call of server.calls) await call.answer([{ id: 'a' }]);
    expect([read(rooms.selectIds), read(rooms.selectLoading), screen.indicators]).toEqual([[], false, 0]);
    // The update had been sent and was answered, so there is neither a success nor a failure to
    // tell; only its indicator is closed.
    expect(screen.shown).toEqual(['busy: Saving']);
  });

  it('that was not sent before a clearing is not sent into another facility', async () => {
    const { server, screen, store } = start();
    store.dispatch(Page.uploadPlan({ id: 'a', file: 'plan' }));
    await settled();
    store.dispatch(AppActions.clearStore());
    // The preparation ends after the clearing. Nothing has left the device at this point, so the
    // message can state that nothing was changed, unlike after a timeout.
    prepared['plan']!();
    await settled();
    expect(server.calls).toEqual([]);
    expect(screen.shown).toEqual(['failed: You left before this could be sent. Nothing was changed.']);
  });

  it('whose page throws in a callback counts as what it was', async () => {
    const { server, screen, store } = start();
    const onSuccess = () => {
      throw new Error('a fault in the page');
    };
    store.dispatch(Page.updateRoom({ id: 'a', changes: {}, params: { loading: 'Saving', toast: 'Saved', onSuccess } }));
    await settled();
    await server.last.answer({ id: 'a' });
    // The error of the callback comes after the reply and must not turn a saved change into a
    // failure: the toast stays and no 'failed:' is added.
    expect([screen.shown, screen.indicators]).toEqual([['busy: Saving', 'toast: Saved'], 0]);
  });

  it('drops what the server no longer has, but not what is newer than its answer', async () => {
    const { server, store, read } = start();
    const tasks = entitySelectors('careTasks');
    for (const id of ['planned away', 'changed', 'kept'])
      server.send('care-tasks', 'created', { id, residentId: 'r1' });
    server.send('care-tasks', 'created', { id: 'of another', residentId: 'r2' });
    // A detached request leaves the list alone: it does not set the loading state, and its empty
    // reply must not remove the four tasks.
    store.dispatch(Page.countTasks());
    expect(read(tasks.selectLoading)).toBe(false);
    await server.last.answer(page([])); // a number can't take the place of a list
    store.dispatch(Page.getTasks({ params: { query: { residentId: 'r1' } } }));
    server.send('care-tasks', 'patched', { id: 'changed', currentState: 'completed' });
    server.send('care-tasks', 'created', { id: 'new', residentId: 'r1' });
    await server.last.answer(page([{ id: 'kept' }]));
    // Only 'planned away' goes: it matches the query, is missing from the reply and was not
    // touched since the request. 'changed' and 'new' had events after it was sent, and 'of
    // another' has a resident who was not asked about.
    expect(read(tasks.selectIds).toSorted()).toEqual(['changed', 'kept', 'new', 'of another']);
  });

  it('for one record drops what no longer belongs to it, and nothing of others', async () => {
    const { server, store, read } = start();
    const documents = ['d1', 'd2'].map((id) => ({ id, participants: [{ id: `of ${id}`, documentId: id }] }));
    for (const document of documents) server.send('documents', 'created', document);
    store.dispatch(Page.fetchDocument({ id: 'd1', params: { query: { $eager: { participants: true } } } }));
    // The empty list is an answer about the participants of 'd1' alone, so 'of d1' is dropped
    // while 'of d2' stays.
    await server.last.answer({ id: 'd1', participants: [] });
    expect(read(entitySelectors('documentParticipants').selectIds)).toEqual(['of d2']);
    expect(read(entitySelectors('documents').selectIds)).toEqual(['d1', 'd2']);
  });

  it('for a record that is gone takes it off the screen', async () => {
    const { server, store, read } = start();
    server.send('rooms', 'created', { id: 'a' });
    store.dispatch(Page.fetchRoom({ id: 'a' }));
    // A 'not-found' is a failure of the read, but it also proves that the stored record is
    // outdated, so the record is removed from the store.
    await server.last.fail({ className: 'not-found', message: 'Gone' });
    expect(read(rooms.selectIds)).toEqual([]);
  });
});
