import { Component, input } from '@angular/core';
import type { Resident } from '../../data/entities/records';
import { UtcDatePipe } from '../pipes/date-pipes';
import { RoomPipe } from '../pipes/store-pipes';
import { PersonNamePipe } from '../pipes/text-pipes';
import { Pictured, VrmAvatarComponent } from './avatar';

/** A resident's picture and name. Below the name stands the content: the room, or what else is to be said. */
@Component({
  selector: 'vrm-resident-avatar',
  imports: [PersonNamePipe, VrmAvatarComponent],
  template: `
    <vrm-avatar type="resident" [of]="resident()" />
    <span class="row-text">
      <b translate="no">{{ resident() | personName }}</b>
      <span><ng-content /></span>
    </span>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--vrm-3);
      min-width: 0;
    }
    :host([expander-head]) {
      flex: 1;
    }
    span:empty {
      display: none;
    }
  `,
})
export class VrmResidentAvatarComponent {
  readonly resident = input.required<Pictured | null | undefined>();
}

/** Shows the room and the birthday, to tell residents with the same name apart. */
@Component({
  selector: 'vrm-birthday-room-label',
  imports: [RoomPipe, UtcDatePipe],
  template: `
    @if (resident().birthDate; as birthDate) {
      <span>{{ birthDate | utcDate }} ·</span>
    }
    <span>
      Room
      @if (resident().roomId | room; as room) {
        {{ room }}
      } @else {
        <i>unassigned</i>
      }
    </span>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: 0 var(--vrm-1);
    }
  `,
})
export class VrmBirthdayRoomLabelComponent {
  readonly resident = input.required<Partial<Pick<Resident, 'birthDate' | 'roomId'>>>();
}
