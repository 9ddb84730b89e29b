import { computed, effect } from '@angular/core';
import type { Loader } from './loader';

/**
 * Loads a list again when it has records whose relations never came. The live event about what a colleague enters contains
 * none of them: without its resident, a new appointment would be missing from an open page.
 */
export function completeNews(list: Loader, incomplete: () => readonly { readonly id: string }[]) {
  const ids = computed(() =>
    incomplete()
      .map(({ id }) => id)
      .sort()
      .join(),
  );
  let asked: string | undefined;
  effect(() => {
    const missing = ids();
    if (list.state() !== 'ready') return void (asked = undefined);
    // what the user may not view didn't come, and wouldn't the next time
    asked ??= list.withheld().length ? missing : '';
    if (missing === asked) return;
    asked = missing;
    if (missing) list.refresh();
  });
}
