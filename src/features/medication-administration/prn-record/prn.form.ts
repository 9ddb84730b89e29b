/*
 * Lets a user correct a recorded dose, including its resident, medication, amounts and response.
 * The stored dose, which follows the store, is the record the form compares with, so only
 * differences are sent. The chosen medication is also kept in a signal of its own, from which
 * `dose` derives the units and packages for the amount rows. A change of resident or medication
 * must therefore pass through `startAnew`, which sets that signal and returns matching amounts. On
 * saving, `toStored` turns the form's rows back into amounts and adds the batch.
 */
import { Component, computed, inject, input, linkedSignal, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import { packagedStrength } from '../../../core/doses/package-strength';
import { isEqual } from '../../../core/helpers/is-equal';
import { without } from '../../../core/helpers/without';
import { nowText } from '../../../core/time/clock';
import type { Prn } from '../../../data/entities/records';
import { MedicationsSelectors } from '../../../store/medications/medications';
import { PrnFormPageActions } from '../../../store/medication-administration/prns';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmInfoBlockComponent } from '../../../ui/cards/facts';
import { textarea, fields, FieldsOf, dateTime, staffMember, slot, section, select } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { divisibleBy } from '../../../ui/forms/rules';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { VrmAmount, VrmAmountTotal } from '../amounts/amount-controls';
import { VrmAmountSectionHeaderComponent } from '../amounts/amount-header';
import { amountFields, AmountRow, recordedRows, toAmount } from '../amounts/amounts';
import { PrnOptions } from '../prn/prn-options';
import type { PrnGraph } from '../prn/prn';
import { PrnVMSelectors } from '../prn/prn.selectors';
import { latestPrn } from './latest-prn';
import type { UpdatePrn } from './response';
import { responseFields } from './response.fields';

/**
 * What the form edits: a dose with its amounts as rows.
 */
interface RecordedDose extends Prn {
  amounts: AmountRow[];
  /**
   * Exists only in the form. It starts as false and is removed in `toStored` before anything is
   * sent.
   */
  override: boolean;
}

/** Nothing yet of the package that is in use. */
const emptyRow = ({ availableInventoryItems: [item], context }: PrnGraph): AmountRow => ({
  id: null,
  amountTypeId: 'qty',
  amount: '',
  strength: packagedStrength(item, context.medication) ?? '',
  medicationInventoryItemId: item?.id ?? null,
});
/** Tablets are split into quarters or thirds. */
const cantBeSplit = divisibleBy(12);

/** Corrects an as-needed dose and its response. */
@Component({
  selector: 'vrm-prn-form',
  imports: [
    VrmAmount,
    VrmAmountSectionHeaderComponent,
    VrmAmountTotal,
    VrmCalloutComponent,
    VrmFormModal,
    VrmInfoBlockComponent,
    VrmFormTemplate,
  ],
  template: `
    <vrm-form-modal [form]="form()" [record]="stored()">
      <ng-template vrmFormTemplate="medication">
        @if (dose(); as dose) {
          @if (dose.medication?.instructions; as instructions) {
            <vrm-info-block label="Instructions">{{ instructions }}</vrm-info-block>
          }
          @if (dose.medication?.trackInventory && !dose.availableInventoryItems.length) {
            <vrm-callout type="error">
              This PRN has no inventory or the inventory is empty. You will need to add inventory in order to select a
              strength which is required when giving PRNs.
            </vrm-callout>
          }
        }
      </ng-template>
      <ng-template vrmFormTemplate="amount header"><vrm-amount-section-header title="Amount Given" /></ng-template>
      <ng-template vrmFormTemplate="total" let-record="record">
        @if (dose(); as dose) {
          <vrm-amount-total [amounts]="record.amounts" [of]="dose" />
        }
      </ng-template>
      <ng-template vrmFormTemplate="amount" let-control let-row="record">
        @if (dose(); as dose) {
          <vrm-amount [control]="control" [of]="dose" [row]="row" />
        }
      </ng-template>
    </vrm-form-modal>
  `,
  styles: `
    vrm-callout {
      margin-top: var(--vrm-3);
    }
  `,
})
export default class VrmPrnFormPage {
  readonly prn = input.required<PrnGraph>();
  /**
   * The action that saves the changes, chosen by whoever opens the form.
   */
  readonly update = input.required<UpdatePrn>();

  private readonly me = inject(CurrentFacility).me;
  private readonly permissions = inject(PermissionService);
  private readonly mayNameOthers = this.permissions.hasPermission('facilityUser.general.overrideRecordedBy');
  private readonly store = inject(Store);
  private readonly join = this.store.selectSignal(PrnVMSelectors.selectJoin);
  private readonly medications = this.store.selectSignal(MedicationsSelectors.selectEntities);
  private readonly choices = new PrnOptions(this.prn, PrnFormPageActions.getResidentsAndPRNs);

  /**
   * The dose as it is in the store now, or as it was handed over if the store doesn't have it.
   */
  private readonly latest = latestPrn(this.prn);
  /**
   * Starts with the recorded medication and can be written by `startAnew`. If the form is given
   * another dose, it returns to that dose's medication.
   */
  private readonly medicationId = linkedSignal<string | null>(() => this.prn().medicationId);
  /**
   * Built on `latest`, so a colleague's change reaches the record that the form compares with.
   */
  protected readonly stored = computed((): RecordedDose => ({
    ...this.latest(),
    amounts: recordedRows(this.latest()),
    override: false,
  }));
  /** The units and packages for the amounts. They change with the medication. */
  protected readonly dose = computed((): PrnGraph | undefined => {
    // There are three outcomes: `undefined` without a known medication, the very object of
    // `latest` for the recorded one, and otherwise a dose joined for the new medication.
    // `startAnew` recognises the second by identity, so it must not be a copy.
    const medication = this.medications()[this.medicationId() ?? ''];
    if (!medication || medication.id === this.latest().medicationId) return medication && this.latest();
    return this.join()({
      ...this.prn(),
      id: '',
      medicationId: medication.id,
      medicationBatchId: medication.batchId,
    });
  });

  /**
   * The fields are built untracked. Otherwise signals read on the way, such as the current user,
   * would make a new form when they change, while the user may be typing.
   */
  protected readonly form = computed(() => {
    const prn = this.prn();
    return recordForm<RecordedDose, object>({
      title: 'Edit PRN',
      showsRivals: true,
      submit: 'Submit',
      invalid: { title: 'Validation Error' },
      fields: untracked(() => this.fields(prn)),
      toStored: ({ amounts, ...changes }) => {
        // A medication and its batch have to change together: choosing `m2` also sends `b2`. If
        // the medication is unchanged, neither is added, so correcting the reason sends the reason
        // alone.
        const medicationBatchId = changes.medicationId && this.medications()[changes.medicationId]!.batchId;
        const prn = { ...without(changes, 'override'), ...(medicationBatchId && { medicationBatchId }) };
        // The rows are converted with the medication chosen now, whose units can differ from those
        // of the recorded one.
        return { ...prn, ...(amounts && { amounts: amounts.map((row) => toAmount(row, this.dose()!)) }) };
      },
      update: (event) => this.update()(event),
    });
  });

  private fields(prn: PrnGraph) {
    const response = responseFields(prn, this.me(), this.mayNameOthers, { isOptional: true });
    return fields<RecordedDose>(
      section('Resident & Medication Information'),
      {
        residentId: select('Resident', () => this.choices.residents(), {
          noOptionsText: 'No residents',
          required: true,
          // another resident can't get the previous resident's medication; after a wrong tap, the recorded one is back
          onChange: ({ residentId }) => {
            // Changing from `r1` to `r2` empties the medication, and changing back restores the
            // recorded one. The `!` only quiets the type: `null` is possible here, and the
            // required medication field keeps it from being saved.
            const recorded = this.latest();
            const medicationId = residentId === recorded.residentId ? recorded.medicationId : null;
            return { medicationId: medicationId!, ...this.startAnew(medicationId) };
          },
        }),
        medicationId: select('PRN Medication', (dose) => this.choices.medications(dose), {
          required: true,
          detailed: true,
          noOptionsText: 'Choose a resident first',
          // The signal doesn't follow the field by itself. Without this call the amounts would
          // keep the units and packages of the previous medication.
          onChange: ({ medicationId }) => this.startAnew(medicationId),
        }),
      },
      section('Amount & Reason Information'),
      slot('medication'),
      // the same checks as when it is given
      ...amountFields<RecordedDose>(this.dose, {
        // The rows need units and packages, so they stay hidden until a medication is known.
        visibleWhen: () => this.dose(),
        mayOverride: () => this.permissions.hasPermission('medication.prn.overrideAmounts'),
        rule: (rows) => this.complaintAbout(rows),
      }),
      {
        reason: textarea('Reason', { required: true }),
        givenAt: dateTime('Given', { required: true, latest: nowText }),
        givenBy: staffMember('Given By', {
          required: true,
          // Users who may not name others keep the recorded giver. `undefined` leaves the field
          // open to choose.
          fixedValue: ({ givenBy }) => (this.mayNameOthers ? undefined : givenBy),
        }),
      },
      section('Response Information'),
      response as FieldsOf<RecordedDose>,
    );
  }

  /** Amounts of another medication have to be entered again. Those that were recorded are back with their own. */
  private startAnew(medicationId: string | null): Partial<RecordedDose> {
    // Has to come first, because `dose()` on the next line is worked out from it.
    this.medicationId.set(medicationId);
    const dose = this.dose();
    // True only when the recorded medication is chosen again. Its rows then equal the stored ones,
    // so going there and back leaves no change to save.
    if (dose === this.latest()) {
      const { amounts, amountNotes } = this.stored();
      return { amounts, amountNotes: amountNotes ?? null, override: false };
    }
    // Another medication starts with one empty row for its first available package, or with no row
    // when no medication is chosen. Notes on the old amount go too.
    return { amounts: dose ? [emptyRow(dose)] : [], amountNotes: null, override: false };
  }

  private complaintAbout(rows: readonly AmountRow[]) {
    // Comes before the other checks, so that someone else can still correct the reason or the
    // response while the amounts stay as recorded.
    if (isEqual(rows, this.stored().amounts)) return undefined;
    const mayCorrect = this.permissions.hasPermission('medication.prn.overrideAmounts');
    // Goes by who created the record, not by `givenBy`, so choosing another giver in the form
    // doesn't change who may correct the amount.
    if (!mayCorrect && this.latest().createdBy !== this.me())
      return 'Only the person who gave this dose can change its amount';
    // Only filled-in quantities are tested. A total such as "200 mg" isn't a number of tablets,
    // and an empty quantity is reported as required elsewhere.
    const isBroken = rows.some(
      ({ amountTypeId, amount }) => amountTypeId === 'qty' && amount && cantBeSplit(amount, {}),
    );
    return isBroken ? 'A quantity must be in quarters or thirds, such as 0.25 or 0.3333' : undefined;
  }
}
