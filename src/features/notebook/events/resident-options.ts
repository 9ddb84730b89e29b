import { computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { lookupValue } from '../../../core/lookups/lookups';
import { loader } from '../../../data/loading/loader';
import { ResidentSelectComponentActions, ResidentsSelectors } from '../../../store/residents/residents';
import { loadNote } from '../../../ui/controls/load-note';
import type { Option } from '../../../ui/controls/option';
import { textFormatters } from '../../../ui/pipes/formatters';

/** Options for active residents, and for those already in the record, who may have left since. */
export function residentOptions(named: () => readonly string[] = () => []) {
  const residents = inject(Store).selectSignal(ResidentsSelectors.selectEntitiesWithRelations);
  const active = loader('residents', () =>
    ResidentSelectComponentActions.loadResidents({
      params: { query: { statusId: { $in: ['active'] }, $eager: { room: true } } },
    }),
  );
  return computed((): readonly Option<string>[] => [
    ...Object.values(residents())
      .filter((resident) => resident!.statusId === 'active' || named().includes(resident!.id))
      .map((resident) => ({
        id: resident!.id,
        name: textFormatters.fullName(resident!),
        isName: true,
        keywords: resident!.middleName ?? '',
        description:
          resident!.statusId === 'active'
            ? `Room ${resident!.room?.identifier ?? 'unassigned'}`
            : lookupValue('residentStatuses', resident!.statusId),
      })),
    ...loadNote(active),
  ]);
}
