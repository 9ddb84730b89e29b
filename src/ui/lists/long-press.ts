import { Directive, output } from '@angular/core';

const PRESS_TIME = 500;
/** Tolerated movement in pixels, because no finger keeps still. */
const SLIP = 10;
/** Milliseconds after the finger has left in which browsers report a click. */
const LATE = 100;

/**
 * Emits after a long press: `(vrmLongPress)="select()"`. The context menu key does the same, for keyboard users. The
 * click at the end of the press is suppressed.
 */
@Directive({
  selector: '[vrmLongPress]',
  host: {
    class: 'pressable',
    '(pointerdown)': 'begin($event)',
    '(pointermove)': 'follow($event)',
    '(pointerup)': 'end()',
    '(pointercancel)': 'end()',
    '(pointerleave)': 'end()',
    '(contextmenu)': 'askForMenu($event)',
  },
})
export class VrmLongPress {
  readonly vrmLongPress = output<Event>();
  /** If this returns false, the press is ignored and the browser shows its own context menu. */
  isOn: (event: Event) => boolean = () => true;
  private start?: PointerEvent;
  private timer?: ReturnType<typeof setTimeout>;
  private wasHeld = false;

  protected begin(event: PointerEvent) {
    this.end();
    this.wasHeld = false;
    if (event.button || !this.isOn(event)) return;
    this.start = event;
    this.timer = setTimeout(() => {
      this.wasHeld = true;
      this.endWithoutClick();
      this.vrmLongPress.emit(event);
    }, PRESS_TIME);
  }

  /** The click would hit what is below the finger by then: the amount in a form that the press has opened. */
  private endWithoutClick() {
    const over = new AbortController();
    const options = { capture: true, signal: over.signal };
    const end = () => {
      over.abort();
      this.wasHeld = false;
    };
    const ignore = (event: Event) => {
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    document.addEventListener('click', ignore, options);
    document.addEventListener('pointerdown', end, options);
    for (const left of ['pointerup', 'pointercancel'])
      document.addEventListener(left, () => setTimeout(end, LATE), options);
  }

  protected follow({ clientX, clientY }: PointerEvent) {
    if (this.start && Math.hypot(clientX - this.start.clientX, clientY - this.start.clientY) > SLIP) this.end();
  }

  protected end() {
    clearTimeout(this.timer);
    this.start = undefined;
  }

  protected askForMenu(event: MouseEvent) {
    if (!this.isOn(event)) return;
    event.preventDefault();
    const isFromKeyboard = event.button !== 2 && !this.start && !this.wasHeld;
    if (isFromKeyboard) this.vrmLongPress.emit(event);
  }
}
