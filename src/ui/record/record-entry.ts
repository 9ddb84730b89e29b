import { Component, EventEmitter, input, Output } from '@angular/core';
import type { FacilityUser } from '../../data/entities/records';
import { VrmInfoCardComponent } from '../cards/info-card';
import { VrmIcon } from '../components/icon';
import { VrmAvatarComponent } from '../people/avatar';
import { VrmEditedBy } from '../people/edited-by';
import { FacilityDateTimePipe } from '../pipes/date-pipes';
import { PersonNamePipe } from '../pipes/text-pipes';

/**
 * Who did something and when, such as "Given By". With a listener for `(correct)` it offers to change the staff member.
 */
@Component({
  selector: 'vrm-record-entry',
  imports: [FacilityDateTimePipe, PersonNamePipe, VrmAvatarComponent, VrmEditedBy, VrmIcon, VrmInfoCardComponent],
  template: `
    <vrm-info-card [title]="title()">
      <div class="row">
        <vrm-avatar type="employee" [of]="by()" />
        <div class="row-text">
          <b translate="no">{{ (by() | personName) || '-' }}</b>
          <span>{{ at() | facilityDateTime: 'DAY_DATE_TIME' }}</span>
          <vrm-edited-by [of]="record()" />
        </div>
        @if (correct.observed) {
          <button
            type="button"
            class="icon-button"
            [attr.aria-label]="'Change staff member: ' + title()"
            (click)="correct.emit()"
          >
            <vrm-icon name="pencil" />
          </button>
        }
      </div>
      <ng-content />
    </vrm-info-card>
  `,
  styles: `
    .row {
      padding-top: 0;
    }
  `,
})
export class VrmRecordEntry {
  /** "Given By" */
  readonly title = input.required<string>();
  readonly by = input<FacilityUser>();
  readonly at = input<string | null>();
  /** Names whoever has edited it, too. */
  readonly record = input<{ editedBy: string | null }>();
  // a plain `EventEmitter`, because `output()` can't tell whether anybody listens
  @Output() readonly correct = new EventEmitter<void>();
}
