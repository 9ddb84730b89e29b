/*
 * Checks which incident report files go with a resident report, under what names, and how a
 * failure is worded. Fakes replace the server, the file store and the record source, fed from one
 * table of residents and incidents. `attached()` runs the real class on them and flattens each
 * attachment to a string.
 */
import { stateConfigOf } from '../../../core/states/state-configs';
import { FacilityTime } from '../../../core/time/facility-time';
import { ResidentReportVM } from '../template/resident-report-vm';
import { IncidentReportAttachments } from './incident-report-attachments';

describe('incident reports behind a report', () => {
  const asked: object[] = [];
  // 'quarrel' is listed for two residents, so the lookup of those involved finds two entries and
  // the report is only named.
  const links: Record<string, string[]> = { harold: ['fall', 'theft', 'quarrel'], eleanor: ['quarrel'], ada: [] };
  const source: any = {
    find: async (key: string, query: Record<string, string>) => {
      if (key === 'incidentReportResidents')
        return Object.values(links).flatMap((ids) => ids?.filter((id) => id === query['incidentReportId']) ?? []);
      asked.push(query);
      const ids = links[query['incidentReportResidents.residentId']!]!;
      // 05:00 UTC is 21:00 of the day before in Los Angeles, so the expected name says Jan 4: the
      // facility's time zone counts.
      return ids.map((id) => ({ id, occurredAt: '2026-01-05T05:00:00.000Z' }));
    },
  };
  const client: any = {
    service: () => ({
      get: async (id: string, { query }: any) => ({ documents: query.$actions[0].generatePdf ? [{ fileId: id }] : [] }),
    }),
  };
  const files: any = {
    // The data URL lets the real `fetch` return the id as the content of the file.
    getFileWithSignedUrl: async (id: string) => ({ url: `data:application/pdf,${id}`, path: `reports/${id}.pdf` }),
  };
  const residents: any = Object.keys(links).map((id) => ({ id, firstName: id, lastName: 'Voss' }));

  async function attached(isEventsOn: boolean, isSectionOn: boolean) {
    const ft = new FacilityTime('America/Los_Angeles');
    const template = new ResidentReportVM({ ft, stateConfig: stateConfigOf('US-CA') });
    const events = template.configsById['events']!;
    events.isActive = isEventsOn;
    events.subReportsById!['incidentReports']!.isActive = isSectionOn;
    asked.length = 0;
    const all = await new IncidentReportAttachments(client, files, source, ft).getAttachments(residents, template);
    // Undefined bytes decode to an empty text, hence the comma that ends the expected name.
    return all.map(({ owner, name, bytes }) => [owner, name, new TextDecoder().decode(bytes)].join());
  }

  it('come in the order of the residents, without those that tell about others', async () => {
    const quarrel = 'Incident report of Jan 4, 2026, which involves other residents,';
    expect(await attached(true, true)).toEqual([
      'harold Voss,fall.pdf,fall',
      'harold Voss,theft.pdf,theft',
      `harold Voss,${quarrel}`,
      `eleanor Voss,${quarrel}`,
    ]);
  });

  it('are not even requested unless the events report prints them', async () => {
    for (const [events, section] of [
      [false, true],
      [true, false],
    ] as const) {
      expect(await attached(events, section)).toEqual([]);
      expect(asked).toEqual([]);
    }
  });

  it('that fail name the resident', async () => {
    // Makes `ids.map` throw for 'ada'. The table stays changed, so the test that needs the empty
    // list has to run before this one.
    links['ada'] = undefined!;
    await expect(attached(true, true)).rejects.toThrow('Incident Reports for ada Voss could not be created.');
  });
});
