/*
 * Shows a modal in which the response to one as-needed dose is entered, below a card with the dose
 * itself. The card follows the newest version in `latest`, while the fields work on `record`,
 * which stands still once the user has changed something. If the two differ in their response, the
 * card shows the newer one beside the user's own draft. On submit, `form` hands the changes to the
 * `update` input, which makes the action.
 */
import { Component, computed, inject, input, linkedSignal, untracked, viewChild } from '@angular/core';
import type { Prn } from '../../../data/entities/records';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { fields, slot } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmMedicationTitle } from '../../medications/public/medication-title';
import type { PrnGraph } from '../prn/prn';
import { latestPrn } from './latest-prn';
import type { UpdatePrn } from './response';
import { responseFields } from './response.fields';
import { VrmEditedBy } from '../../../ui/people/edited-by';

/** Records how a dose has worked. */
@Component({
  selector: 'vrm-prn-response-form',
  imports: [
    VrmEditedBy,
    FacilityDateTimePipe,
    LookupPipe,
    PersonNamePipe,
    VrmFormModal,
    VrmMedicationTitle,
    VrmFormTemplate,
  ],
  template: `
    @let dose = latest();
    <vrm-form-modal [form]="form()" [record]="record()">
      <ng-template vrmFormTemplate="dose">
        <div class="card">
          @if (dose.medication; as medication) {
            <vrm-medication-title [medication]="medication" />
          }
          <p>
            {{ dose.giver | personName }}, {{ dose.givenAt | facilityDateTime: 'TIMESTAMP' }}
            <vrm-edited-by [of]="dose" />
          </p>
          <p class="prose-plain">{{ dose.reason }}</p>
          @if (dose.response !== record().response) {
            <p role="status">
              <b>{{ dose.responder | personName }}: {{ dose.response | lookup: 'prnResponses' }}</b>
              {{ dose.responseNotes }}
            </p>
          }
        </div>
      </ng-template>
    </vrm-form-modal>
  `,
  styles: `
    .card {
      padding: var(--vrm-3) var(--vrm-4);
    }
  `,
})
export default class VrmPrnResponseFormComponent {
  readonly prn = input.required<PrnGraph>();
  readonly update = input.required<UpdatePrn>();

  private readonly me = inject(CurrentFacility).me;
  /**
   * Read once when the component is created, so a permission that changes while the form is open
   * has no effect on it.
   */
  private readonly mayNameOthers = inject(PermissionService).hasPermission('facilityUser.general.overrideRecordedBy');

  protected readonly latest = latestPrn(this.prn);
  /**
   * Undefined until the view exists, which is why `record` reads it with `?.`.
   */
  private readonly frame = viewChild<VrmFormModal<Prn>>(VrmFormModal);
  /** Follows the store until the user has begun to answer. Two answers must not mix. */
  protected readonly record = linkedSignal<PrnGraph, PrnGraph>({
    source: this.latest,
    // There is no `before` on the first run, so the form starts with the current version. The
    // draft is read untracked: a new version of the dose reruns this, a keystroke doesn't.
    computation: (now, before) => (before && untracked(() => this.frame()?.draft.hasChanged()) ? before.value : now),
  });
  /**
   * Building the fields is untracked, so a signal read there, such as `me`, doesn't rebuild the
   * form under the user. `update` runs on submit and reads `record` then: a first answer `{
   * response: 'improved' }` is sent with `responseNotes: null`, while a correction sends its
   * changes alone.
   */
  protected readonly form = computed(() =>
    recordForm<Prn>({
      title: 'PRN Response',
      followsItself: true,
      residentId: this.prn().residentId,
      submit: 'Submit',
      invalid: { title: 'Validation Error' },
      fields: untracked(() => fields<Prn>(slot('dose'), responseFields(this.prn(), this.me(), this.mayNameOthers))),
      // an answer is one thing: a colleague's notes must not remain in it
      update: ({ id, changes, params }) =>
        this.update()({ id, changes: this.record().response ? changes : { responseNotes: null, ...changes }, params }),
    }),
  );
}
