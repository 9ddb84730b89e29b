import { computed, effect, inject, signal, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import { FacilityTimeService } from '../../../../core/time/facility-time.service';
import type { RequestParams } from '../../../../data/requests/requests';
import { matchesRoutePath, onNavigationTo } from '../../../../data/session/on-navigation-to';
import { RouterSelectors } from '../../../../data/session/router.state';

/**
 * Loads a page of the record on arrival, and once more when another day has begun or the facility's clock is known.
 * `question` is whose record of which days is shown: until it is answered, nobody may say that there is nothing, and
 * figures of other days must not stand there.
 */
export function recordLoader(
  path: string | readonly string[],
  question: () => unknown,
  send: (params: RequestParams) => void,
) {
  const paths = [path].flat();
  const ft = inject(FacilityTimeService);
  const route = inject(Store).selectSignal(RouterSelectors.selectRoute);
  const asked = computed(() => JSON.stringify(question()));
  const answered = signal('');
  const hasFailed = signal(false);

  const load = (refresher?: RequestParams['refresher']) =>
    untracked(() => {
      const text = asked();
      hasFailed.set(false);
      send({
        refresher,
        errorMessages: { skip: true },
        onSuccess: () => answered.set(text),
        onError: () => hasFailed.set(true),
      });
    });

  const dayOf = () => `${ft.today()} ${ft.timezone}`;
  let known = untracked(dayOf);
  onNavigationTo(paths, () => load());
  effect(() => {
    const day = dayOf();
    if (day === known) return;
    known = day;
    // the page may lie below another one
    if (matchesRoutePath(paths, untracked(route)?.routeConfigPath)) load();
  });

  const state = computed(() => (hasFailed() ? 'failed' : answered() === asked() ? 'here' : 'loading'));
  return { state, load };
}
