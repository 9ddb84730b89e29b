import { Component, computed, effect, ElementRef, inject, input, signal, untracked, viewChild } from '@angular/core';
import SignaturePad, { PointGroup } from 'signature_pad';
import { appInfo } from '../../../core/device/app-info';
import { keepInput } from '../../../core/device/unsaved-input';
import { logger } from '../../../core/logging/logger';
import { VrmSegment } from '../../../ui/components/segments';
import { VrmTextInput } from '../../../ui/controls/text-input';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { cropped, fitted, Signature, Size } from './signature';

/** Its pixels are read after each stroke. */
const canvasContextOptions: CanvasRenderingContext2DSettings = { willReadFrequently: true };
/** Radiuses: a line of 3 pixels, however fast it is drawn. */
const STROKE = { dotSize: 1.5, minWidth: 1.5, maxWidth: 1.5, penColor: '#16191d' };
const FONT_SIZE = 40;
const FONT = `${FONT_SIZE}px "La Belle Aurore"`;
/** Typing needs a keyboard: it comes first on larger windows of a browser. */
const prefersTyping = () => appInfo.platform === 'web' && innerHeight >= 600 && innerWidth >= 600;
/** Also sharp on paper. */
const pixelRatio = () => Math.max(devicePixelRatio, 2);

type Mode = Signature['signatureType'];

/** Takes a signature: drawn, or typed and shown in handwriting. Resolves to its image. */
@Component({
  selector: 'vrm-signature-pad',
  imports: [VrmCalloutComponent, VrmModalFrame, VrmSegment, VrmTextInput],
  templateUrl: './signature-pad.modal.html',
  styleUrl: './signature-pad.modal.css',
})
export default class SignaturePadModal {
  readonly subtitle = input('');

  protected readonly frame = inject<VerimoModal<Signature>>(VerimoModal);
  private readonly pad = viewChild<ElementRef<HTMLCanvasElement>>('pad');
  private readonly preview = viewChild<ElementRef<HTMLCanvasElement>>('preview');
  protected readonly modes = [
    { id: 'draw', name: 'Draw' },
    { id: 'type', name: 'Type' },
  ] as const;
  protected readonly mode = signal<Mode>(prefersTyping() ? 'type' : 'draw');
  protected readonly name = signal('');
  protected readonly hasFont = signal<boolean | undefined>(undefined);
  private readonly images = signal<Partial<Record<Mode, Omit<Signature, 'signatureType'>>>>({});
  /** Only what is on the screen can be signed with. */
  protected readonly image = computed(() => this.images()[this.mode()]);

  /** As drawn, in the size in which they were drawn. */
  private strokes: { points: PointGroup[]; size: Size } | undefined;
  private signaturePad?: SignaturePad;

  constructor() {
    keepInput(() => !!this.image());
    this.loadFont();
    effect((onCleanup) => {
      const canvas = this.pad()?.nativeElement;
      if (canvas) onCleanup(untracked(() => this.startDrawing(canvas)));
    });
    effect(() => {
      const canvas = this.preview()?.nativeElement;
      const name = this.name().trim();
      if (canvas && this.hasFont()) this.keep('type', name ? write(canvas, name) : undefined);
    });
  }

  protected async loadFont() {
    this.hasFont.set(undefined);
    const found = await document.fonts.load(FONT).catch((error) => void logger.error('Font not loaded', { error }));
    this.hasFont.set(!!found?.length);
  }

  protected clear() {
    if (this.mode() === 'type') this.name.set('');
    this.keep(this.mode(), undefined);
    if (this.mode() === 'draw') this.strokes = undefined;
    this.signaturePad?.clear();
  }

  protected sign() {
    const image = this.image();
    if (image) this.frame.close({ signatureType: this.mode(), ...image });
  }

  private keep(mode: Mode, image: Omit<Signature, 'signatureType'> | undefined) {
    this.images.update((images) => ({ ...images, [mode]: image }));
  }

  /** Returns a function that ends it. The canvas follows the size of the modal, and the strokes follow the canvas. */
  private startDrawing(canvas: HTMLCanvasElement) {
    const pad = (this.signaturePad = new SignaturePad(canvas, { ...STROKE, canvasContextOptions }));
    let size: Size = { width: 0, height: 0 };
    let isDrawing = false;
    const keepStrokes = () => {
      isDrawing = false;
      this.strokes = { points: pad.toData(), size };
    };
    const fit = () => {
      if (!canvas.offsetWidth || !canvas.offsetHeight) return;
      // whoever turns the phone while drawing keeps the stroke so far, and begins a new one
      if (isDrawing) {
        keepStrokes();
        pad.off();
        pad.on();
      }
      size = { width: canvas.offsetWidth, height: canvas.offsetHeight };
      canvas.width = size.width * pixelRatio();
      canvas.height = size.height * pixelRatio();
      canvas.getContext('2d')!.scale(pixelRatio(), pixelRatio());
      pad.clear();
      if (!this.strokes) return;
      pad.fromData(fitted(this.strokes.points, this.strokes.size, size));
      this.keep('draw', cropped(canvas, pixelRatio()));
    };
    pad.addEventListener('beginStroke', () => (isDrawing = true));
    pad.addEventListener('endStroke', () => {
      // a second tap on the button that opened this hits the pad, and a dot would do as a signature
      if (pad.toData().every(({ points }) => points.length === 1)) pad.clear();
      keepStrokes();
      this.keep('draw', cropped(canvas, pixelRatio()));
    });
    const observer = new ResizeObserver(fit);
    observer.observe(canvas);
    return () => {
      observer.disconnect();
      pad.off();
      this.signaturePad = undefined;
    };
  }
}

/** Writes a name in handwriting. */
function write(canvas: HTMLCanvasElement, name: string) {
  const ratio = pixelRatio();
  const context = canvas.getContext('2d', canvasContextOptions)!;
  context.font = FONT;
  const width = Math.ceil(context.measureText(name).width) + 8;
  const height = 2 * FONT_SIZE;
  // also clears it, and forgets the font
  canvas.width = width * ratio;
  canvas.height = height * ratio;
  canvas.style.aspectRatio = `${width} / ${height}`;
  canvas.style.width = `${width}px`;
  context.scale(ratio, ratio);
  context.font = FONT;
  context.fillStyle = STROKE.penColor;
  context.fillText(name, 4, 1.3 * FONT_SIZE);
  return cropped(canvas, ratio, 2);
}
