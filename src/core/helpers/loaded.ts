import { effect, Signal, signal } from '@angular/core';

/**
 * What is loaded for the present key: nothing while it is on its way, or when it fails. Angular's `resource` can do more,
 * but once any page uses it, it travels with the first one, which shares Angular's core with all others.
 */
export function loaded<Key, Value>(key: () => Key | null | undefined, load: (key: Key) => Promise<Value>) {
  const value = signal<Value | undefined>(undefined);
  effect((onCleanup) => {
    let isPresent = true;
    onCleanup(() => (isPresent = false));
    const present = key();
    value.set(undefined);
    if (present == null) return;
    load(present).then(
      (answer) => isPresent && value.set(answer),
      () => undefined,
    );
  });
  return value.asReadonly() as Signal<Value | undefined>;
}
