import { effect, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { howLeft } from '../../core/helpers/has-left';
import { fullName } from '../../core/helpers/person-names';
import { ResidentsSelectors } from '../../store/residents/residents';
import { html } from '../components/html';
import { OverlayService } from '../overlay/overlay.service';

/**
 * Asks before something is saved for a resident who has left since the form was opened: they may have a new record
 * elsewhere. Their closed one can still be corrected. Call it in an injection context. What it returns resolves to false if
 * the user doesn't want to save.
 */
export function askIfResidentLeft() {
  const overlay = inject(OverlayService);
  const residents = inject(Store).selectSignal(ResidentsSelectors.selectEntities);
  /** Who was here at some time since then, and has not been asked about. */
  const here = new Set<string>();
  effect(() => {
    for (const resident of Object.values(residents())) if (resident?.statusId === 'active') here.add(resident.id);
  });
  return async (residentId: string | null | undefined) => {
    const resident = residents()[residentId ?? ''];
    if (!resident || resident.statusId === 'active' || !here.has(resident.id)) return true;
    const event = howLeft(resident);
    const message = html`${fullName(resident)} has ${event} since you opened this form. Save this in their closed
    record?`;
    const mayRecord = await overlay.mayGoOn(message, { title: 'Resident Has Left', goOn: 'Save', goBack: 'Go Back' });
    if (mayRecord) here.delete(resident.id);
    return mayRecord;
  };
}
