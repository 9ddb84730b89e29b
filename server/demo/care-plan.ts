/*
 * Creates care plan items with their schedules from a list of short descriptions. Small helpers
 * build parts of a schedule, which are spread into one object, and the export adds what an item
 * leaves out. Residents are given by number and turned into ids at the end, so they and the
 * medical professional must have been created before.
 */
import type { Body } from '../records/query-types.ts';
import type { Weekdays } from '../../src/data/entities/records.ts';
import { cycle, type DemoFacility } from './demo-facility.ts';

/** A care plan item. `schedules` only has what differs from daily tasks at fixed times. */
interface Item extends Omit<Body<'carePlanItems'>, 'schedules'> {
  /**
   * The number in a name like `resident 0`, from which the id is computed. It isn't stored itself.
   */
  resident: number;
  schedules: readonly Body<'carePlanItemSchedules'>[];
}

/**
 * `at('10:00', '15:00')` gives `{ times: [{ time: '10:00' }, { time: '15:00' }] }`: one schedule
 * with two times a day.
 */
const at = (...times: string[]) => ({ times: times.map((time) => ({ time })) });
/**
 * `on('sa', 'su')` gives `{ frequencyTypeId: 'weekdays', sa: true, su: true }`, which replaces the
 * daily frequency of the defaults.
 */
const on = (...days: (keyof Weekdays)[]) => ({
  frequencyTypeId: 'weekdays' as const,
  ...Object.fromEntries(days.map((day) => [day, true])),
});
/**
 * Tasks of the whole day still get distinct times: `allDay(3)` gives 00:01, 00:02 and 00:03. The
 * zero before the digit is fixed, so the count can be nine at most.
 */
const allDay = (count: number) => ({
  typeId: 'allday' as const,
  ...at(...Array.from({ length: count }, (_, index) => `00:0${index + 1}`)),
});
const doctor = { carePlanIssuerId: 'mp' } as const;

const items: Item[] = [
  {
    resident: 0,
    name: 'Blood pressure before breakfast',
    instructions: 'Let him sit for five minutes first. Left arm.',
    logDependency: 'bp',
    ...doctor,
    schedules: [at('07:30')],
  },
  {
    resident: 0,
    name: 'Walk to the window bench',
    instructions: 'With the walker, and somebody beside him.',
    schedules: [
      { ...on('mo', 'tu', 'we', 'th', 'fr'), ...at('10:00', '15:00') },
      { ...on('sa', 'su'), ...at('11:00') },
    ],
  },
  {
    resident: 1,
    name: 'Compression stockings',
    instructions: 'On before she gets up, off at night. No creases.',
    ...doctor,
    schedules: [at('07:15'), at('20:30')],
  },
  {
    resident: 2,
    name: 'Weight before breakfast',
    instructions: 'In his robe, without shoes.',
    logDependency: 'weight',
    ...doctor,
    schedules: [{ ...on('mo', 'th'), ...at('07:45') }],
  },
  { resident: 2, name: 'Hearing aid batteries', instructions: '', isActive: false, schedules: [at('09:00')] },
  {
    resident: 3,
    name: 'Turn in bed',
    instructions: 'Two people. Pillow between the knees, heels free.',
    schedules: [at('02:00', '06:00', '10:00', '14:00', '18:00', '22:00')],
  },
  { resident: 3, name: 'Mouth care', instructions: 'Soft sponge, lip balm.', schedules: [allDay(3)] },
  {
    resident: 4,
    name: 'Water the tomatoes together',
    instructions: 'She knows how much.',
    carePlanIssuerId: 'fam',
    schedules: [{ ...on('tu', 'sa'), interval: 2, ...at('16:00') }],
  },
  {
    resident: 5,
    name: 'Shoulder exercises',
    instructions: 'The sheet hangs on his door. Stop when it hurts.',
    ...doctor,
    schedules: [{ interval: 2, ...at('11:00') }],
  },
  {
    resident: 6,
    name: 'Check the wheelchair',
    instructions: 'Brakes, tires, footrests.',
    schedules: [{ frequencyTypeId: 'monthly', byMonthDay: 15, ...at('13:00') }],
  },
  {
    resident: 6,
    name: 'Hair set',
    instructions: 'Curlers are in the top drawer.',
    schedules: [{ ...on('fr'), ...at('10:30') }],
  },
  {
    resident: 7,
    name: 'Shower with help',
    instructions: 'Warm the room first. Chair, not the stool.',
    schedules: [{ ...on('tu', 'fr'), ...at('09:30') }],
  },
  {
    resident: 7,
    name: 'Offer the toilet',
    instructions: 'Ask quietly.',
    schedules: [at('08:30', '12:30', '16:30'), at('21:00')],
  },
  {
    resident: 8,
    name: 'Set up the easel',
    instructions: 'North window.',
    schedules: [{ ...on('su', 'we'), ...at('14:30') }],
  },
  {
    resident: 9,
    name: 'Look in on her',
    instructions: 'She is new here.',
    carePlanIssuerId: 'lic',
    schedules: [at('21:30')],
  },
];

export const after = ['residents', 'contacts'];

/** The first residents cover every kind of schedule. In the large facility, the others have two items each. */
export default (facility: DemoFacility) => {
  const { residents } = facility.place;
  // With 14 residents this makes four items, two for resident 12 and two for 13, as `index >> 1`
  // halves the index and drops the remainder. Up to 12 residents, `Math.max` keeps the length at
  // zero.
  const others: Item[] = Array.from({ length: Math.max(0, 2 * (residents - 12)) }, (_, index) => ({
    ...cycle(items, index),
    resident: 12 + (index >> 1),
  }));
  // The second facility gets the items at positions 1 and 2, which belong to residents 0 and 1.
  const all = facility.isMain ? [...items, ...others] : items.slice(1, 3);
  // The order of the spreads matters: defaults come first, so that an item's `logDependency` or a
  // schedule's `interval` wins over them. The issuer is taken out of the item because the
  // professional depends on it: `professional 0` for 'mp', otherwise none.
  all.forEach(({ resident, schedules, carePlanIssuerId = 'fac', ...item }) =>
    facility.call.create('carePlanItems', {
      carePlanIssuerId,
      medicalProfessionalId: carePlanIssuerId === 'mp' ? facility.idOf('professional 0') : null,
      logDependency: null,
      ...item,
      residentId: facility.idOf(`resident ${resident}`),
      schedules: schedules.map((schedule) => ({
        typeId: 'specific' as const,
        frequencyTypeId: 'daily' as const,
        interval: 1,
        dtstart: facility.at(-14),
        ...schedule,
      })),
    }),
  );
};
