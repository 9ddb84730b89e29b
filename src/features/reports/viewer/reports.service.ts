import { inject, Injectable } from '@angular/core';
import { ServiceClient } from '../../../data/server/service';
import type { PdfReportId } from './pdf-reports';

/** Reports that the server renders. */
@Injectable({ providedIn: 'root' })
export class ReportsService {
  private readonly client = inject(ServiceClient);

  /** The URL of the PDF. It expires. */
  async generatePdf(reportName: PdfReportId, params: object) {
    const answer = await this.client.service('reports').find({ query: { reportName, params } });
    return (answer as { pdfPath?: string }).pdfPath;
  }
}
