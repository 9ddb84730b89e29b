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
  let asked = '';
  effect(() => {
    const missing = ids();
    if (list.state() !== 'ready' || missing === asked) return;
    asked = missing;
    // what the user may not view doesn't come this time either, and isn't asked for again
    if (missing) list.refresh();
  });
}
