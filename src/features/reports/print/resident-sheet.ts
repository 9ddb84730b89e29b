import { counted } from '../../../core/helpers/plural';
import type { ResidentReportConfigVM } from '../template/resident-report-vm';
import { Block, heading, isEmpty, none, Sheet } from './blocks';
import { careTasks } from './care-tasks';
import { centrallyStored } from './centrally-stored';
import { destructions } from './destructions';
import { events } from './events';
import { facesheet } from './facesheet';
import { logs } from './logs';
import { manualMedSheet } from './manual-med-sheet';
import { mar } from './mar';
import { medicationList } from './medication-list';
import { narcoticCounts } from './narcotic-counts';
import { prns } from './prns';
import { ownerOf, permitted, rangeText, type Report, type ReportContext, type ReportFilters } from './report-context';

/** All reports, by the id that templates store. */
export const reports: Readonly<Record<string, Report>> = {
  facesheet,
  centrallyStored,
  medicationList,
  prn: prns,
  mar,
  manualMedSheet,
  car: careTasks,
  events,
  logs,
  narcoticCount: narcoticCounts,
  destructions,
};

/** A report that could not be made, and for whom. */
export class ReportFailure extends Error {
  readonly report: string;
  readonly resident: string;

  constructor(report: string, resident: string, cause: unknown) {
    const reason = (cause as Partial<Error> | null)?.message ?? '';
    super(`${report} for ${resident} could not be created. ${reason}`.trim(), { cause });
    this.report = report;
    this.resident = resident;
  }
}

const isHeadline = ({ style }: Block) => style === 'headline';
/** For a report that would be a mere title. */
const nothing = ({ subReports }: ResidentReportConfigVM) =>
  none(subReports ? 'No sections of this report are switched on' : 'No records found');

/** Everything that a template prints about one resident, in its order. */
export async function residentSheet(
  context: ReportContext,
  configs: readonly ResidentReportConfigVM[],
  filters: ReportFilters = {},
): Promise<Sheet> {
  const owner = ownerOf(context.resident, context.ft);
  const content = [];
  context.picture ??= await context.source.picture(context.resident.imageFileId);
  const active = configs.filter(({ isActive }) => isActive);
  for (const config of active) {
    try {
      const report = Object.hasOwn(reports, config.id) && reports[config.id];
      if (!report) throw new Error(`Unknown report id: ${config.id}`);
      const drawn = report(context, config, filters);
      // one of several says what is withheld; alone, it would be an empty page
      const blocks = await (active.length > 1 ? permitted(config.name, drawn) : drawn);
      content.push(...blocks, ...(blocks.every(isHeadline) ? [nothing(config)] : []));
    } catch (error) {
      throw new ReportFailure(config.name, owner, error);
    }
  }
  return { owner, content };
}

/** Residents without any records share one page, which names them and what was looked for. */
export function withoutEmpty(sheets: readonly Sheet[], configs: readonly ResidentReportConfigVM[]): readonly Sheet[] {
  const empty = sheets.filter(isEmpty);
  if (empty.length < 2) return sheets;
  const active = configs.filter(({ isActive }) => isActive);
  const content = [
    heading('No Records Found For'),
    { ul: empty.map(({ owner }) => owner) },
    heading('Reports'),
    { ul: active.map(({ name, dateRange }) => (dateRange ? `${name}, ${rangeText(dateRange)}` : name)) },
  ];
  const owner = counted(empty.length, 'resident');
  return [...sheets.filter((sheet) => !empty.includes(sheet)), { owner, content }];
}
