import { FacilityTime } from '../../../core/time/facility-time';
import type { MedicationTask, Resident } from '../../../data/entities/records';
import { groupBy } from '../../../store/shared/selector-helpers';
import { dueOf } from '../tasks/due';
import { isCompleted, isMissed } from '../tasks/steps';

interface Count {
  done: number;
  missed: number;
  all: number;
}
/** The doses of one resident at one time. */
export interface Round extends Count {
  id: string;
  resident: Resident;
  time: string;
  scheduledFor: string;
}
type People = Readonly<Partial<Record<string, Resident>>>;

/** The progress of a day's rounds. Doses of residents who aren't in the store are left out. */
export function roundsOf(
  tasks: readonly MedicationTask[],
  people: People,
  { day, now, ft }: { day: string; now: number; ft: FacilityTime },
): Round[] {
  const rounds = new Map<string, Round>();
  for (const task of tasks) {
    const { residentId, scheduledFor } = task;
    const due = dueOf(scheduledFor, ft);
    const resident = people[residentId];
    if (due.day !== day || !resident) continue;
    const id = `${residentId} ${due.time}`;
    const round = rounds.get(id) ?? { id, resident, time: due.time, scheduledFor, done: 0, missed: 0, all: 0 };
    rounds.set(id, round);
    round.all++;
    if (isCompleted(task)) round.done++;
    else if (isMissed(task, now)) round.missed++;
  }
  return [...rounds.values()];
}

const byName = ({ resident: a }: Round, { resident: b }: Round) =>
  (a.firstName ?? '').localeCompare(b.firstName ?? '') || (a.lastName ?? '').localeCompare(b.lastName ?? '');
const byTime = (a: Round, b: Round) => Date.parse(a.scheduledFor) - Date.parse(b.scheduledFor);

export interface TimeGroup extends Count {
  time: string;
  rounds: Round[];
}
/** Groups rounds by time, sorted by resident. A group counts residents, not doses. */
export const byTimes = (rounds: readonly Round[]): TimeGroup[] =>
  Object.values(groupBy(rounds.toSorted(byTime), ({ time }) => time)).map((ofTime = []) => ({
    time: ofTime[0]!.time,
    rounds: ofTime.toSorted(byName),
    done: ofTime.filter(({ done, all }) => done === all).length,
    missed: ofTime.filter(({ missed }) => missed).length,
    all: ofTime.length,
  }));

export interface ResidentGroup {
  id: string;
  resident: Resident;
  missed: number;
  rounds: Round[];
}
export const byResidents = (rounds: readonly Round[]): ResidentGroup[] =>
  Object.values(groupBy(rounds.toSorted(byName), ({ resident }) => resident.id)).map((ofResident = []) => ({
    id: ofResident[0]!.resident.id,
    resident: ofResident[0]!.resident,
    missed: ofResident.reduce((sum, { missed }) => sum + missed, 0),
    rounds: ofResident.toSorted(byTime),
  }));
