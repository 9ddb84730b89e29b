/*
 * Builds the printed administration record from the doses of a date range. The doses load first,
 * and their batch ids decide which medications follow, so one without a dose in the range gets no
 * calendar. Each version that has doses goes through record, which sets the title, the details
 * from about and the performers around its calendars. Exceptions come after the last medication,
 * and omissions only when that sub-report is active.
 */
import { medicationDose } from '../../../core/doses/texts';
import { stateLabel } from '../../../core/states/state-configs';
import { Block, fact, facts, headline, none, together } from './blocks';
import { calendars, rowsOf } from './calendar';
import { loadDoses, STATES } from './mar-doses';
import { exceptions, omissions } from './mar-tables';
import { loadMedications, MedicationDetails, medicationTitle, rxOf } from './medication-details';
import { Report, ReportContext, reportHead } from './report-context';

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
      // In running text pdfmake paints behind the letters with background, as fillColor belongs to
      // table cells. So the colour changes its key here, and the rest of the look passes through.
      const { fillColor, ...look }: { fillColor?: string; color?: string } = STATES[id].look;
      const mark = { text: ` ${STATES[id].letter} `, bold: true, ...look, ...(fillColor && { background: fillColor }) };
      return [mark, `\u00a0${name}     `];
    }),
    { text: ' X ', bold: true },
    '\u00a0Not scheduled     Blank:\u00a0Not due yet, or not planned yet',
  ],
});

/** The administration record: what happened to each dose of the range, and who did it. */
export const mar: Report = async (context, config) => {
  const range = config.dateRange!;
  const doses = await loadDoses(context, range);
  const { tasks } = doses;
  const batchIds = [...new Set(tasks.map(({ medicationBatchId }) => medicationBatchId))];
  // Asks by batch and not by medicationId, because loadMedications needs the sibling versions to
  // tell which one is in force. Those without a dose in the range drop out below.
  const versions = batchIds.length ? await loadMedications(context, { batchId: { $in: batchIds } }) : [];
  // The last task is taken as the latest, so tasks must come in order of time. The calendars get
  // the later of it and now: with a last dose on Jan 31 that is Jan 31 when printed on Jan 10, but
  // Feb 3 when printed on Feb 3.
  const lastDose = context.ft.convertDateTime(tasks.at(-1)?.scheduledFor ?? context.now);
  const tasksOf = ({ id }: MedicationDetails) => tasks.filter(({ medicationId }) => medicationId === id);
  const medications = versions.filter((version) => tasksOf(version).length);

  const name = `${stateLabel(context.stateConfig, 'mar', 'abbreviation')} REPORT`;
  return [
    ...reportHead(context, name, config),
    headline(legend()),
    ...(medications.length ? [] : [none('No Medications found')]),
    ...medications.flatMap((medication) =>
      record(
        context,
        medication,
        config.getOptionValue('showSimplified'),
        calendars(
          medication,
          rowsOf(medication, tasksOf(medication), context, (task) => doses.cellOf(task, medication)),
          range,
          medicationDose,
          lastDose > context.now ? lastDose : context.now,
        ),
        doses.performers(tasksOf(medication)),
      ),
    ),
    ...(await exceptions(context, tasks, medications)),
    ...config.activeSubReports.flatMap(({ id }) =>
      id === 'omittedTable' ? [omissions(context, tasks, medications)] : [],
    ),
  ];
};

/** One medication with its calendars, and below the last one who is behind the initials. */
export function record(
  context: ReportContext,
  medication: MedicationDetails,
  isSimplified: boolean,
  months: readonly Block[],
  performers: Block,
): Block[] {
  // Of three calendars each has the title, only the first the details and only the third the
  // performers. A single one has them all. Without calendars not even the title is printed.
  return months.map((month, index) =>
    together(
      medicationTitle(medication),
      ...(index ? [] : about(context, medication, isSimplified)),
      month,
      ...(index === months.length - 1 ? [performers] : []),
    ),
  );
}

/** What is prescribed. The simplified view has it in one line. */
export function about({ at, day }: ReportContext, medication: MedicationDetails, isSimplified: boolean): Block[] {
  const { current, instructions, prescriberName, pharmacyName } = medication;
  const rx = rxOf(current);
  if (isSimplified) {
    const origin = [rx && `Rx ${rx}`, prescriberName, pharmacyName].filter(Boolean).join(', ');
    return [{ text: [instructions?.trim(), origin].filter(Boolean).join('  '), margin: [0, 0, 0, 2] }];
  }
  // Sorted as text, which puts the earliest first as long as the starts share one ISO format.
  // Without schedules there is no first one, and the medication's own startDate can step in.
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
