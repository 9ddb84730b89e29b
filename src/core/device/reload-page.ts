import { InjectionToken } from '@angular/core';

/** Starts the app anew at the same address. */
export const RELOAD_PAGE = new InjectionToken('reload the page', { factory: () => () => location.reload() });
