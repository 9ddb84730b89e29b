import { InjectionToken } from '@angular/core';

/** Restarts the app at the same URL. Tests replace it. */
export const RELOAD_PAGE = new InjectionToken('reload the page', { factory: () => () => location.reload() });

/** How long a server may take to send the start page. */
const PATIENCE = 8000;

/**
 * Whether the start page can be had: from the server, or from the offline cache. If not, a reload would replace the app by
 * the browser's own error page. Tests replace it.
 */
export const CAN_RELOAD = new InjectionToken('whether the page can be reloaded', {
  factory: () => () =>
    fetch('index.html', { cache: 'no-store', signal: AbortSignal.timeout(PATIENCE) }).then(
      ({ ok }) => ok,
      () => false,
    ),
});
