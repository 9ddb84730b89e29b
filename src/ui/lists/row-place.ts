import { afterNextRender, DestroyRef, ElementRef, inject, Injectable, Injector, signal } from '@angular/core';

/** The rows on the screen and below it, with their distances from the top of what scrolls. */
export type RowPlace = readonly { readonly id: string; readonly top: number; readonly isInSight: boolean }[];

/** The rows that a page returns to. Long lists draw the first one that they have, wherever it is now. */
@Injectable({ providedIn: 'root' })
export class SoughtRows {
  readonly ids = signal<readonly string[]>([]);
}

/**
 * Keeps the place in the lists of the calling page while rows above it disappear: the first row in sight that is still there
 * is scrolled back to where it was. If none of them is, the next one takes the place of the first.
 */
export function rowPlace() {
  const { nativeElement: page } = inject<ElementRef<HTMLElement>>(ElementRef);
  const injector = inject(Injector);
  const sought = inject(SoughtRows);

  const look = (): RowPlace => {
    const content = page.querySelector('ion-content')?.getBoundingClientRect();
    if (!content?.height) return [];
    return [...page.querySelectorAll<HTMLElement>('ion-content [data-id]')]
      .map((row) => ({ id: row.dataset['id']!, place: row.getBoundingClientRect() }))
      .filter(({ place }) => place.height && place.bottom > content.top)
      .map(({ id, place }) => ({ id, top: place.top - content.top, isInSight: place.top < content.bottom }));
  };

  let removeGap = () => {};
  /** Where the page can't be scrolled that far up, the place of the finished rows stays empty until it is out of sight. */
  const leaveGap = (list: HTMLElement, height: number, scroller: HTMLElement) => {
    list.style.paddingTop = `${height}px`;
    const isAbove = () => list.getBoundingClientRect().top + height < scroller.getBoundingClientRect().top;
    const look = () => {
      if (!isAbove()) return;
      removeGap();
      scroller.scrollTop -= height;
    };
    scroller.addEventListener('scroll', look, { passive: true });
    removeGap = () => {
      list.style.paddingTop = '';
      scroller.removeEventListener('scroll', look);
      removeGap = () => {};
    };
  };

  const scrollTo = async (place: RowPlace, mayLeaveGap: boolean) => {
    const content = page.querySelector('ion-content');
    const scroller = await content?.getScrollElement?.();
    const rows = new Map([...page.querySelectorAll<HTMLElement>('[data-id]')].map((row) => [row.dataset['id'], row]));
    const found = place.find(({ id }) => rows.has(id));
    if (!scroller || !found) return;
    removeGap();
    const row = rows.get(found.id)!;
    const top = found.isInSight ? found.top : Math.max(place[0]!.top, 0);
    const moved = () => row.getBoundingClientRect().top - content!.getBoundingClientRect().top - top;
    if (Math.abs(moved()) >= 1) scroller.scrollTop += moved();
    const list = row.closest<HTMLElement>('[role="list"], [role="table"]');
    if (mayLeaveGap && list && moved() <= -1) leaveGap(list, -moved(), scroller);
  };

  /** After the next change of the page. */
  const returnTo = (place: RowPlace, { mayLeaveGap = false } = {}) => {
    sought.ids.set(place.map(({ id }) => id));
    afterNextRender(() => void scrollTo(place, mayLeaveGap), { injector });
  };
  return { look, returnTo };
}

/** Calls back when the user leaves the calling page or comes to it, while its content still has a size. */
export function onView(event: 'ionViewWillEnter' | 'ionViewWillLeave', act: () => void) {
  const { nativeElement: page } = inject<ElementRef<HTMLElement>>(ElementRef);
  // this page, or tabs with this page in them
  const listen = ({ target }: Event) => (target as Element).contains(page) && act();
  document.addEventListener(event, listen, true);
  inject(DestroyRef).onDestroy(() => document.removeEventListener(event, listen, true));
}
