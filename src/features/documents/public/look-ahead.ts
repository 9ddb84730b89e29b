import { computed, inject } from '@angular/core';
import { DEFAULT_WEEKS } from '../../../store/documents/document-groups';
import { CurrentFacility } from '../../../store/session/current-facility';

/** For how many weeks ahead the facility wants to see what is due or expires. */
export function lookAhead() {
  const { settings } = inject(CurrentFacility);
  return computed(
    (): number => settings()['general.document.weeksUntilToDisplayUpcomingDocuments']?.weeks ?? DEFAULT_WEEKS,
  );
}
