/*
 * Returns a function that reads the store's signals at each call, so templates and computed
 * signals that use it stay current. Call `forWhom` itself in an injection context.
 */
import { inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { ResidentsSelectors } from '../../store/residents/residents';

/** "Harold Lindqvist, Room 104", by the id in a record. */
export function forWhom() {
  const store = inject(Store);
  const residents = store.selectSignal(ResidentsSelectors.selectEntities);
  const nameOf = store.selectSignal(ResidentsSelectors.selectNameOf);
  return ({ residentId }: { residentId: string | null }) => nameOf()(residents()[residentId ?? '']);
}
