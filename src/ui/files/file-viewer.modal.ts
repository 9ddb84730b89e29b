/*
 * Loads a stored file with its URL and shows it in a modal according to its content type. The
 * stored resource drives the name, the kind and the branch that the template renders. A PDF viewer
 * reports itself through its ready event, and from then on printing, sharing and saving go through
 * that instance. Saving hands the filled-in PDF to the caller's save function and closes the modal
 * only if that resolves to true.
 */
import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { keepInput } from '../../core/device/unsaved-input';
import { loaded } from '../../core/helpers/loaded';
import { logger } from '../../core/logging/logger';
import { FileService, FileToFetch } from '../../data/files/file.service';
import { VrmIcon } from '../components/icon';
import { VrmFailed, VrmPlaceholder } from '../components/placeholder';
import { VrmLoadingPlaceholderComponent } from '../lists/loading-placeholder';
import { VrmModalFrame } from '../overlay/modal-frame';
import { OverlayService } from '../overlay/overlay.service';
import { VerimoModal } from '../overlay/verimo-modal';
import { PdfViewerComponent } from './pdf/pdf-viewer';

/**
 * The types shown in an img element. Others, such as image/gif, get the placeholder and can be
 * downloaded.
 */
const PICTURES = ['image/jpeg', 'image/png', 'image/svg+xml', 'image/webp'];

/**
 * Shows a stored file: a picture, or a PDF whose fields can be filled in. With `save`, the user can save that PDF. If saving
 * fails, the file stays open with everything that was filled in.
 */
@Component({
  selector: 'vrm-file-viewer-modal',
  imports: [PdfViewerComponent, VrmFailed, VrmIcon, VrmLoadingPlaceholderComponent, VrmModalFrame, VrmPlaceholder],
  host: { class: 'ion-page' },
  template: `
    <vrm-modal-frame [busy]="isSaving()" [title]="name()" (closeClicked)="shown.close()">
      <div class="shown">
        @if (stored.error()) {
          <vrm-failed title="The file could not be loaded" (retried)="stored.reload()" />
        } @else if (stored.value(); as file) {
          <div class="bar">
            @if (pdf()?.canPrint) {
              <button type="button" class="button button-quiet" (click)="pdf()!.print()">
                <vrm-icon name="printer-outline" />Print
              </button>
            }
            @if (kind() !== 'pdf' || pdf()) {
              <button type="button" class="button button-quiet" (click)="share(file)">
                <vrm-icon [name]="pdf()?.shareIcon ?? 'download'" />{{ shareText() }}
              </button>
            }
          </div>
          @switch (kind()) {
            @case ('pdf') {
              <vrm-pdf-viewer loadingType="inline" [filename]="name()" [url]="file.url" (ready)="pdf.set($event)" />
            }
            @case ('picture') {
              <img [alt]="name()" [src]="file.url" />
            }
            @default {
              <vrm-placeholder icon="file-document-outline" title="No preview for this file">
                Download it to open it.
              </vrm-placeholder>
            }
          }
        } @else {
          <vrm-loading-placeholder />
        }
      </div>
      <button frame-action type="button" class="button button-outline" [disabled]="isSaving()" (click)="shown.leave()">
        Close
      </button>
      @if (save()) {
        <button
          frame-action
          type="button"
          class="button button-main"
          [disabled]="!pdf() || isSaving()"
          (click)="saveFilledIn()"
        >
          Save
        </button>
      }
    </vrm-modal-frame>
  `,
  styles: `
    .shown {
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
    img {
      width: 100%;
      height: 100%;
      padding: var(--vrm-4);
      object-fit: contain;
    }
  `,
})
export default class VrmFileViewerModal implements OnInit {
  /**
   * Used only if file is not given. The record is then fetched by this id.
   */
  readonly fileId = input<string | null>();
  /**
   * Takes precedence over fileId and saves fetching the record, though its URL is still requested.
   */
  readonly file = input<FileToFetch | null>();
  /** Stores the PDF as the user has filled it in. Resolves to true once it is stored. */
  readonly save = input<(filled: Blob) => Promise<boolean>>();

  private readonly files = inject(FileService);
  private readonly overlay = inject(OverlayService);
  protected readonly shown = inject(VerimoModal);

  protected readonly isSaving = signal(false);
  /**
   * Undefined until the viewer emits ready, and for files that aren't PDFs. Until it is set, Save
   * stays disabled, and a PDF has no buttons in the bar.
   */
  protected readonly pdf = signal<PdfViewerComponent | undefined>(undefined);
  /**
   * Reads both inputs in its first function, so the file is loaded for whichever of them is set.
   */
  protected readonly stored = loaded(
    () => this.file() ?? this.fileId(),
    async (of) => {
      // A string is an id and needs a lookup. An object already is the record.
      const file = typeof of === 'string' ? await this.files.getFileWithSignedUrl(of) : of;
      // The URL from the service wins, and the one in the record is used only if the service
      // returns none. The copy leaves the caller's object unchanged.
      return file && { ...file, url: (await this.files.getUrl(file.id)) ?? file.url };
    },
  );
  /**
   * The last part of the path, so "a/b/Scan" gives "Scan". The title is "File" until the file has
   * loaded.
   */
  protected readonly name = computed(() => this.stored.value()?.path.split('/').at(-1) ?? 'File');
  /**
   * Also "other" while nothing has loaded, but the template reads it only once there is a file.
   */
  protected readonly kind = computed(() => {
    const type = this.stored.value()?.contentType;
    return type === 'application/pdf' ? 'pdf' : PICTURES.includes(type ?? '') ? 'picture' : 'other';
  });
  /**
   * An open PDF viewer chooses its own text. The rest depends on the kind.
   */
  protected readonly shareText = computed(
    () => this.pdf()?.shareTooltip ?? (this.kind() === 'picture' ? 'Download image' : 'Download file'),
  );

  constructor() {
    // Passed as a function because the viewer doesn't exist yet: each call reads the current
    // viewer and whether its fields have changed.
    keepInput(() => !!this.pdf()?.hasChanged);
  }

  ngOnInit() {
    // Inputs have no values in the constructor yet, so this is the earliest place to check them.
    logger.assert(this.file() ?? this.fileId(), 'Either fileId or file is required');
  }

  /**
   * Without a viewer the optional call gives undefined, and the service shares the file. The
   * viewer's share must return something other than null or undefined, such as a promise, or the
   * service would share the file as well.
   */
  protected share(file: FileToFetch) {
    return this.pdf()?.share() ?? this.files.share(file);
  }

  /**
   * The Save button is rendered only with a save function and enabled only with a viewer, which is
   * why save can be asserted here. While isSaving is true, the Close and Save buttons are
   * disabled, which prevents a second attempt in parallel.
   */
  protected async saveFilledIn() {
    this.isSaving.set(true);
    try {
      const filled = await this.pdf()?.save();
      // If save resolves to false, the modal stays open without a message from here, so the caller
      // has to explain it.
      if (filled && (await this.save()!(filled))) this.shown.close();
    } catch (error) {
      // The modal isn't closed on this path, so the viewer and what was typed into it remain for
      // another attempt.
      void this.overlay.showErrorMessage(error, { title: 'The file could not be saved' });
    } finally {
      // Runs after success, refusal and failure alike, so the buttons can't stay disabled.
      this.isSaving.set(false);
    }
  }
}
