/*
 * Shows the facilities of one organization, each with a menu of administrative actions, and a
 * button that adds another. The rows are a filtered view of the shared `OperatorLists`, so this
 * modal keeps no copy of its own. A menu choice goes through `choose`, which opens a further modal
 * or sends a request. Requests that alter a facility end in `change`, which refreshes the shared
 * lists after success, and pills and menu labels then follow from the new data.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { Action } from '@ngrx/store';
import type { RequestParams } from '../../../data/requests/requests';
import {
  AdminPageActions,
  FacilityUser,
  OperatorFacility,
  OperatorLists,
  Organization,
} from '../../../store/facility/operator';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { html } from '../../../ui/components/html';
import { VrmPermissionDirective } from '../../../ui/directives/permission';
import { sender } from '../../../ui/forms/send';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { AddressPipe, PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';

/**
 * These ids link the menu to its handlers. `choose` has a record with all of them as keys, so a
 * new id does not compile until it has a handler there.
 */
type Choice = 'addSetupUser' | 'removeSetupUser' | 'flags' | 'timezone' | 'activation' | 'discount';
/**
 * Applies to the add button and to the menu options alike.
 */
const permission = 'verimo.admin.manageFacilitiesAndOrganizations';

/** The facilities of an organization, and what the operator can do with each. */
@Component({
  selector: 'vrm-org-info-modal',
  imports: [
    AddressPipe,
    VrmGeneralListItemComponent,
    VrmIcon,
    VrmItem,
    VrmList,
    VrmModalFrame,
    VrmPermissionDirective,
    VrmPillComponent,
    VrmPlaceholder,
  ],
  template: `
    <vrm-modal-frame subtitle="Facilities" [title]="organization().name" (closeClicked)="shown.close()">
      <div class="column">
        <vrm-list>
          <vrm-general-list-item
            *vrmItem="let facility of facilities()"
            [menuOptions]="optionsFor(facility)"
            [subtitle]="facility | address"
            [title]="facility.name"
            (menuOptionSelected)="choose($event, facility)"
          >
            <ng-container row-pill>
              <vrm-pill
                [color]="facility.isActive ? 'success' : 'danger'"
                [text]="facility.isActive ? 'Active' : 'Inactive'"
              />
              @if (facility.isDiscounted) {
                <vrm-pill text="Discounted" color="warning" />
              }
              @if (facility.hasSetupUser) {
                <vrm-pill text="Has setup user" color="primary" [format]="false" />
              }
            </ng-container>
          </vrm-general-list-item>
          <vrm-placeholder icon="office-building" title="No facilities found" />
        </vrm-list>
      </div>
      <button frame-action type="button" class="button button-outline" (click)="shown.close()">Close</button>
      <button *vrmPermission="permission" frame-action type="button" class="button button-main" (click)="add()">
        <vrm-icon name="plus" />
        Add Facility
      </button>
    </vrm-modal-frame>
  `,
})
export default class VrmOrgInfoModal {
  readonly organization = input.required<Organization>();

  private readonly lists = inject(OperatorLists);
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  protected readonly shown = inject<VerimoModal<void>>(VerimoModal);
  protected readonly permission = permission;
  protected readonly facilities = computed(() =>
    this.lists.facilities().filter(({ orgId }) => orgId === this.organization().id),
  );

  /**
   * Three options depend on the state of the facility and offer its opposite: an active one with
   * no discount and no setup user gets Add Setup User, Deactivate and Add Discount. Activation and
   * discount keep one id in both states, since their handlers work out the direction themselves.
   * The setup user needs two ids, because removing takes more steps than adding.
   */
  protected optionsFor({ hasSetupUser, isActive, isDiscounted }: OperatorFacility): readonly MenuOption<Choice>[] {
    const options: MenuOption<Choice>[] = [
      hasSetupUser
        ? { id: 'removeSetupUser', label: 'Remove Setup User', icon: 'account-remove' }
        : { id: 'addSetupUser', label: 'Add Setup User', icon: 'account-plus' },
      { id: 'flags', label: 'Edit Feature Flags', icon: 'flag-outline' },
      { id: 'timezone', label: 'Change Timezone', icon: 'map-clock-outline' },
      isActive
        ? { id: 'activation', label: 'Deactivate', icon: 'toggle-switch-off-outline', danger: true }
        : { id: 'activation', label: 'Activate', icon: 'toggle-switch' },
      isDiscounted
        ? { id: 'discount', label: 'Remove Discount', icon: 'cash-off' }
        : { id: 'discount', label: 'Add Discount', icon: 'cash' },
    ];
    // Adding the permission here, after the list is built, covers new options as well.
    return options.map((option) => ({ ...option, permission }));
  }

  /**
   * Hands over just the organization's id. The form refreshes the lists itself when it closes, so
   * its result needs no handling here.
   */
  protected add() {
    const load = () => import('./new-facility.form');
    return this.overlay.showModal(load, { orgId: this.organization().id }, { size: 'sm-tall' });
  }

  /**
   * Each entry is a function, so building the record starts nothing and only the chosen one runs.
   * The time zone form refreshes the lists on its own, and the flags are not part of what the rows
   * show, so neither goes through `change`.
   */
  protected choose(choice: Choice, facility: OperatorFacility) {
    const { id: facilityId } = facility;
    const choices: Record<Choice, () => unknown> = {
      addSetupUser: () =>
        this.change('Adding setup user...', (params) => AdminPageActions.addSetupUser({ facilityId }, params)),
      removeSetupUser: () => this.removeSetupUser(facilityId),
      flags: () => this.overlay.showModal(() => import('./facility-flags.form'), { facility }),
      timezone: () => this.overlay.showModal(() => import('./timezone.form'), { facility }, { size: 'sm' }),
      activation: () => this.toggleActivation(facility),
      discount: () => {
        // Sends the opposite of what the row showed: a facility with a discount gets false.
        const changes = { isDiscounted: !facility.isDiscounted };
        const event = (params: RequestParams) => AdminPageActions.updateFacility(facilityId, changes, params);
        return this.change('Updating facility discount...', event);
      },
    };
    return choices[choice]();
  }

  /**
   * Turns an active facility off and an inactive one on, by sending the opposite of the `isActive`
   * it was given.
   */
  private async toggleActivation({ id, name, isActive }: OperatorFacility) {
    const message = html`<b>${name}</b> will be inactive.`;
    // The message and title fit only the way from active to inactive, which is why `isActive` is
    // passed as the condition. Without consent nothing is sent.
    if (!(await this.overlay.confirmWhen(isActive, message, { title: 'Deactivate facility?', danger: true }))) return;
    const event = (params: RequestParams) => AdminPageActions.updateFacility(id, { isActive: !isActive }, params);
    await this.change('Updating facility activation...', event);
  }

  /**
   * Removal needs to know the person, so it takes three steps: load the users of the facility, let
   * the operator pick one, then send the request. It ends without a change if loading fails or
   * nobody is picked.
   */
  private async removeSetupUser(facilityId: string) {
    const found = await this.send((params) => AdminPageActions.findFacilityUsers({ facilityId }, params), {
      loading: 'Loading users...',
    });
    const people = (found?.reply ?? []) as readonly FacilityUser[];
    // Tells a failed request from an empty reply: the first ends here, the second still opens the
    // prompt, with no options.
    if (!found) return;
    const options = people.map((person) => ({ value: person.id, label: new PersonNamePipe().transform(person) }));
    const chosen = await this.overlay.prompt<string>({ title: 'Select User', config: { type: 'radio', options } });
    // The prompt gives back an id, but the request needs more of the person, hence the second look
    // into the list. Any answer that is not a listed id finds nobody and ends the method at the
    // next check.
    const person = people.find(({ id }) => id === chosen);
    if (!person) return;
    // The request takes both the id by which the person was chosen and the `userId` of the same
    // record.
    const actor = { id: person.id, userId: person.userId };
    await this.change('Removing setup user...', (params) =>
      AdminPageActions.removeSetupUser({ facilityId, actor }, params),
    );
  }

  /**
   * `event` is a function rather than a finished action, because `send` supplies the request
   * params that the action must carry. After a failure the lists are not refreshed, as nothing has
   * changed.
   */
  private async change(loading: string, event: (params: RequestParams) => Action) {
    if (await this.send(event, { loading })) this.lists.refresh();
  }
}
