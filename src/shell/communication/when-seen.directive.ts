import { DestroyRef, Directive, ElementRef, inject, output } from '@angular/core';

/** Triggers a button when it scrolls into view, for example to load more. A click still works. */
@Directive({ selector: 'button[vrmWhenSeen]', host: { '(click)': 'vrmWhenSeen.emit()' } })
export class WhenSeenDirective {
  readonly vrmWhenSeen = output();

  constructor() {
    const observer = new IntersectionObserver(([entry]) => entry!.isIntersecting && this.vrmWhenSeen.emit());
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}
