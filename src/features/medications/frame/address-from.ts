import { ActivatedRouteSnapshot } from '@angular/router';

/**
 * For `resolve`: an address made from the parameters of all levels, as the way back of a page that is shown in several
 * areas.
 */
export const addressFrom =
  (write: (params: Readonly<Record<string, string>>) => string) =>
  ({ pathFromRoot }: ActivatedRouteSnapshot) =>
    write(Object.assign({}, ...pathFromRoot.map(({ params }) => params)));
