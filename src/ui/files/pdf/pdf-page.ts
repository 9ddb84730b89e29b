import {
  afterNextRender,
  Component,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
  ViewEncapsulation,
} from '@angular/core';
import { loaded } from '../../../core/helpers/loaded';
import { logger } from '../../../core/logging/logger';
import { VrmFailed } from '../../components/placeholder';
import type { PdfFile } from './pdf-file';

/**
 * One page of a document. It is only drawn near the visible part of the window. The document keeps what was typed into
 * it.
 */
@Component({
  selector: 'vrm-pdf-page',
  encapsulation: ViewEncapsulation.None,
  imports: [VrmFailed],
  host: { '[style.aspect-ratio]': 'ratio()', '[style.width.px]': 'width()' },
  template: `
    @if (failed() || page.error()) {
      <vrm-failed [title]="'Page ' + number() + ' can’t be displayed'" (retried)="retry()">
        Try again, or open the document on another device.
      </vrm-failed>
    } @else if (isNear()) {
      <canvas #canvas role="img" [attr.aria-label]="'Page ' + number() + ' of ' + file().pageCount"></canvas>
      <div #layer class="pdf-layer"></div>
    }
  `,
  styleUrl: './pdf-page.css',
})
export class VrmPdfPage {
  readonly file = input.required<PdfFile>();
  readonly number = input.required<number>();
  readonly width = input.required<number>();
  /** The user followed a link to another page. */
  readonly left = output<number>();

  private readonly canvas = viewChild<ElementRef<HTMLCanvasElement>>('canvas');
  private readonly layer = viewChild<ElementRef<HTMLDivElement>>('layer');
  protected readonly isNear = signal(false);
  /** The ratio of a letter page, until the real one is known. */
  protected readonly ratio = signal(8.5 / 11);
  protected readonly failed = signal(false);
  protected readonly page = loaded(
    () => (this.isNear() ? { file: this.file(), number: this.number() } : null),
    ({ file, number }) => file.page(number),
  );
  private drawn: Promise<unknown> = Promise.resolve();

  constructor() {
    const observer = new IntersectionObserver((seen) => this.isNear.set(seen.at(-1)!.isIntersecting), {
      rootMargin: '100%',
    });
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // older browsers may never report an element that was not yet in the page
    afterNextRender(() => observer.observe(element));
    inject(DestroyRef).onDestroy(() => observer.disconnect());

    effect(() => {
      const page = this.page.value();
      const width = this.width();
      const canvas = this.canvas()?.nativeElement;
      const layer = this.layer()?.nativeElement;
      if (!page || !width || !canvas || !layer) return;
      const { width: across, height: down } = page.getViewport({ scale: 1 });
      untracked(() => this.ratio.set(across / down));
      const draw = async () => {
        // the page may have been resized or scrolled away in the meantime
        if (width !== untracked(this.width) || !canvas.isConnected) return;
        await this.file().draw(page, width, canvas, layer, { toPage: (number) => this.left.emit(number) });
      };
      // a document that is closed gives up what it was drawing
      const tell = (error: unknown) => {
        if (!canvas.isConnected) return;
        logger.error('PDF page error', { error });
        this.failed.set(true);
      };
      this.drawn = this.drawn.then(draw).catch(tell);
    });
  }

  protected retry() {
    this.failed.set(false);
    this.page.reload();
  }
}
