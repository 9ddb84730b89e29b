/*
 * Turns three tables of made-up incidents into records for one facility. The rows hold only
 * resident numbers, day counts and clock times; the exported function resolves them through
 * `facility.idOf` and `facility.at`, so the data moves along with the day on which it is created.
 * Residents and staff have to exist first, because the rows point to them. The main facility gets
 * every row, another one a single appointment and a single medical event, and no incident reports.
 */
import type { MedicalEvent } from '../../src/data/entities/records.ts';
import type { Body } from '../records/query-types.ts';
import type { DemoFacility } from './demo-facility.ts';

export const after = ['residents', 'staff'];

/** `days` counts from today. */
const appointments: [resident: number, title: string, days: number, from: string, until: string][] = [
  [0, 'Eye doctor', 0, '14:00', '15:00'],
  [2, 'Check-up', 0, '10:30', '11:15'],
  [4, 'Haircut', 1, '14:00', '14:45'],
  [6, 'Physical therapy', 2, '09:00', '10:00'],
  [8, 'Dentist', 5, '13:30', '14:30'],
  [1, 'Blood test', -3, '08:00', '08:30'],
];
/**
 * Here `days` counts backward, unlike in the appointments: 3 means three days ago, because the
 * loop negates it.
 */
const events: [resident: number, name: string, typeId: MedicalEvent['typeId'], days: number, notes: string][] = [
  [0, 'Fall in the bathroom', 'accident', 3, 'No fracture. Bath mat replaced.'],
  [2, 'Chest pain', 'emergency', 27, 'Back the same night, heart is fine.'],
  [4, 'Cataract surgery', 'procedure', 51, 'Left eye.'],
  [6, 'Pneumonia', 'hospital', 75, 'Six days at St. Brannoc.'],
];

/**
 * The place in this list sets the date of a report. The fall must stay first: index 0 gives three
 * days ago at 15:20, the same moment as the fall among the medical events.
 */
const reports: [residents: number[], Body<'incidentReports'>][] = [
  [
    [0],
    {
      status: 'new',
      summary: 'Fall in the bathroom',
      incidentTypes: ['injury-accident'],
      description: 'Slipped on the bath mat while reaching for the towel. Sat on the floor when found, fully awake.',
      immediateAction: 'Checked for injuries, helped up with two people, blood pressure taken.',
      medicalTreatmentNeeded: true,
      medicalTreatmentDescription: 'X-ray of the left wrist, no fracture.',
      medicalTreatmentLocation: 'St. Brannoc Medical Center',
      witnesses: 'Alex Brandt',
    },
  ],
  [
    [3, 6],
    {
      status: 'investigating',
      summary: 'Dispute over the radio',
      incidentTypes: ['aggressive-act-client'],
      description: 'One turned the radio up, the other pulled the plug. A push, nobody was hurt.',
      immediateAction: 'Separated the two and stayed with both until they were calm.',
      witnesses: 'Alex Brandt',
      medicalTreatmentNeeded: false,
    },
  ],
  [
    [7],
    {
      status: 'complete',
      summary: 'Missing wallet, found again',
      incidentTypes: ['theft', 'other'],
      incidentTypeOther: 'Lost property',
      description: 'Wallet not in the drawer after the weekend. It was in the pocket of his other jacket.',
      immediateAction: 'Looked through the room together.',
      witnesses: 'Nobody',
      medicalTreatmentNeeded: false,
      actionTaken: 'He now has a box with a key.',
      notificationRecipients: [{ type: 'guardian', name: 'Leila Adeyemi', phoneNumber: '2135550177' }],
    },
  ],
];

/** Appointments, medical events and incident reports. */
export default (facility: DemoFacility) => {
  const { call, isMain } = facility;
  const of = (resident: number) => ({ residentId: facility.idOf(`resident ${resident}`) });
  // The first row of both lists belongs to resident 0, who also exists in a facility with only
  // three residents. Keep it so when adding rows on top.
  const here = <T extends readonly [number, ...unknown[]]>(list: T[]) => (isMain ? list : list.slice(0, 1));
  for (const [resident, title, days, from, until] of here(appointments))
    call.create('appointments', {
      ...of(resident),
      title,
      description: 'Bring the list of medications',
      startAt: facility.at(days, from),
      endAt: facility.at(days, until),
    });
  // A hospital stay ends six days after it began: 75 days ago gives `6 - 75`, so a return 69 days
  // ago. The other types return on the day of the event.
  for (const [resident, name, typeId, days, notes] of here(events))
    call.create('medicalEvents', {
      ...of(resident),
      name,
      typeId,
      occurredAt: facility.at(-days, '15:20'),
      dateReturned: facility.at(typeId === 'hospital' ? 6 - days : -days),
      observerId: facility.idOf('staff caregiver'),
      notes,
    });
  if (!isMain) return;
  reports.forEach(([residents, report], index) => {
    // Reports lie nine days apart: 3, 12 and 21 days ago. The approval is fixed at 15 days ago, so
    // a complete report needs index 2 or higher to be approved after it happened.
    const occurredAt = facility.at(-3 - 9 * index, '15:20');
    const isComplete = report.status === 'complete';
    const incidentReportId = facility.add('incidentReports', `incident ${index}`, {
      recordedBy: facility.idOf('staff caregiver'),
      occurredAt,
      createdAt: occurredAt,
      approvedBy: isComplete ? facility.idOf('staff admin') : null,
      approvedAt: isComplete ? facility.at(-15, '10:00') : null,
      attendingPhysician: 'Elena Marsh',
      ...report,
    });
    // The residents are rows of their own, not a field of the report: the dispute gets two, for
    // residents 3 and 6.
    for (const resident of residents) call.create('incidentReportResidents', { incidentReportId, ...of(resident) });
  });
};
