import { inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { isHeldAt, type Pauses } from '../../../core/doses/pauses';
import { FacilityTime } from '../../../core/time/facility-time';
import type { MedicationTask, Resident } from '../../../data/entities/records';
import { MedicationsSelectors } from '../../../store/medications/medications';
import { viewOf } from '../../../store/shared/selector-helpers';
import { dueOf } from '../../../core/time/due';
import { isCompleted, lastStep } from '../tasks/dose-steps';
import { FacilityRulesService } from '../tasks/facility-rules';

interface Count {
  done: number;
  all: number;
  /** How many of the doses that are done were omitted. */
  omitted: number;
}
/** The doses of one resident at one time. */
export interface Round extends Count {
  id: string;
  resident: Resident;
  time: string;
  scheduledFor: string;
  /** Doses that are neither given nor omitted. */
  open: readonly MedicationTask[];
}
const NOT_HELD: Pauses = { statusId: 'active' };
type Progress = Omit<Round, 'resident'>;

/** How many doses were missed. Those of one round are all due at the same time. `held` has medications that are on hold. */
export const missedIn = (
  rounds: readonly Progress[],
  now: number,
  held: Readonly<Record<string, Pauses | undefined>> = {},
) =>
  rounds
    .filter(({ scheduledFor }) => Date.parse(scheduledFor) < now)
    .flatMap(({ open }) => open)
    .filter(({ medicationId, scheduledFor }) => !isHeldAt(held[medicationId] ?? NOT_HELD, scheduledFor)).length;

/** The same for the medications in the store, as templates count it. */
export function missedNow() {
  const medications = inject(Store).selectSignal(MedicationsSelectors.selectEntities);
  const rules = inject(FacilityRulesService).current;
  return (rounds: readonly Progress[]) => missedIn(rounds, rules().now, medications());
}

export const omittedIn = (rounds: readonly Progress[]) => rounds.reduce((sum, { omitted }) => sum + omitted, 0);

/** The progress of one resident's rounds on a day, by time. */
export function progressOf(tasks: readonly MedicationTask[], day: string, ft: FacilityTime): readonly Progress[] {
  const rounds = new Map<string, Progress & { open: MedicationTask[] }>();
  for (const task of tasks) {
    const { residentId, scheduledFor } = task;
    const due = dueOf(scheduledFor, ft);
    if (due.day !== day) continue;
    const id = `${residentId} ${due.time}`;
    const round = rounds.get(id) ?? { id, time: due.time, scheduledFor, done: 0, all: 0, omitted: 0, open: [] };
    rounds.set(id, round);
    round.all++;
    if (isCompleted(task)) round.done++;
    else round.open.push(task);
    if (lastStep(task) === 'omit') round.omitted++;
  }
  return [...rounds.values()];
}

export interface ResidentGroup {
  id: string;
  resident: Resident;
  rounds: readonly Round[];
}
/** Stays the same object until one of this resident's doses changes, so that only their rows are drawn again. */
export const groupOf = viewOf((resident: Resident, { progress }: { progress: readonly Progress[] }): ResidentGroup => ({
  id: resident.id,
  resident,
  rounds: progress.map((round) => ({ ...round, resident })),
}));

export interface TimeGroup extends Count {
  time: string;
  rounds: readonly Round[];
}
/** Groups rounds by time, in the order of the residents. A group counts residents who have had all their doses. */
export function byTimes(people: readonly ResidentGroup[]): TimeGroup[] {
  const times = new Map<string, Round[]>();
  for (const { rounds } of people)
    for (const round of rounds) {
      const ofTime = times.get(round.time);
      if (ofTime) ofTime.push(round);
      else times.set(round.time, [round]);
    }
  const momentOf = ([, [first]]: [string, Round[]]) => Date.parse(first!.scheduledFor);
  return [...times]
    .sort((a, b) => momentOf(a) - momentOf(b))
    .map(([time, rounds]) => ({
      time,
      rounds,
      done: rounds.filter(({ done, all }) => done === all).length,
      all: rounds.length,
      omitted: omittedIn(rounds),
    }));
}
