import { stateConfigOf } from '../../../core/states/state-configs';
import { FacilityTime } from '../../../core/time/facility-time';
import { ResidentReportVM } from '../template/resident-report-vm';
import { IncidentReportAttachments } from './incident-report-attachments';

describe('incident reports behind a report', () => {
  const asked: object[] = [];
  const links: Record<string, string[]> = { harold: ['fall', 'theft'], eleanor: ['fall'], ada: [] };
  const source: any = {
    find: async (_: string, { residentId }: { residentId: string }) => {
      asked.push({ residentId });
      return links[residentId]!.map((incidentReportId) => ({ incidentReportId }));
    },
  };
  const client: any = {
    service: () => ({
      get: async (id: string, { query }: any) => ({ documents: query.$actions[0].generatePdf ? [{ fileId: id }] : [] }),
    }),
  };
  const files: any = {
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
    const all = await new IncidentReportAttachments(client, files, source).getAttachments(residents, template);
    return all.map(({ owner, name, bytes }) => [owner, name, new TextDecoder().decode(bytes)].join());
  }

  it('come in the order of the residents, each with their own copy', async () => {
    expect(await attached(true, true)).toEqual([
      'harold Voss,fall.pdf,fall',
      'harold Voss,theft.pdf,theft',
      'eleanor Voss,fall.pdf,fall',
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
    links['ada'] = undefined!;
    await expect(attached(true, true)).rejects.toThrow('Incident Reports for ada Voss could not be created.');
  });
});
