import { Component, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { Store } from '@ngrx/store';
import type { Role } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { FacilityRolesPageActions, RolesSelectors, RoleVM } from '../../../store/staff/roles';
import { html } from '../../../ui/components/html';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { sender } from '../../../ui/forms/send';
import { VrmAddButton } from '../../../ui/lists/add-button';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { VrmSwipe } from '../../../ui/lists/swipe';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmPillComponent } from '../../../ui/states/pill';

/** The roles of a facility, each with the number of its permissions. */
@Component({
  selector: 'vrm-facility-roles-page',
  imports: [
    VrmAddButton,
    VrmGeneralListItemComponent,
    VrmItem,
    VrmList,
    VrmPage,
    VrmPillComponent,
    VrmPlaceholder,
    VrmSwipe,
  ],
  host: { class: 'ion-page' },
  template: `
    <vrm-page title="Roles" (refreshed)="loader.refresh($event)">
      <div class="column">
        <vrm-list [loader]="loader">
          <vrm-swipe *vrmItem="let role of roles()" [options]="menuOptions" (optionSelected)="delete(role)">
            <vrm-general-list-item
              [menuOptions]="menuOptions"
              [subtitle]="role.description"
              [title]="role.name || 'Untitled Role'"
              (itemClick)="open(role.id)"
              (menuOptionSelected)="delete(role)"
            >
              @if (loader.state() === 'ready') {
                <vrm-pill icon="key-variant" [format]="false" [text]="sizeOf(role)" />
              }
            </vrm-general-list-item>
          </vrm-swipe>
          <vrm-placeholder
            icon="shield-account"
            title="Your facility has no roles created"
            permission="facility.roles.create"
          >
            Tap the + button to add a new role
          </vrm-placeholder>
        </vrm-list>
      </div>
      <vrm-add-button page-floating label="Add role" permission="facility.roles.create" (click)="create()" />
    </vrm-page>
  `,
})
export class FacilityRolesPage {
  private readonly overlay = inject(OverlayService);
  private readonly route = inject(ActivatedRoute);
  private readonly router = inject(Router);
  private readonly send = sender();
  private readonly store = inject(Store);
  protected readonly roles = this.store.selectSignal(RolesSelectors.selectRolesListVM);
  protected readonly menuOptions: readonly MenuOption[] = [
    { id: 'delete', label: 'Delete Role', icon: 'delete', danger: true, permission: 'facility.roles.delete' },
  ];

  protected readonly loader = loader('roles', ({ params: { facilityId } }) =>
    FacilityRolesPageActions.loadRoles({ params: { query: { facilityId, $eager: { rolePermissions: true } } } }),
  );

  protected sizeOf({ activePermissions }: RoleVM) {
    return activePermissions === 1 ? '1 permission' : `${activePermissions} permissions`;
  }

  protected open(id: string) {
    return this.router.navigate([id], { relativeTo: this.route });
  }

  protected async create() {
    const role = { name: 'New Role', description: '', geofence: false };
    const loading = 'Creating role...';
    const done = await this.send((params) => FacilityRolesPageActions.createRole({ role, params }), { loading });
    if (done) await this.open((done.reply as Role).id);
  }

  protected async delete({ id, name }: RoleVM) {
    const message = html`<p><b>${name}</b></p>
      <p>Users with this role will lose access to permissions granted by it. Do you want to continue?</p>`;
    if (await this.overlay.confirm(message, { title: 'Delete Role?', danger: true }))
      this.store.dispatch(FacilityRolesPageActions.deleteRole({ id }));
  }
}
