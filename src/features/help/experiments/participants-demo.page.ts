/*
 * Loads the documents of one demo resident and opens the participant manager for up to two of
 * them. The loader dispatches the request, the documents arrive through the store, and the
 * computed list picks those that fit. As long as that list is empty, the frame gets an empty
 * button text and the load state is told that there are no records.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { loader } from '../../../data/loading/loader';
import { DocumentPacketsPageActions } from '../../../store/documents/documents';
import { DocumentVMSelectors } from '../../../store/documents/document-views';
import { VrmLoadState } from '../../../ui/components/load-state';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { manageParticipants } from '../../documents/public/manage-participants';
import { VrmDemoFrame } from './demo-frame';
import { samples } from './samples';

const { formResidentId: residentId } = samples;

/** Two forms of one resident, and who takes part in them. */
@Component({
  selector: 'vrm-document-participant-manager-demo-page',
  imports: [VrmDemoFrame, VrmLoadState],
  host: { class: 'ion-page' },
  template: `
    <vrm-demo-frame
      title="Document Participant Manager"
      [button]="documents().length ? 'Show the Document Participant Manager' : ''"
      (started)="openDocumentParticipantManager()"
    >
      <vrm-load-state [hasRecords]="documents().length > 0" [loader]="loader" />
    </vrm-demo-frame>
  `,
})
export default class VrmDocumentParticipantManagerDemoPage {
  private readonly overlay = inject(OverlayService);
  private readonly all = inject(Store).selectSignal(DocumentVMSelectors.selectDocumentVMs);
  /**
   * The store may hold documents of other residents, older versions and documents without a form
   * configuration, so all three are filtered out before the first two are taken.
   */
  protected readonly documents = computed(() =>
    this.all()
      .filter((one) => one.residentId === residentId && one.isCurrentVersion && one.formConfig)
      .slice(0, 2),
  );
  /**
   * $eager asks for the related records along with the documents, participants with their users
   * included.
   */
  protected readonly loader = loader('documents', () =>
    DocumentPacketsPageActions.getDocuments({
      params: {
        query: {
          residentId,
          $eager: {
            resident: true,
            template: { libraryDocumentTemplate: true },
            participants: { facilityUser: true },
          },
        },
      },
    }),
  );

  /**
   * Passes the list as it is at the time of the click.
   */
  protected openDocumentParticipantManager() {
    return manageParticipants(this.overlay, this.documents());
  }
}
