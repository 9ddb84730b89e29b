import { stateLabel } from '../../../core/states/state-configs';
import { utcTexts } from '../../../core/time/date-range-filter';
import type { FacilityUser } from '../../../data/entities/records';
import { fullName } from '../../../store/shared/person-names';
import { Block, fact, facts, note, together } from './blocks';
import { calendars, rowsOf } from './calendar';
import { LAST_STEP, lastMar, Task } from './mar-doses';
import { exceptions, omissions } from './mar-tables';
import { loadMedications, MedicationDetails, medicationTitle, rxOf } from './medication-details';
import { Report, ReportContext, reportHead } from './report-context';

/** Each state has a letter: on a fax there are no colors. */
const STATES = {
  given: { letter: 'G', look: {} },
  prepped: { letter: 'P', look: { fillColor: '#fff3b0' } },
  withheld: { letter: 'H', look: { fillColor: '#1565c0', color: '#fff' } },
  omitted: { letter: 'O', look: { fillColor: '#6a1b9a', color: '#fff' } },
  missed: { letter: 'M', look: { fillColor: '#c62828', color: '#fff' } },
  scheduled: { letter: '', look: {} },
  unknown: { letter: '?', look: {} },
};
type StateId = keyof typeof STATES;

function stateOf(task: Task, now: number): StateId {
  if (task.currentState === 'created') return Date.parse(task.scheduledFor) < now ? 'missed' : 'scheduled';
  const step = LAST_STEP[task.currentState];
  if (step === 'omit') return lastMar(task)?.omittedMedication?.reasonId === 'held' ? 'withheld' : 'omitted';
  return step ? ({ pop: 'prepped', pass: 'given' } as const)[step] : 'unknown';
}

const LEGEND = [
  ['given', 'Given'],
  ['prepped', 'Prepared'],
  ['withheld', 'Withheld'],
  ['omitted', 'Omitted'],
  ['missed', 'Missed'],
] as const;
const legend = (): Block => ({
  text: [
    ...LEGEND.flatMap(([id, name]) => {
      const { fillColor, ...look }: { fillColor?: string; color?: string } = STATES[id].look;
      const mark = { text: ` ${STATES[id].letter} `, bold: true, ...look, ...(fillColor && { background: fillColor }) };
      return [mark, `\u00a0${name}     `];
    }),
    { text: ' X ', bold: true },
    '\u00a0Not scheduled     Blank:\u00a0Not due yet, or not planned yet',
  ],
});

/** "HL", or "HL1" and "HL2" if two people who gave something share their initials. */
function initialsOf(people: readonly FacilityUser[]): ReadonlyMap<string, string> {
  const plain = ({ firstName, lastName }: FacilityUser) =>
    [firstName, lastName]
      .map((name) => [...(name ?? '')][0] ?? '')
      .join('')
      .toUpperCase() || '?';
  const sorted = people.toSorted((a, b) => fullName(a).localeCompare(fullName(b)) || a.id.localeCompare(b.id));
  return new Map(
    sorted.map((person) => {
      const alike = sorted.filter((other) => plain(other) === plain(person));
      return [person.id, plain(person) + (alike.length > 1 ? alike.indexOf(person) + 1 : '')];
    }),
  );
}

/** The administration record: what happened to each dose of the range, and who did it. */
export const mar: Report = async (context, config) => {
  const range = config.dateRange!;
  const tasks = await context.own<Task>('medicationTasks', {
    scheduledFor: { $between: utcTexts(range) },
    $eager: { mars: { omittedMedication: { amounts: true } }, amounts: true },
    $sort: { scheduledFor: 1 },
  });
  const ids = [...new Set(tasks.map(({ medicationId }) => medicationId))];
  const medications = ids.length ? await loadMedications(context, { id: { $in: ids } }) : [];
  const performers = new Set(tasks.map((task) => lastMar(task)?.performedBy));
  const initials = initialsOf([...context.staff.values()].filter(({ id }) => performers.has(id)));
  const lastDose = context.ft.convertDateTime(tasks.at(-1)?.scheduledFor ?? context.now);
  const tasksOf = ({ id }: MedicationDetails) => tasks.filter(({ medicationId }) => medicationId === id);

  const name = `${stateLabel(context.stateConfig, 'mar', 'abbreviation')} REPORT`;
  return [
    ...reportHead(context, name, config),
    legend(),
    ...(medications.length ? [] : [note('No Medications found')]),
    ...medications.flatMap((medication) =>
      record(context, medication, tasksOf(medication), initials, config.getOptionValue('showSimplified'), () =>
        calendars(
          medication,
          rowsOf(medication, tasksOf(medication), context, (task) => cellOf(task, initials, +context.now)),
          range,
          lastDose > context.now ? lastDose : context.now,
        ),
      ),
    ),
    ...exceptions(context, tasks, medications),
    ...config.activeSubReports.flatMap(({ id }) =>
      id === 'omittedTable' ? [omissions(context, tasks, medications)] : [],
    ),
  ];
};

function cellOf(task: Task, initials: ReadonlyMap<string, string>, now: number): Block {
  const { letter, look } = STATES[stateOf(task, now)];
  const person = initials.get(lastMar(task)?.performedBy ?? '');
  return { text: [{ text: letter, bold: true }, person ? `\n${person}` : ''], ...look };
}

/** One medication with its calendars, and below them who is behind the initials. */
function record(
  context: ReportContext,
  medication: MedicationDetails,
  tasks: readonly Task[],
  initials: ReadonlyMap<string, string>,
  isSimplified: boolean,
  draw: () => Block[],
): Block[] {
  const people = [...new Set(tasks.map((task) => lastMar(task)?.performedBy ?? ''))].flatMap((id) => {
    const person = context.staff.get(id);
    return person ? `${initials.get(id)}: ${fullName(person)}${person.jobTitle ? ` (${person.jobTitle})` : ''}` : [];
  });
  const [first, ...others] = draw();
  return [
    together(medicationTitle(medication), ...about(context, medication, isSimplified), first),
    ...others.map((block) => together(medicationTitle(medication), block)),
    { text: people.length ? `* ${people.join(', ')}` : ' ', fontSize: 7 },
  ];
}

/** What is prescribed. The simplified view has it in one line. */
export function about({ at, day }: ReportContext, medication: MedicationDetails, isSimplified: boolean): Block[] {
  const { current, instructions, prescriberName, pharmacyName } = medication;
  const rx = rxOf(current);
  if (isSimplified) {
    const origin = [rx && `Rx ${rx}`, prescriberName, pharmacyName].filter(Boolean).join(', ');
    return [{ text: [instructions?.trim(), origin].filter(Boolean).join('  '), margin: [0, 0, 0, 2] }];
  }
  const starts = medication.schedules.map(({ dtstart }) => dtstart).toSorted();
  return [
    facts(6, [
      fact('Rx', rx),
      fact('Version', medication.version),
      fact('Pharmacy', pharmacyName),
      fact('Prescriber', prescriberName),
      fact('Start Date', at(starts[0], 'DATE_MED') || day(medication.startDate)),
      fact('Side Effects', medication.sideEffects),
    ]),
    fact('Instructions', instructions),
  ];
}
