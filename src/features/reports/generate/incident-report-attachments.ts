import type { FacilityTime } from '../../../core/time/facility-time';
import { formatDateTime } from '../../../core/time/formats';
import type { IncidentReport, IncidentReportResident, StoredFile } from '../../../data/entities/records';
import { blobToDataUrl } from '../../../data/files/data-url';
import { safeFileName } from '../../../data/files/file-name';
import type { FileService } from '../../../data/files/file.service';
import type { ServiceClient } from '../../../data/server/service';
import { boundPicture } from '../../../ui/files/picture';
import { findIncidentReports } from '../print/events';
import type { Attachment } from '../print/attachments';
import { ifPermitted, ownerOf, type ResidentInRoom, type Source } from '../print/report-context';
import { ReportFailure } from '../print/resident-sheet';
import type { ResidentReportVM } from '../template/resident-report-vm';

type Rendered = IncidentReport & { documents?: readonly { fileId: StoredFile['id'] | null }[] };

/**
 * The incident reports of the residents as PDF files. The server renders each one anew. There are none unless the events
 * report prints and has them switched on. Those that involve others as well are only named.
 */
export class IncidentReportAttachments {
  private readonly client: ServiceClient;
  private readonly files: FileService;
  private readonly source: Source;
  private readonly ft: FacilityTime;

  constructor(client: ServiceClient, files: FileService, source: Source, ft: FacilityTime) {
    this.client = client;
    this.files = files;
    this.source = source;
    this.ft = ft;
  }

  async getAttachments(residents: readonly ResidentInRoom[], { configsById }: ResidentReportVM): Promise<Attachment[]> {
    const events = configsById['events'];
    const wanted = events?.isActive && events.subReportsById?.['incidentReports'];
    if (!events || !wanted || !wanted.isActive) return [];
    const all: Attachment[] = [];
    for (const resident of residents) {
      const owner = ownerOf(resident, this.ft);
      try {
        // without permission, the events report says so
        const reports = (await ifPermitted(findIncidentReports(this.source, resident.id, events))) ?? [];
        for (const report of reports) all.push(...(await this.filesOf(report)).map((file) => ({ owner, ...file })));
      } catch (error) {
        throw new ReportFailure(wanted.name, owner, error);
      }
    }
    return all;
  }

  private async filesOf({ id: incidentReportId, occurredAt }: IncidentReport) {
    const involved = await this.source.find<IncidentReportResident>('incidentReportResidents', { incidentReportId });
    // the form has the birth dates of everybody involved, and this report is about one of them
    if (involved.length > 1) {
      const day = formatDateTime(this.ft.convertDateTime(occurredAt), 'DATE_MED');
      return [{ name: `Incident report of ${day}, which involves other residents`, bytes: undefined }];
    }
    const query = { $actions: [{ generatePdf: true }] };
    const report = (await this.client.service('incident-reports').get(incidentReportId, { query })) as Rendered;
    const fileIds = (report.documents ?? []).flatMap(({ fileId }) => fileId ?? []);
    return Promise.all(
      fileIds.map(async (fileId) => {
        // the file may have been rendered anew under the same id
        const { url, path, contentType } = (await this.files.getFileWithSignedUrl(fileId, { skipCache: true }))!;
        const reply = await fetch(url);
        if (!reply.ok) throw new Error('The file could not be loaded.');
        const file = await reply.blob();
        // a scan in any format, turned as it was photographed; what can't be read is named in the report
        const isPicture = file.type.startsWith('image/');
        const picture = isPicture && (await boundPicture(await blobToDataUrl(file)).catch(() => undefined));
        const printable = picture ? await fetch(picture) : file;
        const name = safeFileName(path.split('/').at(-1)!, contentType);
        return { name, bytes: new Uint8Array(await printable.arrayBuffer()) };
      }),
    );
  }
}
