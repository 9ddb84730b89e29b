/*
 * Checks a text table of page events against the requests that organisationRequests registers. The
 * table is unfolded into one row per event text, with the method and path that the event should
 * lead to. The first test dispatches an action for each row into a store with a fake server and
 * compares the calls that arrive; it then compares the rows with the registrations themselves, so
 * a request added, renamed or dropped in the list needs the same change in the table. The second
 * test needs no store and looks for repeated pairs of event and entity, also across the medication
 * log requests.
 */
import { settled } from '../../data/testing/fake-server';
import { startStore } from '../../data/testing/store';
import { medicationLogRequests } from '../medication-logs/medication-logs';
import { organisationRequests } from './index-of-requests';

/** What each page asks of the server, by the texts that analytics and support know. */
const pages = `
Acknowledgements Modal: find acknowledgements Load Acknowledgements
Address: get residents Fetch Resident; get facilities Fetch Facility; find medications Get Medication
Allergy Form Page: create allergies Create Allergy; patch allergies Update Allergy
Announcement Detail Page: patch announcements Update Announcement; create announcement-replies Create Reply;
   patch acknowledgements Acknowledge Announcement
Announcement Form: create announcements Create Announcement;
   find facility-user-group-members Load Facility User Group Members
Announcements Page: find announcements Get Announcements Page Info, Get Older Announcements;
   remove announcements Delete Announcement;
   patch acknowledgements Acknowledge Announcement
Appointment Modal: create appointments Create Appointment; patch appointments Update Appointment
Car List Page: find care-tasks Load Care Tasks; patch care-tasks Care Task Completed, Care Task State Reset
Care Item Form: create care-plan-items Create Care Plan Item; patch care-plan-items Update Care Plan Item
Care Item Info Page: get care-plan-items Fetch Care Plan Item; patch care-plan-items Discontinue Care Plan;
   remove care-plan-items Delete Care Plan Item
Care Plan Page: find care-plan-items Load Care Plan Items, Get Care Plan Items
Care Task Detail Page: get care-tasks Fetch Care Task; patch care-tasks Care Task Completed, Care Task State Reset
Care Task Info Page: get care-tasks Fetch Care Task; patch care-tasks Care Task Completed, Care Task State Reset
Community Library Modal: find library-collections Load Library Collections;
   find installed-library-collections Load Installed Library Collections
Create Document From Template Page: find document-templates Get Document Templates
Create Packet From Template Modal: find document-template-packets Get Document Template Packets;
   create document-packets Create Document Packets
Dashboard Care Page: find care-tasks Get Care Tasks; patch care-tasks Care Task Completed, Care Task State Reset
Dashboard Overview Page: find appointments Get Appointments;
   find medication-tasks Get Medication Tasks, Get Missed Medication Tasks;
   find care-tasks Get Care Tasks, Get Missed Care Tasks;
   find medication-inventory-item-counts Get Count Discrepancies; find incident-reports Get Incident Reports;
   find prns Get Missed Prns; find bm-logs Get Missed Bowel Movements;
   find medication-inventory-items Get Expired Medications, Get Expiring Medications;
   find medications Get Low Medications; find documents Get Documents
Dashboard Resident Logs Page: find residents Get Residents
Diagnosis Form Page: create diagnoses Create Diagnosis; patch diagnoses Update Diagnosis
Diets Form Page: create diets Create Diet; patch diets Update Diet
Diets List Page: find diets Load Diets; find resident-diets Load Resident Diets; patch diets Archive Diet;
   remove diets Delete Diet
Document Action Menu: patch documents Upload File, Remove File, Renew Document; remove documents Delete Document
Document Details Form Page: patch documents Update Document Form
Document Details Info Page: get documents Fetch Document; patch documents Update Document, Upload File
Document Packet Form Page: create document-packets Create Document Packet;
   patch document-packets Update Document Packet
Document Packets Page: find document-packets Get Document Packets; find documents Get Documents;
   create documents Create Document From Template; remove document-packets Delete Document Packet
Document Participant Manager Page: patch document-participants Update Document Participants
Document Template Details Page: get document-templates Fetch Document Template;
   patch document-templates Upload File, Remove File; remove document-templates Delete Document Template
Document Template Form Page: create document-templates Create Document Template;
   patch document-templates Update Document Template
Document Template Packet Form Page: create document-template-packets Create Document Template Packet;
   patch document-template-packets Update Document Template Packet
Document Tracking Page: find documents Load Documents; find document-templates Get Document Templates;
   create documents Create Document, Create Document From Template
Documents Overview Page: find documents Get Documents; create documents Create Document
Documents Portal Form Shell Page: get forms Fetch Document; patch forms Update Document Form, Upload Document File
Documents Portal Overview Page: find forms Load Documents; patch forms Upload Document File
Edit Facility User Address Form: patch facility-users Update Facility User
Edit Facility User Form: patch facility-users Update Facility User
Events List: find medical-events Load Medical Events; find appointments Load Appointments;
   find incident-reports Load Incident Reports; get incident-reports Generate Incident Report Pdf;
   remove medical-events Delete Medical Event; remove appointments Delete Appointment;
   remove incident-reports Delete Incident Report
Facility Library Page: find document-templates Load Document Templates;
   find document-template-packets Get Document Template Packets;
   create installed-library-collections Install Library Collections;
   patch document-templates Move Documents To Template; remove document-templates Delete Document Template;
   remove document-template-packets Delete Document Template Packet
Facility Modal: patch facilities Update Facility
Facility Profile Page: get facilities Fetch Facility; patch facilities Upload Logo File, Remove Logo File;
   find rooms Load Rooms; remove rooms Delete Room
Facility Role Detail Page: get roles Fetch Role; patch roles Update Role;
   create role-permissions Create Role Permission; remove role-permissions Delete Role Permission
Facility Roles Page: find roles Load Roles; create roles Create Role; remove roles Delete Role
Facility User Detail Page: get facility-users Fetch Facility User;
   patch facility-users Update Facility User, Update Facility User Roles;
   remove facility-user-group-members Delete Facility User Group Member;
   remove facility-user-phones Delete Facility User Phone
Facility User Group Member Picker: find facility-user-group-members Get Facility User Group Members;
   create facility-user-group-members Create Facility User Group Member;
   remove facility-user-group-members Delete Facility User Group Member
Facility User Group Picker: find facility-user-group-members Get Facility User Group Members;
   create facility-user-groups Create Facility User Group
Facility User Group Picker Form Page: create facility-user-group-members Create Facility User Group Member;
   remove facility-user-group-members Delete Facility User Group Member
Facility User Groups Page Route: find facility-user-groups Load Facility User Groups
Facility User List Page: find facility-users Load Facility Users; patch facility-users Resend User Invite
Facility User Phone Detail Page: patch facility-user-phones Update Facility User Phone
Facility User Phone Form: create facility-user-phones Add Facility User Phone
Facility User Select Component: find facility-users Load Facility Users
FacilityUser Group Detail Page: get facility-user-groups Fetch FacilityUserGroup;
   patch facility-user-groups Update FacilityUser Group; remove facility-user-groups Delete Facility User Group
FacilityUser Groups Page: find facility-user-groups Load Facility User Groups;
   remove facility-user-groups Delete Facility User Group
General Settings Page: patch facility-settings Update Facility Setting
Geofence Settings Component: patch facility-settings Update Geofence Setting
Incident Report Modal: create incident-reports Create Incident Report; patch incident-reports Update Incident Report
Medical Event Modal: create medical-events Create Medical Event; patch medical-events Update Medical Event
Missed Care Tasks Page: find care-tasks Load Care Tasks; patch care-tasks Care Task Completed, Care Task State Reset
New Facility User Modal: create facility-users Create Facility User
New Room Form Page: create rooms Create Room; patch rooms Update Room
Notification Menu Page: find notifications Load Notifications, Refresh Notifications, Pull Refresh Notifications;
   patch notifications Archive Notification, Archive All Notifications, Read Notification, Read Notifications
Notification Push: get notifications Notification Received
Notification Setting Detail Page: find roles Load Roles; patch facility-settings Update Facility Setting
Notification Settings Page: find roles Load Roles; patch facility-settings Update Facility Setting
Omit Care Task Form Page: patch care-tasks Care Task Omitted
Open Incident Reports Page: find incident-reports Load Incident Reports
Resident Contact Form: create resident-contacts Create Resident Contact;
   patch resident-contacts Update Resident Contact
Resident Contacts Page:
   patch resident-contacts Set Primary Contact, Set Emergency Contact, Set Power of Attorney, Set Conservator;
   remove resident-contacts Delete Resident Contact
Resident Diet Form Page: find diets Load Diets; create resident-diets Create Resident Diet;
   patch resident-diets Update Resident Diet
Resident Facesheet Page: get residents Fetch Resident; find residents Get Residents;
   patch residents Update Avatar, Move Resident; find diagnoses Load Diagnoses;
   remove allergies Delete Resident Allergy; remove diagnoses Delete Resident Diagnosis;
   remove resident-diets Delete Resident Diet; remove resident-group-members Delete Resident Group Member;
   remove resident-insurances Delete Resident Insurance; remove medical-histories Delete Resident Medical History;
   remove resident-medical-professionals Remove Resident Medical Professional;
   patch resident-medical-professionals Set Primary Medical Professional
Resident Group Member Picker: find resident-group-members Get Resident Group Members;
   create resident-group-members Create Resident Group Member;
   remove resident-group-members Delete Resident Group Member
Resident Group Picker: find resident-group-members Get Resident Group Members;
   create resident-groups Create Resident Group; patch resident-groups Update Resident Group
Resident Group Picker Form Page: find resident-groups Get Resident Groups;
   create resident-group-members Create Resident Group Member;
   remove resident-group-members Delete Resident Group Member
Resident Groups List Page: find resident-groups Load Resident Groups; remove resident-groups Delete Resident Group
Resident Insurance Form Page: create resident-insurances Create Insurance; patch resident-insurances Update Insurance;
   remove resident-insurances Delete Insurance
Resident Modal: find residents Get Residents; find rooms Load Rooms; find pharmacies Load Pharmacies;
   create residents Create Resident; patch residents Update Resident; patch proposed-changes Reject Proposed Change
Resident Picker Modal: find residents Load Residents
Resident Reports Page: find resident-reports Load Resident Reports; create resident-reports Create Resident Report;
   patch resident-reports Update Resident Report; remove resident-reports Delete Resident Report
Resident Select Component: find residents Load Residents
Residents List Page: find residents Load Residents
Role Picker Form Page: find roles Load Roles
Unread Announcement Modal: patch acknowledgements Acknowledge Announcement
User Profile Page: patch users Update User
View Report Page: get residents Fetch Resident
pdf Generation Demo Page: get residents Fetch Resident
`;

/**
 * A row of the table may run over several lines: a line break followed by three spaces is a
 * continuation and becomes one space. This has to happen before the split, or each continuation
 * would count as a page of its own. For "Resident Contacts Page:", where the calls start on the
 * next line, that space also completes the ": " on which the row is split below. The trim drops
 * the empty first and last line of the template text.
 */
const events = pages
  .replace(/\n {3}/g, ' ')
  .trim()
  .split('\n')
  .flatMap((line) => {
    // The separators are part of the format: ": " ends the page, "; " ends a call and ", " ends an
    // event name, so no page or event name may contain them. Anything after a second ": " in a row
    // would be dropped silently.
    const [page, calls = ''] = line.split(': ');
    // The first two words of a call are method and path, and the rest is names, which may contain
    // spaces. A row without calls, or a call with fewer than three parts, makes exec return null,
    // and taking that apart throws while the tests are still being collected, so a malformed row
    // can't go unnoticed.
    return calls.split('; ').flatMap((call) => {
      const [, method, path, names = ''] = /^(\S+) (\S+) (.*)$/.exec(call)!;
      // Method and path are repeated for each name, and the full event text is put together again.
      // "Car List Page: find care-tasks Load Care Tasks; patch care-tasks Care Task Completed,
      // Care Task State Reset" gives three rows: a find for "[Car List Page] Load Care Tasks" and
      // two patches, for "[Car List Page] Care Task Completed" and "[Car List Page] Care Task
      // State Reset".
      return names.split(', ').map((name) => ({ method, path, userAction: `[${page}] ${name}` }));
    });
  });

// Exactly once is proved in two steps: wait until at least as many calls as rows have come in,
// then compare the complete lists, where a missing, surplus or misdirected call shows up under its
// event text.
it('every page event reaches its service, once', async () => {
  const { server, store } = startStore({ requests: organisationRequests });
  // One object stands in for the record under four keys of the action: changes, reply,
  // facilityUser and insurance. Its content doesn't matter here, as the comparisons below don't
  // look at it.
  const record = { name: 'x' };
  for (const { userAction: type } of events) {
    // The event text is the action's type, which is what ties a row to a request. The `active`
    // flag in the query is a marker: further down, the calls are searched for it to see which
    // requests pass the query on.
    const event = { type, id: '1', changes: record, params: { query: { active: true } } };
    const file = new File(['x'], 'x.pdf');
    // The loop doesn't know which payload a request reads, so each action carries the whole set:
    // id, changes, params, file, data and the named records. A request that reads its input from
    // another key needs that key added here. Nothing is awaited between the dispatches, so the
    // test makes no assumption about the order in which calls arrive.
    store.dispatch({ ...event, file, data: { id: '1' }, reply: record, facilityUser: record, insurance: record });
  }
  // The condition is "at least" and not "equal", because with a surplus call the count could step
  // past the exact number, and the wait would then run into its timeout instead of reaching the
  // comparison that names the culprit.
  await vi.waitFor(() => expect(server.calls.length).toBeGreaterThanOrEqual(events.length));
  // The wait above ends as soon as the count is reached, so a duplicate could still be on its way.
  // The calls are read only after this.
  await settled();
  // The event text travels to the server inside the params. It is lifted out next to method and
  // path, and the other params are left out of the comparison. Since map makes a new array, the
  // sort below leaves server.calls as it was.
  const sent = server.calls.map(({ method, path, params: { userAction } }) => ({ method, path, userAction }));
  // Compares with `<`, by character code, which is also how sort() orders strings without a
  // comparator. The last comparison of this test needs the two orders to agree: "[pdf Generation
  // Demo Page]" comes last in both, whereas a locale-aware comparison could place it elsewhere.
  const byText = (a: { userAction?: string }, b: typeof a) => (a.userAction! < b.userAction! ? -1 : 1);
  // events.sort works in place, so from here on the shared array is in the order of its texts. The
  // comparison with the registrations below depends on that.
  expect(sent.sort(byText)).toEqual(events.sort(byText));
  // Calls that arrive without the marker come from requests that don't hand on the query of their
  // action. The list is exhaustive: a request that starts or stops passing the query has to be
  // entered here or taken out, in sorted order.
  const withoutQuery = server.calls.filter(({ params: { query } }) => !query?.['active']);
  expect(withoutQuery.map(({ params }) => params.userAction).sort()).toEqual([
    '[Facility User Detail Page] Update Facility User Roles',
    '[Facility User List Page] Resend User Invite',
    '[Notification Push] Notification Received',
  ]);
  // Dispatching can only show that the listed events work; a request whose event is missing from
  // the table would never be triggered above. This compares the registrations themselves, so an
  // unlisted event fails, and so does a text registered twice.
  expect(organisationRequests.map(({ on }) => on).sort()).toEqual(events.map(({ userAction }) => userAction));
});

// The first test starts its store with the organisation's list alone, so it can't notice an event
// that the medication logs register as well.
it('no page event asks for the same twice, whoever registers it', () => {
  // The key joins event and entity, because one event may rightly ask for several entities. Only
  // the same entity twice under the same event is a repetition.
  const rows = [...organisationRequests, ...medicationLogRequests].map(({ on, entity }) => `${on}: ${entity}`);
  // indexOf finds the first occurrence, so a row stays only if an equal one came before it. Of "a:
  // x", "a: y", "a: x" the third remains, as 0 differs from 2, and the failure prints the repeated
  // rows themselves.
  expect(rows.filter((row, at) => rows.indexOf(row) !== at)).toEqual([]);
});
