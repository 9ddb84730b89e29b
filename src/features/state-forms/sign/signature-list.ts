/*
 * Lists the people who have signed, each with a signature image above a line, then name, role and
 * time. Signers and images arrive as separate inputs and meet in the template, where a signer's
 * `id` is the key into the images. A signer without an image still gets the empty line, since its
 * height is fixed at 72px. The host element carries the `list` role for the `listitem` entries, so
 * the two belong together.
 */
import { Component, input } from '@angular/core';
import type { DocumentParticipantVM } from '../../../store/documents/document-views';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';

/** The signatures of a form that can no longer be changed, as on paper. */
@Component({
  selector: 'vrm-signature-list',
  imports: [FacilityDateTimePipe, LookupPipe, PersonNamePipe],
  template: `
    @for (signer of signers(); track signer.id) {
      @if (signer.signedAt) {
        @let name = signer.signerIdentity | personName;
        <div role="listitem">
          <div class="line">
            @if (images()[signer.id]; as image) {
              <img class="on-paper" [alt]="'Signature of ' + name" [src]="image" />
            }
          </div>
          <p>
            <b>{{ name }}</b>, {{ signer.role | lookup: 'documentParticipantRoles' }}
          </p>
          <p>Signed {{ signer.signedAt | facilityDateTime: 'MED_MONTH_DAY_YEAR_TIME' }}</p>
        </div>
      }
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-6);
    }
    [role='listitem'] {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-1);
    }
    [role='listitem'] + [role='listitem'] {
      border-top: 0;
    }
    .line {
      display: flex;
      align-items: end;
      height: 72px;
      padding: 0 var(--vrm-3) var(--vrm-1);
      border-bottom: 1px solid var(--vrm-control-edge);
    }
    img {
      max-width: 100%;
      max-height: 64px;
      object-fit: contain;
      object-position: left bottom;
    }
    p {
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
    }
    b {
      color: var(--vrm-text);
      font-weight: 600;
    }
  `,
  host: { role: 'list', 'aria-label': 'Signatures' },
})
export class VrmSignatureList {
  /**
   * Participants who have not signed may be passed in too: the template skips those without
   * `signedAt`. The order is kept as given, and ids must be unique, as the loop tracks by them.
   */
  readonly signers = input.required<readonly DocumentParticipantVM[]>();
  /** By participant. */
  readonly images = input<Readonly<Record<string, string>>>({});
}
