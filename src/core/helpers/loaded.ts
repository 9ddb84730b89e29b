import { effect, signal, untracked } from '@angular/core';

/**
 * Loads a value for the current key, and again when the key changes. Angular's `resource` does the same, but using it
 * anywhere would add it to the first page's download.
 */
export function loaded<Key, Value>(key: () => Key | null | undefined, load: (key: Key) => Promise<Value>) {
  const value = signal<Value | undefined>(undefined);
  const error = signal<unknown>(undefined);
  const attempt = signal(0);
  effect((onCleanup) => {
    let isPresent = true;
    onCleanup(() => (isPresent = false));
    attempt();
    const present = key();
    value.set(undefined);
    error.set(undefined);
    if (present == null) return;
    // what a request reads on its way, such as the session, is no reason to load again
    untracked(() => load(present)).then(
      (answer) => isPresent && value.set(answer),
      (reason) => isPresent && error.set(reason ?? 'unknown'),
    );
  });
  return {
    /** `undefined` while loading. */
    value: value.asReadonly(),
    error: error.asReadonly(),
    reload: () => attempt.update((count) => count + 1),
  };
}
