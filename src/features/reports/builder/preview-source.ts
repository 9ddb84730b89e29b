import type { DateTime } from 'luxon';
import type { StateConfig } from '../../../core/states/state-configs';
import type { FacilityTime } from '../../../core/time/facility-time';
import { ReportContext, Source } from '../print/report-context';
import { Block } from '../print/blocks';
import { residentSheet } from '../print/resident-sheet';
import type { ResidentReportConfigVM } from '../template/resident-report-vm';

/** Stands for a text that only the finished report has. The preview draws a bar for it. */
export const TEXT = '\u25ac';

const medications = ['1', '2'].map((id) => ({
  ...{ id, batchId: id, brandName: TEXT, strength: TEXT, instructions: TEXT, createdAt: '', version: 1, isPrn: true },
}));
/** One dose for each: without doses, a report has no calendars. */
const dosesAt = (at: DateTime) =>
  medications.map(({ id }) => ({
    ...{ id, medicationId: id, medicationScheduleId: id, scheduledFor: at.toUTC().toISO()! },
    ...{ currentState: 'created', mars: [], amounts: [] },
  }));
const schedulesAt = (at: DateTime) =>
  medications.map(({ id }) => ({
    ...{ id, medicationId: id, isActive: true, frequencyTypeId: 'daily', dtstart: at.toISO()!, until: null },
    ...{ times: [{ time: '08:00' }, { time: '20:00' }], dose: { value: TEXT } },
  }));

/** What a template prints, without a resident: the reports themselves, with placeholders for their records. */
export async function previewOf(
  configs: readonly ResidentReportConfigVM[],
  ft: FacilityTime,
  stateConfig: StateConfig,
): Promise<Block[]> {
  const source = (config: ResidentReportConfigVM): Source => {
    const start = (config.dateRange?.startDate ?? ft.createDate()).set({ hour: 8 });
    const records: Readonly<Record<string, readonly object[]>> = {
      medications,
      medicationTasks: dosesAt(start),
      medicationSchedules: schedulesAt(start.startOf('day')),
    };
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
