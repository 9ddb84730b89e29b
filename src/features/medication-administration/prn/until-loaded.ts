import { effect, Injector } from '@angular/core';
import type { Loader } from '../../../data/loading/loader';

/** Resolves once nothing is being loaded again: after a pause, what is in sight may be out of date. */
export const untilLoaded = (loaders: readonly Loader[], injector: Injector) =>
  new Promise<void>((resolve) => {
    const watch = effect(
      () => {
        if (loaders.some((loader) => loader.isRunning())) return;
        resolve();
        watch.destroy();
      },
      { injector },
    );
  });
