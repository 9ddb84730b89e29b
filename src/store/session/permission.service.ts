import { inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import { FeatureFlagId } from '../../core/lookups/facility-flags';
import type { PermissionId } from '../../core/permissions/permissions';
import { UserSelectors } from '../../data/session/user.state';
import { FacilitiesSelectors } from '../facility/facilities';

export type PermissionIds = PermissionId | readonly PermissionId[];

/** What a page needs: all of these permissions and features. */
export interface Needs {
  permissions?: readonly PermissionId[];
  featureFlags?: readonly FeatureFlagId[];
}

/** Whether the user has at least one of them. */
export const hasAnyPermission = (granted: Readonly<Record<string, boolean>> | undefined, ids: PermissionIds) =>
  [ids].flat().some((id) => granted?.[id]);

/** The user's permissions and the facility's features. Templates that use it follow every change. */
@Injectable({ providedIn: 'root' })
export class PermissionService {
  private readonly store = inject(Store);
  private readonly permissions = this.store.selectSignal(UserSelectors.selectPermissions);
  private readonly flags = this.store.selectSignal(FacilitiesSelectors.selectFeatureFlags);

  hasPermission(ids: PermissionIds) {
    return hasAnyPermission(this.permissions(), ids);
  }

  meets({ permissions = [], featureFlags = [] }: Needs) {
    return permissions.every((id) => this.hasPermission(id)) && this.hasFeatureFlags(...featureFlags);
  }

  hasFeatureFlags(...flags: FeatureFlagId[]) {
    return flags.every((flag) => this.flags()[flag]);
  }

  hasSomeFeatureFlags(...flags: FeatureFlagId[]) {
    return flags.some((flag) => this.flags()[flag]);
  }
}
