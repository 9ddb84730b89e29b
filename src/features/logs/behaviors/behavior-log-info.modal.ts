/*
 * Shows a single behavior log in a modal that changes nothing. It requests no data itself: the
 * content comes from the log input, and the recorder's name is looked up in the staff of the
 * current facility. The details are split into short counts, shown as pills, and titled texts,
 * shown as blocks.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { LogVM } from '../../../store/logs/log-selectors';
import { CurrentFacility } from '../../../store/session/current-facility';
import { VrmInfoBlockComponent } from '../../../ui/cards/facts';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';
import { behaviorDetails } from '../definitions/behavior';
import { VrmEditedBy } from '../../../ui/people/edited-by';

/** All details of a behavior log. */
@Component({
  selector: 'vrm-behavior-log-info-modal',
  imports: [VrmEditedBy, FacilityDateTimePipe, VrmInfoBlockComponent, VrmModalFrame, VrmPillComponent],
  template: `
    <vrm-modal-frame title="Behavior Log Details" [residentId]="log().residentId" (closeClicked)="shown.close()">
      <div class="column">
        <h2>{{ log().behavior?.name }}</h2>
        <p class="soft">
          @if (recorder(); as name) {
            Recorded by {{ name }},
          }
          {{ log().recordAt | facilityDateTime: 'DAY_DATE_TIME' }}
          <vrm-edited-by [of]="log()" />
        </p>
        <p class="tags">
          @for (count of details().counts; track count) {
            <vrm-pill [text]="count" [format]="false" />
          }
        </p>
        @for (one of details().texts; track one.title) {
          <vrm-info-block [label]="one.title">
            <p class="prose-plain">{{ one.text }}</p>
          </vrm-info-block>
        }
      </div>
    </vrm-modal-frame>
  `,
  styles: `
    .column {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-3);
    }
    h2 {
      font: var(--vrm-title);
    }
  `,
})
export default class VrmBehaviorLogInfoModal {
  readonly log = input.required<LogVM<'behavior'>>();

  private readonly staff = inject(CurrentFacility).staff;
  protected readonly shown = inject(VerimoModal);
  /**
   * Derived once per log, although the template reads it for the counts and again for the texts.
   * The template tracks counts by their wording and texts by their title, so both need to be
   * distinct within one log.
   */
  protected readonly details = computed(() => behaviorDetails(this.log()));
  /**
   * Undefined if the staff list has nobody with this id. The template then leaves out "Recorded
   * by" and begins with the time.
   */
  protected readonly recorder = computed(() => this.staff().find(({ id }) => id === this.log().recordedBy)?.name);
}
