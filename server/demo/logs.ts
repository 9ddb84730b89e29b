/*
 * Writes the daily notebook of a facility: health logs, shift notes, behaviors and activities.
 * `kinds` turns a running number into the fields of a log, and `write` adds time, author and
 * defaults before creating it. The numbers go through remainders instead of chance, so values
 * repeat from one filling to the next while the times follow the current day. Residents, staff and
 * the facility's lists must exist, as logs refer to them by name.
 */
import type { Fields } from '../records/relations.ts';
import type { Key } from '../records/record-types.ts';
import { cycle, type DemoFacility } from './demo-facility.ts';

export const after = ['facility', 'residents', 'staff'];

const meals = ['breakfast', 'lunch', 'dinner'];
const checks = ['asleep', 'awake', 'asleep'];
const finds = [
  { bodyPlaneId: 'back-middle', bodyPartId: 'lower-back', bodyAbnormalityId: 'bruise', severityLevelId: 2, size: 1.5 },
  { bodyPlaneId: 'front-left', bodyPartId: 'knee', bodyAbnormalityId: 'abrasion', severityLevelId: 1, size: 0.5 },
];

/** Fields of the `n`-th log of each type, the newest first. */
const kinds: Partial<Record<Key, (n: number, facility: DemoFacility) => Fields>> = {
  // The remainders keep values in a range: systolic 118 to 148, diastolic 68 to 84, pulse 62 to
  // 72. For `n` = 5 that is 122 over 76 with a pulse of 67.
  bloodPressureLogs: (n) => ({ systolic: 118 + ((n * 7) % 31), diastolic: 68 + ((n * 5) % 17), pulse: 62 + (n % 11) }),
  bloodSugarLogs: (n) => ({ level: 96 + ((n * 23) % 71) }),
  // Logs 0, 3, 6 and so on show both finds, the others none. Only the newest, `n` = 0, marks them
  // as new.
  bodyCheckLogs: (n) => ({
    observations: n % 3 ? [] : finds.map((one) => ({ ...one, isNew: !n, notes: 'Cleaned, no dressing needed' })),
  }),
  foodLogs: (n) => ({ refused: false, mealTypeId: cycle(meals, n), amount: cycle([100, 75, 50, 100, 90], n) }),
  moodLogs: (n) => ({ mood: cycle(['happy', 'neutral', 'irritated', 'neutral', 'anxious', 'happy', 'sad'], n) }),
  oxygenLogs: (n) => ({ level: 93 + (n % 5), pulse: 64 + ((n * 3) % 13) }),
  positionLogs: (n) => ({
    fromPositionId: 'lie',
    fromSideId: cycle(['left', 'back', 'right'], n),
    toPositionId: 'lie',
    toSideId: cycle(['left', 'back', 'right'], n + 1),
  }),
  // The minutes and the seconds both follow `n`: 00:40, 01:15, 02:55, then again. The symptoms
  // shrink from three to one in the same rhythm, and their names must match the facility's list.
  seizureLogs: (n, facility) => ({
    duration: `0${n % 3}:${cycle(['40', '15', '55'], n)}`,
    symptoms: ['Stiffness', 'Staring', 'Jerking'].slice(n % 3).map((name) => facility.idOf(`symptom ${name}`)),
  }),
  showerLogs: (n) => ({ wasGiven: n % 5 !== 3, notes: n % 5 === 3 ? 'Too tired, washed at the basin' : '' }),
  // every third is a look into the room, the others report a night
  sleepLogs: (n) =>
    n % 3 ? { hoursAsleep: 6 + (n % 3), hoursAwake: 2 - (n % 2), timesUp: n % 4 } : { sleepCheck: cycle(checks, n) },
  temperatureLogs: (n) => ({ temperature: cycle([97.9, 98.4, 98.6, 99.1, 98.2], n), temperatureUnit: 'fahrenheit' }),
  // Only every fourth log measures a catheter, with 180 ml or more and always less than 400: `n` =
  // 4 gives 340.
  urineLogs: (n) =>
    cycle(
      [
        { typeId: 'catheter', amount: 180 + ((n * 40) % 220), measurementId: 'ml', color: 'yellow' },
        { typeId: 'urinated' },
        { typeId: 'didNotUrinate', notes: 'Dry since breakfast.' },
        { typeId: 'urinated', amount: 250, measurementId: 'ml', color: 'dark' },
      ],
      n,
    ),
  waterLogs: (n) => ({ refused: false, amount: cycle([8, 6, 12, 4], n) }),
  // Moves in half pounds between 148 and 151: `n` = 1 gives 149.5.
  weightLogs: (n) => ({ weight: 148 + ((n * 3) % 7) / 2, weightUnitId: 'lbs' }),
};

/** Types of log that only one resident has, by resident. */
const whoseAlone: Partial<Record<string, number>> = { seizureLogs: 5, urineLogs: 7, positionLogs: 3, bodyCheckLogs: 3 };

const behaviors = [
  { name: 'Calling out', description: 'Calls for people who are not there' },
  { name: 'Leaving the house', description: 'Wants to catch the ferry' },
  {
    name: 'Striking',
    description: 'Hits or pushes when helped',
    requireDuration: true,
    requireAntecedent: true,
    requireConsequence: true,
    requireNotes: true,
    requiredSeverityRatingScale: 5,
  },
];
/**
 * Added to the logs of a behavior that has `requireDuration`; that flag alone decides, not the
 * other requirements.
 */
const striking = {
  duration: 4,
  antecedent: 'Two people came in at once',
  consequence: 'One of them left, soft music',
  severityRating: 2,
  notes: 'Calm again before lunch.',
};

const notes = [
  'Slept well, up once at three.',
  'Ate all of the soup and asked for more.',
  'Daughter called, long talk, good mood afterwards.',
  'Right ankle looks a little swollen. Leg up after lunch, please look again tonight.',
  'Did not want to come to the table. Ate half a sandwich in the room.',
  'Walked to the garden door and back without a rest.',
  'New glasses came. They sit well.',
];
/**
 * The second facility gets only the last text, so a new one belongs before it.
 */
const aboutTheFacility = [
  'Hot water was out from two to three. Works again.',
  'Delivery of gloves is in the hall, size M is missing.',
  'Alarm test done, all doors closed.',
  'Ice machine leaks, towel underneath, repair comes tomorrow.',
  'Quiet night.',
];

type Write = (key: Key, day: number, n: number, time: string, fields: Fields) => Fields;

/** For measuring: in the large facility, one resident has four logs of each type on every day of a month. */
function busyMonth(write: Write, of: (resident: number) => Fields, facility: DemoFacility) {
  // `n >> 2` puts four logs on a day, and the four times follow the same rhythm: `n` = 0 to 3 is
  // yesterday, `n` = 119 is 30 days ago. With 14 types this makes 1680 records.
  for (const [key, make] of Object.entries(kinds))
    for (let n = 0; n < 120; n++)
      write(key as Key, 1 + (n >> 2), n, cycle(['07:05', '11:20', '16:40', '20:15'], n), {
        ...of(4),
        ...make(n, facility),
      });
}

/** Two weeks of notebook. The second facility has a few of each. */
export default (facility: DemoFacility) => {
  const { call, isMain } = facility;
  const staff = isMain ? ['caregiver', 'alex', 'mina', 'jonas'] : ['caregiver', 'admin'];
  // `ago` keeps a log of today from lying in the future. `fields` comes last, so a caller can
  // replace any default, such as the empty notes. The creation time equals the recorded time, as
  // if each log had been written on the spot.
  const write = (key: Key, day: number, n: number, time: string, fields: Fields) => {
    const recordAt = facility.ago(day, time);
    const recordedBy = facility.idOf(`staff ${cycle(staff, n)}`);
    return call.create(key, { recordAt, recordedBy, createdAt: recordAt, notes: '', ...fields });
  };
  const of = (resident: number) => ({ residentId: facility.idOf(`resident ${resident}`) });
  // Resident 0 stands twice in the list and so gets two of every five logs.
  const whose = isMain ? [0, 1, 0, 3, 5] : [0, 1, 2];

  Object.entries(kinds).forEach(([key, make], kind) => {
    for (let n = 0; n < (isMain ? 14 : 3); n++) {
      // Hours stay between 8 and 19, and each type starts one hour later than the one before. The
      // second type with `n` = 2 gives 8 + 7, so 15:50.
      const time = `${String(8 + ((kind + 3 * n) % 12)).padStart(2, '0')}:${cycle(['10', '35', '50'], n)}`;
      // `n` is also the day, so each type has one log a day. The `||` falls through on 0, so
      // resident 0 can't be the only one with a type.
      write(key as Key, n, n, time, { ...of((isMain && whoseAlone[key]) || cycle(whose, n)), ...make(n, facility) });
    }
  });
  // one resident had the last bowel movement five days ago, the others recently
  for (let n = 0; n < (isMain ? 16 : 3); n++) {
    // Sixteen logs give each of eight residents two. Resident 2 has them 5 and 6 days ago, the
    // others between 1 and 4 days ago.
    const resident = isMain ? n % 8 : n;
    const day = resident === 2 && isMain ? 5 + (n >> 3) : 1 + (n >> 2);
    write('bmLogs', day, n, '09:20', { ...of(resident), bmSizeId: cycle(['md', 'sm', 'lg'], n), bmTextureId: 'soft' });
  }
  // Two notes a day: even numbers in the early morning, odd ones in the afternoon.
  for (let n = 0; n < (isMain ? 30 : 4); n++)
    write('shiftNotes', n >> 1, n, n % 2 ? '14:45' : '06:40', { ...of(n % (isMain ? 9 : 3)), notes: cycle(notes, n) });
  // Without a resident the note is about the facility. These lie two days apart.
  aboutTheFacility.slice(isMain ? 0 : 4).forEach((text, n) => write('shiftNotes', 2 * n, n, '22:10', { notes: text }));
  if (!isMain) return;
  if (facility.place.residents > 100) busyMonth(write, of, facility);

  // there are notifications about these two
  write('waterLogs', 1, 0, '15:30', { ...of(0), refused: true, amount: 0, notes: 'Wanted coffee.' });
  write('foodLogs', 0, 1, '07:45', {
    ...of(1),
    refused: true,
    amount: 0,
    mealTypeId: 'breakfast',
    notes: 'Not hungry.',
  });

  // The behavior is created first because its logs need the id. Adding `kind` shifts the days: the
  // first behavior has logs 1, 3, 5, 7 and 9 days ago, the second 2, 4, 6, 8 and 10.
  behaviors.forEach((behavior, kind) => {
    const behaviorId = facility.add('behaviors', `behavior ${behavior.name}`, { ...of(3), ...behavior });
    for (let n = 0; n < 5; n++)
      write('behaviorLogs', 1 + 2 * n + kind, n, '17:15', {
        ...of(3),
        behaviorId,
        occurrences: 1 + (n % 3),
        ...(behavior.requireDuration ? striking : {}),
      });
  });
  facility.add('behaviors', 'behavior Hiding food', {
    ...of(3),
    name: 'Hiding food',
    description: 'Keeps bread in drawers',
    archivedAt: facility.ago(20, '10:00'),
  });
  // recorded together: one log for each activity of an afternoon, with all participants
  const afternoons = [
    ['Singing round', 'Card games'],
    ['Gardening'],
    ['Farmers market'],
    ['Chair yoga', 'Singing round'],
  ];
  // The list runs twice, for eight afternoons ending yesterday. Odd ones leave out resident 0.
  [...afternoons, ...afternoons].forEach((activities, n) => {
    // Shared by all activities of one afternoon: singing and card games become two logs with the
    // same batch. It is random, so unlike named records it differs in each new database.
    const batchId = crypto.randomUUID();
    for (const activity of activities) {
      const times = { startAt: facility.ago(n + 1, '14:00'), endAt: facility.ago(n + 1, '15:30') };
      const activityId = facility.idOf(`activity ${activity}`);
      const { id } = write('activityLogs', n + 1, n, '15:40', { batchId, activityId, ...times });
      for (const resident of [0, 1, 4, 6].slice(n % 2))
        call.create('activityResidents', { activityLogId: id, ...of(resident) });
    }
  });
};
