/*
 * Lists the roles of a facility and lets the user open, create or delete them. The loader builds
 * its request from `facilityId`, while the rows come from a store selector that `roles` turns into
 * what the list draws. The events of the list end in `open`, `create` and `delete`. Creating goes
 * on to `open` with the id from the server's reply.
 */
import { Component, computed, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { counted } from '../../../core/helpers/plural';
import type { Role } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { FacilityRolesPageActions, RolesSelectors } from '../../../store/staff/roles';
import { html } from '../../../ui/components/html';
import { sender } from '../../../ui/forms/send';
import { NamedRecord, VrmNamedRecords } from '../../../ui/lists/named-records';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { alertsOnlyFor } from '../../facility/public/alerts-only-for';

/** The roles of a facility, each with the number of its permissions. */
@Component({
  selector: 'vrm-facility-roles-page',
  imports: [VrmNamedRecords],
  host: { class: 'ion-page' },
  template: `
    <vrm-named-records
      title="Roles"
      deletion="Delete Role"
      emptyTitle="Your facility has no roles created"
      icon="shield-account"
      one="role"
      permissionArea="facility.roles"
      sizeIcon="key-variant"
      [loader]="loader"
      [records]="roles()"
      (added)="create()"
      (deleted)="delete($event)"
      (opened)="open($event.id)"
    >
      Tap the + button to add a new role
    </vrm-named-records>
  `,
})
export default class FacilityRolesPage {
  private readonly overlay = inject(OverlayService);
  private readonly route = inject(ActivatedRoute);
  private readonly router = inject(Router);
  private readonly send = sender();
  private readonly alertsOnlyFor = alertsOnlyFor({ withHolders: false });
  private readonly store = inject(Store);
  private readonly all = this.store.selectSignal(RolesSelectors.selectRolesListVM);
  /**
   * With `||` an empty name is replaced as well, which `??` would let through. The substitute is
   * for display only: nothing here writes it back to the role.
   */
  protected readonly roles = computed(() =>
    this.all().map(({ id, name, description, activePermissions }) => ({
      id,
      description,
      name: name || 'Untitled Role',
      size: counted(activePermissions, 'permission'),
    })),
  );

  /**
   * Asks for the permissions of each role in the same request as the roles.
   */
  protected readonly loader = loader('roles', ({ params: { facilityId } }) =>
    FacilityRolesPageActions.loadRoles({ params: { query: { facilityId, $eager: { rolePermissions: true } } } }),
  );

  protected open(id: string) {
    return this.router.navigate([id], { relativeTo: this.route });
  }

  protected async create() {
    const role = { name: 'New Role', description: '', geofence: false };
    const loading = 'Creating role...';
    const done = await this.send((params) => FacilityRolesPageActions.createRole({ role, params }), { loading });
    // The id for the route exists only in the reply, so a send without a result leaves the user on
    // the list.
    if (done) await this.open((done.reply as Role).id);
  }

  protected async delete({ id, name }: NamedRecord) {
    const message = html`<p><b>${name}</b></p>
      <p>Users with this role will lose access to permissions granted by it. Do you want to continue?</p>`;
    // Nothing is deleted until the question is answered with yes. The dispatch isn't awaited, so
    // this method ends before the server has replied.
    if (await this.overlay.confirm(message + this.alertsOnlyFor(id), { title: 'Delete Role?', danger: true }))
      this.store.dispatch(FacilityRolesPageActions.deleteRole({ id }));
  }
}
