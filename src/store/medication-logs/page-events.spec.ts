/*
 * Checks the link between page events and server calls against two tables of text. The tables are
 * unfolded into lines of the form `method path [page] name`; the part from the bracket on is
 * dispatched as an action type, and the whole line is compared with what the fake server received.
 * A second test lets some requests fail and compares the types of the actions that follow. The
 * tables are read while the module loads, so a malformed entry stops both tests.
 */
import { TestBed } from '@angular/core/testing';
import { ScannedActionsSubject } from '@ngrx/store';
import { settled } from '../../data/testing/fake-server';
import { startStore } from '../../data/testing/store';
import { medicationLogRequests } from './medication-logs';

/** What each page asks of the server, by the texts that analytics and support know. */
const pages = `
Activities Form Page: create activities Create Activity; patch activities Update Activity
Activities List Page: find activities Load Activities; remove activities Delete Activity
Activity Log Info Modal: find residents Get Residents
Activity Log Modal: find activity-logs Get Activity Logs; find residents Get Residents
Behavior Modal: create behaviors Create Behavior; patch behaviors Update Behavior
Dashboard General Notes Page: create shift-notes Create Shift Note; find shift-notes Get Shift Notes, Load Shift
   Notes, Refresh Shift Notes; patch shift-notes Update Shift Note; remove shift-notes Delete Shift Note
Dashboard Medication Destruction Page: create medication-destructions Create Medication Destruction; find
   medication-destruction-items Load Medication Destruction Items; find medication-destructions Load Medication
   Destructions; patch medication-destructions Update Medication Destruction; remove medication-destruction-items
   Delete Medication Destruction Item; remove medication-destructions Delete Medication Destruction
Dashboard PRN Medications Page: create prns Create Prn; find prns Get Dashboard Prn Medications Page Info; patch
   prns Clear Prn Response, Update Prn; remove prns Delete Prn
Destruction Method Form Page: create destruction-methods Create Destruction Method; patch destruction-methods Update
   Destruction Method
Destruction Methods List Page: remove destruction-methods Delete Destruction Method
Expired Inventory Items Page: find medication-inventory-items Load Expired Inventory Items, Load Expiring Inventory
   Items; find medications Load Medications; patch medication-inventory-items Mark Inventory Empty
Facility Contacts Page: get facilities Fetch Facility; patch medical-professionals Archive Medical Professional,
   Merge Medical Professionals; patch pharmacies Merge Pharmacies; remove pharmacies Delete Pharmacy
Give PRN Form: find facility-users Load Facility Users; find prns Get Previous Prns; find residents Get Residents
   And Prns
Inventory Item Count Modal: create medication-inventory-item-counts Create Medication Inventory Item Count; patch
   medication-inventory-item-counts Update Medication Inventory Item Count
Inventory Item Destruction Modal: create medication-destruction-items Create Medication Destruction Items
Inventory Item Detail Page: get medication-inventory-items Fetch Medication Inventory Item; patch
   medication-inventory-items Change Current Inventory, Mark Inventory Empty, Mark Inventory Not Empty; remove
   medication-inventory-item-counts Delete Medication Inventory Item Count; remove medication-inventory-items Delete
   Medication Inventory Item
Inventory Picker Page: patch medication-inventory-items Change Inventory Item
Logs Page: create resident-log-types Turn On Log; find resident-log-types Get Resident Log Types; remove
   resident-log-types Turn Off Log
Medical History Form Page: create medical-histories Create Medical History; patch medical-histories Update Medical
   History
Medical Professional Form: create medical-professionals Create Medical Professional; patch medical-professionals
   Update Medical Professional; patch proposed-changes Reject Proposed Change
Medical Professional Info Modal: get medical-professionals Fetch Medical Professional
Medical Professionals Manager: create resident-medical-professionals Add Resident Medical Professional; find
   medical-professionals Load Medical Professionals; remove resident-medical-professionals Remove Resident Medical
   Professional
Medication Destruction From: patch medication-destructions Update Medication Destruction
Medication Destruction Item From: create medication-destruction-items Create Medication Destruction Items; find
   medication-inventory-items Load Inventory Items; find medications Load Medications; find residents Load
   Residents; patch medication-destruction-items Update Medication Destruction Item
Medication Detail Info Page: find medications Fetch Medication Detail Page Info; patch medications Activate
   Medication, Delete Script Image, Discontinue Medication, Flag Medication For Ordering, Hold Medication, Unflag
   Medication For Ordering, Upload Script Image; remove medications Delete Medication
Medication Detail Inventory Page: find medications Fetch Medication Detail Page Info; patch
   medication-inventory-items Change Current Inventory, Mark Inventory Empty, Mark Inventory Not Empty; remove
   medication-inventory-items Delete Medication Inventory Item
Medication Form Modal: create medications Create Medication; find medical-professionals Load Medical Professionals;
   patch medications Update Medication; patch proposed-changes Reject Proposed Change
Medication List Page: find medications Load Resident Medications; patch medications Bulk Flag To Order, Bulk Unflag
   To Order
Medication Mar Summary Page: find medications Load Mar Summary
Medication Mars Action Modal: patch medication-tasks Change Current State
Medication Order Details Page: get medication-orders Fetch Medication Order; patch medication-orders Cancel
   Medication Order, Resend Medication Order; remove medication-orders Delete Medication Order
Medication Orders List Page: find medication-orders Load Medication Orders; patch medication-orders Cancel
   Medication Order, Resend Medication Order; remove medication-orders Delete Medication Order
Medication Pending Order Item: patch medication-order-items Cancel Medication Order Item; remove
   medication-order-items Delete Medication Order Item
Medication Receiving Page: find pharmacy-api-messages Load Pharmacy Api Messages; patch pharmacy-api-messages Change
   Pharmacy Api Message Relation; patch proposed-changes Reject Proposed Change
Medication Receiving Table: patch pharmacy-api-messages Accept Pharmacy Api Messages, Change Pharmacy Api Message
   Relation, Reject Pharmacy Api Messages; patch proposed-changes Update Proposed Change
Medications To Order List Page: create medication-orders Order Queued Medications; find medications Get Medications
   To Order List Page Info
Missed Bowel Movements Page: find bm-logs Load Missed Bowel Movements; find residents Get Residents
Missed Medication Tasks Page: find medication-tasks Load Medication Tasks; patch medication-tasks Change Medication
   Task State
Narcotic Count List Page: find medications Get Medications; patch medication-inventory-items Mark Inventory Empty;
   remove medication-inventory-item-counts Delete Medication Inventory Item Count
New Medication Inventory Form: create medication-inventory-items Create Medication Inventory Item; find
   medication-inventory-items Get Last Medication Inventory Item; find pharmacies Load Pharmacies; find
   resident-medical-professionals Get Resident Medical Professionals; patch medication-inventory-items Update
   Medication Inventory Item
PRN Response Form: find facility-users Load Facility Users
Pharmacy Form Page: create pharmacies Create Pharmacy; patch pharmacies Update Pharmacy
Pharmacy Info Page: remove pharmacies Delete Pharmacy
Prn Form Page: find residents Get Residents and PRNs
Prn Mar Detail Page: get prns Fetch Prn; patch prns Update PRN; remove prns Delete PRN
Prn Mar List Page: find prns Get Prns, Load Prns; patch prns Update Prn
Resident Behavior Log Page: find behaviors Get Behaviors
Resident Behaviors Page: find behaviors getBehaviorMetrics, getBehaviors; patch behaviors archiveBehavior,
   unarchiveBehavior; remove behaviors deleteBehavior
Resident Medication Tasks Page: find medication-tasks Get Medication Tasks; patch medication-inventory-items Mark
   Inventory Empty; patch medication-tasks Give All Medications, Give Medication, Omit All Medications, Omit
   Medication, Prep All Medications, Prep Medication, Undo Give All Medications, Undo Give Medication, Undo Omit All
   Medications, Undo Omit Medication, Undo Prep All Medications, Undo Prep Medication; patch medications Flag For
   Ordering, Unflag For Ordering
Routine Mar Detail Page: get medication-tasks Fetch Medication Task; patch medication-mars Change MAR Performed By;
   patch medication-tasks Change Current State
Routine Mar List Page: find medication-inventory-items Get Medication Inventory Items; find medication-tasks Get
   Medication Tasks, Load Medication Tasks; patch medication-tasks Change Current State
Routine Medications Page: find medication-tasks Get Medication Tasks
Shift Note Log Form Page: create shift-notes Create Shift Note; patch shift-notes Update Shift Note
Shift Notes List Page: create shift-notes Create Shift Note; find shift-notes Load Shift Notes, Refresh Shift Notes;
   remove shift-notes Delete Shift Note
Symptom Form Page: create symptoms Create Symptom; patch symptoms Update Symptom
Symptoms List Page: create symptoms Create Symptom; remove symptoms Delete Symptom
`;

/** The same for each type of log: its path, its name, its page and its form. */
const logs = `
activity-logs: Activity; Resident Activity Log Page; Activity Log Modal
behavior-logs: Behavior; Resident Behavior Log Page; Behavior Log Modal
blood-pressure-logs: Blood Pressure; Resident Blood Pressure Log Page; Blood Pressure Log Form Page
blood-sugar-logs: Blood Sugar; Blood Pressure Log Page; Blood Sugar Log Form Page
body-check-logs: Body Check; Resident Body Check Log Page; Body Check Log Form Page
bm-logs: Bowel Movement; Bowel Movement Log Page; BM Log Form Page
food-logs: Food; Food Log Page; Food Log Form Page
mood-logs: Mood; Mood Log Page; Mood Log Form Page
oxygen-logs: Oxygen; Oxygen Log Page; Oxygen Log Form Page
position-logs: Position; Position Log Page; Position Log Form Page
seizure-logs: Seizure; Seizure Log Page; Seizure Log Form Page
shower-logs: Shower; Shower Log Page; Shower Log Form Page
sleep-logs: Sleep; Sleep Log Page; Sleep Log Form Page
temperature-logs: Temperature; Resident Temperature Log Page; Temperature Log Form Page
urine-logs: Urine; Urine Log Page; Urine Log Form Page
water-logs: Water; Water Log Page; Water Log Form Page
weight-logs: Weight; Weight Log Page; Weight Log Form Page
`;
/**
 * Screens from which a log of each type can be deleted. They multiply: one more name here expects
 * one more request for each line of the `logs` table.
 */
const screensWithLogs = [
  'Complete Care Task Form Page',
  'Give PRN Form',
  'Medication Mars Action Modal',
  'Missed Medication Tasks Page',
  'Resident Medication Tasks Page',
  'Routine Mar Detail Page',
  'Routine Mar List Page',
];

/**
 * A line break followed by three spaces continues the line above, so `Load Shift` and `Notes` on
 * the next line become `Load Shift Notes`. This has to happen before the split into lines. Each
 * result is the text before the first colon and space and the text after it; a second such colon
 * would cut off the rest, as the callers read just two parts.
 */
const linesOf = (table: string) =>
  table
    .trim()
    .replace(/\n {3}/g, ' ')
    .split('\n')
    .map((line) => line.split(': '));
/**
 * A page may have several calls, parted by semicolons, and a call may have several event names,
 * parted by commas. Both levels are flattened into one line per event.
 */
const ofPages = linesOf(pages).flatMap(([page, calls = '']) =>
  calls.split('; ').flatMap((call) => {
    // The first two words are the method and the path, and the remainder is the list of names. An
    // entry that doesn't fit gives null, and taking it apart then throws, so a page without any
    // calls can't slip through unnoticed.
    const [, method, path, names = ''] = /^(\S+) (\S+) (.*)$/.exec(call)!;
    // For example, `find shift-notes Load Shift Notes, Refresh Shift Notes` under `Shift Notes
    // List Page` gives `find shift-notes [Shift Notes List Page] Load Shift Notes` and the same
    // with `Refresh Shift Notes`. A name therefore can't contain a comma followed by a space.
    return names.split(', ').map((name) => `${method} ${path} [${page}] ${name}`);
  }),
);
/**
 * Each type of log gives 14 lines: seven written out below and one for each of the seven screens.
 * The 17 types make 238 expected requests.
 */
const ofLogs = linesOf(logs).flatMap(([path, texts = '']) => {
  // Page and form are listed and not derived from the name, because their titles follow no single
  // pattern: some begin with `Resident`, and some forms are modals.
  const [name, page, form] = texts.split('; ');
  // One type goes by a short name on its own page only: `Load Bm Logs` there, but `Create Bowel
  // Movement Log` on its form and `Delete Bowel Movement Log` on the other screens.
  const onPage = name === 'Bowel Movement' ? 'Bm' : name;
  // Activities are the exception on the page that shows all logs: it asks for
  // `activity-residents`, whereas the other types are asked for by their own path.
  const overview =
    name === 'Activity'
      ? 'find activity-residents [Logs Page] Get Activity Residents'
      : `find ${path} [Logs Page] Get ${name} Logs`;
  // The short name belongs in the first three lines alone. Using it further down would expect
  // event texts that don't exist.
  return [
    `find ${path} [${page}] Load ${onPage} Logs`,
    `find ${path} [${page}] Get ${onPage} Logs`,
    `remove ${path} [${page}] Delete ${onPage} Log`,
    `create ${path} [${form}] Create ${name} Log`,
    `patch ${path} [${form}] Update ${name} Log`,
    `find ${path} [Give PRN Form] Get ${name} Logs`,
    overview,
    ...screensWithLogs.map((screen) => `remove ${path} [${screen}] Delete ${name} Log`),
  ];
});

// All events are dispatched to one store, so this also shows that an event doesn't set off the
// request of another one.
it('every page event reaches its service, once', async () => {
  const { server, store } = startStore({ requests: medicationLogRequests });
  const medication = { id: '1', pharmacyId: '2' };
  // One payload has to serve all kinds of events, so it carries an id and changes as well as a
  // medication and a queue. The queue is a function that returns the medications, not the list
  // itself.
  const queue = () => [medication];
  for (const event of [...ofPages, ...ofLogs]) {
    // The method and path before the bracket are only expected, never dispatched: `patch prns [Prn
    // Mar Detail Page] Update PRN` is sent as `[Prn Mar Detail Page] Update PRN`.
    const type = event.slice(event.indexOf('['));
    // The type is also put into the query, so that two finds on the same path, such as `Load Prns`
    // and `Get Prns`, still differ in what they ask.
    store.dispatch({ type, id: '1', changes: {}, medication, queue, params: { query: { type } } });
  }
  // The calls are read only after the pending work has run; earlier, some could still be missing.
  await settled();
  // The text of the event has to arrive with the request as `userAction`, so this compares not
  // just the address but also which event caused the call.
  const sent = server.calls.map(({ method, path, params }) => `${method} ${path} ${params.userAction}`);
  // Sorting makes the order of sending irrelevant but keeps duplicates: a request that goes out
  // twice leaves one line too many and fails the comparison.
  expect(sent.sort()).toEqual([...ofPages, ...ofLogs].sort());
  // Covers the other direction. A request that is registered but has no line in the tables isn't
  // set off above, and makes this count larger than the number sent.
  expect(medicationLogRequests).toHaveLength(sent.length);
});

// The text of a failure names the service and the operation, not the page. Giving one dose and
// giving all are both patches of `medication-tasks`, yet their failures read differently.
it('a failure has the text that support knows, also where that leaves the rule', async () => {
  const { server, store } = startStore({ requests: medicationLogRequests });
  const types: string[] = [];
  // The subscription comes before the first dispatch, because this subject doesn't replay earlier
  // actions. It reports them after the reducers have run.
  TestBed.inject(ScannedActionsSubject).subscribe(({ type }) => types.push(type));
  for (const type of [
    '[Resident Medication Tasks Page] Give Medication',
    '[Resident Medication Tasks Page] Give All Medications',
    '[Resident Behaviors Page] getBehaviorMetrics',
  ]) {
    // The types are plain strings here, so the cast lets one payload pass for all three events.
    store.dispatch({ type, id: 't1', changes: [{ id: 't1' }] } as never);
    await settled();
    // `last` is the newest call, so the events go one at a time: dispatch, wait until the call is
    // there, then fail it.
    await server.last.fail({ message: 'no' });
  }
  // The filter drops the dispatched page events and whatever else passed through. The order counts
  // here, and is that of the loop above.
  expect(types.filter((type) => type.endsWith('Fail'))).toEqual([
    '[Medication Tasks API] Update Medication Task Fail',
    '[Medication Tasks API] Update Multiple Medication Tasks Fail',
    '[Behaviors API] Get Behavior Metrics Fail',
  ]);
});
