import {
  afterNextRender,
  booleanAttribute,
  Directive,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
} from '@angular/core';

/** Scrolls an element to the middle of the window when this becomes true. */
@Directive({ selector: '[vrmScrollIntoView]' })
export class VrmScrollIntoViewDirective {
  readonly vrmScrollIntoView = input(false, { transform: booleanAttribute });

  constructor() {
    const { nativeElement: host } = inject<ElementRef<HTMLElement>>(ElementRef);
    const injector = inject(Injector);
    const scroll = () => host.scrollIntoView({ block: 'center', behavior: 'smooth' });
    effect(() => {
      if (this.vrmScrollIntoView()) afterNextRender(scroll, { injector });
    });
  }
}
