import { ActivatedRouteSnapshot, Params } from '@angular/router';

/**
 * For `resolve`: builds a URL from the route parameters of all levels and the query parameters. Pages that appear in
 * several areas use it for their Back button.
 */
export const urlFrom =
  (write: (params: Readonly<Record<string, string>>, query: Params) => string) =>
  ({ pathFromRoot, queryParams }: ActivatedRouteSnapshot) =>
    write(Object.assign({}, ...pathFromRoot.map(({ params }) => params)), queryParams);
