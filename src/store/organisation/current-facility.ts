import { computed, effect, inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { entitySelectors } from '../../data/entities/slice';
import { UserSelectors } from '../../data/session/user.state';
import { FacilitiesSelectors, FacilitySettingsSelectors } from './facilities';
import { staffName } from './person-names';

/** The place where the user is signed in, as pages and forms ask about it. */
@Injectable({ providedIn: 'root' })
export class CurrentFacility {
  private readonly store = inject(Store);
  private readonly facilityUserId = this.store.selectSignal(UserSelectors.selectFacilityUserId);
  private readonly people = this.store.selectSignal(entitySelectors('facilityUsers').selectAll);

  readonly record = this.store.selectSignal(FacilitiesSelectors.selectCurrentFacility);
  readonly settings = this.store.selectSignal(FacilitySettingsSelectors.selectCurrentFacilitySettingsMap);
  readonly name = computed(() => this.record()?.displayName || this.record()?.name || '');
  /** The user as a member of this facility: whom records name as their author. */
  readonly me = computed(() => this.facilityUserId() ?? '');
  /** Former members too: what they recorded would otherwise show nobody. */
  readonly staff = computed(() => this.people().map((person) => ({ id: person.id, name: staffName(person) })));
}

/** Keeps the facility's clock in its zone. Runs with the logged-in frame. */
export function followTimezone() {
  const ft = inject(FacilityTimeService);
  const timezone = inject(Store).selectSignal(FacilitySettingsSelectors.selectTimezone);
  effect(() => ft.setTimezone(timezone() ?? Intl.DateTimeFormat().resolvedOptions().timeZone));
}
