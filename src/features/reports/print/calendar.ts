import type { DateTime } from 'luxon';
import { pieceDoseAsDrug, toQuantifiableDoseString } from '../../../core/doses/amounts';
import { type DoseHolder, isConcreteDose, isLogDependencyDose } from '../../../core/doses/dose';
import { ruleTexts } from '../../../core/doses/log-dependency';
import { medicationDose } from '../../../core/doses/texts';
import { capitalized } from '../../../core/helpers/capitalized';
import { logDetails } from '../../../core/logs/log-types';
import type { LogDependencyDose } from '../../../core/schemas/dose.schema';
import type { DateRangeFilterValue } from '../../../core/time/date-range-filter';
import { formatDateTime, time12Hour } from '../../../core/time/formats';
import type { MedicationSchedule } from '../../../data/entities/records';
import { Block, grid, INK } from './blocks';
import { amountContext, MedicationDetails } from './medication-details';
import type { ReportContext } from './report-context';

/** A time of day with a cell for each day on which something is due. */
interface Row {
  schedule?: MedicationSchedule;
  /** "HH:mm" */
  time: string;
  cells: Map<string, Block>;
}
/** A dose that is due at a moment. */
interface Due {
  medicationScheduleId: string;
  scheduledFor: string;
}

const DAYS_PER_BLOCK = 31;
/** A shorter range leaves the rest of the page free. */
const SHORTEST_MONTH = 28;
const isoDay = (date: DateTime) => date.toISODate()!;

/**
 * The rows of a calendar. A dose stands in the row of its schedule's time, even if the clock showed another one: on the
 * day the clocks go forward, 2:30 AM is 3:30 AM. A dose that has no such row, because the schedule or the time zone was
 * changed since, gets a row of its own.
 */
export function rowsOf<Dose extends Due>(
  { schedules }: Pick<MedicationDetails, 'schedules'>,
  doses: readonly Dose[],
  { ft }: ReportContext,
  cellOf: (dose: Dose) => Block,
): Row[] {
  const rows: Row[] = [];
  for (const dose of doses) {
    const at = ft.convertDateTime(dose.scheduledFor);
    const day = isoDay(at);
    const schedule = schedules.find(({ id }) => id === dose.medicationScheduleId);
    const planned = schedule?.times.find(({ time }) => +ft.parseTime(time, at) === +at)?.time;
    const time = planned ?? formatDateTime(at, 'TIME_24');
    let row = rows.find((one) => one.schedule === schedule && one.time === time && !one.cells.has(day));
    if (!row) rows.push((row = { schedule, time, cells: new Map() }));
    row.cells.set(day, cellOf(dose));
  }
  return rows.sort((a, b) => a.time.localeCompare(b.time));
}

const NOT_DUE: Block = { text: 'X', fillColor: '#dde2e6', color: INK.soft };

/** How a dose reads: `medicationDose` for what has been given, `doseToTake` for what is still to be given. */
type DoseText = (holder: DoseHolder, medication: MedicationDetails) => string;

/** Doses that follow from a reading, a rule on each line. On paper, nothing else determines them. */
function rulesOf(rows: readonly Row[], medication: MedicationDetails, textOf: DoseText): Block[] {
  const timesByRules = new Map<string, string[]>();
  for (const { schedule, time } of rows) {
    const { dose } = schedule ?? {};
    if (!schedule || !isLogDependencyDose(dose)) continue;
    const rules = ruleTexts(dose, (given) => textOf({ ...schedule, dose: given }, medication)).map(capitalized);
    const text = [`${byReading(dose)}. The first line that applies counts:`, ...rules].join('\n');
    timesByRules.set(text, [...(timesByRules.get(text) ?? []), time12Hour(time)]);
  }
  return [...timesByRules].map(([text, times]) => ({
    text: `${times.join(', ')} ${text}`,
    bold: true,
    margin: [0, 0, 0, 3],
  }));
}
/** "By Blood Sugar" */
export const byReading = ({ type }: LogDependencyDose) => `By ${logDetails[type].name}`;

/**
 * One grid for each 31 days of the range, the first one below the rules of its doses. Days after `plannedUntil` stay blank:
 * their doses aren't planned yet.
 */
export function calendars(
  medication: MedicationDetails,
  rows: readonly Row[],
  { startDate, endDate }: DateRangeFilterValue,
  textOf: DoseText,
  plannedUntil = endDate,
): Block[] {
  const days: DateTime[] = [];
  for (let day = startDate.startOf('day'); day <= endDate; day = day.plus({ days: 1 })) days.push(day);
  const blocks = Array.from({ length: Math.ceil(days.length / DAYS_PER_BLOCK) }, (_, index) =>
    days.slice(index * DAYS_PER_BLOCK, (index + 1) * DAYS_PER_BLOCK),
  );
  const columns = Math.max(SHORTEST_MONTH, blocks[0]?.length ?? 0);
  return blocks.map((block, index) => {
    const across = (label: Block, cellOf: (day: DateTime) => Block) => [
      label,
      ...block.map((day) => ({ alignment: 'center', ...cellOf(day) })),
    ];
    const months = [...new Set([block[0]!, block.at(-1)!].map((day) => formatDateTime(day, 'MMMM y')))].join(' - ');
    const body = [
      across({ text: months, bold: true, rowSpan: 2 }, (day) => ({ text: formatDateTime(day, 'EEEEE'), bold: true })),
      across('', (day) => ({ text: String(day.day), bold: true })),
      ...rows.map(({ schedule, time, cells }) => {
        const { dose } = schedule ?? {};
        const told = isLogDependencyDose(dose)
          ? `${byReading(dose)}, see above`
          : schedule && textOf(schedule, medication);
        const text = [{ text: time12Hour(time), bold: true }, `\n${told || '-'}`];
        const noDose = (day: DateTime) => (day > plannedUntil ? { text: '' } : NOT_DUE);
        return across({ text }, (day) => cells.get(isoDay(day)) ?? noDose(day));
      }),
    ];
    const drawn = grid([84, ...block.map(() => '*' as const)], body, columns - block.length);
    return { stack: [...(index ? [] : rulesOf(rows, medication, textOf)), { ...drawn, margin: [0, 0, 0, 2] }] };
  });
}

/** "10 mg (1 x 10 mg)", "5 mg (0.25 mL of 20 mg/mL)": made of the package that is in use today. */
export const doseToTake: DoseText = (holder, medication) => {
  const { dose } = holder;
  const context = amountContext(medication, holder.doseMeasurementId);
  if (!isConcreteDose(dose)) return medicationDose(holder, medication);
  const units = toQuantifiableDoseString(dose, medication.strengthAtHand, context);
  const told = pieceDoseAsDrug(dose, medication.strengthAtHand, context) || medicationDose(holder, medication);
  return told + (units && ` (${units})`);
};
