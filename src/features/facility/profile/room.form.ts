/*
 * Describes the form for a room once, outside the component, and shows it in a modal. The
 * component passes on the room it was given: with one the form edits, without one it creates.
 * Capacity has no standard field, so the template here draws a stepper for it and writes straight
 * into the form's control.
 */
import { Component, input } from '@angular/core';
import type { Room } from '../../../data/entities/records';
import { NewRoomFormPageActions } from '../../../store/facility/facility-pages';
import { VrmIcon } from '../../../ui/components/icon';
import { checkbox, custom, fields, text } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';

/**
 * In each pair of texts the first is for a new room and the second for an existing one. `custom`
 * leaves the drawing of capacity to the template named 'capacity' below, so the two names must
 * stay the same.
 */
const form = recordForm<Room>({
  title: ['Create Room', 'Edit Room'],
  submit: ['Create', 'Update'],
  fields: fields<Room>({
    identifier: text('Identifier', { required: true }),
    description: text('Description', { defaultValue: null }),
    hasBath: checkbox('Private bathroom?'),
    capacity: custom('Capacity', { defaultValue: 1 }),
  }),
  permissionArea: 'facility.facilities',
  invalid: { title: 'Validation Error' },
  saved: ['Room created successfully!', 'Room updated successfully!'],
  // Creating wraps the room in a named property beside the params, while updating passes the
  // action creator on as it is. `updateRoom` therefore has to accept the arguments of the record
  // form directly.
  create: (room, params) => NewRoomFormPageActions.createRoom({ room, params }),
  update: NewRoomFormPageActions.updateRoom,
});

/**
 * An empty or zero capacity is shown as 1, and the control keeps its value until a button is
 * pressed: plus then writes 2. Minus is disabled at 1, so the stepper does not go below one bed,
 * while it sets no upper bound. The number has the role `status`, which lets screen readers
 * announce a change.
 */
@Component({
  selector: 'vrm-new-room',
  imports: [VrmFormModal, VrmFormTemplate, VrmIcon],
  template: `
    <vrm-form-modal [form]="form" [record]="room()">
      <ng-template let-control vrmFormTemplate="capacity">
        @let beds = control().value() || 1;
        <div class="stepper" role="group" aria-label="Capacity">
          <span>Capacity</span>
          <button
            type="button"
            class="icon-button"
            aria-label="One bed less"
            [disabled]="beds <= 1"
            (click)="control().value.set(beds - 1)"
          >
            <vrm-icon name="minus" />
          </button>
          <b role="status">{{ beds }}</b>
          <button type="button" class="icon-button" aria-label="One bed more" (click)="control().value.set(beds + 1)">
            <vrm-icon name="plus" />
          </button>
        </div>
      </ng-template>
    </vrm-form-modal>
  `,
  styles: `
    .stepper {
      display: flex;
      align-items: center;
      gap: var(--vrm-2);
    }
    .stepper > span {
      flex: 1;
    }
    b {
      min-width: 2ch;
      text-align: center;
    }
  `,
})
export default class VrmRoomForm {
  /**
   * Stays undefined for a new room, and `openRoomForm` passes it under this very name.
   */
  readonly room = input<Room>();
  protected readonly form = form;
}
