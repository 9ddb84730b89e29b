import { TestBed } from '@angular/core/testing';
import { ScannedActionsSubject } from '@ngrx/store';
import { pageRequests } from '../data/requests/page-events';
import { settled } from '../data/testing/fake-server';
import { startStore } from '../data/testing/store';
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
import './residents/resident-groups';
import './residents/resident-records';
import './residents/residents';
import './session/portal-visitor';
import './session/user-profile';
import './shared/route-loading';
import './staff/roles';
import './staff/staff-groups';
import './staff/staff';

/** What each page asks of the server, by the texts that analytics and support know. */
const texts = `
Acknowledgements Modal: find acknowledgements Load Acknowledgements
Address: get residents Fetch Resident; get facilities Fetch Facility; find medications Get Medication
Admin Page: find verimo-admin Find Organizations, Find Facilities, Find Missed Medication Tasks, Find Facility Users,
   Find Feature Flags, Find Feature Flag Facilities, Generate Facility User CSV;
   create verimo-admin Create Organization, Create Facility, Add Setup User, Remove Setup User, Update Feature Flags,
   Change Facility Timezone; patch verimo-admin Update Facility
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
Care Item Form: create care-plan-items Create Care Plan Item; get residents Fetch Resident;
   patch care-plan-items Update Care Plan Item
Care Item Info Page: get care-plan-items Fetch Care Plan Item; patch care-plan-items Activate Care Plan,
   Discontinue Care Plan
Care Plan Page: find care-plan-items Load Care Plan Items
Care Task Detail Page: get care-tasks Fetch Care Task; patch care-tasks Care Task Completed, Care Task State Reset
Care Task Info Page: get care-tasks Fetch Care Task; patch care-tasks Care Task Completed, Care Task State Reset
Community Library Modal: find library-collections Load Library Collections;
   find installed-library-collections Load Installed Library Collections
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
Dashboard Resident Logs Page: find residents Get Residents; find resident-log-types Get Resident Log Types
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
Document Participant Manager Page: find document-templates Load Document Templates;
   patch document-participants Update Document Participants
Document Template Details Page: get document-templates Fetch Document Template;
   patch document-templates Upload File, Remove File; remove document-templates Delete Document Template
Document Template Form Page: create document-templates Create Document Template;
   patch document-templates Update Document Template
Document Template Packet Form Page: create document-template-packets Create Document Template Packet;
   patch document-template-packets Update Document Template Packet
Document Tracking Page: find documents Load Documents; find document-templates Get Document Templates;
   create documents Create Document, Create Document From Template
Documents Overview Page: find documents Get Documents; create documents Create Document
Documents Portal: find forms Fetch Visitor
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
FacilityUser Group Detail Page: patch facility-user-groups Update FacilityUser Group
FacilityUser Groups Page: find facility-user-groups Load Facility User Groups;
   remove facility-user-groups Delete Facility User Group
General Settings Page: patch facility-settings Update Facility Setting
Geofence Settings Component: patch facility-settings Update Geofence Setting
Incident Report Modal: create incident-reports Create Incident Report; patch incident-reports Update Incident Report;
   get incident-reports Fetch Incident Report
Medical Event Modal: create medical-events Create Medical Event; patch medical-events Update Medical Event
Missed Care Tasks Page: find care-tasks Load Care Tasks; find care-plan-items Get Care Plan Items;
   patch care-tasks Care Task Completed, Care Task State Reset
New Facility User Modal: find users Find User By Email; create facility-users Create Facility User
New Room Form Page: create rooms Create Room; patch rooms Update Room
Notification Menu Page: find notifications Load Notifications, Refresh Notifications, Pull Refresh Notifications;
   patch notifications Archive Notification, Archive All Notifications, Read Notification, Read Notifications
Notification Push: get notifications Notification Received
Notification Setting Detail Page: find roles Load Roles; patch facility-settings Update Facility Setting
Notification Settings Page: patch facility-settings Update Facility Setting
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
Role Picker Form Page: find roles Load Roles; find facility-user-roles Load Facility User Roles
Unread Announcement Modal: patch acknowledgements Acknowledge Announcement
User Profile Page: get users Get User
User Profile Page: patch users Update User
View Report Page: get residents Fetch Resident
pdf Generation Demo Page: get residents Fetch Resident
`;

/** What each page asks of the server, by the texts that analytics and support know. */
const pages = `
Activities Form Page: create activities Create Activity; patch activities Update Activity
Activities List Page: find activities Load Activities; remove activities Delete Activity
Activity Log Info Modal: find residents Get Residents
Activity Log Modal: find activity-logs Get Activity Logs; find residents Get Residents
Behavior Modal: create behaviors Create Behavior; patch behaviors Update Behavior
Dashboard General Notes Page: create shift-notes Create Shift Note; find shift-notes Load Shift Notes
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
   Items; patch medication-inventory-items Mark Inventory Empty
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
Medication Receiving Page: find pharmacy-api-messages Load Pharmacy Api Messages; find medical-professionals Load
   Medical Professionals; find medications Load Medications; patch pharmacy-api-messages Change Pharmacy Api Message
   Relation; patch proposed-changes Reject Proposed Change
Medication Receiving Table: patch pharmacy-api-messages Accept Pharmacy Api Messages, Change Pharmacy Api Message
   Relation, Reject Pharmacy Api Messages; patch proposed-changes Update Proposed Change
Medications To Order List Page: create medication-orders Order Queued Medications; find medications Get Medications
   To Order List Page Info
Missed Bowel Movements Page: find bm-logs Load Missed Bowel Movements
Missed Tasks: find residents Get Residents
Missed Medication Tasks Page: find medication-tasks Load Medication Tasks; patch medication-tasks Change Medication
   Task State
Narcotic Count List Page: find medications Get Medications; patch medication-inventory-items Mark Inventory Empty;
   remove medication-inventory-item-counts Delete Medication Inventory Item Count
New Medication Inventory Form: create medication-inventory-items Create Medication Inventory Item; find
   medication-inventory-items Get Last Medication Inventory Item; find pharmacies Load Pharmacies; find
   resident-medical-professionals Get Resident Medical Professionals; get medical-professionals Fetch Prescriber;
   patch medication-inventory-items Update Medication Inventory Item
PRN Response Form: find facility-users Load Facility Users
Pharmacy Form Page: create pharmacies Create Pharmacy; patch pharmacies Update Pharmacy
Pharmacy Info Page: remove pharmacies Delete Pharmacy
Prn Form Page: find residents Get Residents and PRNs
Prn Mar Detail Page: get prns Fetch Prn; patch prns Update PRN; remove prns Delete PRN
Prn Mar List Page: find prns Get Prns, Load Prns; patch prns Update Prn
Resident Behavior Log Page: find behaviors Get Behaviors
Resident Behaviors Page: find behaviors getBehaviorMetrics, getBehaviors; patch behaviors archiveBehavior,
   unarchiveBehavior; remove behaviors deleteBehavior
Resident Medication Tasks Page: find medication-tasks Get Medication Tasks; find medications Get Medications; patch medication-inventory-items Mark
   Inventory Empty; patch medication-tasks Give All Medications, Give Medication, Omit All Medications, Omit
   Medication, Prep All Medications, Prep Medication, Undo Give All Medications, Undo Give Medication, Undo Omit All
   Medications, Undo Omit Medication, Undo Prep All Medications, Undo Prep Medication; patch medications Flag For
   Ordering, Unflag For Ordering
Routine Mar Detail Page: get medication-tasks Fetch Medication Task; patch medication-mars Change MAR Performed By;
   patch medication-tasks Change Current State
Routine Mar List Page: find medication-inventory-items Get Medication Inventory Items; find medication-tasks Get
   Medication Tasks, Load Medication Tasks; patch medication-tasks Change Current State
Routine Medications Page: find medication-tasks Get Medication Tasks; find residents Get Residents
Shift Note Log Form Page: create shift-notes Create Shift Note; patch shift-notes Update Shift Note
Shift Notes List Page: create shift-notes Create Shift Note; find shift-notes Load Shift Notes;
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
const screensWithLogs = [
  'Complete Care Task Form Page',
  'Give PRN Form',
  'Medication Mars Action Modal',
  'Missed Medication Tasks Page',
  'Resident Medication Tasks Page',
  'Routine Mar Detail Page',
  'Routine Mar List Page',
];

const linesOf = (table: string) =>
  table
    .trim()
    .replace(/\n {3}/g, ' ')
    .split('\n')
    .map((line) => line.split(': '));
const ofPages = linesOf(pages).flatMap(([page, calls = '']) =>
  calls.split('; ').flatMap((call) => {
    const [, method, path, names = ''] = /^(\S+) (\S+) (.*)$/.exec(call)!;
    return names.split(', ').map((name) => `${method} ${path} [${page}] ${name}`);
  }),
);
const ofLogs = linesOf(logs).flatMap(([path, texts = '']) => {
  const [name, page, form] = texts.split('; ');
  const onPage = name === 'Bowel Movement' ? 'Bm' : name;
  const overview =
    name === 'Activity'
      ? 'find activity-residents [Logs Page] Get Activity Residents'
      : `find ${path} [Logs Page] Get ${name} Logs`;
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

const ofNotes = screensWithLogs.map((screen) => `remove shift-notes [${screen}] Delete Shift Note Log`);

const ofTexts = texts
  .replace(/\n {3}/g, ' ')
  .trim()
  .split('\n')
  .flatMap((line) => {
    const [page, calls = ''] = line.split(': ');
    return calls.split('; ').flatMap((call) => {
      const [, method, path, names = ''] = /^(\S+) (\S+) (.*)$/.exec(call)!;
      return names.split(', ').map((name) => `${method} ${path} [${page}] ${name}`);
    });
  });

it('every page event reaches its service, once', async () => {
  const { server, store } = startStore();
  const events = [...ofTexts, ...ofPages, ...ofLogs, ...ofNotes];
  const record = { name: 'x' };
  const medication = { id: '1', pharmacyId: '2' };
  const payload = {
    id: '1',
    changes: record,
    data: { id: '1' },
    reply: record,
    facilityUser: record,
    insurance: record,
    due: {},
    open: {},
  };
  for (const event of events) {
    const type = event.slice(event.indexOf('['));
    const file = new File(['x'], 'x.pdf');
    const queue = () => ({ toOrder: [medication], leftOut: [] });
    // another record each time: the next change of one may wait for the one before
    store.dispatch({ type, ...payload, id: type, file, medication, queue, params: { query: { type } } });
  }
  // how far a day is takes four counts; the first has no further conditions
  const calls = () => server.calls.filter(({ params: { query } }) => !query?.['$and']);
  await vi.waitFor(() => expect(calls().length).toBeGreaterThanOrEqual(events.length));
  await settled();
  const sent = calls().map(({ method, path, params }) => `${method} ${path} ${params.userAction}`);
  expect(sent.sort()).toEqual(events.sort());
  const withoutQuery = calls().filter(({ params: { query } }) => !query?.['type']);
  expect(withoutQuery.map(({ params }) => params.userAction).sort()).toEqual([
    '[Facility User Detail Page] Update Facility User Roles',
    '[Facility User List Page] Resend User Invite',
    '[Medications To Order List Page] Order Queued Medications',
    '[New Facility User Modal] Find User By Email',
    '[Notification Push] Notification Received',
  ]);
  const declared = [...pageRequests.keys()].filter((type) => !type.startsWith('[Test '));
  const told = sent.map((line) => line.slice(line.indexOf('[')));
  expect(declared.sort()).toEqual(told.sort());
});

it('a failure has the text that support knows, also where that leaves the rule', async () => {
  const { server, store } = startStore();
  const types: string[] = [];
  TestBed.inject(ScannedActionsSubject).subscribe(({ type }) => types.push(type));
  for (const type of [
    '[Resident Medication Tasks Page] Give Medication',
    '[Resident Medication Tasks Page] Give All Medications',
    '[Resident Behaviors Page] getBehaviorMetrics',
  ]) {
    store.dispatch({ type, id: 't1', changes: [{ id: 't1' }] } as never);
    await settled();
    await server.last.fail({ message: 'no' });
  }
  expect(types.filter((type) => type.endsWith('Fail'))).toEqual([
    '[Medication Tasks API] Update Medication Task Fail',
    '[Medication Tasks API] Update Multiple Medication Tasks Fail',
    '[Behaviors API] Get Behavior Metrics Fail',
  ]);
});
