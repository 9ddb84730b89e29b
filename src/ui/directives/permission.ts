/*
 * Two structural directives that each pass a condition and their else template to
 * `chooseTemplate`. The inputs are read inside the condition, so a changed input is checked again.
 * The call has to stay in the constructor, as `chooseTemplate` injects the template and its place.
 */
import { Directive, inject, input, TemplateRef } from '@angular/core';
import type { FeatureFlagId } from '../../core/lookups/facility-flags';
import { PermissionIds, PermissionService } from '../../store/session/permission.service';
import { chooseTemplate } from './choose-template';

/**
 * Shows an element only with a permission: `<button *vrmPermission="'resident.residents.create'; else hint">`. Of
 * several permissions, any one is enough.
 */
@Directive({ selector: '[vrmPermission]' })
export class VrmPermissionDirective {
  readonly vrmPermission = input<PermissionIds | null>();
  readonly vrmPermissionElse = input<TemplateRef<unknown> | null>();

  constructor() {
    const authorization = inject(PermissionService);
    chooseTemplate(() => {
      const ids = this.vrmPermission() ?? [];
      // With null or an empty list nothing is required, so the element is shown without asking the
      // service.
      return !ids.length || authorization.hasPermission(ids);
    }, this.vrmPermissionElse);
  }
}

/** The same for the facility's feature flags. */
@Directive({ selector: '[vrmFeatureFlag]' })
export class VrmFeatureFlagDirective {
  readonly vrmFeatureFlag = input<FeatureFlagId | null>();
  readonly vrmFeatureFlagElse = input<TemplateRef<unknown> | null>();

  constructor() {
    const authorization = inject(PermissionService);
    chooseTemplate(() => {
      const flag = this.vrmFeatureFlag();
      // No flag means no restriction, as with permissions.
      return !flag || authorization.hasFeatureFlags(flag);
    }, this.vrmFeatureFlagElse);
  }
}
