import { dueOf } from '../../../core/time/due';
import type { FacilityTimeService } from '../../../core/time/facility-time.service';
import { CareTaskGraph, isMissed } from '../../../store/care/care';
import { groupBy } from '../../../store/shared/selector-helpers';
import { textFormatters } from '../../../ui/pipes/formatters';

/** The tasks of one hour, or of one resident. */
export interface CareTaskGroupView {
  id: string;
  name: string;
  resident?: CareTaskGraph['resident'];
  /** Those that are listed. */
  careTasks: readonly CareTaskGraph[];
  /** How many are completed or omitted. */
  done: number;
  all: number;
  missed: number;
  omitted: number;
}

export type GroupBy = 'time' | 'resident';
const isDone = ({ currentState }: CareTaskGraph) => currentState !== 'scheduled';
const residentName = ({ resident }: CareTaskGraph) => textFormatters.fullName(resident ?? {});
const itemOf = ({ carePlanItem }: CareTaskGraph) => carePlanItem?.name ?? '';

export const ALL_DAY = 'All Day';
/** "7:00 AM" for all that is due before 8:00 AM. */
const hourOf = (task: CareTaskGraph, ft: FacilityTimeService) =>
  task.isAllDay ? ALL_DAY : dueOf(task.scheduledFor, ft).time.replace(/:\d\d/, ':00');

/** All-day tasks first. */
const byTime = (a: CareTaskGraph, b: CareTaskGraph) =>
  Number(b.isAllDay) - Number(a.isAllDay) || a.scheduledFor.localeCompare(b.scheduledFor);
const inOrderOf = (textOf: (task: CareTaskGraph) => string) => (a: CareTaskGraph, b: CareTaskGraph) =>
  textOf(a).localeCompare(textOf(b));

/** The tasks of a day in panels. Completed tasks that are hidden don't count; omitted ones do, but aren't listed either. */
export function groupsOf(
  tasks: readonly CareTaskGraph[],
  { by: grouping, isListed }: { by: GroupBy; isListed(task: CareTaskGraph): boolean },
  ft: FacilityTimeService,
): CareTaskGroupView[] {
  const counted = tasks.filter((task) => task.currentState !== 'completed' || isListed(task));
  const ofTime = grouping === 'time';
  const sorted = [...counted].sort(inOrderOf(itemOf)).sort(ofTime ? inOrderOf(residentName) : byTime);
  const groups = groupBy(sorted, (task) => (ofTime ? hourOf(task, ft) : task.residentId));
  return Object.entries(groups)
    .map(([id, careTasks = []]) => ({ id, careTasks, first: [...careTasks].sort(byTime)[0]! }))
    .sort((a, b) => (ofTime ? byTime : inOrderOf(residentName))(a.first, b.first))
    .map(({ id, careTasks, first }) => ({
      id,
      name: ofTime ? id : residentName(first),
      ...(!ofTime && { resident: first.resident }),
      careTasks: careTasks.filter(isListed),
      done: careTasks.filter(isDone).length,
      all: careTasks.length,
      missed: careTasks.filter((task) => isMissed(task, ft)).length,
      omitted: careTasks.filter(({ currentState }) => currentState === 'omitted').length,
    }));
}
