import type { DateTime } from 'luxon';
import { lookups } from '../../../core/lookups/lookups';
import type { StateConfig } from '../../../core/states/state-configs';
import type { FacilityTime } from '../../../core/time/facility-time';
import { ReportContext, Source } from '../print/report-context';
import { Block } from '../print/blocks';
import { residentSheet } from '../print/resident-sheet';
import type { ResidentReportConfigVM } from '../template/resident-report-vm';

/** Stands for a text that only the finished report has. The preview draws a bar for it. */
export const TEXT = '\u25ac';

/**
 * Records of each kind that a report has a table or a calendar for. They only have the fields by which reports find each
 * other's records: the preview doesn't show the rest.
 */
function placeholders(at: DateTime): Readonly<Record<string, readonly object[]>> {
  const moment = at.toUTC().toISO()!;
  const medications = ['1', '2'].map((id) => ({
    id,
    batchId: id,
    brandName: TEXT,
    strength: TEXT,
    instructions: TEXT,
    createdAt: moment,
    version: 1,
    isPrn: true,
  }));
  const schedule = { isActive: true, frequencyTypeId: 'daily', dtstart: at.startOf('day').toISO()!, until: null };
  const item = { id: '1', medicationBatchId: '1', itemNumber: 1, isCurrent: true, createdAt: moment };
  const log = { recordAt: moment, startAt: moment, observations: [], symptoms: [] };
  return {
    medications,
    medicationSchedules: medications.map(({ id }) => ({
      id,
      medicationId: id,
      ...schedule,
      dose: { value: TEXT },
      times: [{ time: '08:00' }, { time: '20:00' }],
    })),
    medicationTasks: medications.map(({ id }) => ({
      id,
      medicationId: id,
      medicationScheduleId: id,
      scheduledFor: moment,
      currentState: 'created',
      mars: [],
      amounts: [],
    })),
    medicationInventoryItems: [item],
    medicationInventoryItemCounts: [{ medicationBatchId: '1', medicationInventoryItemId: '1', countedAt: moment }],
    carePlanItems: [{ id: '1', name: TEXT }],
    careTasks: [{ carePlanItemId: '1', scheduledFor: moment }],
    activityResidents: ['activity', 'outing'].map((type) => ({ activityLog: { ...log, activity: { type } } })),
    ...Object.fromEntries(lookups.logDetails.map(({ table }) => [table, [log]])),
  };
}

/** What a template prints, without a resident: the reports themselves, with placeholders for their records. */
export async function previewOf(
  configs: readonly ResidentReportConfigVM[],
  ft: FacilityTime,
  stateConfig: StateConfig,
): Promise<Block[]> {
  const source = (config: ResidentReportConfigVM): Source => {
    const records = placeholders((config.dateRange?.startDate ?? ft.createDate()).set({ hour: 8 }));
    return {
      find: async (key) => [...(records[key] ?? [])] as never[],
      picture: async () => undefined,
    };
  };
  const resident: any = { id: '', firstName: TEXT, lastName: '', statusId: 'active' };
  const sheets = configs
    .filter(({ isActive }) => isActive)
    .map((config) => {
      const context = new ReportContext({ source: source(config), ft, stateConfig, staff: [], resident });
      return residentSheet(context, [config]);
    });
  return (await Promise.all(sheets)).flatMap(({ content }) => content);
}
