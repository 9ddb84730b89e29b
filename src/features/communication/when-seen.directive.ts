import { afterNextRender, DestroyRef, Directive, ElementRef, inject, output } from '@angular/core';

/** Triggers a button when it scrolls into view, for example to load more. A click still works. */
@Directive({ selector: 'button[vrmWhenSeen]', host: { '(click)': 'vrmWhenSeen.emit()' } })
export class WhenSeenDirective {
  readonly vrmWhenSeen = output();

  constructor() {
    const observer = new IntersectionObserver(([entry]) => entry!.isIntersecting && this.vrmWhenSeen.emit());
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // older browsers may never report an element that was not yet in the page
    afterNextRender(() => observer.observe(element));
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}
