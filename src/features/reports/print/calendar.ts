import type { DateTime } from 'luxon';
import { pieceDoseAsDrug, toQuantifiableDoseString } from '../../../core/doses/amounts';
import { isConcreteDose } from '../../../core/doses/dose';
import { medicationDose } from '../../../core/doses/texts';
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

/** One grid for each 31 days of the range. Days after `plannedUntil` stay blank: their doses aren't planned yet. */
export function calendars(
  medication: MedicationDetails,
  rows: readonly Row[],
  { startDate, endDate }: DateRangeFilterValue,
  plannedUntil = endDate,
): Block[] {
  const days: DateTime[] = [];
  for (let day = startDate.startOf('day'); day <= endDate; day = day.plus({ days: 1 })) days.push(day);
  const blocks = Array.from({ length: Math.ceil(days.length / DAYS_PER_BLOCK) }, (_, index) =>
    days.slice(index * DAYS_PER_BLOCK, (index + 1) * DAYS_PER_BLOCK),
  );
  const columns = Math.max(SHORTEST_MONTH, blocks[0]?.length ?? 0);
  return blocks.map((block) => {
    const across = (label: Block, cellOf: (day: DateTime) => Block) => [
      label,
      ...block.map((day) => ({ alignment: 'center', ...cellOf(day) })),
    ];
    const months = [...new Set([block[0]!, block.at(-1)!].map((day) => formatDateTime(day, 'MMMM y')))].join(' - ');
    const body = [
      across({ text: months, bold: true, rowSpan: 2 }, (day) => ({ text: formatDateTime(day, 'EEEEE'), bold: true })),
      across('', (day) => ({ text: String(day.day), bold: true })),
      ...rows.map(({ schedule, time, cells }) => {
        const text = [{ text: time12Hour(time), bold: true }, `\n${schedule ? doseText(schedule, medication) : '-'}`];
        const noDose = (day: DateTime) => (day > plannedUntil ? { text: '' } : NOT_DUE);
        return across({ text }, (day) => cells.get(isoDay(day)) ?? noDose(day));
      }),
    ];
    return { ...grid([84, ...block.map(() => '*' as const)], body, columns - block.length), margin: [0, 0, 0, 2] };
  });
}

/** "10 mg (1 x 10 mg)", "5 mg (0.25 mL of 20 mg/mL)" */
function doseText(schedule: MedicationSchedule, medication: MedicationDetails) {
  const { dose } = schedule;
  const context = amountContext(medication, schedule.doseMeasurementId);
  if (!isConcreteDose(dose)) return medicationDose(schedule, medication);
  const units = toQuantifiableDoseString(dose, medication.strengthAtHand, context);
  const told = pieceDoseAsDrug(dose, medication.strengthAtHand, context) || medicationDose(schedule, medication);
  return told + (units && ` (${units})`);
}
