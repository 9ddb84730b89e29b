import { DestroyRef, effect, inject, linkedSignal, Signal, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { currentPage } from '../../data/loading/current-page';
import { UserSelectors } from '../../data/session/user.state';
import { onView, RowPlace, rowPlace } from './row-place';

/** Milliseconds without a tap or key after which rows may move. */
const QUIET = 5000;

/**
 * The ids of the records that a list shows, and of those that have just left it, such as finished tasks. They stay until
 * the user has stopped tapping, or leaves the page. Otherwise the list would move up, and the next tap would hit the row
 * of another resident. When they go, the next row stays where it is. With another `filter`, all of them go at once.
 */
export function keptRows(
  listed: () => readonly { readonly id: string }[],
  filter = () => '',
): Signal<ReadonlySet<string>> {
  const { visits } = currentPage();
  const facilityId = inject(Store).selectSignal(UserSelectors.selectFacilityId);
  const pauses = signal(0);
  const taps = signal(0);
  const place = rowPlace();
  let left: RowPlace = [];
  onView('ionViewWillLeave', () => (left = place.look()));
  onView('ionViewWillEnter', () => place.returnTo(left));
  const kept = linkedSignal<{ ids: readonly string[]; period: string }, ReadonlySet<string>>({
    source: () => ({
      ids: listed().map(({ id }) => id),
      period: `${facilityId()} ${visits()} ${pauses()} ${filter()}`,
    }),
    computation: ({ ids, period }, before) =>
      new Set(before?.source.period === period ? [...before.value, ...ids] : ids),
  });
  effect((onCleanup) => {
    taps();
    if (kept().size === listed().length) return;
    const waiting = setTimeout(() => {
      const before = place.look();
      pauses.update((count) => count + 1);
      place.returnTo(before, { mayLeaveGap: true });
    }, QUIET);
    onCleanup(() => clearTimeout(waiting));
  });

  const count = () => taps.update((before) => before + 1);
  const events = ['pointerdown', 'keydown'];
  for (const event of events) document.addEventListener(event, count, true);
  inject(DestroyRef).onDestroy(() => events.forEach((event) => document.removeEventListener(event, count, true)));
  return kept.asReadonly();
}
