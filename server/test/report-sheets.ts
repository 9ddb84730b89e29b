/*
 * Builds the sheets that the resident report prints, out of records read through a test client.
 * The report settings are made once and shared, then the residents that match the query go one at
 * a time through the app's own sheet builder, each with a context of its own.
 */
import type { Sheet } from '../../src/features/reports/print/blocks.ts';
import type { Source } from '../../src/features/reports/print/report-context.ts';
import type { ResidentReportVM } from '../../src/features/reports/template/resident-report-vm.ts';
import { pathOf } from '../records/names.ts';
import type { Fields } from '../records/relations.ts';
import type { Client } from './client.ts';

export type Configs = ResidentReportVM['configs'];

/** What a template prints about each resident, made as in the app. `setUp` switches reports and sections on and off. */
export async function reportSheets(
  client: Client,
  {
    residents: query = {},
    residentReport,
    setUp,
  }: { residents?: object; residentReport?: Fields; setUp?: (configs: Configs) => void },
): Promise<Sheet[]> {
  // not static imports, because they use files of the app: see app-files.ts
  const [{ FacilityTime }, { stateConfigOf }, { ReportContext }, { residentSheet }, template] = await Promise.all([
    import('../../src/core/time/facility-time.ts'),
    import('../../src/core/states/state-configs.ts'),
    import('../../src/features/reports/print/report-context.ts'),
    import('../../src/features/reports/print/resident-sheet.ts'),
    import('../../src/features/reports/template/resident-report-vm.ts'),
  ]);
  const source: Source = {
    // `$paginate` comes after the spread, so it wins over the query and the answer is a plain
    // array that can be looped over.
    find: (key, query) => client.find(pathOf(key), { ...query, $paginate: false }),
    picture: async () => undefined,
  };
  const common = { source, ft: new FacilityTime('America/Los_Angeles'), stateConfig: stateConfigOf('US-CA') };
  const { configs } = new template.ResidentReportVM({ ...common, residentReport: residentReport as never });
  // Has to run before the first sheet: it changes `configs` in place, and what it returns is
  // ignored.
  setUp?.(configs);
  const staff = await source.find<any>('facilityUsers', {});
  const sheets: Sheet[] = [];
  // `$eager` stands after the query, so one given by the caller is replaced.
  for (const resident of await source.find<any>('residents', { ...query, $eager: { room: true } }))
    sheets.push(await residentSheet(new ReportContext({ ...common, staff, resident }), configs));
  return sheets;
}
