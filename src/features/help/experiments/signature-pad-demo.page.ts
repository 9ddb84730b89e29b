/*
 * Opens the signature pad as a modal and shows the image that it returns. The image is kept in a
 * signal, and the template draws it once the string is not empty.
 */
import { Component, inject, signal } from '@angular/core';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmDemoFrame } from './demo-frame';

@Component({
  selector: 'vrm-signature-pad-demo-page',
  imports: [VrmDemoFrame],
  host: { class: 'ion-page' },
  template: `
    <vrm-demo-frame button="Show Signature Pad" title="Signature Pad" (started)="openSignaturePad()">
      <div demo-result>
        <p>Signature image will appear here:</p>
        <div class="card">
          @if (signatureImage()) {
            <img class="on-paper" alt="Signature" [src]="signatureImage()" />
          }
        </div>
      </div>
    </vrm-demo-frame>
  `,
  styles: `
    .card {
      min-height: 96px;
      padding: var(--vrm-4);
    }
    img {
      max-width: 100%;
      max-height: 160px;
    }
  `,
})
export default class VrmSignaturePadDemoPage {
  private readonly overlay = inject(OverlayService);
  protected readonly signatureImage = signal('');

  protected async openSignaturePad() {
    // Passed as a function, so the code of the modal is loaded only when the pad is opened.
    const load = () => import('../../state-forms/sign/signature-pad.modal');
    const signature = await this.overlay.showModal<{ signatureImage: string }>(load);
    // A modal closed without a result leaves the earlier signature in place.
    if (signature) this.signatureImage.set(signature.signatureImage);
  }
}
