import { DestroyRef, inject, Injectable } from '@angular/core';
import { CurrentFacility } from '../../../store/session/current-facility';

@Injectable({ providedIn: 'root' })
class NoteDrafts {
  readonly texts = new Map<string, () => string>();
}

/**
 * The note that the user began about a resident or the facility before going to another page. `text` is what will be left
 * when this page is closed: it is asked later, because the last note may still be on its way. Drafts end with the app.
 */
export function draftOf(residentId: string | null, text: () => string) {
  const { texts } = inject(NoteDrafts);
  const key = `${inject(CurrentFacility).me()} ${residentId}`;
  inject(DestroyRef).onDestroy(() => texts.set(key, text));
  const draft = texts.get(key)?.() ?? '';
  texts.delete(key);
  return draft;
}
