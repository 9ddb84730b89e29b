/*
 * Shows one message of a pharmacy and lets a user with the right correct, accept or reject it
 * while it is pending. Cell values and the obstacle to accepting come from the shared
 * MessageReview, which the page provides; names of chosen options come from ColumnOptions. Whether
 * the row still offers controls hangs on one computed, isEditable, which also drives the frozen
 * height. Proposals from the pharmacy open a form in the overlay, while a rejection is confirmed
 * first and then dispatched to the store.
 */
import { Component, computed, ElementRef, inject, input, linkedSignal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { Store } from '@ngrx/store';
import { dotted } from '../../../core/helpers/dotted';
import { MedicationSchedulesSelectors } from '../../../store/medications/medications';
import { MedicationReceivingTableActions as events } from '../../../store/ordering/pharmacy-messages';
import { PharmacyApiMessageVM } from '../../../store/ordering/receiving';
import { breakable } from '../../../ui/components/html';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmPermissionDirective } from '../../../ui/directives/permission';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { Selections } from '../../../ui/lists/selections';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { forWhom } from '../../../ui/people/for-whom';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';
import { openMedicalProfessionalForm } from '../../contacts/public/open-contacts';
import { AlreadyPrescribed } from '../../medications/public/already-prescribed';
import { openMedicationForm } from '../../medications/public/open-medication-form';
import { VrmColumnControl } from './column-control';
import { ColumnOptions } from './column-options';
import { ReceivingColumn } from './columns';
import { lacksStrength, MessageReview } from './message-review';
import { proposalOf } from './proposals';

const TYPE_TOOLTIPS = {
  'New Rx': 'A prescription that has a new Rx number',
  Refill: 'A refill of an existing Rx number',
};
const FILE_ONLY =
  'This prescription is on file with the pharmacy and available to be dispensed, but it is not actively being ' +
  'dispensed. You must call the pharmacy to have them fill this prescription.';

/** A message of a pharmacy: a row of the table on wide windows, a card on phones. */
@Component({
  selector: 'vrm-message-row',
  imports: [
    FacilityDateTimePipe,
    MatTooltip,
    VrmColumnControl,
    VrmIcon,
    VrmMenuButtonComponent,
    VrmPermissionDirective,
    VrmPillComponent,
  ],
  host: { role: 'row', '[style.min-height.px]': 'height()' },
  templateUrl: './message-row.html',
  styleUrl: './message-row.css',
})
export class VrmMessageRow {
  readonly message = input.required<PharmacyApiMessageVM>();
  readonly columns = input.required<readonly ReceivingColumn[]>();
  readonly selections = input.required<Selections<PharmacyApiMessageVM>>();
  /** Whether the user may correct, accept and reject. */
  readonly mayReview = input.required<boolean>();

  private readonly options = inject(ColumnOptions);
  private readonly others = inject(AlreadyPrescribed);
  private readonly nameOf = forWhom();
  private readonly overlay = inject(OverlayService);
  /**
   * The page provides this, so its groups and rows work on one and the same instance.
   */
  protected readonly review = inject(MessageReview);
  private readonly store = inject(Store);
  /**
   * Read only when the medication form opens, to hand over the schedules of the linked medication.
   */
  private readonly schedules = this.store.selectSignal(
    MedicationSchedulesSelectors.selectActiveGroupedBy('medicationId'),
  );

  /**
   * A template sees only members of its class, so module constants and functions are handed over
   * as fields.
   */
  protected readonly typeTooltips = TYPE_TOOLTIPS;
  protected readonly fileOnly = FILE_ONLY;
  protected readonly proposalOf = proposalOf;
  /**
   * Both conditions are signals, so the controls go as soon as the message is no longer pending,
   * without any event of the row itself.
   */
  protected readonly isEditable = computed(() => this.mayReview() && this.message().status === 'pending');
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  /** Once it is finished, a row stays as high as it was with its controls: the next "Accept" must not move under a finger. */
  protected readonly height = linkedSignal<boolean, number | undefined>({
    source: this.isEditable,
    // The height is measured only on the step from editable to finished, and relies on the
    // controls still being in the page at that moment. A row that is finished from the start has
    // no earlier source and gets undefined, its natural height. Should the row become editable
    // again, the fixed height is dropped.
    computation: (isEditable, before) => (before?.source && !isEditable ? this.element.offsetHeight : undefined),
  });
  /**
   * Falsy once nothing stands in the way of accepting; acceptAll of the page asks the same
   * question for each selected message.
   */
  protected readonly obstacle = computed(() => this.review.obstacleOf(this.message()));
  protected readonly breakable = breakable;
  /**
   * An empty description falls back as well, not just a missing one.
   */
  protected readonly name = computed(() => this.message().medicationDescription || 'Medication');
  /** "Rx 718204 · 3 refills · 10 mg" */
  protected readonly supply = computed(() => {
    // Goes through the review, as textOf does, so that this line and the cells agree on a value.
    const text = (column: 'rxNumber' | 'refills' | 'strength') => this.review.valueOf(this.message(), column);
    const refills = text('refills');
    // it has a field of its own
    const strength = !lacksStrength(this.message()) && text('strength');
    // The refills are text: "1" gives "1 refill", and "0" gives "0 refills", because a non-empty
    // text counts as present. A missing part is passed on as a falsy value.
    return dotted([
      text('rxNumber') && `Rx ${text('rxNumber')}`,
      refills && `${refills} ${refills === '1' ? 'refill' : 'refills'}`,
      strength,
    ]);
  });
  protected readonly menu: readonly MenuOption<'reject'>[] = [{ id: 'reject', label: 'Reject', icon: 'cancel' }];

  /**
   * Strength gets a control just where the message lacks one, which is the case in which supply
   * leaves it out. Columns of kind "text" never have a control, and the other kinds have one as
   * long as the row is editable.
   */
  protected hasControl({ kind }: ReceivingColumn) {
    return this.isEditable() && (kind === 'strength' ? lacksStrength(this.message()) : kind !== 'text');
  }

  /** What stands in a cell that can't be corrected. */
  protected textOf({ id, kind }: ReceivingColumn) {
    const message = this.message();
    const value = this.review.valueOf(message, id);
    if (kind !== 'select') return value;
    // A select column holds an id, so its name is looked up among the options for this column and
    // resident. If no option has that id, the result is undefined rather than the bare id.
    return this.options.of(id, message.residentId, value ?? null).find((option) => option.id === value)?.name;
  }

  /**
   * Anything but the medication column leads to the prescriber. That fits proposalOf, which gives
   * proposals for these two columns only.
   */
  protected propose(column: ReceivingColumn) {
    return column.id === 'medicationId' ? this.openMedicationForm() : this.openPrescriberForm();
  }

  private openPrescriberForm() {
    const { residentId, prescriber, medicalProfessionalChange } = this.message();
    return openMedicalProfessionalForm(this.overlay, {
      residentId: residentId ?? undefined,
      medicalProfessional: prescriber,
      proposedChange: medicalProfessionalChange,
    });
  }

  private async openMedicationForm() {
    const { residentId, medication, medicationChange, medicalProfessionalId, pharmacyId } = this.message();
    // Relies on being reached through a proposal: proposalOf gives one for this column only while
    // medicationChange is pending.
    const { id, action, changes } = medicationChange!;
    const known = new Set<string>();
    // pharmacies also propose a new prescription for a renewed one
    const hint =
      'If nothing has changed, go back, and select it under "Medication". If the dose has changed, go back, and change or ' +
      'discontinue the earlier prescription first.';
    // Asked only when no medication is linked, since only then would a new prescription arise. If
    // the answer is no, the form doesn't open. The resident must be known by now, which is why
    // medicationOf locks new medications until then. The set "known" goes to this question and
    // then to the form, so both work on the same one.
    if (!medication && !(await this.others.mayPrescribe(residentId!, changes, { known, hint }))) return undefined;
    // an existing prescription keeps the pharmacy that it is ordered from
    const people = medication ? { medicalProfessionalId } : { medicalProfessionalId, pharmacyId };
    const schedules = this.schedules()[medication?.id ?? ''] ?? [];
    // Without a linked medication the form creates one, even if the pharmacy proposed an update;
    // medicationOf labels it the same way. The people are spread last, so the message's
    // prescriber, and for a new prescription its pharmacy, win over those in the proposed changes.
    return openMedicationForm(this.overlay, {
      residentId: residentId!,
      medication,
      action: medication ? action : 'create',
      existingSchedules: Object.fromEntries(schedules.map((schedule) => [schedule.id, schedule])),
      proposedChange: { id, action, changes: { ...changes, ...people } },
      known,
    });
  }

  protected async reject() {
    const question = 'The medication will not be added to the inventory.';
    const subtitle = dotted([this.nameOf(this.message()), this.name()]);
    // Leaving the question without a yes ends here, before anything is dispatched.
    if (!(await this.overlay.confirm(question, { title: 'Reject inventory item?', subtitle }))) return;
    const params = { loading: 'Rejecting inventory...', toast: 'Inventory rejected successfully!' };
    const { id } = this.message();
    this.store.dispatch(events.rejectPharmacyApiMessages({ id, changes: { status: 'rejected' }, params }));
  }
}
