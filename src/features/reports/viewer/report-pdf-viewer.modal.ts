/*
 * Shows a PDF held in memory in a modal, with buttons to print and share it. `ngOnInit` turns the
 * Blob into an object URL, which makes the template create the viewer. Once the viewer reports
 * that it is ready, it is kept in `pdf`, and the buttons call it directly. The object URL lives as
 * long as the component.
 */
import { Component, DestroyRef, inject, input, OnInit, signal } from '@angular/core';
import { VrmIcon } from '../../../ui/components/icon';
import { PdfViewerComponent } from '../../../ui/files/pdf/pdf-viewer';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';

/** Shows a PDF that was just made on this device. */
@Component({
  selector: 'vrm-report-pdf-viewer-page',
  imports: [PdfViewerComponent, VrmIcon, VrmModalFrame],
  host: { class: 'ion-page' },
  template: `
    <vrm-modal-frame [title]="filename()" (closeClicked)="shown.close()">
      <div class="sheet">
        <div class="bar">
          @if (pdf(); as pdf) {
            @if (pdf.canPrint) {
              <button type="button" class="button button-quiet" (click)="pdf.print()">
                <vrm-icon name="printer-outline" />Print
              </button>
            }
            <button type="button" class="button button-quiet" (click)="pdf.share()">
              <vrm-icon [name]="pdf.shareIcon" />{{ pdf.shareTooltip }}
            </button>
          }
        </div>
        @if (url(); as url) {
          <vrm-pdf-viewer loadingType="inline" [filename]="filename()" [url]="url" (ready)="pdf.set($event)" />
        }
      </div>
      <button frame-action type="button" class="button button-outline" (click)="shown.close()">Close</button>
    </vrm-modal-frame>
  `,
  styles: `
    .sheet {
      display: grid;
      grid-template-rows: auto minmax(0, 1fr);
      height: 100%;
      background: var(--vrm-page);
    }
    .bar {
      display: flex;
      justify-content: flex-end;
      min-height: var(--vrm-target);
      border-bottom: 1px solid var(--vrm-edge);
      background: var(--vrm-card);
    }
  `,
})
export class VrmReportPdfViewerPage implements OnInit {
  readonly pdfFile = input.required<Blob>();
  /** Also the title. */
  readonly filename = input.required<string>();

  private readonly destroyed = inject(DestroyRef);
  protected readonly shown = inject(VerimoModal);
  /**
   * Unset until the viewer's `ready` event, so the bar stays empty while the PDF loads.
   */
  protected readonly pdf = signal<PdfViewerComponent | undefined>(undefined);
  protected readonly url = signal('');

  /**
   * Required inputs cannot be read in the constructor yet, so the URL is made here. The Blob is
   * read once; a later change of the input would not be shown.
   */
  ngOnInit() {
    const url = URL.createObjectURL(this.pdfFile());
    this.url.set(url);
    // An object URL keeps its Blob in memory until it is revoked or the document goes away.
    // Revoking waits for the component's end, because the viewer may use the URL until then.
    this.destroyed.onDestroy(() => URL.revokeObjectURL(url));
  }
}
