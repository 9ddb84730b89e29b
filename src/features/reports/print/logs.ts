/*
 * Prints one table for each chosen log type, and at the end the names of those for which nothing
 * was found. Most types are read straight from their own table, one query each, while activities
 * are reached through the links to their participants and are split into activities and outings.
 * Both ways return undefined for "no records", and the main function collects the names from that.
 * The columns come from one shared builder, which the activities then extend with times.
 */
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import { utcTexts } from '../../../core/time/date-range-filter';
import type { ActivityResident, ResidentLog } from '../../../data/entities/records';
import type { LogVM } from '../../../store/logs/log-selectors';
import { printColumns } from '../../logs/public/print-columns';
import type { ResidentReportConfigVM } from '../template/resident-report-vm';
import { Block, Column, heading, none, table } from './blocks';
import { permitted, Report, ReportContext, ReportFilters, reportHead } from './report-context';

export type Log = ResidentLog & LogVM<'activity'>;

/** The logs of each type that the template turns on, in the order in which they were recorded. */
export const logs: Report = async (context, config, filters) => {
  const range = { $between: utcTexts(config.dateRange!) };
  // Filled by draw while the sections run at the same time, so it must not be read before all of
  // them are done.
  const empty: string[] = [];
  const draw = async (section: ResidentReportConfigVM) => {
    const blocks =
      section.id === 'activity'
        ? await activities(context, range, section)
        : await ofType(context, range, section, filters);
    // Only undefined counts as empty. An empty array means that logs exist but none of their parts
    // was chosen, and such a section isn't listed as having no records.
    if (!blocks) empty.push(section.name);
    return blocks ?? [];
  };
  // The check for an own key is what makes the later cast of the id to a log type hold. An
  // activity section has to pass it too.
  const sections = config.activeSubReports.filter(({ id }) => Object.hasOwn(logDetails, id));
  const drawn = await Promise.all(sections.map((section) => permitted(section.name, draw(section))));
  // Sections finish in any order, so the names are taken from the configuration again to list them
  // in its order.
  const names = sections.map(({ name }) => name).filter((name) => empty.includes(name));
  return [
    ...reportHead(context, 'LOG REPORT', config),
    ...drawn.flat(),
    ...(names.length ? [heading('No Records Found For'), none(names.join(', '))] : []),
  ];
};

/** Who recorded a log and when, what it says, and the notes. */
function columnsOf({ signed }: ReportContext, type: LogTypeId): Column<Log>[] {
  const own = Object.entries(printColumns[type]).map(([title, cell]): Column<Log> => [
    title,
    (log) => {
      const value = (cell as (log: object) => unknown)(log);
      // A measured 0 is a value and stays; null, undefined, false and an empty text leave the cell
      // blank.
      return value || value === 0 ? value : '';
    },
  ]);
  return [
    ['Recorded By', ({ recordedBy, recordAt, editedBy }) => signed(recordedBy, recordAt, editedBy), 98],
    ...own,
    ['Notes', ({ notes }) => notes],
  ];
}

/** A body check has a row for each observation, with its own notes. Those about the whole check come first. */
export function observationsOf(log: Log & { observations?: readonly { notes: string | null }[] }): Log[] {
  // A check with notes of its own and two observations gives three rows: its own notes, then one
  // for each observation. Each row carries just one entry in observations, so a column that reads
  // them shows only that row's.
  const { notes, observations = [] } = log;
  if (!observations.length) return [log];
  return [...(notes ? [{ notes }] : []), ...observations].map((one) => ({
    ...log,
    observations: [one],
    notes: one.notes,
  }));
}

async function ofType(
  context: ReportContext,
  recordAt: object,
  { id, name }: ResidentReportConfigVM,
  { behaviorIds }: ReportFilters,
): Promise<Block[] | undefined> {
  const type = id as LogTypeId;
  const { table: key, eager } = logDetails[type];
  // Only the first entry of eager is used. Its value is either an object of further relations,
  // which is passed on, or true, which adds nothing to the query.
  const [relations] = Object.values<object | true>(eager);
  // An empty or missing list of behaviors sets no filter, so all behaviors are printed. Spreading
  // false, 0 or undefined adds no key.
  const found = await context.own<Log>(key, {
    recordAt,
    ...(type === 'behavior' && behaviorIds?.length && { behaviorId: { $in: behaviorIds } }),
    ...(typeof relations === 'object' && { $eager: relations }),
    $sort: { recordAt: 1 },
  });
  return found.length ? [table(name, columnsOf(context, type), found.flatMap(observationsOf))] : undefined;
}

/** Activities belong to several residents, so they are found by who took part. */
async function activities(
  context: ReportContext,
  startAt: object,
  section: ResidentReportConfigVM,
): Promise<Block[] | undefined> {
  const links = await context.own<ActivityResident & { activityLog: Log | null }>('activityResidents', {
    'activityLog.startAt': startAt,
    $eager: { activityLog: { activity: true } },
  });
  // Links whose log is null drop out. The order is by start, not by time of recording, and
  // comparing texts gives the order in time only while all of them share one format.
  const all = links.flatMap(({ activityLog }) => activityLog ?? []).sort((a, b) => a.startAt.localeCompare(b.startAt));
  if (!all.length) return undefined;
  const { at } = context;
  // The first two columns are split off so that the times can stand between them and the rest.
  // Both exist in any case, since columnsOf adds one column before and one after those of the
  // type.
  const [recorded, name, ...notes] = columnsOf(context, 'activity');
  const columns: Column<Log>[] = [
    ...[recorded!, name!],
    ['Start Time', (log) => at(log.startAt)],
    ['End Time', ({ endAt }) => at(endAt)],
    ...notes,
  ];
  const types = (['activity', 'outing'] as const).filter((type) => section.getOptionValue(`activityTypes.${type}`));
  // one that was typed in, or deleted since, is an activity
  const ofKind = (type: string) => all.filter(({ activity }) => (activity?.type ?? 'activity') === type);
  // Logs were found but neither kind is turned on. An empty array, not undefined, keeps the
  // section out of the "No Records Found For" list.
  if (!types.length) return [];
  const titleOf = (type: 'activity' | 'outing') => ({ activity: 'Activities', outing: 'Outings' })[type];
  const draw: Record<string, () => Block[]> = {
    activitySummary: () => [
      {
        columns: types.map((type) => table(`${titleOf(type)} Summary`, countColumns, countByName(ofKind(type)))),
        columnGap: 12,
      },
    ],
    activityDetails: () => types.map((type) => table(titleOf(type), columns, ofKind(type))),
  };
  // The nested sub-reports decide which parts are drawn and in what order; an unknown id draws
  // nothing.
  return section.activeSubReports.flatMap(({ id }) => draw[id]?.() ?? []);
}

const countColumns: Column<[string, number]>[] = [
  ['Name', ([name]) => name],
  ['Count', ([, count]) => count, 40],
];

/** The most frequent first. */
function countByName(logs: readonly Log[]) {
  // A log with neither an activity name nor a typed-in value isn't counted. Walk, Bingo, Walk
  // gives Walk 2 and Bingo 1, and names with equal counts stay in the order in which they first
  // occurred.
  const counts = new Map<string, number>();
  for (const { activity, otherValue } of logs) {
    const name = activity?.name ?? otherValue;
    if (name) counts.set(name, (counts.get(name) ?? 0) + 1);
  }
  return [...counts].sort(([, a], [, b]) => b - a);
}
