import { Component, computed, inject, input, signal, untracked } from '@angular/core';
import { FormField } from '@angular/forms/signals';
import { Store } from '@ngrx/store';
import { foundBy } from '../../../core/doses/package-ledger';
import { MedicationInventoryItemCount } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { InventoryItemCountModalActions } from '../../../store/medications/inventory-pages';
import { InventoryItemVM, inventoryItemVMSelectors, ledgerOfPackage } from '../../../store/medications/inventory-views';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmSkeleton } from '../../../ui/components/skeleton';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { RecordForm, recordForm } from '../../../ui/forms/record-form';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmMedicationTitle } from '../public/medication-title';
import { CountInputs } from '../public/count-steps';
import { VrmInventoryInfoComponent } from '../public/inventory-info';
import { correctionFields, stepFields } from './count.fields';
import { VrmCountStepper } from './count-stepper';
import { VrmCountSummary } from './count-summary';
import { differenceText, LEDGER_WITHHELD, SAME_PERSON, seesLedger } from '../public/count-steps';

type Count = MedicationInventoryItemCount;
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
    FormField,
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
      </ng-template>
      <ng-template vrmFormTemplate="summary">
        @if (isLoaded()) {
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
  readonly inventoryItem = input.required<InventoryItemVM>();
  readonly action = input.required<CountInputs['action']>();
  readonly count = input<Count>();

  private readonly me = inject(CurrentFacility).me;
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);

  private readonly items = inject(Store).selectSignal(inventoryItemVMSelectors.selectViewModelsById);
  /** Follows the store, because colleagues go on giving doses during a count. */
  protected readonly currentItem = computed(() => this.items()[this.inventoryItem().id] ?? this.inventoryItem());
  protected readonly quantities = ['countedQuantity', 'witnessedQuantity', 'resolvedQuantity'];

  /** Other pages load packages without their doses. What is expected then looks right, and is wrong. */
  protected readonly loader = loader('doses of this package', () =>
    this.action() === 'update'
      ? []
      : InventoryItemCountModalActions.fetchMedicationInventoryItem({
          id: this.inventoryItem().id,
          params: { query: { $eager: ledgerOfPackage } },
        }),
  );
  protected readonly isLoaded = computed(() => this.loader.state() === 'ready');

  private readonly seesLedger = seesLedger();
  protected readonly initialValues = computed((): Partial<Count> => {
    const { id, medicationId, medicationBatchId, medication } = this.inventoryItem();
    return { residentId: medication?.residentId, medicationId, medicationBatchId, medicationInventoryItemId: id };
  });
  /** The form follows what is given or put back while it is open, until the user changes the number. */
  protected readonly expected = computed((): Partial<Count> | undefined => {
    const { expectedQuantity } = this.currentItem();
    if (!this.isLoaded()) return undefined;
    if (this.action() === 'count') return { countedQuantity: expectedQuantity };
    return this.action() === 'witness' ? { witnessedQuantity: expectedQuantity } : undefined;
  });
  /** What should have been there when the user last changed the number. */
  protected readonly expectedThen = signal<number | undefined>(undefined);
  /** A new step starts empty. Only a correction starts with the stored values. */
  protected readonly record = computed(() => {
    const count = this.count();
    return count && this.action() !== 'update' ? { id: count.id } : count;
  });

  protected readonly form = computed((): RecordForm<Count> => {
    const action = this.action();
    return recordForm<Count>({
      title: TITLES[action],
      residentId: untracked(this.inventoryItem).medication?.residentId,
      submit: 'Submit',
      fields: untracked(() => this.fields(action)),
      beforeSave: async ({ record }) =>
        (await this.isKnown()) && (await this.isWitnessedByAnother(record)) && this.isMeant(record),
      create: (medicationInventoryItemCount, params) =>
        InventoryItemCountModalActions.createMedicationInventoryItemCount({ medicationInventoryItemCount, params }),
      update: InventoryItemCountModalActions.updateMedicationInventoryItemCount,
    });
  });

  private fields(action: CountInputs['action']) {
    const count = this.count();
    if (action === 'update')
      return correctionFields(
        count!,
        this.me(),
        this.permissions.hasPermission('facilityUser.general.overrideRecordedBy'),
      );
    return stepFields(action, this.me());
  }

  /** Whoever opens the form before its page has loaded may learn only then that some doses are withheld. */
  private async isKnown() {
    if (this.action() === 'update' || this.seesLedger()) return true;
    await this.overlay.showAlert(LEDGER_WITHHELD, { title: TITLES[this.action()] });
    return false;
  }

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
  private async isMeant(record: Count) {
    const found = foundBy(record).quantity;
    const { expectedQuantity, expectedIn } = this.currentItem();
    // a correction is about the time of its count
    const corrected = this.action() === 'update' ? this.count() : undefined;
    if (corrected && (!this.seesLedger() || found === foundBy(corrected).quantity)) return true;
    const expected = corrected ? expectedIn[corrected.id] : expectedQuantity;
    const then = this.expectedThen() ?? expected;
    const difference = differenceText(found, expected);
    const question =
      then !== expected
        ? `The expected quantity has changed from ${then} to ${expected} since you entered ${found}. ` +
          `Are there ${found} now?`
        : `You counted ${found}, ${difference}. Is that right?`;
    if (!(await this.overlay.confirmWhen(then !== expected || !!difference, question, { title: 'Count Again' })))
      return false;
    this.expectedThen.set(expected);
    return true;
  }
}
