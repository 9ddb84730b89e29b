import { afterNextRender, DestroyRef, effect, ElementRef, inject, Injectable, Injector, Signal } from '@angular/core';

/** What was on the screen when the user left the care tasks. Another tab closes their page. */
@Injectable({ providedIn: 'root' })
export class LeftPlace {
  /** The day that was shown. */
  day: string | null = null;
  groupBy: 'time' | 'resident' = 'time';
  opened: ReadonlySet<string> = new Set();
  top = 0;
}

/** `null` if no finished hour is above it: scrolling would only hide the filter. */
function firstToDo(page: HTMLElement) {
  const first = page.querySelector('vrm-expander:not(.stays-on-top)');
  return first?.hasAttribute('to-do') ? null : page.querySelector('[to-do]');
}

/**
 * Scrolls once the tasks are there: back to `top`, or to the first element marked `to-do`. Later the list stays where it
 * is. `leave` gets the last position.
 */
export function startAtPlace(isThere: Signal<boolean>, top: number | undefined, leave: (top: number) => void) {
  const { nativeElement: page } = inject<ElementRef<HTMLElement>>(ElementRef);
  const injector = inject(Injector);
  let latest = top ?? 0;
  inject(DestroyRef).onDestroy(() => leave(latest));

  const started = effect(() => {
    if (!isThere()) return;
    started.destroy();
    const start = async () => {
      const scroller = await page.querySelector('ion-content')?.getScrollElement?.();
      // who has begun to scroll or to open something stays there
      if (scroller && top !== undefined) scroller.scrollTop = top;
      else if (scroller && !scroller.scrollTop) firstToDo(page)?.scrollIntoView();
      scroller?.addEventListener('scroll', () => page.offsetParent && (latest = scroller.scrollTop), { passive: true });
    };
    afterNextRender(() => void start(), { injector });
  });
}
