import { computed, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Store } from '@ngrx/store';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { entitySelectors } from '../../data/entities/slice';
import { UserSelectors } from '../../data/session/user.state';
import { FacilitiesSelectors, FacilitySettingsSelectors } from '../facility/facilities';
import { staffName } from '../../core/helpers/person-names';

/** The facility that the user is signed in to, for pages and forms. */
@Injectable({ providedIn: 'root' })
export class CurrentFacility {
  private readonly store = inject(Store);
  private readonly facilityUserId = this.store.selectSignal(UserSelectors.selectFacilityUserId);
  private readonly people = this.store.selectSignal(entitySelectors('facilityUsers').selectAll);

  readonly record = this.store.selectSignal(FacilitiesSelectors.selectCurrentFacility);
  readonly settings = this.store.selectSignal(FacilitySettingsSelectors.selectCurrentFacilitySettingsMap);
  readonly name = computed(() => this.record()?.displayName || this.record()?.name || '');
  /** The id of the user's `FacilityUser`, which records refer to as their author. */
  readonly me = computed(() => this.facilityUserId() ?? '');
  /** Includes former staff, so that their records still show a name. */
  readonly staff = computed(() => this.people().map((person) => ({ id: person.id, name: staffName(person) })));
}

/**
 * Keeps the facility's clock in its time zone. Called by the frame of all pages. An effect would run too late, after
 * the page has loaded the doses of its day.
 */
export function followTimezone() {
  const ft = inject(FacilityTimeService);
  inject(Store)
    .select(FacilitySettingsSelectors.selectCurrentFacilitySettingsMap)
    .pipe(takeUntilDestroyed())
    .subscribe((settings) => {
      // while the user switches facilities there are no settings, and the time zone stays
      if (!Object.keys(settings).length) return;
      const zone = settings['general.location.timezone']?.value;
      ft.setTimezone(zone ?? Intl.DateTimeFormat().resolvedOptions().timeZone);
    });
}
