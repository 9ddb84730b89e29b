/*
 * Collects a target facility, a time and a confirmation in a stepper, then sends one move action.
 * The stepper's selection changes feed `step` and `left`, and `canSubmit` combines them with the
 * picker's state, the time checks and the confirmation. Entering the step with index 2 looks up
 * which recorded doses the chosen time would delete. `submit` looks them up again and asks once
 * more if the answer has changed, before it sends.
 */
import { Component, computed, inject, input, linkedSignal, signal, viewChild } from '@angular/core';
import { MatStep, MatStepper, MatStepperIcon } from '@angular/material/stepper';
import { keepInput } from '../../../core/device/unsaved-input';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { orderError } from '../../../core/helpers/ordered-fields';
import { momentError } from '../../../core/time/clock';
import { FacilityPickerListComponent } from '../../../ui/people/facility-picker-list.component';
import type { FacilityVM } from '../../../store/facility/facilities';
import { ResidentFacesheetPageActions } from '../../../store/residents/resident-records';
import type { ResidentVM } from '../../../store/residents/residents';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmCheckInput } from '../../../ui/controls/check-input';
import { VrmDatetimeInputComponent } from '../../../ui/controls/datetime-input';
import { sender } from '../../../ui/forms/send';
import { OverlayService } from '../../../ui/overlay/overlay.service';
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
  private readonly overlay = inject(OverlayService);
  /**
   * A required view query throws when it is read before the picker has been rendered, so
   * `isStaying` and `canSubmit` must not be read in the constructor.
   */
  private readonly picker = viewChild.required(FacilityPickerListComponent);
  private readonly send = sender({ ofForm: true });

  protected readonly facility = signal<FacilityVM | undefined>(undefined);
  /** Until the user chooses a time, the resident moves when the server saves: colleagues go on recording until then. */
  protected readonly chosen = signal<string | null | undefined>(undefined);
  /** The latest possible date of the move. */
  protected readonly now = computed(() => new Date(this.ft.minute()).toISOString());
  /**
   * `undefined` means untouched and follows the clock, while `null` means the user emptied the
   * input and stays `null`. A fallback with `??` would mix up the two and turn an emptied input
   * back into the current time.
   */
  protected readonly movedAt = computed(() => {
    const chosen = this.chosen();
    return chosen === undefined ? this.now() : chosen;
  });
  /** Whoever confirmed one move has not confirmed another, which may delete more. */
  protected readonly isConfirmed = linkedSignal<unknown, boolean | null>({
    // The array is new on each run, so a change of the facility or the chosen time resets the
    // confirmation. The ticking clock is left out on purpose of this list: an untouched time must
    // not clear the checkbox every minute.
    source: () => [this.facility(), this.chosen()],
    computation: () => false,
  });
  protected readonly isMoving = signal(false);
  private readonly step = signal(0);
  private readonly left = signal<ReadonlySet<number>>(new Set());

  protected readonly isStaying = computed(() => this.picker().isCurrentSelected());
  /** Which recorded doses the chosen time deletes. */
  protected readonly lostDoses = signal('');
  private readonly dosesAfter = dosesAfter();
  /**
   * An emptied time parses to NaN, and a comparison with NaN is false, so it doesn't count as
   * earlier. An untouched time equals `now` and isn't earlier either.
   */
  protected readonly isEarlier = computed(() => Date.parse(this.movedAt() ?? '') < Date.parse(this.now()));
  protected readonly timeErrors = computed(() => {
    const [movedAt, { admissionDate }] = [this.movedAt(), this.resident()];
    // At most one message results: the order relative to the admission is checked only if the
    // check against the current time finds nothing.
    const message =
      (movedAt && momentError(movedAt, null, this.now())) ||
      orderError('dischargedAt', { admissionDate, dischargedAt: movedAt }, this.ft.timezone);
    return message ? [{ kind: 'future', message }] : [];
  });
  /**
   * An emptied time is refused here by its own condition, whether or not `timeErrors` has a
   * message for it.
   */
  protected readonly isTimeValid = computed(() => !!this.movedAt() && !this.timeErrors().length);
  protected readonly question = computed(() => {
    const name = new PersonNamePipe().transform(this.resident(), { includeMiddle: true });
    return `Yes, I would like to move ${name} from ${this.resident().facilityName} to ${this.facility()?.name ?? '…'}`;
  });
  /** Requires that the user has seen the date. */
  protected readonly canSubmit = computed(
    () =>
      !this.isStaying() &&
      this.isTimeValid() &&
      !!this.isConfirmed() &&
      [0, 1].every((step) => this.left().has(step)) &&
      (this.step() === 2 || this.left().has(2)),
  );

  constructor() {
    // From the first step the user leaves, the form counts as holding unsaved input.
    keepInput(() => this.left().size > 0);
  }

  protected changeStep({
    selectedIndex,
    previouslySelectedIndex,
  }: Record<'selectedIndex' | 'previouslySelectedIndex', number>) {
    // A signal compares by identity, so adding to the existing set would notify nobody. Steps are
    // added and not removed: going back keeps what was reached.
    this.left.update((left) => new Set([...left, previouslySelectedIndex]));
    this.step.set(selectedIndex);
    if (selectedIndex === 2) void this.countLost();
  }

  /** Resolves to false if there are others than the user has read of. */
  private async countLost() {
    // Both values are read before the lookup, since the next statement overwrites the text that
    // the user has read.
    const [known, chosen] = [this.lostDoses(), this.chosen()];
    // Without a chosen time there is nothing to look up, and the text becomes empty. If the user
    // has read an empty text and doses have been recorded since, the new text differs and the
    // result is false.
    this.lostDoses.set((chosen && (await this.dosesAfter(this.resident().id, chosen))) || '');
    return this.lostDoses() === known;
  }

  /**
   * The button state is set before the first wait, and each way out below that returns normally
   * resets it.
   */
  protected async submit() {
    const { id } = this.resident();
    const chosen = this.chosen();
    // Without a chosen time the field stays `undefined`, which leaves the moment of the move to
    // the server.
    const movedAt = chosen ? this.ft.convertDateTime(chosen).toISO()! : undefined;
    this.isMoving.set(true);
    const isKnown = await this.countLost();
    const texts = { title: 'Doses Recorded Since Then', goOn: 'Move', goBack: 'Go Back' };
    // The question is skipped if the text is the one already read, or if no doses are lost.
    // Declining leaves the dialog open with its input.
    if (!isKnown && this.lostDoses() && !(await this.overlay.mayGoOn(this.lostDoses(), texts)))
      return this.isMoving.set(false);
    const done = await this.send(
      (params) => ResidentFacesheetPageActions.moveResident({ id, toFacilityId: this.facility()!.id, movedAt, params }),
      { loading: 'Moving resident...', toast: 'Resident was moved successfully!' },
    );
    this.isMoving.set(false);
    // After a failed request the dialog stays open, so that the user can try again.
    if (done) this.frame.close();
  }
}
