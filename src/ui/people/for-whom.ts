import { inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { ResidentsSelectors } from '../../store/residents/residents';
import { textFormatters } from '../pipes/formatters';

/** "Harold Lindqvist, Room 104": the subtitle of every form about a resident's dose or log. */
export function forWhom() {
  const residents = inject(Store).selectSignal(ResidentsSelectors.selectEntitiesWithRelations);
  return ({ residentId }: { residentId: string }) => {
    const resident = residents()[residentId];
    const room = resident?.room?.identifier;
    return [textFormatters.fullName(resident ?? {}), room && `Room ${room}`].filter(Boolean).join(', ');
  };
}
