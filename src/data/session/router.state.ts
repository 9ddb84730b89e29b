import { ActivatedRouteSnapshot, RouterStateSnapshot } from '@angular/router';
import { RouterReducerState, RouterStateSerializer } from '@ngrx/router-store';
import { createFeatureSelector, createSelector } from '@ngrx/store';

/** The current URL, as pages and analytics use it. */
export interface SerializedRouterState {
  url: string;
  title: string | undefined;
  /** From all levels of the route. Deeper ones take precedence. */
  params: Record<string, string>;
  /** Filters are JSON in the URL, and objects here. */
  queryParams: Record<string, any>;
  /** The pattern of the URL: `/residents/:residentId/facesheet`. */
  routeConfigPath: string;
  data: Record<string | symbol, any>;
}

/** The URL may have been cut off or typed by hand. Then the text stays as it is. */
function decoded(value: string): unknown {
  try {
    const text = decodeURIComponent(value);
    return /^[{[]/.test(text) ? JSON.parse(text) : text;
  } catch {
    return value;
  }
}

function chainFrom(root: ActivatedRouteSnapshot) {
  const chain = [root];
  for (let route = root.firstChild; route; route = route.firstChild) chain.push(route);
  return chain;
}

type Chain = readonly ActivatedRouteSnapshot[];
export const chainTo = (route: ActivatedRouteSnapshot): Chain => route.pathFromRoot;
/** `/residents/:residentId/facesheet` */
export const patternOf = (chain: Chain) => `/${chain.flatMap(({ routeConfig }) => routeConfig?.path || []).join('/')}`;
export const paramsOf = (chain: Chain): Record<string, string> =>
  Object.assign({}, ...chain.map(({ params }) => params));

export class AppRouterStateSerializer implements RouterStateSerializer<SerializedRouterState> {
  serialize({ url, root }: RouterStateSnapshot): SerializedRouterState {
    const chain = chainFrom(root);
    const deepest = chain.at(-1)!;
    const query = Object.entries(deepest.queryParams as Record<string, string | string[]>);
    return {
      url,
      title: chain.findLast(({ title }) => title)?.title,
      params: paramsOf(chain),
      queryParams: Object.fromEntries(
        query.map(([name, value]) => [name, Array.isArray(value) ? value.map(decoded) : decoded(value)]),
      ),
      routeConfigPath: patternOf(chain),
      data: { ...deepest.data },
    };
  }
}

const selectRouterState = createFeatureSelector<RouterReducerState<SerializedRouterState> | undefined>('router');
const selectRoute = createSelector(selectRouterState, (router) => router?.state);

export const RouterSelectors = {
  selectRoute,
  selectParams: createSelector(selectRoute, (route) => route?.params ?? {}),
  selectQueryParams: createSelector(selectRoute, (route) => route?.queryParams ?? {}),
};
