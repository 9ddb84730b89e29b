import { computed, inject, Signal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { Store } from '@ngrx/store';
import { chainTo, paramsOf, patternOf, RouterSelectors, SerializedRouterState } from '../session/router.state';

export type PageUrl = Pick<SerializedRouterState, 'params' | 'queryParams'>;

const NOWHERE: PageUrl = { params: {}, queryParams: {} };

/**
 * The page of the calling component: its URL while the user is there, and how many times they have come. Ionic keeps
 * pages alive after the user has left them. The user is also on a parent page while one of its child pages is shown.
 * Components without a route, such as modals, always have the current URL.
 */
export function currentPage() {
  const route = inject(ActivatedRoute, { optional: true });
  const store = inject(Store);
  const current = store.selectSignal(RouterSelectors.selectRoute);
  const visits = signal(0);
  let wasThere = false;
  // a signal alone would miss a short absence, because nothing reads it while the page is hidden
  store
    .select(RouterSelectors.selectRoute)
    .pipe(takeUntilDestroyed())
    .subscribe((url) => {
      const isThere = shows(url, route);
      if (isThere && !wasThere) visits.update((count) => count + 1);
      wasThere = isThere;
    });
  return {
    url: computed(() => (shows(current(), route) ? (current() ?? NOWHERE) : undefined)),
    visits: visits.asReadonly(),
  };
}

/**
 * An id in the URL of the calling component's page. It stays the same for as long as the page lives: also while it opens,
 * and when the user has gone on to the same page of somebody else. Components without a route, such as modals, get that
 * of the current URL.
 */
export function pageParam(name: string): Signal<string> {
  const own = inject(ActivatedRoute, { optional: true })?.snapshot;
  const current = inject(Store).selectSignal(RouterSelectors.selectParams);
  return own?.routeConfig
    ? signal(paramsOf(chainTo(own))[name] ?? '').asReadonly()
    : computed(() => current()[name] ?? '');
}

function shows(url: SerializedRouterState | undefined, route: ActivatedRoute | null) {
  const own = route?.snapshot;
  if (!own?.routeConfig) return true;
  // while a page opens, the store still has the previous URL
  if (!url) return false;
  const chain = chainTo(own);
  const pattern = patternOf(chain);
  const framesOthers = !!(own.routeConfig.children ?? own.routeConfig.loadChildren);
  const isOnPath =
    url.routeConfigPath === pattern ||
    (framesOthers && url.routeConfigPath.startsWith(pattern === '/' ? pattern : `${pattern}/`));
  return isOnPath && Object.entries(paramsOf(chain)).every(([name, value]) => url.params[name] === value);
}
