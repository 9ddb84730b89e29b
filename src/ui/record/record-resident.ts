/*
 * Shows who a dose is for, with a link to the resident, the room and any instructions. The parent
 * passes the resident, while the room's number is looked up in the store by its id. The text
 * "unassigned" therefore stands both for a resident without a room and for a room that the store
 * doesn't hold.
 */
import { Component, input } from '@angular/core';
import type { Resident } from '../../data/entities/records';
import { VrmInfoCardComponent } from '../cards/info-card';
import { VrmInfoBlockComponent } from '../cards/facts';
import { VrmAvatarComponent } from '../people/avatar';
import { VrmResidentLinkDirective } from '../people/resident-link';
import { RoomPipe } from '../pipes/store-pipes';
import { PersonNamePipe } from '../pipes/text-pipes';

/** The resident of a dose, and the instructions. */
@Component({
  selector: 'vrm-record-resident',
  imports: [
    PersonNamePipe,
    RoomPipe,
    VrmAvatarComponent,
    VrmInfoBlockComponent,
    VrmInfoCardComponent,
    VrmResidentLinkDirective,
  ],
  template: `
    <vrm-info-card title="Resident">
      @if (resident(); as resident) {
        <div class="row">
          <vrm-avatar type="resident" [of]="resident" [size]="48" />
          <div class="row-text">
            <b>
              <a translate="no" class="text-link" [vrmResidentLink]="resident.id">{{ resident | personName }}</a>
            </b>
            <span>Room {{ (resident.roomId | room) || 'unassigned' }}</span>
          </div>
        </div>
      }
      @if (instructions(); as instructions) {
        <vrm-info-block label="Instructions">{{ instructions }}</vrm-info-block>
      }
    </vrm-info-card>
  `,
  styles: `
    .row {
      padding-top: 0;
    }
    vrm-info-block {
      padding: 0 var(--vrm-4) var(--vrm-4);
    }
  `,
})
export class VrmRecordResident {
  /**
   * May be undefined, for example while it loads; the card then keeps its title but has no row.
   */
  readonly resident = input<Resident>();
  /**
   * Null or an empty text leaves out the whole block, including its label.
   */
  readonly instructions = input<string | null>();
}
