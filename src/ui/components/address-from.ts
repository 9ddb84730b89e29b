import { ActivatedRouteSnapshot, Params } from '@angular/router';

/**
 * For `resolve`: an address made from the parameters of all levels and those behind the question mark, as the way back of
 * a page that is shown in several areas.
 */
export const addressFrom =
  (write: (params: Readonly<Record<string, string>>, query: Params) => string) =>
  ({ pathFromRoot, queryParams }: ActivatedRouteSnapshot) =>
    write(Object.assign({}, ...pathFromRoot.map(({ params }) => params)), queryParams);
