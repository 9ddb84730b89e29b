/*
 * Lets a user check the roles of one person, or choose roles for somebody who does not exist yet.
 * The loader fetches the roles with their permissions, `holder` collects the ones the person has,
 * and `options` combines both to disable what the viewer may not give. Saving sends the complete
 * new list together with the list held before.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import type { FacilityUser } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { fullName } from '../../../core/helpers/person-names';
import { FacilityUserRolesSelectors, RolePickerFormPageActions, RolesSelectors } from '../../../store/staff/roles';
import { FacilityUserDetailPageActions } from '../../../store/staff/staff';
import type { Option } from '../../../ui/controls/option';
import { checkboxes, fields } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { beyondMine } from './giving';

interface Holder {
  id: string;
  roleIds: string[];
}

/**
 * The roles of a person. Without a `facilityUser`, for somebody who is still to be added, it saves nothing and closes
 * with the chosen `roleIds`.
 */
@Component({
  selector: 'vrm-role-picker-form',
  imports: [VrmFormModal],
  template: `
    <vrm-form-modal [form]="form()" [initialValues]="{ roleIds: roleIds() }" [loader]="loader" [record]="holder()" />
  `,
})
export default class VrmRolePickerForm {
  readonly facilityUser = input<FacilityUser>();
  readonly roleIds = input<string[]>([]);

  /**
   * Must be created in a field, because `beyondMine` injects services.
   */
  private readonly isBeyondMine = beyondMine();
  private readonly store = inject(Store);
  private readonly links = this.store.selectSignal(FacilityUserRolesSelectors.selectAll);
  private readonly roles = this.store.selectSignal(RolesSelectors.selectAll);

  /** Follows what colleagues change in the meantime. */
  protected readonly holder = computed((): Holder | undefined => {
    const id = this.facilityUser()?.id;
    // The store holds links of many people, so the ones of others are dropped by returning an
    // empty array to `flatMap`.
    const roleIds = this.links().flatMap((link) => (link.facilityUserId === id ? link.roleId : []));
    return id ? { id, roleIds } : undefined;
  });
  private readonly options = computed((): Option<string>[] =>
    this.roles().map(({ id, name }) => {
      // A role beyond the viewer's own stays enabled if the person already holds it, so it can be
      // removed, and checked again before saving. For a new person `holder` is undefined, so each
      // role beyond the viewer's own is disabled.
      const disabled = this.isBeyondMine(id) && !this.holder()?.roleIds.includes(id);
      return { id, name: name || 'Untitled Role', disabled, aside: disabled ? 'Allows more than your own roles' : '' };
    }),
  );

  /**
   * The permissions of each role are loaded too, because `beyondMine` compares them with the
   * viewer's. The links are requested only for an existing person.
   */
  protected readonly loader = loader('roles', () => {
    const facilityUserId = this.facilityUser()?.id;
    return [
      RolePickerFormPageActions.loadRoles({ params: { query: { $eager: { rolePermissions: true } } } }),
      ...(facilityUserId
        ? [RolePickerFormPageActions.loadFacilityUserRoles({ params: { query: { facilityUserId } } })]
        : []),
    ];
  });

  protected readonly form = computed(() =>
    recordForm<Holder>({
      title: 'Assign Roles to User',
      subtitle: fullName(this.facilityUser()),
      submit: 'Save',
      fields: fields<Holder>({ roleIds: checkboxes('Roles', () => this.options()) }),
      permissionArea: 'facilityUser.facilityUsers',
      update: ({ id, changes: { roleIds }, params }) => {
        // Taken at the time of saving, so it includes what colleagues changed while the dialog was
        // open. The `!` relies on updates happening only with a `facilityUser`.
        const held = this.holder()!.roleIds;
        // a role that was checked and then deleted by a colleague is no longer listed, so nobody could uncheck it
        const chosen = roleIds!.filter((one) => held.includes(one) || this.roles().some((role) => role.id === one));
        // Adds `$was` to whatever the query already contains. If the person held A and the user
        // checks B, `$was` lists A and `roleIds` lists A and B.
        const query = { ...params.query, $was: { roleIds: held } };
        const event = { id, roleIds: chosen, params: { ...params, query } };
        return FacilityUserDetailPageActions.updateFacilityUserRoles(event);
      },
    }),
  );
}
