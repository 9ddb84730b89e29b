import { afterEveryRender, afterNextRender, Directive, ElementRef, inject } from '@angular/core';

const TARGETS = 'a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, [tabindex="0"]';

/**
 * Makes scrolling content reachable with the Tab key, but only if it contains nothing else to focus. Otherwise moving
 * the focus scrolls it already, and another stop would be in the way.
 */
@Directive({ selector: 'ion-content' })
export class ScrollByKeyboard {
  constructor() {
    const { nativeElement: content } = inject<ElementRef<HTMLIonContentElement>>(ElementRef);
    let scroller: HTMLElement | undefined;
    const look = () => {
      if (!scroller) return;
      const isStop = !content.querySelector(TARGETS);
      scroller.tabIndex = isStop ? 0 : -1;
      scroller.ariaLabel = isStop ? 'Content' : null;
    };
    afterNextRender(async () => {
      scroller = await content.getScrollElement?.();
      // on pages it is their main part
      if (scroller?.tagName === 'DIV') scroller.role = 'group';
      look();
    });
    afterEveryRender({ read: look });
  }
}
