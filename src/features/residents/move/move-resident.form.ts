import { Component, computed, inject, input, signal, viewChild } from '@angular/core';
import { MatStep, MatStepper, MatStepperIcon } from '@angular/material/stepper';
import { keepInput } from '../../../core/device/unsaved-input';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { orderError } from '../../../core/helpers/ordered-fields';
import { momentError, nowText } from '../../../core/time/clock';
import { FacilityPickerListComponent } from '../../../ui/people/facility-picker-list.component';
import type { FacilityVM } from '../../../store/facility/facilities';
import { ResidentFacesheetPageActions } from '../../../store/residents/resident-records';
import type { ResidentVM } from '../../../store/residents/residents';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmCheckInput } from '../../../ui/controls/check-input';
import { VrmDatetimeInputComponent } from '../../../ui/controls/datetime-input';
import { sender } from '../../../ui/forms/send';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { dosesAfter } from '../form/doses-after';

/** Moves a resident to another facility of the organization, with the whole facesheet. */
@Component({
  selector: 'vrm-move-resident-form',
  imports: [
    FacilityPickerListComponent,
    MatStep,
    MatStepper,
    MatStepperIcon,
    VrmCalloutComponent,
    VrmCheckInput,
    VrmDatetimeInputComponent,
    VrmIcon,
    VrmModalFrame,
  ],
  templateUrl: './move-resident.form.html',
  styleUrl: './move-resident.form.css',
})
export default class VrmMoveResidentForm {
  readonly resident = input.required<ResidentVM>();

  protected readonly frame = inject(VerimoModal);
  private readonly ft = inject(FacilityTimeService);
  private readonly picker = viewChild.required(FacilityPickerListComponent);
  private readonly send = sender({ ofForm: true });

  protected readonly facility = signal<FacilityVM | undefined>(undefined);
  protected readonly movedAt = signal<string | null>(nowText());
  protected readonly isConfirmed = signal<boolean | null>(false);
  protected readonly isMoving = signal(false);
  /** The latest possible date of the move. */
  protected readonly now = signal(nowText());
  private readonly step = signal(0);
  private readonly left = signal<ReadonlySet<number>>(new Set());

  protected readonly isStaying = computed(() => this.picker().isCurrentSelected());
  /** Which recorded doses the chosen time deletes. */
  protected readonly lostDoses = signal('');
  private readonly dosesAfter = dosesAfter();
  protected readonly isEarlier = computed(() => {
    const movedAt = this.movedAt();
    return !!movedAt && Date.parse(movedAt) < Date.parse(this.now()) - 60_000;
  });
  protected readonly timeErrors = computed(() => {
    const [movedAt, { admissionDate }] = [this.movedAt(), this.resident()];
    const message =
      (movedAt && momentError(movedAt, null, new Date(this.ft.minute()).toISOString())) ||
      orderError('dischargedAt', { admissionDate, dischargedAt: movedAt }, this.ft.timezone);
    return message ? [{ kind: 'future', message }] : [];
  });
  protected readonly question = computed(() => {
    const name = new PersonNamePipe().transform(this.resident(), { includeMiddle: true });
    return `Yes, I would like to move ${name} from ${this.resident().facilityName} to ${this.facility()?.name ?? '…'}`;
  });
  /** Requires that the user has seen the date. */
  protected readonly canSubmit = computed(
    () =>
      !this.isStaying() &&
      !!this.movedAt() &&
      !this.timeErrors().length &&
      !!this.isConfirmed() &&
      [0, 1].every((step) => this.left().has(step)) &&
      (this.step() === 2 || this.left().has(2)),
  );

  constructor() {
    keepInput(() => this.left().size > 0);
  }

  protected changeStep({
    selectedIndex,
    previouslySelectedIndex,
  }: Record<'selectedIndex' | 'previouslySelectedIndex', number>) {
    this.left.update((left) => new Set([...left, previouslySelectedIndex]));
    this.step.set(selectedIndex);
    this.now.set(nowText());
    const movedAt = this.movedAt();
    if (selectedIndex === 2 && movedAt)
      void this.dosesAfter(this.resident().id, this.ft.convertDateTime(movedAt).toUTC().toISO()).then((text) =>
        this.lostDoses.set(text || ''),
      );
  }

  protected async submit() {
    const { id } = this.resident();
    const movedAt = this.ft.convertDateTime(this.movedAt()).toISO()!;
    this.isMoving.set(true);
    const done = await this.send(
      (params) => ResidentFacesheetPageActions.moveResident({ id, toFacilityId: this.facility()!.id, movedAt, params }),
      { loading: 'Moving resident...', toast: 'Resident was moved successfully!' },
    );
    this.isMoving.set(false);
    if (done) this.frame.close();
  }
}
