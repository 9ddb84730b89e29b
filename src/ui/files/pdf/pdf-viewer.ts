/*
 * Opens the PDF behind `url`, stacks its pages in a scrolling column and adds zoom buttons. An
 * effect calls `load` whenever the URL changes or the user retries, and the cleanup that `load`
 * returns lets go of the previous document first. The signals `state`, `unreadable` and `file`
 * carry the outcome to the template. Page width follows from the observed width of the host and
 * the zoom factor. A parent receives the component itself through `ready` and can then save, share
 * or print.
 */
import {
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChildren,
} from '@angular/core';
import type { LoadState } from '../../../core/helpers/load-state';
import { logger } from '../../../core/logging/logger';
import { FileService } from '../../../data/files/file.service';
import { ShareIconService } from '../../../data/files/share-icon.service';
import { VrmIcon } from '../../components/icon';
import { VrmFailed, VrmPlaceholder } from '../../components/placeholder';
import { VrmLoadingPlaceholderComponent } from '../../lists/loading-placeholder';
import { OverlayService } from '../../overlay/overlay.service';
import type { PdfFile } from './pdf-file';
import { VrmPdfPage } from './pdf-page';

/**
 * Bounds and step of the zoom factor, where 1 is the fitted width. Zooming in from 1 gives 1.25,
 * 1.5625 and so on, and the seventh click is cut from about 4.77 to 4. Zooming out from there
 * gives 3.2, so the way back doesn't pass through exactly 1.
 */
const SMALLEST = 0.5;
const LARGEST = 4;
const STEP = 1.25;
/** Wider pages are possible by zooming only. */
const WIDEST = 960;

/** By the name of the library's error. */
const UNREADABLE: Readonly<Record<string, string>> = {
  InvalidPDFException: 'This file is damaged',
  PasswordException: 'This file is protected by a password',
};

/**
 * Shows a PDF whose fields can be filled in. The PDF library is loaded with the first document. To print, share or save
 * it, wait for `(ready)`.
 */
@Component({
  selector: 'vrm-pdf-viewer',
  imports: [VrmFailed, VrmIcon, VrmLoadingPlaceholderComponent, VrmPdfPage, VrmPlaceholder],
  template: `
    @if (unreadable(); as reason) {
      <vrm-placeholder icon="file-alert" [title]="reason">It can't be shown here.</vrm-placeholder>
    } @else if (state() === 'failed') {
      <vrm-failed title="The PDF could not be loaded" (retried)="reload()" />
    } @else if (state() === 'loading' && loadingType() === 'inline') {
      <vrm-loading-placeholder text="Loading PDF..." />
    }
    @if (file(); as file) {
      <div class="pages" tabindex="0" role="region" aria-label="PDF">
        @for (number of numbers(); track number) {
          <vrm-pdf-page [file]="file" [number]="number" [width]="pageWidth()" (left)="goTo($event)" />
        }
      </div>
      <div class="zoom">
        <button type="button" class="icon-button" aria-label="Zoom out" (click)="zoomBy(1 / step)">
          <vrm-icon name="magnify-minus-outline" />
        </button>
        <button type="button" class="icon-button" aria-label="Zoom in" (click)="zoomBy(step)">
          <vrm-icon name="magnify-plus-outline" />
        </button>
      </div>
    }
  `,
  styles: `
    :host {
      position: relative;
      display: block;
      height: 100%;
      min-height: 0;
    }
    .pages {
      display: flex;
      flex-direction: column;
      align-items: safe center;
      gap: var(--vrm-3);
      height: 100%;
      padding: var(--vrm-3);
      overflow: auto;
    }
    .zoom {
      position: absolute;
      right: var(--vrm-4);
      bottom: var(--vrm-4);
      display: flex;
      border: 1px solid var(--vrm-edge);
      border-radius: var(--vrm-round);
      background: var(--vrm-card);
    }
  `,
})
export class PdfViewerComponent {
  readonly url = input<string | null>();
  readonly filename = input<string>();
  /** Shows loading as an overlay, or as a text in the viewer. */
  readonly loadingType = input<'floating' | 'inline'>('floating');
  readonly ready = output<PdfViewerComponent>();

  private readonly files = inject(FileService);
  private readonly overlay = inject(OverlayService);
  private readonly pages = viewChildren(VrmPdfPage, { read: ElementRef<HTMLElement> });
  readonly canPrint = inject(ShareIconService).canPrint;
  readonly shareIcon = inject(ShareIconService).shareIcon;
  readonly shareTooltip = inject(ShareIconService).shareTooltip;

  protected readonly step = STEP;
  protected readonly state = signal<LoadState>('loading');
  /** Why the file itself can't be shown, however often it is loaded. */
  protected readonly unreadable = signal('');
  protected readonly file = signal<PdfFile | undefined>(undefined);
  protected readonly numbers = computed(() =>
    Array.from({ length: this.file()?.pageCount ?? 0 }, (_, index) => index + 1),
  );
  private readonly zoom = signal(1);
  private readonly room = signal(0);
  /**
   * While `room` is 0, before the first measurement, so is the width. Later a room of 1400 is
   * capped to 960 before the zoom applies, which at 1.25 gives 1200.
   */
  protected readonly pageWidth = computed(() => Math.floor(Math.min(this.room(), WIDEST) * this.zoom()));
  /**
   * The count means nothing by itself; a new value makes the effect run again for the same URL.
   */
  private readonly attempt = signal(0);

  constructor() {
    // `Math.max` keeps the width from going negative when the host is hidden or narrower than 40
    // pixels.
    const observer = new ResizeObserver(([host]) => this.room.set(Math.max(0, host!.contentRect.width - 40)));
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
    effect((onCleanup) => {
      this.attempt();
      const url = this.url();
      // `untracked` keeps signals read in `load`, such as `loadingType`, from reloading the
      // document when they change. Without a URL nothing is loaded, but the cleanup of the earlier
      // document has still run.
      if (url) onCleanup(untracked(() => this.load(url)));
    });
  }

  get hasChanged() {
    return !!this.file()?.hasChanged;
  }

  /** The document as the user sees it, with changed fields. */
  async save() {
    return this.file()?.save();
  }

  async share() {
    const data = await this.save();
    const file = { id: 'shared', path: this.filename() ?? '', contentType: 'application/pdf', url: this.url()! };
    if (data) await this.files.share(file, data);
  }

  async print() {
    if (this.canPrint) await this.file()?.print();
  }

  protected reload() {
    this.attempt.update((count) => count + 1);
  }

  protected zoomBy(factor: number) {
    this.zoom.update((zoom) => Math.min(LARGEST, Math.max(SMALLEST, zoom * factor)));
  }

  protected goTo(number: number) {
    this.pages()[number - 1]?.nativeElement.scrollIntoView();
  }

  /** Returns a function that closes the document, even while it is still loading. */
  private load(url: string) {
    this.state.set('loading');
    this.unreadable.set('');
    // `end` can run twice, when loading settles and again in the cleanup, so the function from the
    // overlay has to tolerate a second call.
    const end = this.loadingType() === 'floating' ? this.overlay.busy('Loading PDF...') : () => {};
    const opened = import('./pdf-file').then(({ PdfFile }) => PdfFile.open(url));
    // The cleanup sets this to false, so that a slow document can't replace the one opened after
    // it.
    let isWanted = true;
    opened
      .then((file) => {
        if (!isWanted) return;
        this.file.set(file);
        this.state.set('ready');
        this.ready.emit(this);
      })
      .catch((error) => {
        logger.error('PDF error', { error });
        if (!isWanted) return;
        this.state.set('failed');
        // A known error name fills `unreadable`, which the template checks before `state`, so no
        // retry is offered. Other errors leave it empty and show the retry.
        this.unreadable.set(UNREADABLE[error?.name] ?? '');
      })
      .finally(end);
    return () => {
      isWanted = false;
      end();
      this.file.set(undefined);
      // Waits for the document if it is still opening. A failed opening is already logged by the
      // chain above, so its rejection is swallowed here.
      void opened.then((file) => file.close()).catch(() => {});
    };
  }
}
