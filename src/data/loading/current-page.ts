import { computed, inject, Signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { Store } from '@ngrx/store';
import { chainTo, paramsOf, patternOf, RouterSelectors, SerializedRouterState } from '../session/router.state';

export type PageUrl = Pick<SerializedRouterState, 'params' | 'queryParams'>;

const NOWHERE: PageUrl = { params: {}, queryParams: {} };

/**
 * The URL, while the user is on the page that the caller belongs to, else `undefined`: Ionic keeps pages alive that were
 * left. A page that frames others is there with each of them, and what belongs to no route, such as a modal, always.
 */
export function currentPage(): Signal<PageUrl | undefined> {
  const route = inject(ActivatedRoute, { optional: true });
  const current = inject(Store).selectSignal(RouterSelectors.selectRoute);
  return computed(() => {
    const url = current();
    const own = route?.snapshot;
    if (!own?.routeConfig) return url ?? NOWHERE;
    // while a page is being opened, the store still has the URL of the one before
    if (!url) return undefined;
    const chain = chainTo(own);
    const pattern = patternOf(chain);
    const framesOthers = !!(own.routeConfig.children ?? own.routeConfig.loadChildren);
    const isOnPath =
      url.routeConfigPath === pattern ||
      (framesOthers && url.routeConfigPath.startsWith(pattern === '/' ? pattern : `${pattern}/`));
    const isSame = Object.entries(paramsOf(chain)).every(([name, value]) => url.params[name] === value);
    return isOnPath && isSame ? url : undefined;
  });
}
