import { Directive, ElementRef, inject, output } from '@angular/core';

const PRESS_TIME = 500;
/** Tolerated movement in pixels, because no finger keeps still. */
const SLIP = 10;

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

  constructor() {
    const endWithoutClick = (event: Event) => {
      if (!this.wasHeld) return;
      this.wasHeld = false;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    // in the capture phase, before a link or a button inside gets the event
    inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.addEventListener('click', endWithoutClick, true);
  }

  protected begin(event: PointerEvent) {
    this.end();
    this.wasHeld = false;
    if (event.button || !this.isOn(event)) return;
    this.start = event;
    this.timer = setTimeout(() => {
      this.wasHeld = true;
      this.vrmLongPress.emit(event);
    }, PRESS_TIME);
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
