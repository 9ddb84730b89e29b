/*
 * Loads the doses of a range with their entries and turns each into a calendar cell: a letter, a
 * color, and the initials of whoever did the last step. The recorded state names the step that led
 * to it, and the latest entry of that step tells who did it and, for an omission, why. Initials
 * are worked out once for all loaded doses, so the cells and the line that explains them agree for
 * each medication.
 */
import { isHeldAt, type Pauses } from '../../../core/doses/pauses';
import { utcTexts } from '../../../core/time/date-range-filter';
import type { DateRangeFilterValue } from '../../../core/time/date-range-filter';
import type {
  FacilityUser,
  MedicationMar,
  MedicationTask,
  MedicationTaskAmount,
  OmittedAmount,
  OmittedMedication,
} from '../../../data/entities/records';
import { fullName } from '../../../core/helpers/person-names';
import type { Block } from './blocks';
import type { ReportContext } from './report-context';

interface Mar extends MedicationMar {
  omittedMedication: (OmittedMedication & { amounts: readonly OmittedAmount[] }) | null;
}
/** A dose with all that was recorded about it. */
export interface Task extends MedicationTask {
  mars: readonly Mar[];
  amounts: readonly MedicationTaskAmount[];
}

/** The step that led to each state. */
export const LAST_STEP: Partial<Record<string, MedicationMar['state']>> = {
  pop: 'pop',
  pass: 'pass',
  omit: 'omit',
  popOmitted: 'omit',
  passOmitted: 'omit',
};
/** The entry of that step. */
export const lastMar = ({ currentState, mars }: Task) =>
  mars
    .filter(({ state }) => state === LAST_STEP[currentState])
    .toSorted((a, b) => a.performedAt.localeCompare(b.performedAt))
    .at(-1);

/** Each state has a letter: on a fax there are no colors. */
export const STATES = {
  given: { letter: 'G', look: {} },
  prepped: { letter: 'P', look: { fillColor: '#fff3b0' } },
  withheld: { letter: 'H', look: { fillColor: '#1565c0', color: '#fff' } },
  omitted: { letter: 'O', look: { fillColor: '#6a1b9a', color: '#fff' } },
  missed: { letter: 'M', look: { fillColor: '#c62828', color: '#fff' } },
  scheduled: { letter: '', look: {} },
  unknown: { letter: '?', look: {} },
};
type StateId = keyof typeof STATES;

/**
 * Turns the recorded state into the one shown. A state that LAST_STEP doesn't know ends up as
 * "unknown" and prints a question mark rather than a wrong letter.
 */
function stateOf(task: Task, medication: Pauses, now: number): StateId {
  if (task.currentState === 'created') {
    // This comes before the comparison with now, so that a dose in the past that was on hold shows
    // H and not M.
    if (isHeldAt(medication, task.scheduledFor)) return 'withheld';
    return Date.parse(task.scheduledFor) < now ? 'missed' : 'scheduled';
  }
  const step = LAST_STEP[task.currentState];
  // An omission whose reason is "held" looks the same as a dose on hold that nobody touched. If
  // the entry is absent, the dose counts as omitted.
  if (step === 'omit') return lastMar(task)?.omittedMedication?.reasonId === 'held' ? 'withheld' : 'omitted';
  return step ? ({ pop: 'prepped', pass: 'given' } as const)[step] : 'unknown';
}

/** "HL", or "HL1" and "HL2" if two people who gave something share their initials. */
function initialsOf({ staff }: ReportContext, tasks: readonly Task[]): ReadonlyMap<string, string> {
  // Doses without an entry put undefined into the set, which matches no one on the staff.
  const performers = new Set(tasks.map((task) => lastMar(task)?.performedBy));
  const people = [...staff.values()].filter(({ id }) => performers.has(id));
  // Spreading the name takes its first character whole, even one that fills two UTF-16 units. A
  // missing name adds nothing, and with both missing the result is a question mark.
  const plain = ({ firstName, lastName }: FacilityUser) =>
    [firstName, lastName]
      .map((name) => [...(name ?? '')][0] ?? '')
      .join('')
      .toUpperCase() || '?';
  // The id settles equal names, so the numbers don't depend on the order in which the staff were
  // loaded.
  const sorted = people.toSorted((a, b) => fullName(a).localeCompare(fullName(b)) || a.id.localeCompare(b.id));
  return new Map(
    sorted.map((person) => {
      // The list includes the person, so a length of 1 means that the initials are unique and need
      // no number. Of two people with HL, the first by full name becomes HL1.
      const alike = sorted.filter((other) => plain(other) === plain(person));
      return [person.id, plain(person) + (alike.length > 1 ? alike.indexOf(person) + 1 : '')];
    }),
  );
}

/** The doses of some days with all that was recorded about them, and how the cells of a calendar show them. */
export async function loadDoses(context: ReportContext, range: DateRangeFilterValue) {
  const tasks = await context.own<Task>('medicationTasks', {
    scheduledFor: { $between: utcTexts(range) },
    $eager: { mars: { omittedMedication: { amounts: true } }, amounts: true },
    $sort: { scheduledFor: 1 },
  });
  const initials = initialsOf(context, tasks);
  return {
    tasks,
    // The task must carry its mars. A dose that is still "created" has no last step, so its cell
    // has a letter at most and no initials.
    cellOf(task: Task, medication: Pauses): Block {
      const { letter, look } = STATES[stateOf(task, medication, +context.now)];
      const person = initials.get(lastMar(task)?.performedBy ?? '');
      return { text: [{ text: letter, bold: true }, person ? `\n${person}` : ''], ...look };
    },
    /** Who is behind the initials. */
    performers(own: readonly Task[]): Block {
      // Each person is named once, in the order of their first dose. The doses passed in must be
      // among those loaded here, as the initials cover only these.
      const people = [...new Set(own.map((task) => lastMar(task)?.performedBy ?? ''))].flatMap((id) => {
        const person = context.staff.get(id);
        return person
          ? `${initials.get(id)}: ${fullName(person)}${person.jobTitle ? ` (${person.jobTitle})` : ''}`
          : [];
      });
      return { text: people.length ? `* ${people.join(', ')}` : ' ', fontSize: 7 };
    },
  };
}
