/*
 * Shows a given dose as a card and, in the same form, asks for its effect. The parent hands in the
 * record and the way to save it; the card comes from `presentPrn`, and the questions from
 * `responseFields`, which also receives the current user and whether others may be named.
 */
import { Component, computed, inject, input, untracked } from '@angular/core';
import type { Prn } from '../../../data/entities/records';
import { CurrentFacility } from '../../../store/organisation/current-facility';
import { PermissionService } from '../../../store/organisation/permission.service';
import { fields, place } from '../../../ui/forms/fields';
import { VrmOwn } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmMedicationTitle } from '../../medications/public/medication-title';
import type { PrnGraph } from '../prn/prn';
import { forWhom } from '../../../ui/people/for-whom';
import { presentPrn } from './present';
import type { UpdatePrn } from './response';
import { responseFields } from './response.fields';

/** Asks how a dose has worked. */
@Component({
  selector: 'vrm-prn-response-form',
  imports: [FacilityDateTimePipe, PersonNamePipe, VrmFormModal, VrmMedicationTitle, VrmOwn],
  template: `
    @let dose = present();
    <vrm-form-modal [form]="form()" [record]="dose">
      <ng-template vrmOwn="dose">
        <div class="card">
          @if (dose.medication; as medication) {
            <vrm-medication-title [medication]="medication" />
          }
          <p>{{ dose.giver | personName }}, {{ dose.givenAt | facilityDateTime: 'TIMESTAMP' }}</p>
          <p class="prose-plain">{{ dose.reason }}</p>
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
export class VrmPrnResponseFormComponent {
  readonly prn = input.required<PrnGraph>();
  /**
   * Becomes the form's `update`, so the parent decides what is dispatched on submit.
   */
  readonly update = input.required<UpdatePrn>();

  private readonly me = inject(CurrentFacility).me;
  private readonly nameOf = forWhom();
  private readonly mayNameOthers = inject(PermissionService).hasPermission('facilityUser.general.overrideRecordedBy');

  /**
   * Hands over the signal itself, not its value: the required input is not set yet while the
   * fields of the class are initialised.
   */
  protected readonly present = presentPrn(this.prn);
  /**
   * A new `prn` rebuilds the form, since the subtitle reads it outside `untracked`. The fields are
   * built untracked, so a change of the current user alone does not rebuild the form while
   * somebody is filling it in. The name `dose` in `place` must match `vrmOwn` in the template,
   * which puts the card there.
   */
  protected readonly form = computed(() =>
    recordForm<Prn>({
      title: 'PRN Response',
      subtitle: this.nameOf(this.prn()),
      submit: 'Submit',
      invalid: { title: 'Validation Error' },
      fields: untracked(() => fields<Prn>(place('dose'), responseFields(this.prn(), this.me(), this.mayNameOthers))),
      update: this.update(),
    }),
  );
}
