/*
 * Shows a picture in a cropper whose round frame stays put while the user drags, zooms or uses the
 * arrow keys. The cropper is rendered only once the stage has a width. An effect then enlarges the
 * picture until it covers the frame, and the buttons and keys act on the same image element. Crop
 * draws the framed part onto a canvas and closes the modal with it as a data URL.
 */
import {
  afterNextRender,
  Component,
  CUSTOM_ELEMENTS_SCHEMA,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import type { CropperImage, CropperSelection } from 'cropperjs';
import 'cropperjs';
import { keepInput } from '../../core/device/unsaved-input';
import { VrmIcon } from '../components/icon';
import { VrmModalFrame } from '../overlay/modal-frame';
import { VerimoModal } from '../overlay/verimo-modal';

/** Large enough for the largest portrait in the app, on the sharpest screen. */
const SIDE = 640;
/**
 * Distance in pixels that one key press moves the picture.
 */
const STEP = 16;
/**
 * The arrows move the picture, not the frame: ArrowLeft shifts it left and reveals more of its
 * right side. A negative y moves it up.
 */
const MOVES: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-STEP, 0],
  ArrowRight: [STEP, 0],
  ArrowUp: [0, -STEP],
  ArrowDown: [0, STEP],
};

/** Lets the user move and zoom a picture behind a round frame. Closes with the visible part as JPEG. */
@Component({
  selector: 'vrm-image-cropper',
  imports: [VrmIcon, VrmModalFrame],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <vrm-modal-frame title="Crop Picture" (closeClicked)="shown.close()">
      <div
        #stage
        class="stage"
        tabindex="0"
        role="group"
        aria-label="Picture. Arrow keys move it."
        (keydown)="move($event)"
      >
        @if (hasRoom()) {
          <cropper-canvas>
            <cropper-image #image alt="" translatable scalable [src]="dataUrl()" />
            <cropper-shade theme-color="rgba(0, 0, 0, 1)" />
            <cropper-handle action="move" plain />
            <cropper-selection #selection initial-coverage="0.9" aspect-ratio="1" />
          </cropper-canvas>
        }
        <button type="button" class="icon-button" aria-label="Make larger" (click)="zoom(0.1)">
          <vrm-icon name="plus" />
        </button>
        <button type="button" class="icon-button" aria-label="Make smaller" (click)="zoom(-0.1)">
          <vrm-icon name="minus" />
        </button>
      </div>
      <button frame-action type="button" class="button button-outline" (click)="shown.leave()">Cancel</button>
      <button frame-action type="button" class="button button-main" (click)="crop()">Crop</button>
    </vrm-modal-frame>
  `,
  styles: `
    .stage {
      position: relative;
      height: 100%;
      background: #000;
      color: #fff;
    }
    cropper-canvas {
      height: 100%;
    }
    cropper-shade,
    cropper-selection {
      border-radius: 50%;
    }
    .icon-button {
      position: absolute;
      right: var(--vrm-2);
      bottom: var(--vrm-2);
      background: rgb(0 0 0 / 0.6);
    }
    .icon-button:first-of-type {
      bottom: calc(var(--vrm-target) + var(--vrm-4));
    }
  `,
})
export default class VrmImageCropperComponent {
  readonly dataUrl = input.required<string>();
  /**
   * The result is a JPEG data URL, or undefined if the user closes the modal without cropping.
   */
  protected readonly shown = inject<VerimoModal<string | undefined>>(VerimoModal);
  private readonly stage = viewChild.required<ElementRef<HTMLElement>>('stage');
  /**
   * Undefined until hasRoom is true, like selection, so each use has to allow for that.
   */
  private readonly image = viewChild<ElementRef<CropperImage>>('image');
  private readonly selection = viewChild<ElementRef<CropperSelection>>('selection');
  /** The cropper measures its size only once, and a modal that is still opening has none. */
  protected readonly hasRoom = signal(false);

  constructor() {
    // Counts as unsaved input for as long as the cropper is open, even before the picture was
    // moved.
    keepInput(() => true);
    // Follows the width in both directions: a stage that shrinks to zero removes the cropper, and
    // it is created anew when there is room again.
    const observer = new ResizeObserver(([stage]) => this.hasRoom.set(!!stage?.contentRect.width));
    // The stage is a required view child, and reading it before the first render would throw.
    afterNextRender(() => observer.observe(this.stage().nativeElement));
    inject(DestroyRef).onDestroy(() => observer.disconnect());
    // Runs again when the image or the selection appears. At first both are undefined, and fill
    // returns at once.
    effect(() => void this.fill(this.image()?.nativeElement, this.selection()?.nativeElement));
  }

  /** An upright photo would leave black sides in the frame. */
  private async fill(image?: CropperImage, selection?: CropperSelection) {
    if (!image || !selection) return;
    // Before the picture has loaded, its measured size says nothing about how it will fill the
    // frame.
    await image.$ready();
    const { width, height } = image.getBoundingClientRect();
    // The share by which the picture must grow so that both sides cover the selection. With a
    // selection of 270 by 270 and a picture of 300 by 200, the ratios are 0.9 and 1.35, so 0.35 is
    // missing and the picture grows to 405 by 270.
    const missing = Math.max(selection.width / width, selection.height / height) - 1;
    // Zero or less means that the frame is already covered, and the picture is never shrunk. A
    // picture measured with no width or height would give Infinity, which is not a usable zoom.
    if (missing > 0 && Number.isFinite(missing)) image.$zoom(missing);
  }

  /**
   * A relative step: 0.1 enlarges the picture to 1.1 times its current size, and -0.1 divides by
   * 1.1, so one undoes the other.
   */
  protected zoom(by: number) {
    this.image()?.nativeElement.$zoom(by);
  }

  protected move(event: KeyboardEvent) {
    const [x, y] = MOVES[event.key] ?? [];
    // Other keys keep their usual effect, so Tab still leaves the stage.
    if (x === undefined) return;
    // Keeps the arrow keys from scrolling as well.
    event.preventDefault();
    this.image()?.nativeElement.$move(x, y);
  }

  protected async crop() {
    // The canvas is square, 640 by 640. The round shape exists only on screen, so the corners are
    // part of the result.
    const canvas = await this.selection()?.nativeElement.$toCanvas({
      width: SIDE,
      height: SIDE,
      // JPEG has no transparency. Transparent areas, and parts of the frame that the picture
      // doesn't cover, therefore get the black of the stage.
      beforeDraw: (context, { width, height }) => {
        context.fillStyle = '#000';
        context.fillRect(0, 0, width, height);
      },
    });
    // Without a selection there is no canvas, and the modal stays open.
    if (canvas) this.shown.close(canvas.toDataURL('image/jpeg'));
  }
}
