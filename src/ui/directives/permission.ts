import { Directive, inject, input, TemplateRef } from '@angular/core';
import type { FeatureFlagId } from '../../core/lookups/facility-flags';
import { PermissionIds, PermissionService } from '../../store/session/permission.service';
import { chooseTemplate } from './choose-template';

/** `<button *vrmPermission="'resident.residents.create'; else hint">`. Any one of several is enough; none is needed. */
@Directive({ selector: '[vrmPermission]' })
export class VrmPermissionDirective {
  readonly vrmPermission = input<PermissionIds | null>();
  readonly vrmPermissionElse = input<TemplateRef<unknown> | null>();

  constructor() {
    const authorization = inject(PermissionService);
    chooseTemplate(() => {
      const ids = this.vrmPermission() ?? [];
      return !ids.length || authorization.hasPermission(ids);
    }, this.vrmPermissionElse);
  }
}

/** The same for what the facility has switched on. */
@Directive({ selector: '[vrmFeatureFlag]' })
export class VrmFeatureFlagDirective {
  readonly vrmFeatureFlag = input<FeatureFlagId | null>();
  readonly vrmFeatureFlagElse = input<TemplateRef<unknown> | null>();

  constructor() {
    const authorization = inject(PermissionService);
    chooseTemplate(() => {
      const flag = this.vrmFeatureFlag();
      return !flag || authorization.hasFeatureFlags(flag);
    }, this.vrmFeatureFlagElse);
  }
}
