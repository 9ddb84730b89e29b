import { afterEveryRender, afterNextRender, Directive, ElementRef, inject } from '@angular/core';

const TARGETS = 'a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, [tabindex="0"]';

/**
 * Lets a keyboard scroll what holds nothing to press, by making it a stop of the Tab key. Where there is something to
 * press, the way there scrolls, and one more stop would only be in the way.
 */
@Directive({ selector: 'ion-content' })
export class ScrollByKeyboard {
  constructor() {
    const { nativeElement: content } = inject<ElementRef<HTMLIonContentElement>>(ElementRef);
    let scroller: HTMLElement | undefined;
    const look = () => {
      if (scroller) scroller.tabIndex = content.querySelector(TARGETS) ? -1 : 0;
    };
    afterNextRender(async () => {
      scroller = await content.getScrollElement?.();
      look();
    });
    afterEveryRender({ read: look });
  }
}
