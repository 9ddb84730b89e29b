import { inject, Pipe, PipeTransform } from '@angular/core';
import { Store } from '@ngrx/store';
import type { FeatureFlagId } from '../../core/lookups/facility-flags';
import { logger } from '../../core/logging/logger';
import type { Resident, Room } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ResidentsSelectors } from '../../store/residents/residents';
import { PermissionIds, PermissionService } from '../../store/session/permission.service';

/** Impure, because permissions can change at any time. */
@Pipe({ name: 'hasPermission', pure: false })
export class HasPermissionPipe implements PipeTransform {
  private readonly authorization = inject(PermissionService);

  transform(ids: PermissionIds) {
    logger.assert(ids, 'A valid permissionId is required');
    return this.authorization.hasPermission(ids);
  }
}

/** Whether the facility has a feature: `@if ('ordering' | hasFeatureFlag)`. */
@Pipe({ name: 'hasFeatureFlag', pure: false })
export class HasFeatureFlagPipe implements PipeTransform {
  private readonly authorization = inject(PermissionService);

  transform(flag: FeatureFlagId | null | undefined | '') {
    return !flag || this.authorization.hasFeatureFlags(flag);
  }
}

/** A room's number by its id, or another field of the room. */
@Pipe({ name: 'room', pure: false })
export class RoomPipe implements PipeTransform {
  private readonly rooms = inject(Store).selectSignal(entitySelectors('rooms').selectEntities);

  transform(id: string | null | undefined, field: keyof Room = 'identifier') {
    return this.rooms()[id ?? '']?.[field] || null;
  }
}

/** A resident's name and room, where the room doesn't stand elsewhere: "Mary Smith, Room 104". */
@Pipe({ name: 'residentName', pure: false })
export class ResidentNamePipe implements PipeTransform {
  private readonly nameOf = inject(Store).selectSignal(ResidentsSelectors.selectNameOf);

  transform(resident: Resident | null | undefined) {
    return this.nameOf()(resident);
  }
}
