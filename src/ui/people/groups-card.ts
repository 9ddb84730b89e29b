/*
 * Shows group memberships in an info card, each with a button for leaving the group. The
 * permissions and the text for an empty list are derived from `permissionArea`, so one card serves
 * both residents and staff. Nothing is saved here: the card emits `managed` or `left`, and a row
 * stays until the parent passes other `memberships`.
 */
import { Component, computed, input, output } from '@angular/core';
import { VrmInfoCardComponent } from '../cards/info-card';
import { VrmIcon } from '../components/icon';
import { VrmPermissionDirective } from '../directives/permission';
import { VrmGeneralListItemComponent } from '../lists/general-list-item';
import { VrmItem } from '../lists/item-template';
import { VrmList } from '../lists/list';
import { VrmCalloutComponent } from '../states/callout';

interface Membership {
  readonly id: string;
  /** Of the group. */
  readonly name: string;
}

/** The groups of a resident or member of staff. */
@Component({
  selector: 'vrm-groups-card',
  imports: [
    VrmCalloutComponent,
    VrmGeneralListItemComponent,
    VrmIcon,
    VrmInfoCardComponent,
    VrmItem,
    VrmList,
    VrmPermissionDirective,
  ],
  template: `
    <vrm-info-card
      title="Groups"
      icon="account-multiple-check"
      buttonLabel="Manage"
      [buttonPermission]="[create(), delete()]"
      (buttonClicked)="managed.emit()"
    >
      <vrm-list [loading]="loading()">
        <vrm-general-list-item *vrmItem="let membership of memberships()" [title]="membership.name">
          <button
            *vrmPermission="delete()"
            row-end
            type="button"
            class="icon-button"
            [attr.aria-label]="'Leave ' + membership.name"
            (click)="left.emit(membership)"
          >
            <vrm-icon name="delete" />
          </button>
        </vrm-general-list-item>
        <vrm-callout>{{ none() }}</vrm-callout>
      </vrm-list>
    </vrm-info-card>
  `,
  styles: `
    /* stacked, whatever layout the row's button has */
    [row-end] {
      margin: calc(-1 * var(--vrm-2)) calc(-1 * var(--vrm-3)) calc(-1 * var(--vrm-2)) 0;
    }
  `,
})
export class VrmGroupsCard {
  readonly permissionArea = input.required<'resident.groups' | 'facilityUser.groups'>();
  readonly memberships = input.required<readonly Membership[]>();
  /**
   * Passed on to the list, which has to tell three cases apart: loading, loaded and failed. A
   * plain boolean could not express the last.
   */
  readonly loading = input.required<boolean | 'failed'>();
  readonly managed = output();
  /**
   * Emits the whole membership, so the parent has both the id and the name of the group at hand.
   * There is no question to the user before it.
   */
  readonly left = output<Membership>();

  /**
   * For residents this gives "resident.groups.create". `as const` keeps the exact text as the
   * type, where a plain template string would widen to `string`.
   */
  protected readonly create = computed(() => `${this.permissionArea()}.create` as const);
  /**
   * Needed for the button in each row. The "Manage" button gets this permission together with
   * `create`.
   */
  protected readonly delete = computed(() => `${this.permissionArea()}.delete` as const);
  /**
   * There are only two areas, so whatever is not about residents is about staff, whom the text
   * calls users.
   */
  protected readonly none = computed(() => {
    const who = this.permissionArea() === 'resident.groups' ? 'resident' : 'user';
    return `This ${who} is not a member of any groups.`;
  });
}
