import {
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
import type { PdfFile } from './pdf-file';

/** One page of a document, drawn only while it is near the window. What was typed into it stays with the document. */
@Component({
  selector: 'vrm-pdf-page',
  encapsulation: ViewEncapsulation.None,
  host: { '[style.aspect-ratio]': 'ratio()', '[style.width.px]': 'width()' },
  template: `
    @if (isNear()) {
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
  /** A link to another page was followed. */
  readonly left = output<number>();

  private readonly canvas = viewChild<ElementRef<HTMLCanvasElement>>('canvas');
  private readonly layer = viewChild<ElementRef<HTMLDivElement>>('layer');
  protected readonly isNear = signal(false);
  /** Of a letter page, until the page itself is known. */
  protected readonly ratio = signal(8.5 / 11);
  private readonly page = loaded(
    () => (this.isNear() ? { file: this.file(), number: this.number() } : null),
    ({ file, number }) => file.page(number),
  );
  private drawn: Promise<unknown> = Promise.resolve();

  constructor() {
    const observer = new IntersectionObserver(([seen]) => this.isNear.set(!!seen?.isIntersecting), {
      rootMargin: '100%',
    });
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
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
        // meanwhile it may have become another size, or be out of sight
        if (width !== untracked(this.width) || !canvas.isConnected) return;
        await this.file().draw(page, width, canvas, layer, { toPage: (number) => this.left.emit(number) });
      };
      // a document that is closed gives up what it was drawing
      const tell = (error: unknown) => void (canvas.isConnected && logger.error('PDF page error', { error }));
      this.drawn = this.drawn.then(draw).catch(tell);
    });
  }
}
