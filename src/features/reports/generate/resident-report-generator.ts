import { inject, Injectable, signal } from '@angular/core';
import { ActionsSubject, Store } from '@ngrx/store';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { FacilityTime } from '../../../core/time/facility-time';
import { FileService } from '../../../data/files/file.service';
import type { FacilityUser } from '../../../data/entities/records';
import { ServiceClient } from '../../../data/server/service';
import { resetActions } from '../../../data/session/reset-actions';
import { StateConfigSelectors } from '../../../store/facility/state-config';
import type { Sheet } from '../print/blocks';
import { ReportContext, ResidentInRoom } from '../print/report-context';
import { residentSheet, withoutEmpty } from '../print/resident-sheet';
import type { ResidentReportVM } from '../template/resident-report-vm';
import { clientSource } from './client-source';
import { IncidentReportAttachments } from './incident-report-attachments';
import { printInWorker } from './print-in-worker';

export interface Progress {
  name: string;
  /** Residents whose records have been read. */
  done: number;
  total: number;
}

/**
 * Makes one PDF of a template for several residents. It works beside the app and goes on when the user moves to another
 * page. It ends with the session, and in another facility.
 */
@Injectable({ providedIn: 'root' })
export class ResidentReportGenerator {
  private readonly client = inject(ServiceClient);
  private readonly files = inject(FileService);
  private readonly ft = inject(FacilityTimeService);
  private readonly stateConfig = inject(Store).selectSignal(StateConfigSelectors.selectStateConfig);
  private run?: AbortController;

  /** `undefined` while nothing is being made. */
  readonly progress = signal<Progress | undefined>(undefined);
  /** The latest one, until the user has seen it. */
  readonly finished = signal<{ filename: string; pdfFile: Blob } | undefined>(undefined);

  constructor() {
    inject(ActionsSubject).subscribe(({ type }) => {
      if (resetActions.includes(type)) this.cancel();
    });
  }

  /** Resolves to whether there is a PDF: not if it was canceled. Every run starts from nothing. */
  async generate(template: ResidentReportVM, residentIds: readonly string[]): Promise<boolean> {
    this.cancel();
    const run = new AbortController();
    this.run = run;
    const { name = '' } = template;
    this.progress.set({ name, done: 0, total: residentIds.length });
    try {
      const pdfFile = await this.make(template, residentIds, run.signal);
      this.finished.set({ filename: name, pdfFile });
      return true;
    } catch (error) {
      if (run.signal.aborted) return false;
      throw error;
    } finally {
      if (this.run === run) this.progress.set(undefined);
    }
  }

  cancel() {
    this.run?.abort();
    this.progress.set(undefined);
    this.finished.set(undefined);
  }

  private async make(template: ResidentReportVM, residentIds: readonly string[], signal: AbortSignal) {
    const source = clientSource(this.client, this.files, signal);
    // a clock of its own: the app's may move to another facility meanwhile
    const common = {
      source,
      ft: new FacilityTime(this.ft.timezone),
      stateConfig: this.stateConfig(),
      isWithFiles: true,
    };
    const [residents, staff] = await Promise.all([
      source.find<ResidentInRoom>('residents', {
        id: { $in: residentIds },
        $eager: { room: true },
        $sort: { firstName: 1, lastName: 1 },
      }),
      source.find<FacilityUser>('facilityUsers', {}),
    ]);
    const sheets: Sheet[] = [];
    for (const resident of residents) {
      sheets.push(await residentSheet(new ReportContext({ ...common, staff, resident }), template.configs));
      this.progress.update((progress) => progress && { ...progress, done: sheets.length });
    }
    const attachments = await new IncidentReportAttachments(this.client, this.files, source, common.ft).getAttachments(
      residents,
      template,
    );
    const { at, now } = new ReportContext({ ...common, staff, resident: residents[0]! });
    return printInWorker({ sheets: withoutEmpty(sheets, template.configs), attachments, time: at(now) }, signal);
  }
}
