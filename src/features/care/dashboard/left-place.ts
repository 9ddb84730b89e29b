import { afterNextRender, effect, ElementRef, inject, Injectable, Injector, Signal } from '@angular/core';
import { onView, RowPlace, rowPlace } from '../../../ui/lists/row-place';

/** What was on the screen when the user left the care tasks. Another tab closes their page. */
@Injectable({ providedIn: 'root' })
export class LeftPlace {
  /** The day that was shown. */
  day: string | null = null;
  groupBy: 'time' | 'resident' = 'time';
  opened: ReadonlySet<string> = new Set();
  place: LastPlace = { top: 0, rows: [] };
}
/** How far the page was scrolled, and the rows that were in sight: others may have gone since. */
interface LastPlace {
  top: number;
  rows: RowPlace;
}

/** `null` if no finished hour is above it: scrolling would only hide the filter. */
function firstToDo(page: HTMLElement) {
  const first = page.querySelector('vrm-expander:not(.stays-on-top)');
  return first?.hasAttribute('to-do') ? null : page.querySelector('[to-do]');
}

/**
 * Scrolls once the tasks are there: back to the `last` place, or to the first element marked `to-do`. Later the list stays
 * where it is. `leave` gets the place where the user leaves it.
 */
export function startAtPlace(isThere: Signal<boolean>, last: LastPlace | undefined, leave: (place: LastPlace) => void) {
  const { nativeElement: page } = inject<ElementRef<HTMLElement>>(ElementRef);
  const injector = inject(Injector);
  const { look, returnTo } = rowPlace();
  let top = last?.top ?? 0;
  onView('ionViewWillLeave', () => leave({ top, rows: look() }));

  const started = effect(() => {
    if (!isThere()) return;
    started.destroy();
    const start = async () => {
      const scroller = await page.querySelector('ion-content')?.getScrollElement?.();
      // who has begun to scroll or to open something stays there
      if (scroller && last) {
        scroller.scrollTop = last.top;
        returnTo(last.rows);
      } else if (scroller && !scroller.scrollTop) firstToDo(page)?.scrollIntoView();
      scroller?.addEventListener('scroll', () => page.offsetParent && (top = scroller.scrollTop), { passive: true });
    };
    afterNextRender(() => void start(), { injector });
  });
}
