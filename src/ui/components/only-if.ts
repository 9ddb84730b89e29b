import { inject } from '@angular/core';
import { ActivatedRouteSnapshot, CanActivateFn, Router } from '@angular/router';

/** Guards a page: whoever may not open it reads why. A plain `false` would leave the app at its splash screen. */
export const onlyIf =
  (mayOpen: (route: ActivatedRouteSnapshot) => boolean): CanActivateFn =>
  (route) => {
    const router = inject(Router);
    return mayOpen(route) || router.parseUrl('/access-denied');
  };
