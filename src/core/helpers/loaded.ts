import { effect, signal } from '@angular/core';

/**
 * What is loaded for the present key, and anew when that changes. Angular's `resource` does the same, but once any page
 * uses it, it travels with the first one, which shares Angular's core with all others, and delays it.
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
    load(present).then(
      (answer) => isPresent && value.set(answer),
      (reason) => isPresent && error.set(reason ?? 'unknown'),
    );
  });
  return {
    /** Nothing while it is on its way. */
    value: value.asReadonly(),
    error: error.asReadonly(),
    reload: () => attempt.update((count) => count + 1),
  };
}
