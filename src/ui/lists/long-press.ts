import { Directive, ElementRef, inject, output } from '@angular/core';

const PRESS_TIME = 500;
/** No finger lies quite still. */
const SLIP = 10;

/**
 * A press that is held, as phones know it: `(vrmLongPress)="select()"`. The key for the context menu does the same, so
 * that nobody needs a finger for it. The click that ends the press is no click.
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
  /** While there is nothing to press for, the browser keeps its own menu. */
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
    // on its way down, before a link or a button inside hears of it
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
