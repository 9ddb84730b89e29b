/*
 * Shows a single activity log in a modal that changes nothing. The log arrives complete as an
 * input, but it refers to its participants by id, so their records are looked up in the store
 * while a loader requests those same ids. Everything on display is derived from signals, so the
 * list fills in as residents arrive in the store.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { compareByName } from '../../../core/helpers/sorting';
import { loader } from '../../../data/loading/loader';
import { ActivityLogInfoModalActions } from '../../../store/logs/activities';
import type { LogVM } from '../../../store/logs/log-selectors';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { CurrentFacility } from '../../../store/session/current-facility';
import { VrmInfoBlockComponent } from '../../../ui/cards/facts';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { VrmBirthdayRoomLabelComponent, VrmResidentAvatarComponent } from '../../../ui/people/resident-avatar';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { textOf } from '../definitions/facts';
import { factsOf } from '../definitions/log-definitions';
import { VrmEditedBy } from '../../../ui/people/edited-by';

/** The details of an activity, with all participants, including those who have left since. */
@Component({
  selector: 'vrm-activity-log-info-modal',
  imports: [
    VrmEditedBy,
    FacilityDateTimePipe,
    VrmBirthdayRoomLabelComponent,
    VrmInfoBlockComponent,
    VrmLoadState,
    VrmModalFrame,
    VrmResidentAvatarComponent,
  ],
  template: `
    <vrm-modal-frame title="Activity Details" (closeClicked)="shown.close()">
      <div class="column">
        <h2>{{ name() }}</h2>
        <vrm-info-block label="Start Time">{{ log().startAt | facilityDateTime: 'DAY_DATE_TIME' }}</vrm-info-block>
        @if (log().endAt; as endAt) {
          <vrm-info-block label="End Time">{{ endAt | facilityDateTime: 'DAY_DATE_TIME' }}</vrm-info-block>
        }
        <vrm-info-block label="Recorded By">
          {{ recorder() }}
          <p class="soft">{{ log().recordAt | facilityDateTime: 'DAY_DATE_TIME' }}</p>
          <vrm-edited-by [of]="log()" />
        </vrm-info-block>
        <vrm-info-block label="Notes">
          <p class="prose-plain">{{ log().notes || 'No notes recorded' }}</p>
        </vrm-info-block>
        <h3>Attending Residents</h3>
        <vrm-load-state [hasRecords]="participants().length > 0" [loader]="loader" />
        <ul class="card rows">
          @for (resident of participants(); track resident.id) {
            <li>
              <vrm-resident-avatar [resident]="resident"
                ><vrm-birthday-room-label [resident]="resident"
              /></vrm-resident-avatar>
            </li>
          }
        </ul>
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
    h3 {
      margin-top: var(--vrm-2);
      font: var(--vrm-label);
    }
    ul:empty {
      display: none;
    }
  `,
})
export default class VrmActivityLogInfoModal {
  readonly log = input.required<LogVM<'activity'>>();

  private readonly staff = inject(CurrentFacility).staff;
  /**
   * The records are keyed by id, so each participant is a direct lookup. An id that isn't loaded
   * gives undefined.
   */
  private readonly residents = inject(Store).selectSignal(ResidentsSelectors.selectEntities);
  protected readonly shown = inject(VerimoModal);

  /**
   * These ids serve both as lookup keys for the list and as the filter of the request, so the two
   * can't drift apart.
   */
  private readonly ids = computed(() => this.log().participants.map(({ residentId }) => residentId));
  /**
   * An id without a loaded resident becomes an empty array, which flatMap drops: three ids with
   * two loaded residents give two rows and no gap. The result is a new array, so sorting it leaves
   * the store untouched.
   */
  protected readonly participants = computed(() =>
    this.ids()
      .flatMap((id) => this.residents()[id] ?? [])
      .sort(compareByName),
  );
  /**
   * Filters by id and not by status, because a filter for active residents would miss participants
   * who have left.
   */
  protected readonly loader = loader('residents', () =>
    ActivityLogInfoModalActions.getResidents({ params: { query: { id: { $in: this.ids() } } } }),
  );
  /**
   * The heading is the text of the facts that the log definitions derive for an activity, not a
   * field of the log.
   */
  protected readonly name = computed(() => textOf(factsOf('activity', this.log())));
  /**
   * Undefined while the staff list has nobody with the recorder's id. The template then shows no
   * name, but still the time of recording.
   */
  protected readonly recorder = computed(() => this.staff().find(({ id }) => id === this.log().recordedBy)?.name);
}
