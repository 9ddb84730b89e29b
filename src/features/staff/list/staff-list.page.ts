/*
 * Shows the staff of one employment status, with a filter to choose another and actions to add a
 * user or resend an invitation. One request loads the users without regard to status, and the
 * choice is made here from the store, so changing the filter sends nothing. The list, its count
 * and the text for an empty list all depend on the `filters` signal and therefore change together.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { LookupId, lookups, lookupValue } from '../../../core/lookups/lookups';
import { loader } from '../../../data/loading/loader';
import { PermissionService } from '../../../store/session/permission.service';
import { FacilityUserListPageActions, FacilityUsersSelectors, StaffVM } from '../../../store/staff/staff';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmFilterButtonComponent } from '../../../ui/filters/filter-button';
import { FilterPopover } from '../../../ui/filters/filter-popover';
import { VrmAddButton } from '../../../ui/lists/add-button';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';

type Status = LookupId<'employmentStatuses'>;
/**
 * The type demands a text for each status, so a status added to the lookup fails to compile until
 * it has one here.
 */
const NO_USERS: Record<Status, string> = {
  active: 'There are no active staff!',
  terminated: 'There are no terminated staff!',
  quit: 'No staff have quit!',
  leave: 'There are no staff on leave!',
  resigned: 'No staff have resigned!',
};

/** Staff of one employment status. */
@Component({
  selector: 'vrm-facility-user-list-page',
  imports: [
    PersonNamePipe,
    VrmAddButton,
    VrmAvatarComponent,
    VrmFilterButtonComponent,
    VrmGeneralListItemComponent,
    VrmItem,
    VrmList,
    VrmPage,
    VrmPillComponent,
    VrmPlaceholder,
  ],
  host: { class: 'ion-page' },
  templateUrl: './staff-list.page.html',
  styles: `
    .choice {
      display: flex;
      align-items: center;
      gap: var(--vrm-3);
      padding-bottom: var(--vrm-3);
    }
  `,
})
export default class StaffListPage {
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly popover = inject(FilterPopover);
  private readonly store = inject(Store);
  private readonly all = this.store.selectSignal(FacilityUsersSelectors.selectStaffVMs);

  /**
   * Also the starting value of the filter. It has to be a status that everybody may choose, and
   * `active` is the one that `chooseFilters` leaves to users without the managing permissions.
   */
  protected readonly defaults: { status: Status } = { status: 'active' };
  protected readonly filters = signal(this.defaults);
  /**
   * Compares with exactly one status: with `leave` selected, neither active nor former staff
   * appear.
   */
  protected readonly users = computed(() =>
    this.all().filter(({ employmentStatus }) => employmentStatus === this.filters().status),
  );
  protected readonly noUsers = computed(() => NO_USERS[this.filters().status]);
  /** "7 active" */
  protected readonly count = computed(
    () => `${this.users().length} ${lookupValue('employmentStatuses', this.filters().status)!.toLowerCase()}`,
  );
  protected readonly menuOptions: readonly MenuOption[] = [
    { id: 'invite', label: 'Resend Invite Email', icon: 'email', permission: 'facilityUser.facilityUsers.update' },
  ];

  /**
   * The roles have to come along, since `lacksRole` would otherwise report people whose roles are
   * simply not known.
   */
  protected readonly loader = loader('users', () =>
    FacilityUserListPageActions.loadFacilityUsers({ params: { query: { $eager: { roles: { facilityRole: true } } } } }),
  );

  /**
   * Staff on leave are included here, although `lacksRole` looks at active staff alone. The two
   * checks answer different questions and shouldn't be merged.
   */
  protected mayEnter({ employmentStatus }: StaffVM) {
    return employmentStatus === 'active' || employmentStatus === 'leave';
  }

  /** Not before all roles have loaded. */
  protected lacksRole({ employmentStatus, isOwner, hasRoles }: StaffVM) {
    // Until the loader is ready, missing roles may only mean that they are still on their way. An
    // active user without roles is reported afterwards; an owner isn't, and neither is somebody
    // who has quit.
    return this.loader.state() === 'ready' && employmentStatus === 'active' && !isOwner && !hasRoles;
  }

  protected async chooseFilters(event: Event) {
    const isManager = this.permissions.hasPermission([
      'facilityUser.facilityUsers.create',
      'facilityUser.facilityUsers.update',
      'facilityUser.facilityUsers.delete',
    ]);
    // Without the managing permissions the choice shrinks to `active`, so the list can't be
    // switched to former staff.
    const options = lookups.employmentStatuses.filter(({ id }) => isManager || id === 'active');
    const sections = { status: { title: 'Filter Status', options } };
    // The popover receives the current filters as well as the defaults. Dismissing it yields
    // nothing, and the current filter stays.
    const filters = await this.popover.ask(event, { filters: this.filters(), defaults: this.defaults, sections });
    if (filters) this.filters.set(filters);
  }

  /**
   * The form's file is loaded on the first click, and it needs no inputs, hence the empty object.
   */
  protected add() {
    return this.overlay.showModal(() => import('./new-user.form'), {}, { size: 'md' });
  }

  /**
   * The action isn't awaited here. The text of the success message travels with it in `params`.
   */
  protected invite({ id }: StaffVM) {
    const params = { toast: 'Invitation sent successfully!' };
    this.store.dispatch(FacilityUserListPageActions.resendUserInvite({ id, params }));
  }
}
