import { DestroyRef, Directive, ElementRef, inject, output } from '@angular/core';

/** Does what a button does as soon as it comes into sight, and again when it is pressed. */
@Directive({ selector: 'button[vrmWhenSeen]', host: { '(click)': 'vrmWhenSeen.emit()' } })
export class WhenSeenDirective {
  readonly vrmWhenSeen = output();

  constructor() {
    const observer = new IntersectionObserver(([entry]) => entry!.isIntersecting && this.vrmWhenSeen.emit());
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}
