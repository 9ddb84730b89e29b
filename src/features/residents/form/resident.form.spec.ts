/*
 * Drives the resident form through a rendered screen and a fake server, then checks the room list
 * on its own. Most cases open the form with a stored resident, type or choose by label, press
 * Update and compare the requests that `writes()` finds in the server's log. The clock is fixed,
 * because the rules for a moment of death depend on the present time at the facility. Questions
 * put to the user end up in `world.told`, and `world.answers.yes` decides how they are answered.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngrx/store';
import type { ProposedChange, Resident, Room } from '../../../data/entities/records';
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import VrmResidentForm from './resident.form';
import { roomOptions } from './rooms';
import { added } from '../../../data/testing/store';

/**
 * Other cases build on these values: room "a" is the one in the store, and 68 inches become 173
 * when the form is switched to metric, since 68 × 2.54 = 172.72.
 */
const harold = {
  id: 'r1',
  firstName: 'Harold',
  lastName: 'Lindqvist',
  genderId: 'male',
  birthDate: '1941-08-03T07:00:00.000Z',
  ssn: '078-05-1120',
  heightUnitId: 'in',
  height: 68,
  statusId: 'active',
  roomId: 'a',
  continenceStatus: null,
} as Partial<Resident> as Resident;

describe('the form of a resident', () => {
  let world: ReturnType<typeof startForms>;
  // Leaves out `find` requests, so lists that load and doses that are counted don't show up as
  // changes.
  const writes = () => world.server.calls.filter(({ method }) => method !== 'find');
  const open = (inputs: object) => FormScreen.open(VrmResidentForm, { ...inputs });

  beforeEach(() => {
    // Only `Date` is faked, so timers and promises still run and awaited steps can finish. The
    // instant is 8 PM on March 10 at the facility, although it is already March 11 in UTC.
    vi.useFakeTimers({ now: new Date('2024-03-11T03:00:00Z'), toFake: ['Date'] });
    world = startForms();
    const store = TestBed.inject(Store);
    store.dispatch(added('residents', [harold]));
    store.dispatch(added('rooms', [{ id: 'a', identifier: '101', capacity: 2 } as Room]));
  });
  afterEach(() => {
    vi.useRealTimers();
    document.body.replaceChildren();
  });

  it('sends what was changed in the section shown, and checks no other', async () => {
    const screen = await open({ resident: harold, section: 'basic' });
    await screen.type('Last Name', 'Lindquist');
    await screen.press('Metric');
    await screen.press('Update');
    // The comparison covers the whole payload, so a field that was not touched would fail it. The
    // height is in it because the change of unit converted the number.
    expect(writes().map(({ data }) => data)).toEqual([{ lastName: 'Lindquist', heightUnitId: 'cm', height: 173 }]);
  });

  it('hides the social security number from whoever may not see it', async () => {
    // Must come before the form opens, because the permission is read once while the fields are
    // built.
    world.denied.add('resident.residents.viewPrivate');
    expect((await open({})).has('SSN')).toBe(false);
  });

  it('asks for a keyword before a death or a discharge, and tells the server from when on nothing counts', async () => {
    const screen = await open({ resident: harold, section: 'facility' });
    await screen.choose('Status', 'Deceased');
    await screen.press('Update');
    // Deceased without a moment of death fails validation, so the user is told just that: no
    // keyword is asked for and nothing is written.
    expect([world.told, writes()]).toEqual([['Some fields appear to be invalid'], []]);

    // Twenty minutes pass with the form open. The time filled in below has to be 20:20, not the
    // 20:00 at which the form was opened.
    vi.setSystemTime(new Date('2024-03-11T03:20:00Z'));
    document.dispatchEvent(new Event('visibilitychange')); // the clock looks again
    await screen.stable();
    await screen.type('Death Date', '2024-03-10');
    expect(screen.field('Death Time').value).toBe('20:20');
    // Five minutes ago is accepted. 21:15 is 55 minutes ahead: the field keeps it, but the date
    // gets a note.
    await screen.type('Death Time', '20:15');
    expect(screen.field('Death Time').value).toBe('20:15');
    await screen.type('Death Time', '21:15');
    expect([screen.field('Death Time').value, screen.note('Death Date')]).toEqual([
      '21:15',
      "Date and time can't be in the future",
    ]);

    await screen.type('Death Date', '2024-03-09');
    await screen.type('Death Time', '23:30');
    // The first round declines the question, the second accepts it.
    world.answers.yes = false;
    const update = async () => {
      await screen.press('Update');
      // The form counts doses with two requests and asks its question after both are answered. The
      // second round counts again, so the last two calls are the ones still open. Two totals of 2
      // make the 4 doses in the message.
      const counts = world.server.calls.filter(({ path }) => ['medication-mars', 'prns'].includes(path)).slice(-2);
      for (const call of counts) await call.answer({ total: 2, data: [] });
      await screen.stable();
    };
    await update();
    expect(world.told.at(-1)).toMatch(/^DELETE RECORDS: .*<b>Saturday, March 9, 2024 at 11:30 PM<\/b>/s);
    expect(world.told.at(-1)).toContain('4 recorded doses since then will be deleted.');
    // Declining writes nothing and leaves the form open, so the same input can be submitted again.
    expect([writes(), world.result()]).toEqual([[], 'open']);

    world.answers.yes = true;
    await update();
    // 11:30 PM on March 9 is still standard time, eight hours behind UTC. The clocks change that
    // night, which is why the evening of March 10 above is only seven hours behind.
    const deceasedAt = '2024-03-10T07:30:00.000Z';
    expect(writes()[0]).toMatchObject({
      data: { statusId: 'deceased', deceasedAt },
      params: { query: { $actions: [{ deactivateResident: { deactivatedAt: deceasedAt } }] } },
    });
  });

  it('does not ask again about a death that is known, and brings back who was discharged by mistake', async () => {
    // This id is not in the store, so the form works with the record it was given.
    const discharged = { ...harold, id: 'r2', statusId: 'discharged', dischargedAt: '2024-03-01T20:00:00.000Z' };
    const screen = await open({ resident: discharged, section: 'facility' });
    await screen.choose('Room', 'Unassigned');
    await screen.press('Update');
    expect([world.told, writes()[0]?.data]).toEqual([[], { roomId: null }]);
    // After a failed request the form keeps what was changed. The next Update therefore sends the
    // room again together with the status.
    await world.server.last.fail(new Error('Line is down'));
    await screen.choose('Status', 'Active');
    await screen.press('Update');
    expect(writes()[1]?.data).toEqual({ roomId: null, statusId: 'active', dischargedAt: null });
  });

  it('takes over what a pharmacy proposes, and marks the proposal as applied', async () => {
    // One of these four counts as a change: the first name equals the stored one, the empty last
    // name is dropped, and the phone is not among the fields that can be proposed.
    const changes = { firstName: 'Harold', middleName: 'Emil', lastName: null, phone: '2135550100' };
    const proposedChange = { id: 'p1', action: 'update', changes } as Partial<ProposedChange>;
    const screen = await open({ resident: harold, section: 'basic', proposedChange });
    expect(screen.text('vrm-diff')).toBe('Middle Name N/A becomes Emil');
    await screen.press('Update');
    expect(writes()[0]).toMatchObject({
      data: { middleName: 'Emil' },
      params: { query: { $actions: [{ updateProposedChange: { proposedChangeId: 'p1' } }] } },
    });
  });
});

it('shows each room as full as it will be once the form is saved', () => {
  const rooms = [
    { id: 'a', identifier: '101', capacity: 2 },
    { id: 'b', identifier: '102', capacity: 2 },
    { id: 'c', identifier: '103', capacity: 1 },
  ] as Room[];
  // Active unless stated otherwise, because other residents take no place in a room.
  const living = (id: string, roomId: string, statusId: Resident['statusId'] = 'active') => ({ id, roomId, statusId });
  const residents = [
    living('r1', 'a'),
    living('r2', 'a'),
    living('r3', 'b'),
    living('r4', 'c'),
    living('r5', 'b', 'deceased'),
  ];
  // Here "full" means that the room can't be chosen. "(2/2)" without it is a full room that is the
  // resident's own choice.
  const shown = (lodger: Parameters<typeof roomOptions>[2]) =>
    roomOptions(rooms, residents, lodger).map(({ aside, disabled }) => aside + (disabled ? ' full' : ''));

  // r1 stays: r2 and r1 fill room a, which remains selectable. In b only r3 counts, as r5 is
  // deceased.
  expect(shown(living('r1', 'a'))).toEqual(['(2/2)', '(1/2)', '(1/1) full']);
  // r1 moves: a drops to r2 alone, and b rises to r3 and r1.
  expect(shown(living('r1', 'b'))).toEqual(['(1/2)', '(2/2)', '(1/1) full']);
  // A discharged r1 still has room a selected but takes no place in it.
  expect(shown(living('r1', 'a', 'discharged'))).toEqual(['(1/2)', '(1/2)', '(1/1) full']);
  // a new resident, and one who returns
  expect(shown({ roomId: null, statusId: 'active' })).toEqual(['(2/2) full', '(1/2)', '(1/1) full']);
  // r5 is deceased in the list but active in the form, so b counts r3 and r5.
  expect(shown(living('r5', 'b'))).toEqual(['(2/2) full', '(2/2)', '(1/1) full']);
});
