import { inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import { logger } from '../../core/logging/logger';
import { AnalyticsService } from '../../core/outside/analytics.service';
import { EntityKey, entityKeys } from '../entities/entities';
import { toActions } from '../entities/normaliser';
import { Slices } from '../entities/query-test';
import { removalActions } from '../entities/removed-records';
import { Query, ServiceClient } from '../server/service';
import { UserSelectors } from './user.state';

/** Of these types, the reply contains all records of the facility that the query selects. */
const complete: Readonly<Partial<Record<EntityKey, Query>>> = {
  // Without them, an announcement counts as settled. It stays: it may have been confirmed on another device.
  acknowledgements: { isRead: false },
  activities: {},
  destructionMethods: {},
  facilityUserGroups: {},
  facilityUsers: {},
  // those that are too old by now leave the store, too
  notifications: { status: { $in: ['unread', 'read'] } },
  pharmacies: {},
  residentGroupMembers: {},
  rooms: {},
  symptoms: {},
};
/** Types of which the reply has only the user's own. */
const personal: readonly EntityKey[] = ['acknowledgements', 'notifications'];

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
    const { orgId, facilityId, facilityUserId } = this.session();
    const held = this.slices();
    const data = (await this.client.service('initialization').get(null, { userAction })) as Record<EntityKey, unknown>;
    timer.mark('answered');
    // The user has switched to another facility meanwhile, where these records must not appear.
    if (this.session().facilityId !== facilityId) return;
    this.analytics.registerSuperProperties({ orgId, facilityId });
    this.store.dispatch({ type: `${userAction} Success` });
    for (const key of entityKeys.filter((key) => key in data)) {
      const { [key]: records } = data;
      const selected = complete[key] && { ...complete[key], ...(personal.includes(key) && { facilityUserId }) };
      const removals = selected ? removalActions(key, selected, records, held, this.slices()) : [];
      [...removals, ...toActions(key, 'add', records)].forEach((action) => this.store.dispatch(action));
    }
  }
}
