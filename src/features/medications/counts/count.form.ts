/*
 * Shows the form for one step of a count, or for its correction, and decides whether the number
 * may be saved. On opening a step, it fetches the doses of the package, and only then proposes an
 * expected quantity, which follows the store until the user changes it. On saving, it checks that
 * the ledger is complete and that the witness is another person. Then it fetches the doses again
 * and asks if the expected quantity has moved or the number differs from it. For this it remembers
 * what was expected when the user last changed the number.
 */
import { Component, computed, inject, input, signal, untracked, viewChild } from '@angular/core';
import { FormField } from '@angular/forms/signals';
import { Store } from '@ngrx/store';
import { differenceText, foundBy, isUnexplained } from '../../../core/doses/package-ledger';
import { MedicationInventoryItemCount } from '../../../data/entities/records';
import { RequestParams } from '../../../data/requests/requests';
import { loader } from '../../../data/loading/loader';
import { InventoryItemCountModalActions } from '../../../store/medications/inventory-pages';
import { InventoryItemVM, inventoryItemVMSelectors, ledgerOfPackage } from '../../../store/medications/inventory-views';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmSkeleton } from '../../../ui/components/skeleton';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { RecordForm, recordForm } from '../../../ui/forms/record-form';
import { sender } from '../../../ui/forms/send';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { VrmMedicationTitle } from '../public/medication-title';
import { CountInputs } from '../public/count-steps';
import { countedText } from '../public/counted';
import { VrmInventoryInfoComponent } from '../public/inventory-info';
import { correctionFields, stepFields } from './count.fields';
import { VrmCountStepper } from './count-stepper';
import { VrmCountSummary } from './count-summary';
import { LEDGER_WITHHELD, SAME_PERSON, seesLedger } from '../public/count-steps';

type Count = MedicationInventoryItemCount;
/**
 * Also the titles of the alerts that stop a step.
 */
const TITLES = {
  count: 'Record Count',
  witness: 'Witness Count',
  resolve: 'Resolve Count Discrepancy',
  update: 'Update Count',
};

/**
 * One step in the count of a narcotic. Two people count; if their numbers differ, a third one resolves it with a note.
 */
@Component({
  selector: 'vrm-inventory-item-count-modal',
  imports: [
    FacilityDateTimePipe,
    FormField,
    VrmCalloutComponent,
    VrmCountStepper,
    VrmCountSummary,
    VrmFormModal,
    VrmInventoryInfoComponent,
    VrmMedicationTitle,
    VrmFormTemplate,
    VrmSkeleton,
  ],
  template: `
    @let item = inventoryItem();
    <vrm-form-modal
      [form]="form()"
      [initialValues]="initialValues()"
      [loader]="loader"
      [proposed]="expected()"
      [record]="record()"
    >
      <ng-template vrmFormTemplate="about">
        @if (item.medication; as medication) {
          <vrm-medication-title [medication]="medication" />
        }
        <vrm-inventory-info [inventoryItem]="item" [medication]="item.medication" />
        <p>
          Delivered Qty <b>{{ item.amount }}</b>
        </p>
        @if (action() === 'update') {
          <p>
            Counted <b>{{ count()?.countedAt | facilityDateTime: 'TIMESTAMP' }}</b>
          </p>
        }
      </ng-template>
      <ng-template vrmFormTemplate="summary">
        @if (toExplain(); as text) {
          <vrm-callout>{{ text }}</vrm-callout>
        } @else if (isLoaded()) {
          <vrm-count-summary [item]="currentItem()" [showPending]="action() !== 'count'" />
        } @else if (loader.state() === 'loading') {
          <vrm-skeleton [portraits]="false" [rows]="3" />
        }
      </ng-template>
      @for (key of quantities; track key) {
        <ng-template let-control [vrmFormTemplate]="key">
          <vrm-count-stepper
            label="Count Qty"
            [formField]="control"
            [from]="isLoaded() ? currentItem().expectedQuantity : undefined"
            (valueChange)="expectedThen.set(isLoaded() ? currentItem().expectedQuantity : undefined)"
          />
        </ng-template>
      }
    </vrm-form-modal>
  `,
})
export default class VrmInventoryItemCountModal {
  /**
   * The package as it was when the form was opened. Its numbers may be out of date, so comparisons
   * use currentItem.
   */
  readonly inventoryItem = input.required<InventoryItemVM>();
  readonly action = input.required<CountInputs['action']>();
  /**
   * Absent when a count is first taken. A correction can't do without it.
   */
  readonly count = input<Count>();

  private readonly me = inject(CurrentFacility).me;
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);

  private readonly items = inject(Store).selectSignal(inventoryItemVMSelectors.selectViewModelsById);
  /** Follows the store, because colleagues go on giving doses during a count. */
  protected readonly currentItem = computed(() => this.items()[this.inventoryItem().id] ?? this.inventoryItem());
  /**
   * These must be the names of the fields in stepFields, since each template is found by its key.
   * A step uses one of them; a correction has plain number fields instead.
   */
  protected readonly quantities = ['countedQuantity', 'witnessedQuantity', 'resolvedQuantity'];

  private readonly send = sender();
  /**
   * Gives access to the draft, which is needed on saving to read the number and to replace one
   * that was only proposed.
   */
  private readonly frame = viewChild.required<VrmFormModal<Count>>(VrmFormModal);

  /**
   * Used on opening and again on saving. The query is set last, so the doses are requested
   * whatever the given params contain.
   */
  private askForDoses(params: RequestParams = {}) {
    const { id } = this.inventoryItem();
    const query = { $eager: ledgerOfPackage };
    return InventoryItemCountModalActions.fetchMedicationInventoryItem({ id, params: { ...params, query } });
  }

  /** Other pages load packages without their doses. What is expected then looks right, and is wrong. */
  protected readonly loader = loader('doses of this package', () =>
    this.action() === 'update' ? [] : this.askForDoses(),
  );
  protected readonly isLoaded = computed(() => this.loader.state() === 'ready');

  private readonly seesLedger = seesLedger();
  /**
   * Ties a new count to its package, medication, batch and resident, for which the form has no
   * fields.
   */
  protected readonly initialValues = computed((): Partial<Count> => {
    const { id, medicationId, medicationBatchId, medication } = this.inventoryItem();
    return { residentId: medication?.residentId, medicationId, medicationBatchId, medicationInventoryItemId: id };
  });
  /** The form follows what is given or put back while it is open, until the user changes the number. */
  protected readonly expected = computed((): Partial<Count> | undefined => {
    // Without its doses, a package of 30 with one tablet given would propose 30 instead of 29, so
    // nothing is proposed before they are loaded. A resolution gets no proposal at all: somebody
    // has to decide on its number.
    const { expectedQuantity } = this.currentItem();
    if (!this.isLoaded()) return undefined;
    if (this.action() === 'count') return { countedQuantity: expectedQuantity };
    return this.action() === 'witness' ? { witnessedQuantity: expectedQuantity } : undefined;
  });
  /** What should have been there when the user last changed the number. */
  protected readonly expectedThen = signal<number | undefined>(undefined);
  /** A new step starts empty. Only a correction starts with the stored values. */
  protected readonly record = computed(() => {
    // For a later step, only the id is passed on, so that the numbers found before don't get into
    // the form as if they had been entered again.
    const count = this.count();
    return count && this.action() !== 'update' ? { id: count.id } : count;
  });

  /**
   * Depends on the action alone. The package and the fields are read untracked, because a change
   * to them would otherwise create a new form definition while the user is typing.
   */
  protected readonly form = computed((): RecordForm<Count> => {
    const action = this.action();
    return recordForm<Count>({
      title: TITLES[action],
      residentId: untracked(this.inventoryItem).medication?.residentId,
      submit: 'Submit',
      fields: untracked(() => this.fields(action)),
      // Each check runs only if the one before has passed. The last one comes at the end because
      // it makes a request and may ask the user, which is pointless if the step isn't allowed
      // anyway.
      beforeSave: async ({ record }) =>
        (await this.isKnown()) && (await this.isWitnessedByAnother(record)) && this.isMeant(),
      create: (medicationInventoryItemCount, params) =>
        InventoryItemCountModalActions.createMedicationInventoryItemCount({ medicationInventoryItemCount, params }),
      update: InventoryItemCountModalActions.updateMedicationInventoryItemCount,
    });
  });

  /** What a complete count has found, if nobody has explained it yet. */
  protected readonly toExplain = computed(() => {
    // Only for a resolution. While there is such a text, it replaces the summary, the quantity is
    // fixed to that of the witness, and isMeant asks nothing more.
    const count = this.action() === 'resolve' && this.count();
    if (!count || !isUnexplained(count)) return undefined;
    const { witnessedQuantity: found, recordedQuantity } = count;
    const counted = countedText(this.inventoryItem(), found);
    return `Two people counted ${counted}, ${differenceText(found!, recordedQuantity!)}. What became of the difference?`;
  });

  /**
   * The permission decides whether a correction may name somebody else as the one who counted or
   * resolved.
   */
  private fields(action: CountInputs['action']) {
    const count = this.count();
    if (action === 'update')
      return correctionFields(
        count!,
        this.me(),
        this.permissions.hasPermission('facilityUser.general.overrideRecordedBy'),
      );
    return stepFields(action, this.me(), this.count());
  }

  /** Whoever opens the form before its page has loaded may learn only then that some doses are withheld. */
  private async isKnown() {
    // A correction may go on without the whole ledger; isMeant then leaves out the comparison.
    if (this.action() === 'update' || this.seesLedger()) return true;
    await this.overlay.showAlert(LEDGER_WITHHELD, { title: TITLES[this.action()] });
    return false;
  }

  /**
   * Neither the person who counted nor the one who recorded the count can witness it. If A is
   * named as the counter and B entered it, both are turned away and C may go on.
   */
  private async isWitnessedByAnother({ witnessedBy }: Count) {
    const count = this.count();
    if (this.action() !== 'witness' || ![count?.countedBy, count?.createdBy].includes(witnessedBy ?? undefined))
      return true;
    await this.overlay.showAlert(SAME_PERSON, { title: TITLES.witness });
    return false;
  }

  /**
   * What is missing must not pass unseen, even if both people find the same. And a tablet that is given during the count must
   * not make a wrong number look right.
   */
  private async isMeant() {
    // Both people agree here and the number is fixed, so only the note is new.
    if (this.toExplain()) return true;
    // a correction is about the time of its count
    const corrected = this.action() === 'update' ? this.count() : undefined;
    // Has to be read before the request below, whose answer changes the store. If 26 were proposed
    // and 25 come back, this still holds the 26.
    const said = this.currentItem().expectedQuantity;
    // right after a lost connection, the device doesn't know yet what was given meanwhile
    if (!corrected && !(await this.send((params) => this.askForDoses(params), { loading: 'Loading doses...' })))
      return false;
    // Read again after the request, so that these numbers include the doses it has brought.
    const { expectedQuantity, expectedIn } = this.currentItem();
    const { draft } = this.frame();
    // Undefined as long as the user has not changed the number in the stepper.
    const entered = this.expectedThen();
    // whoever left the proposed number has entered nothing
    if (!corrected && entered === undefined) draft.set(this.expected() ?? {});
    // Read only after the draft may have been replaced, otherwise this would be the old proposal.
    const found = foundBy(draft.record()).quantity;
    // With doses withheld, there is no reliable number to compare with. And whoever corrects only
    // a name or a note has not changed what was found, so there is nothing to ask.
    if (corrected && (!this.seesLedger() || found === foundBy(corrected).quantity)) return true;
    // A correction is compared with what was expected at its own count. Doses given since then
    // have no part in it, so for a correction the expected quantity never counts as changed.
    const expected = corrected ? expectedIn[corrected.id] : expectedQuantity;
    const then = corrected ? expected : (entered ?? said);
    const difference = differenceText(found, expected);
    // Equal numbers are not enough. If 27 was entered while 28 were expected, and a dose has
    // lowered that to 27, there is no difference any more, but 28 is not 27, and the question is
    // asked.
    if (then === expected && !difference) return true;
    const since = entered === undefined ? '' : ` since you entered ${found}`;
    const question =
      then === expected
        ? `You counted ${found}, ${difference}. Is that right?`
        : `The expected quantity has changed from ${then} to ${expected}${since}. Are there ${found} now?`;
    // The way back is to count again; nothing is saved then.
    const texts = { title: 'Count Again', goOn: `Record ${found}`, goBack: 'Count Again' };
    if (!(await this.overlay.mayGoOn(question, texts))) return false;
    // The user has confirmed the number against this quantity. If the form is submitted again,
    // only a further change counts as new.
    this.expectedThen.set(expected);
    return true;
  }
}
