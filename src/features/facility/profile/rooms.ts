/*
 * Lists the rooms of the facility in natural order, each with its taken and total beds. Rooms and
 * active residents are two separate selections from the store, and occupancy is counted by joining
 * them on the room's id. The loader requests the rooms, the menu of a row leads to `edit` or
 * `delete`, and deleting asks first and then dispatches an action. The helper that opens the room
 * form is exported, so the profile page can create rooms with it too.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import type { Room } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { FacilityProfilePageActions, RoomsSelectors } from '../../../store/facility/facility-pages';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { countBy } from '../../../store/shared/selector-helpers';
import { html } from '../../../ui/components/html';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmPillComponent } from '../../../ui/states/pill';

/**
 * `numeric` puts room 2 before room 10, where plain text order would do the reverse. With
 * sensitivity `base`, '1a' and '1A' count as equal. One collator is shared because building one
 * for each comparison is costly.
 */
const naturally = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

/** Without a room, a new one is created. */
export const openRoomForm = (overlay: OverlayService, room?: Room) =>
  overlay.showModal(() => import('./room.form'), { room }, { size: 'sm' });

/** The facility's rooms and how many residents live in each. */
@Component({
  selector: 'vrm-rooms',
  imports: [VrmGeneralListItemComponent, VrmIcon, VrmItem, VrmList, VrmPillComponent, VrmPlaceholder],
  template: `
    <div class="column">
      <vrm-list [loader]="loader">
        <vrm-general-list-item
          *vrmItem="let room of rooms()"
          icon="bed"
          [menuOptions]="options"
          [subtitle]="room.description"
          [title]="'Room ' + room.identifier"
          (menuOptionSelected)="$event === 'edit' ? edit(room) : delete(room)"
        >
          @if (room.hasBath) {
            <vrm-pill text="Private Bath" color="primary" [format]="false" />
          }
          @let taken = occupancy()[room.id] ?? 0;
          <span row-end class="beds">
            <vrm-icon [name]="(room.capacity ?? 0) > 1 ? 'account-multiple' : 'account'" />
            <span aria-hidden="true">{{ taken }}/{{ room.capacity }}</span>
            <span class="unseen">{{ taken }} of {{ room.capacity }} beds taken</span>
          </span>
        </vrm-general-list-item>
        <vrm-placeholder icon="door-open" title="This facility has no rooms" permission="facility.facilities.create">
          Click the + button to add a new room
        </vrm-placeholder>
      </vrm-list>
    </div>
  `,
  styles: `
    .beds {
      display: flex;
      gap: var(--vrm-2);
      align-items: center;
      color: var(--vrm-text-soft);
    }
  `,
})
export class VrmRooms {
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  /**
   * Comes in the order of the store. The template should read `rooms`, which is sorted.
   */
  private readonly all = this.store.selectSignal(RoomsSelectors.selectFacilityRooms);
  /**
   * Only active residents take up a bed in the count below.
   */
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectActive);
  /**
   * `toSorted` returns a new array. Sorting in place would change the array that belongs to the
   * store. Rooms that compare as equal keep their order.
   */
  protected readonly rooms = computed(() =>
    this.all().toSorted((a, b) => naturally.compare(a.identifier, b.identifier)),
  );
  /**
   * Two residents in room 'r1' and one without a room give 2 under 'r1' and 1 under the empty key,
   * so the one without a room is not added to 'r1'. A room where nobody lives has no entry, which
   * is why the template falls back to 0.
   */
  protected readonly occupancy = computed(() => countBy(this.residents(), ({ roomId }) => roomId ?? ''));
  /**
   * The template tests for 'edit' and treats every other id as a deletion. A third option needs
   * its own branch there, or choosing it would start deleting the room.
   */
  protected readonly options: readonly MenuOption[] = [
    { id: 'edit', label: 'Edit', icon: 'pencil', permission: 'facility.facilities.update' },
    { id: 'delete', label: 'Delete', icon: 'delete', danger: true, permission: 'facility.facilities.delete' },
  ];

  /**
   * Asks for at most 100 rooms of this facility, with their residents. The bed count does not read
   * the residents nested in a room but the residents' own selector.
   */
  protected readonly loader = loader('rooms', ({ params: { facilityId } }) =>
    FacilityProfilePageActions.loadRooms({
      params: { query: { facilityId, $eager: { residents: true }, $limit: 100 } },
    }),
  );

  protected edit(room: Room) {
    return openRoomForm(this.overlay, room);
  }

  /**
   * Waits for the answer and dispatches only if it was yes, so cancelling leaves the store as it
   * was. The identifier is for the reader of the question, while the action needs just the id.
   */
  protected async delete({ id, identifier }: Room) {
    const message = html`Room <b>${identifier}</b> will be permanently deleted.`;
    if (await this.overlay.confirm(message, { title: 'Delete room?', danger: true }))
      this.store.dispatch(FacilityProfilePageActions.deleteRoom({ id }));
  }
}
