import { InjectionToken } from '@angular/core';

/** Restarts the app at the same URL. Tests replace it. */
export const RELOAD_PAGE = new InjectionToken('reload the page', { factory: () => () => location.reload() });
