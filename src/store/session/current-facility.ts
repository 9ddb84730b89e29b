import { computed, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Store } from '@ngrx/store';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { entitySelectors } from '../../data/entities/slice';
import { UserSelectors } from '../../data/session/user.state';
import { FacilitiesSelectors, FacilitySettingsSelectors } from '../facility/facilities';
import { staffName } from '../shared/person-names';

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

/**
 * Keeps the facility's clock in its zone. Runs with the logged-in frame, and not as an effect: that would come after the
 * page has asked for the doses of its day.
 */
export function followTimezone() {
  const ft = inject(FacilityTimeService);
  inject(Store)
    .select(FacilitySettingsSelectors.selectCurrentFacilitySettingsMap)
    .pipe(takeUntilDestroyed())
    .subscribe((settings) => {
      // on the way to another facility nothing is known, and the clock goes on as it is
      if (!Object.keys(settings).length) return;
      const zone = settings['general.location.timezone']?.value;
      ft.setTimezone(zone ?? Intl.DateTimeFormat().resolvedOptions().timeZone);
    });
}
