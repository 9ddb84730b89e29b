import { DestroyRef, inject, Injectable } from '@angular/core';
import { CurrentFacility } from '../../../store/session/current-facility';

@Injectable({ providedIn: 'root' })
class NoteDrafts {
  readonly texts = new Map<string, () => string>();
}

/**
 * The unfinished note about a resident or the facility that the user left on an earlier visit. `text` is called when this
 * page closes, because the last note may still be unsaved then. Drafts are lost when the app is closed.
 */
export function draftOf(residentId: string | null, text: () => string) {
  const { texts } = inject(NoteDrafts);
  const key = `${inject(CurrentFacility).me()} ${residentId}`;
  inject(DestroyRef).onDestroy(() => texts.set(key, text));
  const draft = texts.get(key)?.() ?? '';
  texts.delete(key);
  return draft;
}
