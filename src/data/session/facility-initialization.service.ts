import { inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import { logger } from '../../core/logging/logger';
import { AnalyticsService } from '../../core/outside/analytics.service';
import { EntityKey, entityKeys } from '../entities/entities';
import { toActions } from '../entities/normaliser';
import { Slices } from '../entities/query-test';
import { removalActions } from '../entities/removed-records';
import { ServiceClient } from '../server/service';
import { UserSelectors } from './user.state';

/** Of these types, the reply contains all records of the facility. */
const whole: readonly EntityKey[] = [
  'activities',
  'destructionMethods',
  'facilityUserGroups',
  'facilityUsers',
  'pharmacies',
  'residentGroupMembers',
  'rooms',
  'symptoms',
];

/** Loads the records that every page expects: staff, rooms, settings and news. */
@Injectable({ providedIn: 'root' })
export class FacilityInitializationService {
  private readonly store = inject(Store);
  private readonly client = inject(ServiceClient);
  private readonly analytics = inject(AnalyticsService);
  private readonly slices = this.store.selectSignal((state) => state as Slices);
  private readonly session = this.store.selectSignal(UserSelectors.selectUserState);

  async initialize() {
    using timer = logger.timer('FacilityInitializationService.initialize');
    const userAction = '[Initialization] Get Initialization Data';
    const { orgId, facilityId } = this.session();
    const held = this.slices();
    const data = (await this.client.service('initialization').get(null, { userAction })) as Record<EntityKey, unknown>;
    timer.mark('answered');
    // The user has switched to another facility meanwhile, where these records must not appear.
    if (this.session().facilityId !== facilityId) return;
    this.analytics.registerSuperProperties({ orgId, facilityId });
    this.store.dispatch({ type: `${userAction} Success` });
    for (const key of entityKeys.filter((key) => key in data)) {
      const { [key]: records } = data;
      const removals = whole.includes(key) ? removalActions(key, {}, records, held, this.slices()) : [];
      [...removals, ...toActions(key, 'add', records)].forEach((action) => this.store.dispatch(action));
    }
  }
}
