/*
 * Checks the page events of the whole store against a fake server. The imports without names
 * matter: running those files makes their events known to `pageRequests`, from which the second
 * test takes its list. The first test therefore compares the imports with the files in the folder.
 * The second dispatches each event and checks the calls that arrive, and the third checks the
 * types of the actions that follow a failure.
 */
import { TestBed } from '@angular/core/testing';
import { ScannedActionsSubject } from '@ngrx/store';
import { pageRequests } from '../data/requests/page-events';
import { settled } from '../data/testing/fake-server';
import { startStore } from '../data/testing/store';
import knownEvents from './page-events.json';
import './care/care-pages';
import './communication/announcements';
import './communication/notifications';
import './contacts/medical-professionals';
import './contacts/pharmacies';
import './documents/document-templates';
import './documents/documents';
import './facility/facility-pages';
import './facility/operator';
import './logs/activities';
import './logs/behaviors';
import './logs/log-events';
import './logs/logs-page';
import './logs/symptoms';
import './medication-administration/destructions';
import './medication-administration/medication-pass';
import './medication-administration/prns';
import './medications/inventory-pages';
import './medications/medications';
import './notebook/events';
import './notebook/shift-notes';
import './ordering/orders';
import './ordering/pharmacy-messages';
import './overview/metrics';
import './reports/resident-reports';
import './residents/resident-groups';
import './residents/resident-records';
import './residents/residents';
import './session/portal-visitor';
import './session/user-profile';
import './shared/route-loading';
import './staff/roles';
import './staff/staff-groups';
import './staff/staff';

/** Tests run on Node.js, but the app is compiled without its types. */
declare const process: { getBuiltinModule(name: string): any };

// Without this test, the events of a file that nobody imported here could go unchecked, and the
// next test would still pass.
it('all files with page events are imported here', () => {
  const { globSync, readFileSync } = process.getBuiltinModule('node:fs');
  const read = (file: string): string => readFileSync(`src/store/${file}`, 'utf8');
  // The paths are relative to `src/store`, like the imports above, and files that end in
  // `.spec.ts` are left out.
  const files: string[] = globSync('**/!(*.spec).ts', { cwd: 'src/store' });
  const imported = read('page-events.spec.ts');
  // Compares text, so the import has to be written with single quotes and without the extension:
  // 'staff/roles.ts' is looked for as './staff/roles'.
  const isMissing = (file: string) =>
    read(file).includes('pageEvents(') && !imported.includes(`'./${file.slice(0, -3)}'`);
  expect(files.filter(isMissing)).toEqual([]);
});

it('every page event reaches its service, once, by the text that analytics and support know', async () => {
  const { server, store } = startStore();
  const types = [...pageRequests.keys()].filter((type) => !type.startsWith('[Test '));
  const record = { name: 'x' };
  const medication = { id: '1', pharmacyId: '2' };
  // One payload serves all events, so it has the fields of many kinds: `changes` for updates,
  // `due` and `open` for the progress of a day. `never` contains `$and` so that its find is left
  // out of `calls` below. An event that reads a new field needs it here.
  const payload = {
    id: '1',
    changes: record,
    data: { id: '1' },
    reply: record,
    facilityUser: record,
    insurance: record,
    due: {},
    open: {},
    never: { $and: [] },
  };
  for (const type of types) {
    const file = new File(['x'], 'x.pdf');
    const queue = () => ({ toOrder: [medication], leftOut: [] });
    // another record each time: the next change of one may wait for the one before
    store.dispatch({ type, ...payload, id: type, file, medication, queue, params: { query: { type } } });
  }
  // how far a day is takes four counts, and who had no bowel movement two; the first has no further conditions
  const calls = () => server.calls.filter(({ params: { query } }) => !query?.['$and']);
  // Waits for at least as many calls, not for the exact number, so that a surplus call shows up by
  // name in the comparison below and not as a timeout.
  await expect.poll(() => calls().length).toBeGreaterThanOrEqual(types.length);
  await settled();
  // `userAction` holds the type of the event that caused the call, which is how calls and events
  // are matched.
  const sent = calls().map(({ method, path, params }) => [params.userAction, `${method} ${path}`]);
  // Sorted, because the calls may arrive in another order. Comparing lists finds an event that
  // sent nothing as well as one that sent two calls.
  expect(sent.map(([type]) => type).sort()).toEqual(types.sort());
  // new events need no line there
  expect(Object.fromEntries(sent)).toMatchObject(knownEvents);
  // Each event was dispatched with its type in the query, so a call without it comes from a
  // request that doesn't pass the query on. A new one has to be added to this list.
  const withoutQuery = calls().filter(({ params: { query } }) => !query?.['type']);
  expect(withoutQuery.map(({ params }) => params.userAction).sort()).toEqual([
    '[Facility User List Page] Resend User Invite',
    '[Medications To Order List Page] Order Queued Medications',
    '[New Facility User Modal] Find User By Email',
    '[Notification Push] Notification Received',
  ]);
});

it('a failure has the text that support knows, also where that leaves the rule', async () => {
  const { server, store } = startStore();
  const types: string[] = [];
  // The subject doesn't replay earlier actions, so the subscription comes before the first
  // dispatch.
  TestBed.inject(ScannedActionsSubject).subscribe(({ type }) => types.push(type));
  for (const type of [
    '[Resident Medication Tasks Page] Give Medication',
    '[Resident Medication Tasks Page] Give All Medications',
    '[Resident Behaviors Page] getBehaviorMetrics',
  ]) {
    // The failure is named after the request and not after the event: 'Give Medication' ends in
    // 'Update Medication Task Fail'.
    store.dispatch({ type, id: 't1', changes: [{ id: 't1' }] } as never);
    // The call has to be sent before `server.last` can fail it.
    await settled();
    await server.last.fail({ message: 'no' });
  }
  expect(types.filter((type) => type.endsWith('Fail'))).toEqual([
    '[Medication Tasks API] Update Medication Task Fail',
    '[Medication Tasks API] Update Multiple Medication Tasks Fail',
    '[Behaviors API] Get Behavior Metrics Fail',
  ]);
});
