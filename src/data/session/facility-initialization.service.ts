import { inject, Injectable } from '@angular/core';
import { Action, Store } from '@ngrx/store';
import { logger } from '../../core/logging/logger';
import { AnalyticsService } from '../../core/outside/analytics.service';
import { EntityKey, entityKeys } from '../entities/entities';
import { toActions, toList } from '../entities/normaliser';
import { entitySelectors } from '../entities/slice';
import { texts } from '../entities/texts';
import { ServiceClient } from '../server/service';
import { UserSelectors } from './user.state';

/** Of these the answer holds all that the facility has. */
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

/** Loads what every page of a facility expects to be there: its people, rooms, settings and news. */
@Injectable({ providedIn: 'root' })
export class FacilityInitializationService {
  private readonly store = inject(Store);
  private readonly client = inject(ServiceClient);
  private readonly analytics = inject(AnalyticsService);
  private readonly session = this.store.selectSignal(UserSelectors.selectUserState);

  async initialize() {
    using timer = logger.timer('FacilityInitializationService.initialize');
    const userAction = '[Initialization] Get Initialization Data';
    const { orgId, facilityId } = this.session();
    const data = (await this.client.service('initialization').get(null, { userAction })) as Record<EntityKey, unknown>;
    timer.mark('answered');
    // The user has gone to another facility meanwhile, and nothing of this one may be seen there.
    if (this.session().facilityId !== facilityId) return;
    const nameOf = (key: EntityKey, id: string | null) =>
      toList(data[key]).find((record) => record.id === id)?.['name'];
    this.analytics.registerSuperProperties({
      orgId,
      facilityId,
      orgName: nameOf('organizations', orgId),
      facilityName: nameOf('facilities', facilityId),
    });
    this.store.dispatch({ type: `${userAction} Success` });
    for (const key of entityKeys.filter((key) => key in data)) {
      const { [key]: records } = data;
      if (whole.includes(key)) this.dropMissing(key, toList(records));
      toActions(key, 'add', records).forEach((action) => this.store.dispatch(action));
    }
  }

  /** What others removed while the line was down. */
  private dropMissing(key: EntityKey, records: readonly { id: string }[]) {
    const held = this.store.selectSignal(entitySelectors(key).selectIds)();
    const here = new Set(records.map(({ id }) => id));
    const ids = held.filter((id) => !here.has(id));
    if (ids.length) this.store.dispatch({ type: texts[key].batchRemoved, ids } as Action);
  }
}
