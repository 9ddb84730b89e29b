let handler: ((event: PopStateEvent) => void) | undefined;

/*
 * Browsers call listeners in the order in which they were added. The router adds its own when the app starts, so this
 * one is added when the module is imported, which is earlier.
 */
addEventListener('popstate', (event) => handler?.(event));

/** Sets the handler that gets the browser's Back and Forward before the router, and can stop them. */
export function beforeRouter(hears: typeof handler) {
  handler = hears;
}
