/*
 * Has the server generate the PDF of a saved report and opens the resulting file in the viewer. It
 * first checks that there is a form for the facility's state, and explains the gap to the user
 * instead of sending a request if there is none.
 */
import { inject, Injectable } from '@angular/core';
import { getDigitalFormByStateAndUseFor } from '../../../core/documents/digital-forms';
import { lookupValue } from '../../../core/lookups/lookups';
import type { DocumentRecord } from '../../../data/entities/records';
import { EventsListActions } from '../../../store/notebook/events';
import { CurrentFacility } from '../../../store/session/current-facility';
import { html } from '../../../ui/components/html';
import { ImageViewerService } from '../../../ui/components/image-viewer';
import { sender } from '../../../ui/forms/send';
import { OverlayService } from '../../../ui/overlay/overlay.service';

/** Shows an incident report as the form of the facility's state. The server fills it in anew each time. */
@Injectable({ providedIn: 'root' })
export class IncidentReportPdf {
  private readonly facility = inject(CurrentFacility).record;
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  private readonly viewer = inject(ImageViewerService);

  async view(id: string) {
    // Read at each call, so a facility record that arrives or changes later is taken into account.
    const state = this.facility()?.state;
    if (!getDigitalFormByStateAndUseFor(state, 'incident-report')) {
      // The fallback keeps the message readable if the lookup has no name for the state.
      const name = lookupValue('states', state) ?? 'your state';
      const message = html`<p>
          We're sorry, but generating an incident report PDF, in the format <b>${name}</b> expects, is not yet
          supported.
        </p>
        <p>Please reach out to us, and we will work on adding this functionality for <b>${name}</b>.</p>`;
      return this.overlay.showAlert(message, { title: 'State Not Supported' });
    }
    const done = await this.send((params) => EventsListActions.generateIncidentReportPdf({ id, params }), {
      query: { $actions: [{ generatePdf: true }] },
      loading: 'Preparing your PDF...',
    });
    // The reply may be missing, and the empty object then leaves documents undefined. Nothing is
    // opened unless the first document has a fileId; further documents are ignored.
    const { documents } = (done?.reply ?? {}) as { documents?: DocumentRecord[] };
    if (documents?.[0]?.fileId) await this.viewer.openFileWithId(documents[0].fileId);
  }
}
