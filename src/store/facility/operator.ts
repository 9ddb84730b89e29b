/*
 * Builds requests that name an action and its payload inside the query, all sent to one service
 * path, and keeps the two lists that the operator's screens share. `read` and `change` make the
 * event creators, and `withAction` shapes what they send. `OperatorLists` turns two of these
 * events into loads whose replies land in signals. A screen reads the signals and calls `refresh`
 * after a change.
 */
import { inject, Injectable, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import type { FeatureFlagId } from '../../core/lookups/facility-flags';
import type {
  FacilityRecord,
  FacilityUser,
  Medication,
  MedicationTask,
  Organization,
} from '../../data/entities/records';
import { ask, pageEvents } from '../../data/requests/page-events';
import type { RequestParams } from '../../data/requests/requests';

/*
 * What the operator of the service can do in all organizations. These records stay out of the store, which contains those
 * of the current facility.
 */

type Flags = Partial<Record<FeatureFlagId, boolean>>;
export type OperatorFacility = FacilityRecord & { timezone: string | null; hasSetupUser: boolean };
export type MissedTask = MedicationTask & { medication: Medication | null };
export type { FacilityUser, Flags, Organization };

/**
 * Shared by all events here. The empty list from `replyActions` means that no further actions
 * follow from a reply, so callers take results through callbacks such as `onSuccess`.
 */
const service = { path: 'verimo-admin', detached: true, replyActions: () => [] } as const;
/**
 * `withAction('adminFindFacilities', { query })` gives `params.query.$actions` with the single
 * entry `{ adminFindFacilities: { query } }`. The new query replaces one in `params` as a whole,
 * so filters belong in the payload.
 */
const withAction = (name: string, payload: object, params: RequestParams = {}) => ({
  params: { ...params, query: { $actions: [{ [name]: payload }] } },
});
/** Each call is one action of the server. */
const read = <Payload extends object>(name: string) =>
  ask.get('facilities', {
    ...service,
    payload: (payload: Payload, params?: RequestParams) => withAction(name, payload, params),
  });
/**
 * Differs from `read` only in being a create request. The payload still travels in the query.
 */
const change = <Payload extends object>(name: string) =>
  ask.create('facilities', {
    ...service,
    payload: (payload: Payload, params?: RequestParams) => withAction(name, payload, params),
  });

interface InFacility {
  facilityId: string;
}
type NewFacility = Pick<FacilityRecord, 'name' | 'type' | 'state' | 'capacity' | 'orgId'> & { timezone: string };

export const AdminPageActions = pageEvents('Admin Page', {
  'Find Organizations': read<{ query: object }>('adminFindOrganizations'),
  'Find Facilities': read<{ query: object }>('adminFindFacilities'),
  'Find Missed Medication Tasks': read<{ query: object }>('adminFindMissedMedicationTasks'),
  'Find Facility Users': read<InFacility>('adminFindFacilityUsers'),
  'Find Feature Flags': read<InFacility>('adminFindFeatureFlags'),
  'Find Feature Flag Facilities': read<{ featureFlagId: FeatureFlagId }>('adminFindFeatureFlagFacilities'),
  'Generate Facility User CSV': read<object>('adminGenerateFacilityUserCSV'),
  'Create Organization': change<Pick<Organization, 'name' | 'displayName'>>('adminCreateOrganization'),
  'Create Facility': change<NewFacility>('adminCreateFacility'),
  'Add Setup User': change<InFacility>('adminAddSetupUser'),
  'Remove Setup User': change<InFacility & { actor: { id: string; userId: string | null } }>('adminRemoveSetupUser'),
  'Update Feature Flags': change<InFacility & { flags: { id: string; enabled: boolean }[] }>('adminUpdateFeatureFlags'),
  'Change Facility Timezone': change<InFacility & { newTimezone: string }>('adminChangeFacilityTimezone'),
  'Update Facility': ask.update('facilities', {
    ...service,
    // `id` and `changes` appear twice: at the top of the payload and inside the action.
    payload: (id: string, changes: Partial<FacilityRecord>, params?: RequestParams) => ({
      id,
      changes,
      ...withAction('adminUpdateFacility', { id, changes }, params),
    }),
  }),
});

/** All organizations and facilities, as the operator's pages and forms share them. */
@Injectable({ providedIn: 'root' })
export class OperatorLists {
  private readonly store = inject(Store);
  readonly organizations = signal<readonly Organization[]>([]);
  readonly facilities = signal<readonly OperatorFacility[]>([]);

  /** The events that load them. */
  events() {
    // Sorted by name, ascending. This query is part of the action's payload.
    const payload = { query: { $sort: { name: 1 } } };
    // Only builds the events: nothing loads until they are dispatched. Each reply replaces its
    // whole list.
    return [
      AdminPageActions.findOrganizations(payload, { onSuccess: (reply) => this.organizations.set(reply) }),
      AdminPageActions.findFacilities(payload, { onSuccess: (reply) => this.facilities.set(reply) }),
    ];
  }

  /** After every change: what is new has to show at once, or it would be created twice. */
  refresh() {
    // The signals aren't cleared first, so the old lists stay visible until the replies arrive.
    for (const event of this.events()) this.store.dispatch(event);
  }
}
