/*
 * Tests the forms for appointments and incident reports the way a user meets them: a test opens a
 * form, types and presses, then checks the screen and what the fake server was sent. `world` is
 * made anew for each test and holds the store and the server. Residents are put into the store
 * before a form opens, as the forms offer them from there.
 */
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import VrmAppointmentModal from './appointment.form';
import VrmIncidentReportModal from './incident-report.form';
import { added } from '../../../data/testing/store';

let world: ReturnType<typeof startForms>;
beforeEach(() => {
  // Only `Date` is faked, so timers run as usual. By the times expected below, it is 11:00 on the
  // facility's clock.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-03-10T18:00:00Z') });
  world = startForms();
  const residents = [
    { id: 'r1', firstName: 'Ann', lastName: 'Lee', statusId: 'active' },
    { id: 'r2', firstName: 'Bo', lastName: 'Kim', statusId: 'discharged' },
  ];
  world.store.dispatch(added('residents', residents as never));
});
afterEach(() => {
  // The tests search the whole document for options, and would otherwise find those of an earlier
  // test.
  document.body.replaceChildren();
  vi.useRealTimers();
});

/**
 * The first request that saves, or `undefined` if there was none. A test that saves twice has to
 * look at `server.last` instead.
 */
const sent = () => world.server.calls.find(({ method }) => ['create', 'patch'].includes(method));

it('an appointment from the dashboard asks for the resident, and only offers who lives here', async () => {
  const screen = await FormScreen.open(VrmAppointmentModal);
  await screen.type('Title', 'Dentist');
  await screen.press('Create');
  expect([screen.note('Resident'), sent()]).toEqual(['Required', undefined]);
  await screen.tick('Resident');
  const options = [...document.querySelectorAll('[role=option] .name')].map(({ textContent }) => textContent!.trim());
  expect(options.filter((name) => /Ann|Bo/.test(name))).toEqual([expect.stringContaining('Ann Lee')]);
  document.querySelector<HTMLElement>('[role=option]')!.click();
  await screen.type('Start Date', '2024-03-10');
  await screen.type('Start Time', '23:15');
  await screen.press('Create');
  // The facility is seven hours behind UTC, so 23:15 is 06:15 on the next day. An hour later would
  // be past midnight, so the end stops at 23:59, which is 06:59 UTC.
  const times = { startAt: '2024-03-11T06:15:00.000Z', endAt: '2024-03-11T06:59:00.000Z' };
  expect(sent()!.data).toMatchObject({ residentId: 'r1', title: 'Dentist', ...times });
  // `endTime` exists only within the form and is sent as part of `endAt`.
  expect(sent()!.data).not.toHaveProperty('endTime');
});

it('a long list of residents finds middle names, without showing them', async () => {
  // Only the first of these 13 has a middle name, so the search below can match just "Okonkwo 0".
  const names = ['Ada', ...Array<null>(12).fill(null)];
  const more = names.map((middleName, at) => ({
    id: `more${at}`,
    statusId: 'active',
    firstName: 'Mae',
    middleName,
    lastName: `Okonkwo ${at}`,
  }));
  world.store.dispatch(added('residents', more as never));
  const screen = await FormScreen.open(VrmAppointmentModal);
  await screen.tick('Resident');
  const search = document.querySelector<HTMLInputElement>('input[role=combobox]')!;
  search.value = 'okonkwo ada';
  search.dispatchEvent(new Event('input'));
  await screen.stable();
  const found = [...document.querySelectorAll('[role=option] .name')].map(({ textContent }) => textContent!.trim());
  // The text would not contain this if "Ada" stood between the names.
  expect(found).toEqual([expect.stringContaining('Mae Okonkwo 0')]);
});

it('an appointment ends an hour after its start, whatever that was while it was typed, until somebody chooses an end', async () => {
  const screen = await FormScreen.open(VrmAppointmentModal, { residentId: 'r1' });
  // Types the starts one after the other, but reads the end only after the last.
  const endAfter = async (...starts: string[]) => {
    for (const start of starts) await screen.type('Start Time', start);
    return screen.field('End Time').value;
  };
  expect(await endAfter('15:10')).toBe('16:10');
  // The start at 21:30 suggests 22:30. If the form took its own suggestion for a choice, that
  // would stay, as it is later than 09:30.
  expect(await endAfter('21:10', '21:30', '09:30')).toBe('10:30');
  await screen.type('End Time', '12:00');
  // The chosen 12:00 is too early for a start at 22:00, but it is not forgotten and returns with
  // the start at 10:00.
  expect([await endAfter('22:00'), await endAfter('10:00')]).toEqual(['23:00', '12:00']);
});

it('an appointment that moves to another day keeps its end, and its resident', async () => {
  const times = { startAt: '2024-03-08T18:00:00.000Z', endAt: '2024-03-08T18:30:00.000Z' };
  const event = { id: 'a1', residentId: 'r2', title: 'Dentist', description: null, ...times };
  const screen = await FormScreen.open(VrmAppointmentModal, { event });
  // The event already names its resident, who is discharged and would not be offered.
  expect(screen.has('Resident')).toBe(false);
  await screen.type('Start Date', '2024-03-11'); // the clocks have changed since
  await screen.press('Update');
  // It is 10:00 to 10:30 on the facility's clock before and after, but 18:00 UTC has become 17:00.
  // The end is sent although nobody touched it, because its day follows the start.
  expect(sent()!.data).toEqual({ startAt: '2024-03-11T17:00:00.000Z', endAt: '2024-03-11T17:30:00.000Z' });
});

it('a corrected report does not mention its residents, so that a colleague may change them meanwhile', async () => {
  const links = ['r1', 'r2'].map((residentId) => ({ id: residentId, incidentReportId: 'i1', residentId }));
  const report = {
    status: 'new',
    recordedBy: 'u1',
    summary: 'Fall',
    description: 'In the hall',
    witnesses: 'Cook',
    incidentTypes: ['fire'],
  };
  const event = { id: 'i1', occurredAt: '2024-03-08T18:00:00.000Z', notificationRecipients: [], ...report };
  const screen = await FormScreen.open(VrmIncidentReportModal, { event });
  // The event that was passed in lacks its residents. The form requests them when it opens, and
  // gets them here.
  await world.server.calls.find(({ method }) => method === 'get')!.answer({ ...event, incidentReportResidents: links });
  await screen.stable();
  expect(screen.field('Clients/Residents Involved').textContent).toMatch(/Ann Lee,\s+Bo Kim/);
  await screen.type('Short Summary', 'Fell');
  await screen.press('Save');
  // `toEqual` also fails if anything else is sent, such as the unchanged residents.
  expect(sent()!.data).toEqual({ summary: 'Fell' });
  expect(sent()!.params?.query).toEqual({ $actions: [{ submitToLicensing: false }], $was: { summary: 'Fall' } });
});

it('a report names whom it was opened for, also after their death, and who wrote and approved it', async () => {
  const dead = { id: 'r3', firstName: 'Cy', lastName: 'Moe', statusId: 'deceased' };
  world.store.dispatch(added('residents', [dead] as never));
  const screen = await FormScreen.open(VrmIncidentReportModal, { residentId: 'r3' });
  expect(screen.field('Clients/Residents Involved').textContent).toContain('Cy Moe');
  // Unlike an appointment, a report also offers Bo, who is discharged.
  expect(await screen.options('Clients/Residents Involved')).toMatch(/Ann Lee.*Cy Moe.*Bo Kim/s);
  await screen.type('Approved Date', '');
  await screen.press('Save');
  expect([screen.note('Approved Date'), sent()]).toEqual(['Required', undefined]);
});

it('an approval says which version of the report its user has read', async () => {
  const report = { summary: 'Fall', description: 'In the hall', witnesses: 'Cook', incidentTypes: ['fire'] };
  const times = { occurredAt: '2024-03-08T18:00:00.000Z', updatedAt: '2024-03-09T18:00:00.000Z' };
  const event = { id: 'i1', notificationRecipients: [], recordedBy: 'u1', approvedBy: null, ...report, ...times };
  const screen = await FormScreen.open(VrmIncidentReportModal, { event });
  const links = [{ id: 'l1', incidentReportId: 'i1', residentId: 'r1' }];
  await world.server.calls.find(({ method }) => method === 'get')!.answer({ ...event, incidentReportResidents: links });
  await screen.stable();
  await screen.tick('Approved By');
  document.querySelectorAll<HTMLElement>('[role=option]')[1]!.click();
  await screen.stable();
  // unnoticed, ten minutes later
  const rewritten = { ...event, description: 'Hit his head', updatedAt: '2024-03-10T18:10:00.000Z' };
  // Reaches the open form as news from the server. The next save must still name the version that
  // was read, or the server could not tell that the text has changed since.
  world.server.send('incident-reports', 'patched', rewritten);
  await screen.stable();
  const seen = async () => {
    await screen.press('Save');
    return world.server.last.params?.query;
  };
  expect(await seen()).toMatchObject({ $seen: { i1: { updatedAt: times.updatedAt } } });
  expect(world.server.last.data).not.toHaveProperty('approvedAt'); // it is approved by saving
  // The refusal brings the rewritten report along. From then on that one counts as seen, so saving
  // again names its time.
  await world.server.last.fail({ className: 'conflict', data: { outdated: [rewritten] } });
  await screen.stable();
  expect(await seen()).toMatchObject({ $seen: { i1: { updatedAt: rewritten.updatedAt } } });
});
