import { medicationDose, medicationStrength } from '../../../core/doses/texts';
import { lookupValue } from '../../../core/lookups/lookups';
import { stateLabel } from '../../../core/states/state-configs';
import { utcTexts } from '../../../core/time/date-range-filter';
import type {
  FacilityUser,
  MedicationMar,
  MedicationSchedule,
  MedicationTask,
  MedicationTaskAmount,
  OmittedAmount,
  OmittedMedication,
} from '../../../data/entities/records';
import { fullName } from '../../../store/shared/person-names';
import { Block, Column, fact, facts, note, table, together } from './blocks';
import { calendars, rowsOf } from './calendar';
import {
  amountContext,
  amountText,
  loadMedications,
  MedicationDetails,
  medicationTitle,
  nameOf,
  rxOf,
} from './medication-details';
import { Report, ReportContext, reportHead } from './report-context';

interface Mar extends MedicationMar {
  omittedMedication: (OmittedMedication & { amounts: readonly OmittedAmount[] }) | null;
}
interface Task extends MedicationTask {
  mars: readonly Mar[];
  amounts: readonly MedicationTaskAmount[];
}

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

/** The step that led to each state. */
const LAST_STEP: Partial<Record<string, MedicationMar['state']>> = {
  ...{ pop: 'pop', pass: 'pass' },
  ...{ omit: 'omit', popOmitted: 'omit', passOmitted: 'omit' },
};
const lastMar = ({ currentState, mars }: Task) =>
  mars
    .filter(({ state }) => state === LAST_STEP[currentState])
    .toSorted((a, b) => a.performedAt.localeCompare(b.performedAt))
    .at(-1);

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
    '\u00a0Not scheduled',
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

const HOUR = 3_600_000;

/** Doses that were given at another time than scheduled, or whose amount the schedule does not say. */
function exceptions(
  { at, nameOf: personOf }: ReportContext,
  tasks: readonly Task[],
  all: readonly MedicationDetails[],
) {
  const isPlain = (schedule?: MedicationSchedule) => !!schedule?.dose && 'value' in schedule.dose;
  const rows = tasks.flatMap((task) => {
    const given = task.currentState === 'pass' ? lastMar(task) : undefined;
    const { medication, schedule } = prescriptionOf(task, all);
    if (!given || !medication) return [];
    const isOffTime = Math.abs(Date.parse(given.performedAt) - Date.parse(task.scheduledFor)) > HOUR;
    return isOffTime || task.amountNotes || !isPlain(schedule) ? { task, given, medication, schedule } : [];
  });
  const columns: Column<(typeof rows)[number]>[] = [
    ['Scheduled For', ({ task }) => at(task.scheduledFor), 100],
    ['Given At', ({ given }) => at(given.performedAt), 100],
    ['Given By', ({ given }) => personOf(given.performedBy), 90],
    ['Medication', ({ medication }) => ({ text: nameOf(medication), bold: true })],
    [
      'Amount',
      ({ task, medication, schedule }) =>
        amountText(task.amounts, amountContext(medication, schedule?.doseMeasurementId)),
      65,
    ],
    ['Notes', ({ task }) => task.amountNotes],
  ];
  return rows.length ? [table('Given at Another Time or Amount', columns, rows)] : [];
}

/** The version of the medication that a dose belongs to, with its schedule. */
function prescriptionOf(task: Task, all: readonly MedicationDetails[]) {
  const medication = all.find(({ id }) => id === task.medicationId);
  return { medication, schedule: medication?.schedules.find(({ id }) => id === task.medicationScheduleId) };
}

function omissions({ at, nameOf: personOf }: ReportContext, tasks: readonly Task[], all: readonly MedicationDetails[]) {
  const rows = tasks.flatMap((task) => {
    const omission = LAST_STEP[task.currentState] === 'omit' ? lastMar(task) : undefined;
    return omission ? { task, omission, ...prescriptionOf(task, all) } : [];
  });
  const columns: Column<(typeof rows)[number]>[] = [
    ['Task Date', ({ task }) => at(task.scheduledFor), 62],
    ['Omitted Date', ({ omission }) => at(omission.performedAt), 62],
    ['Omitted By', ({ omission }) => personOf(omission.performedBy), 62],
    ['Medication', ({ medication }) => ({ text: medication ? nameOf(medication) : '-', bold: true })],
    ['Strength', ({ medication }) => medication && medicationStrength(medication), 50],
    [
      'Dose',
      ({ omission, medication, schedule }) => {
        if (!medication) return '-';
        const context = amountContext(medication, schedule?.doseMeasurementId);
        const taken = amountText(omission.omittedMedication?.amounts ?? [], context);
        return taken || (schedule ? medicationDose(schedule, medication) : '-');
      },
      50,
    ],
    ['Reason', ({ omission }) => lookupValue('omittedMedicationReasons', omission.omittedMedication?.reasonId), 55],
    ['Notes', ({ omission }) => omission.omittedMedication?.notes],
  ];
  return table('Omitted Medications', columns, rows);
}
