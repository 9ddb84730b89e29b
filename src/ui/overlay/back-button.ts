let handler: ((event: PopStateEvent) => void) | undefined;

/*
 * A window calls its listeners in the order in which they came. The router adds its own when the app starts, so this
 * one stands in a module that `OverlayService` brings along even before that.
 */
addEventListener('popstate', (event) => handler?.(event));

/** Is told of the browser's Back and Forward before the router, and can keep them from it. */
export function beforeRouter(hears: typeof handler) {
  handler = hears;
}
