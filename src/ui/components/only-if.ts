import { inject } from '@angular/core';
import { ActivatedRouteSnapshot, CanActivateFn, Router } from '@angular/router';

/** Guards a page: whoever may not open it reads why. A plain `false` would leave the app at its splash screen. */
export const onlyIf =
  (mayOpen: (route: ActivatedRouteSnapshot) => boolean): CanActivateFn =>
  (route) => {
    const router = inject(Router);
    return mayOpen(route) || router.parseUrl('/access-denied');
  };

/** Guards pages that don't exist for everybody: the current page stays. Only a start with their URL has none. */
export const existsIf =
  (exists: () => boolean): CanActivateFn =>
  () => {
    const router = inject(Router);
    return exists() || (!router.navigated && router.parseUrl('/access-denied'));
  };
