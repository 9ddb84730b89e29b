/*
 * Checks how the tasks of one day are grouped, counted and listed, by time and by resident, with
 * completed tasks shown and hidden. A fixed clock and time zone make hours and missed tasks
 * predictable, and each resulting group is condensed into one line of text to compare.
 */
import { TestBed } from '@angular/core/testing';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { CareTaskGraph } from '../../../store/care/care';
import { CareTaskGroupView, groupsOf } from './care-task-groups';

// 9:10 AM in Los Angeles, where the tasks are due
beforeEach(() => vi.useFakeTimers({ now: new Date('2026-03-10T16:10:00.000Z') }));
afterEach(() => vi.useRealTimers());

/**
 * Times are in UTC, seven hours ahead of Los Angeles on this day: '16:00' is due at 9:00 AM and
 * '19:00' at 12:00 PM.
 */
const task = (time: string, name: string, currentState = 'scheduled', more: object = {}) =>
  ({
    id: `${time} ${name}`,
    scheduledFor: `2026-03-10T${time}:00.000Z`,
    currentState,
    isAllDay: false,
    residentId: 'r1',
    resident: { firstName: 'Ana', lastName: 'Ruiz' },
    carePlanItem: { name },
    ...more,
  }) as unknown as CareTaskGraph;

/**
 * Has the same name as the default resident but another id, so the two must end up in separate
 * groups.
 */
const namesake = { residentId: 'r2', resident: { firstName: 'Ana', lastName: 'Ruiz' } };
const bo = { residentId: 'r3', resident: { firstName: 'Bo', lastName: 'Ek' } };
const DAY = [
  task('16:30', 'Walk', 'scheduled', bo),
  task('16:00', 'Walk'),
  task('16:00', 'Brush hair', 'completed'),
  task('16:00', 'Bath', 'omitted'),
  task('19:00', 'Walk', 'completed', namesake),
  task('08:01', 'Mouth care', 'scheduled', { isAllDay: true }),
];

/** "9:00 AM 2/4 -1 o1: Bath, Walk" has two of four done and one missed, and lists two. "o1": one was omitted. */
const said = (groups: CareTaskGroupView[]) =>
  groups.map(({ name, done, all, missed, omitted, careTasks }) => {
    const listed = careTasks.map(({ carePlanItem }) => carePlanItem!.name).join(', ');
    return `${name} ${done}/${all}${missed ? ` -${missed}` : ''}${omitted ? ` o${omitted}` : ''}: ${listed}`;
  });

// At 9:00 AM there are four tasks: Bath is omitted and Brush hair completed, which makes 2/4. The
// Walk of 9:00 is missed at 9:10, the one of 9:30 is not. Hiding completed tasks takes Brush hair
// out of both numbers, hence 1/3, while Bath still counts but is no longer listed.
it.each([
  ['time', true, ['All Day 0/1: Mouth care', '9:00 AM 2/4 -1 o1: Bath, Brush hair, Walk, Walk', '12:00 PM 1/1: Walk']],
  ['time', false, ['All Day 0/1: Mouth care', '9:00 AM 1/3 -1 o1: Walk, Walk']],
  [
    'resident',
    true,
    ['Ana Ruiz 2/4 -1 o1: Mouth care, Bath, Brush hair, Walk', 'Ana Ruiz 1/1: Walk', 'Bo Ek 0/1: Walk'],
  ],
  ['resident', false, ['Ana Ruiz 1/3 -1 o1: Mouth care, Walk', 'Bo Ek 0/1: Walk']],
] as const)('groups the tasks of a day by %s, with completed ones: %s', (by, showCompleted, expected) => {
  const ft = TestBed.inject(FacilityTimeService);
  // Has to come before the grouping, which takes the names of the hours from this zone.
  ft.setTimezone('America/Los_Angeles');
  const isListed = ({ currentState }: CareTaskGraph) => showCompleted || currentState === 'scheduled';
  expect(said(groupsOf(DAY, { by, isListed }, ft))).toEqual(expected);
});
