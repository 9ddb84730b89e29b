/*
 * Shows one role with its name, its description and a switch for each permission it can have, and
 * saves through store actions. The loader brings the role and its permissions into the store, from
 * which `role` and `grants` are read. What the viewer may do follows from three separate rights on
 * roles (create, update and delete), which `mayName` and `isLocked` combine with the creator of
 * the role and the viewer's own permissions.
 */
import { Component, computed, inject } from '@angular/core';
import { FormField } from '@angular/forms/signals';
import { ActivatedRoute, Router } from '@angular/router';
import { Store } from '@ngrx/store';
import type { PermissionId } from '../../../core/permissions/permissions';
import type { Role } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { FacilitiesSelectors } from '../../../store/facility/facilities';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { FacilityRoleDetailPageActions, RolePermissionsSelectors, RolesSelectors } from '../../../store/staff/roles';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmLinkSwitch } from '../../../ui/controls/link-switch';
import { VrmToggleItemComponent } from '../../../ui/controls/toggle-item';
import { AutoSaveForm, VrmAutoSaveFields } from '../../../ui/forms/auto-save-fields';
import { custom, fields, text, textarea } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmExpander } from '../../../ui/lists/expander';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { selectPermissionGroups } from './permission-groups';

/** What a role is called and what it permits. Every change is saved at once. */
@Component({
  selector: 'vrm-facility-role-detail-page',
  imports: [
    FormField,
    VrmAutoSaveFields,
    VrmCalloutComponent,
    VrmExpander,
    VrmFormTemplate,
    VrmIcon,
    VrmLinkSwitch,
    VrmLoadState,
    VrmPage,
    VrmPlaceholder,
    VrmToggleItemComponent,
  ],
  host: { class: 'ion-page' },
  templateUrl: './role.page.html',
  styleUrl: './role.page.css',
})
export default class FacilityRolePage {
  private readonly authorization = inject(PermissionService);
  private readonly me = inject(CurrentFacility).me;
  private readonly settings = inject(CurrentFacility).settings;
  private readonly store = inject(Store);
  protected readonly actions = FacilityRoleDetailPageActions;
  protected readonly facility = this.store.selectSignal(FacilitiesSelectors.selectFacility);
  /**
   * Looked up by permission id; a truthy entry means that the role has that permission.
   */
  protected readonly grants = this.store.selectSignal(RolePermissionsSelectors.selectGrants);
  protected readonly groups = this.store.selectSignal(selectPermissionGroups);
  protected readonly role = this.store.selectSignal(RolesSelectors.selectRole);
  private readonly route = inject(ActivatedRoute);
  /**
   * Relative to the current route, so the link back to the list keeps the facility in the URL.
   */
  protected readonly list = inject(Router).createUrlTree(['..'], { relativeTo: this.route });
  /** What was typed last is sent on the way to another page, which has no role. */
  private readonly id: string = this.route.snapshot.params['roleId'];

  /**
   * Takes the id from the loader's parameters, unlike saving, which uses the fixed `id` from
   * above.
   */
  protected readonly loader = loader('role', ({ params: { facilityId, roleId: id } }) =>
    this.actions.fetchRole({ id: id!, params: { query: { facilityId, $eager: { rolePermissions: true } } } }),
  );

  protected readonly mayUpdate = () => this.authorization.hasPermission('facility.roles.update');
  /**
   * The right to create roles also covers switching permissions on, within the limits that
   * `isLocked` sets.
   */
  protected readonly mayGrant = () => this.authorization.hasPermission('facility.roles.create');
  /** Whoever creates a role also names it. */
  protected readonly mayName = () => this.mayUpdate() || (this.mayGrant() && this.role()?.createdBy === this.me());
  /**
   * A missing geofence setting, or one without `enabledOn`, counts as no fence.
   */
  protected readonly hasFence = computed(() => !!this.settings()['general.location.geofence']?.enabledOn);
  protected readonly form: AutoSaveForm<Role> = {
    fields: fields<Role>({
      name: text('Role Name', { required: true }),
      description: textarea('Description'),
      geofence: custom('On-Premise Access Only', { defaultValue: false }),
    }),
    // Sends only the role's own fields; the permissions are not part of this form.
    save: (changes, params) => this.actions.updateRole({ id: this.id, changes, params }),
  };

  /** Whoever may not change roles gives only the permissions that they have. */
  protected isLocked(id: PermissionId) {
    // Taking away a permission that the role has depends on the delete right alone, whether or not
    // the viewer has that permission.
    if (this.grants()[id]) return !this.authorization.hasPermission('facility.roles.delete');
    // Giving a new one needs the create right and, in addition, either the update right or the
    // permission itself. Somebody with only the create right can switch on a permission they have,
    // but finds one they lack locked.
    return !this.mayGrant() || !(this.mayUpdate() || this.authorization.hasPermission(id));
  }

  /** "4 / 6" */
  protected countOf(permissions: readonly { id: PermissionId }[]) {
    // Counts against the list passed in, so with six permissions of which the role has four it
    // gives the text above. An empty list gives "0 / 0".
    return `${permissions.filter(({ id }) => this.grants()[id]).length} / ${permissions.length}`;
  }
}
