import type { Fields } from '../records/relations.ts';
import type { DemoFacility } from './demo-facility.ts';

const flags = `documents documents-facility documents-staff documents-resident documents-incomplete documents-forms
  incident-reports experiments move-resident medication-destruction narcotics-count group-by-care-task-list
  pharmacy-integration-medication-review resident-reports ai-summarize-notes`.split(/\s+/);

/** Has every code, because the app changes settings and never creates one. */
function settings({ zone, point }: DemoFacility['place']) {
  const off = { enabledOn: null, recipients: [] };
  const missed = { enabledOn: null, rules: [{ recipients: [], minutes: 60 }] };
  const reminder = { enabledOn: null, rule: { recipients: [], minutes: 15 } };
  const window = { enabled: false, minutesBefore: 60, minutesAfter: 60 };
  return {
    'general.featureFlags': Object.fromEntries(flags.map((flag) => [flag, true])),
    'general.location.timezone': { value: zone },
    'general.location.geofence': { point, radius: 200, enabledOn: null },
    'general.medication.daysNew': { value: 3 },
    'general.log.daysSinceLastBowelMovement': { value: 3 },
    'general.medication.showBulkButtons': { value: true },
    'general.medication.inventoryCount': { value: true, timeBetween: 480, timeComplete: 30 },
    'general.medication.prepTimeRestrictions': { ...window, startOfDay: false },
    'general.medication.givenTimeRestrictions': window,
    'general.medication.timeConsideredMissed': { hours: 1 },
    'general.careTask.timeConsideredMissed': { hours: 2 },
    'general.communication.incidentReportSubmissionEmail': { value: 'incidents@example.org' },
    'general.communication.deathReportSubmissionEmail': { value: 'reports@example.org' },
    'general.document.weeksUntilToDisplayUpcomingDocuments': { weeks: 4 },
    'notification.medication.missedMedicationAlert': missed,
    'notification.medication.missedPrnResponseAlert': missed,
    'notification.care.missedCareTaskAlert': missed,
    'notification.medication.omittedMedicationAlert': off,
    'notification.care.omittedCareTaskAlert': off,
    'notification.notebook.refusedFoodAlert': off,
    'notification.notebook.refusedWaterAlert': off,
    'notification.notebook.noBowelMovementAlert': { ...off, days: 3 },
    'notification.medication.reminder': reminder,
    'notification.medication.prnReminder': reminder,
    'notification.care.careTaskReminder': reminder,
  };
}

/** The facility's lists for forms. Other files refer to an entry as `diet Low sodium`. */
const lists: [key: 'diets' | 'symptoms' | 'destructionMethods' | 'activities', kind: string, entries: Fields][] = [
  [
    'diets',
    'diet',
    {
      'Low sodium': { archived: false, notes: 'No salt at the table' },
      Diabetic: { archived: false, notes: 'Counted carbohydrates' },
      'Soft food': { archived: false, notes: 'Cut small, no nuts' },
      'Liquid only': { archived: true },
    },
  ],
  [
    'symptoms',
    'symptom',
    {
      Stiffness: { seizure: true },
      Staring: { seizure: true },
      Jerking: { seizure: true },
      'Confusion afterwards': { seizure: true },
      Cough: { seizure: false },
    },
  ],
  ['destructionMethods', 'method', { 'Returned to pharmacy': {}, 'Drug disposal pouch': {}, 'Sharps container': {} }],
  [
    'activities',
    'activity',
    {
      'Chair yoga': { type: 'activity' },
      'Singing round': { type: 'activity' },
      'Card games': { type: 'activity' },
      Gardening: { type: 'activity' },
      'Walk to the harbor': { type: 'outing' },
      'Farmers market': { type: 'outing' },
    },
  ],
];

export default (facility: DemoFacility) => {
  const { call, place, isMain } = facility;
  const { name, rooms, address, id } = place;
  call.create('facilities', {
    id,
    name,
    displayName: name,
    type: 'rcfe',
    facilityNumber: isMain ? '190000123' : '450000456',
    capacity: rooms.length * 2,
    licenseeName: 'Robin Vega',
    licenseePhone: '2135550100',
    isActive: true,
    isDiscounted: false,
    ...address,
    phones: [facility.phone('Office', 'work'), facility.phone('Fax', 'fax', false)],
  });
  for (const [code, jsonValue] of Object.entries(settings(place))) call.create('facilitySettings', { code, jsonValue });
  rooms.forEach((number, index) =>
    facility.add('rooms', `room ${number}`, {
      identifier: String(number),
      description: index % 2 ? 'Street side' : 'Garden side',
      capacity: 2,
      hasBath: index % 3 > 0,
    }),
  );
  for (const [key, kind, entries] of lists)
    for (const [name, fields] of Object.entries(entries)) facility.add(key, `${kind} ${name}`, { name, ...fields });
};
