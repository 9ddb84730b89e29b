/*
 * Creates the facility itself and what the other records lean on: its settings, its rooms and the
 * lists that forms choose from. It exports no `after`, so it waits for nothing, while other
 * scripts name it as their prerequisite. Rooms and list entries are added under readable names,
 * and those names are how other scripts find their ids.
 */
import { firstSettings } from '../actions/facility/new-facility.ts';
import type { Fields } from '../records/relations.ts';
import type { DemoFacility } from './demo-facility.ts';

/**
 * Starts from the settings of a new facility and overrides some. The flag names are taken from
 * those first settings and all set to true, so a flag added there is switched on here without a
 * change. The spread has to stay first, or it would undo the overrides.
 */
function settings({ zone, point }: DemoFacility['place']) {
  const first = firstSettings(zone);
  return {
    ...first,
    'general.featureFlags': Object.fromEntries(
      Object.keys(first['general.featureFlags'] as object).map((flag) => [flag, true]),
    ),
    'general.location.geofence': { point, radius: 200, enabledOn: null },
    'general.communication.incidentReportSubmissionEmail': { value: 'incidents@example.org' },
    'general.communication.deathReportSubmissionEmail': { value: 'reports@example.org' },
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
  // The capacity counts two beds for each room, in step with the `capacity: 2` of the rooms below:
  // 8 rooms give 16.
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
  // The name holds the room number, not the position, so references read `room 104`. Every third
  // room from the first has no bath: 101, 108 and 115 in the small main facility.
  rooms.forEach((number, index) =>
    facility.add('rooms', `room ${number}`, {
      identifier: String(number),
      description: index % 2 ? 'Street side' : 'Garden side',
      capacity: 2,
      hasBath: index % 3 > 0,
    }),
  );
  // The kind in front keeps entries of different lists apart. `symptom Stiffness` and `activity
  // Gardening` are looked up by exactly these names in the logs, so a renamed entry must be
  // renamed there too.
  for (const [key, kind, entries] of lists)
    for (const [name, fields] of Object.entries(entries)) facility.add(key, `${kind} ${name}`, { name, ...fields });
};
