/*
 * Joins two sources into one signal of options: the residents in the store, and the loader for the
 * request that asks for them. What `loadNote` gives for that loader comes after the residents. It
 * calls `inject`, so callers need an injection context.
 */
import { computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { lookupValue } from '../../../core/lookups/lookups';
import { loader } from '../../../data/loading/loader';
import { ResidentSelectComponentActions, ResidentsSelectors } from '../../../store/residents/residents';
import { loadNote } from '../../../ui/controls/load-note';
import type { Option } from '../../../ui/controls/option';
import { textFormatters } from '../../../ui/pipes/formatters';

/** Options for everybody who lives here. With `former`, those who have died or left follow, each below their status. */
export function residentOptions({ former = false } = {}) {
  const residents = inject(Store).selectSignal(ResidentsSelectors.selectEntitiesWithRelations);
  // An empty filter asks for residents of every status.
  const status = former ? {} : { statusId: 'active' };
  const all = loader('residents', () =>
    ResidentSelectComponentActions.loadResidents({ params: { query: { ...status, $eager: { room: true } } } }),
  );
  // The status is checked here too, because the store may also hold residents that another request
  // brought. An active one without a room reads "Room unassigned"; the others get no description.
  return computed((): readonly Option<string>[] => [
    ...Object.values(residents())
      .flatMap((resident) => (resident && (former || resident.statusId === 'active') ? resident : []))
      .toSorted((a, b) => a.statusId.localeCompare(b.statusId)) // the active ones first
      .map((resident) => ({
        id: resident.id,
        name: textFormatters.fullName(resident),
        isName: true,
        keywords: resident.middleName ?? '',
        ...(resident.statusId === 'active' && { description: `Room ${resident.room?.identifier ?? 'unassigned'}` }),
        ...(former && { group: lookupValue('residentStatuses', resident.statusId) }),
      })),
    ...loadNote(all),
  ]);
}
