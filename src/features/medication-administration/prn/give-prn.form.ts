import { Component, computed, inject, input, OnInit, signal, viewChild } from '@angular/core';
import { Store } from '@ngrx/store';
import { isGivenNow, tooMuch } from '../../../core/doses/as-needed-limits';
import { v4 as uuid } from 'uuid';
import { pieceDoseAsDrug, toQuantifiableDoseString } from '../../../core/doses/amounts';
import { packagedStrength } from '../../../core/doses/package-strength';
import { medicationDose } from '../../../core/doses/texts';
import { isEqual } from '../../../core/helpers/is-equal';
import { without } from '../../../core/helpers/without';
import { now, nowText } from '../../../core/time/clock';
import type { Prn } from '../../../data/entities/records';
import { getLogOfPrn, LogId } from '../../../store/logs/log-events';
import {
  DashboardPrnMedicationsPageActions,
  PrnAmountsSelectors,
  PrnsSelectors,
} from '../../../store/medication-administration/prns';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmSkeleton } from '../../../ui/components/skeleton';
import { textarea, fields, dateTime, staffMember, slot, select } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { RecordForm, Save } from '../../../ui/forms/record-form';
import { asOpened } from '../../../ui/lists/as-opened';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { MedNamePipe } from '../../../ui/pipes/medication-pipes';
import { HasPermissionPipe } from '../../../ui/pipes/store-pipes';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { VrmPillComponent } from '../../../ui/states/pill';
import { VrmLogCardComponent } from '../../logs/public/log-card';
import { VrmAmount, VrmAmountTotal } from '../amounts/amount-controls';
import { VrmAmountSectionHeaderComponent } from '../amounts/amount-header';
import { amountFields, Amounts, amountsOf, recordedRows, toAmount } from '../amounts/amounts';
import { warningTags } from '../tasks/dose-status';
import { closesIfSaved } from '../tasks/lost-response';
import { PrnOption, PrnOptions } from './prn-options';
import { PrnEligibility } from './prn-eligibility';
import { VrmLastGiven } from './last-given';
import { VrmSameDrug } from './same-drug';
import type { PrnGraph } from './prn';

/** The form values for an as-needed dose. */
interface GivenDose extends Amounts, PrnOption {
  reason: string;
  givenAt: string;
  givenBy: string;
}

/** After this time, a form no longer tells when its dose was given. */
const SOON = 5 * 60_000;

/**
 * Gives an as-needed medication. Nobody else checks such a dose, so the form loads the earlier doses and refuses one
 * that is too soon or exceeds the maximum. What was given before is recorded, after a question by the server.
 */
@Component({
  selector: 'vrm-give-prn-form',
  imports: [
    HasPermissionPipe,
    MedNamePipe,
    VrmAmount,
    VrmAmountSectionHeaderComponent,
    VrmAmountTotal,
    VrmCalloutComponent,
    VrmFormModal,
    VrmLastGiven,
    VrmLogCardComponent,
    VrmFormTemplate,
    VrmLoadState,
    VrmPillComponent,
    VrmSameDrug,
    VrmSkeleton,
  ],
  templateUrl: './give-prn.form.html',
  styleUrl: './give-prn.form.css',
})
export default class VrmGivePrnFormComponent implements OnInit {
  /** The dose to correct. */
  readonly prn = input<PrnGraph>();
  readonly residentId = input<string>();

  private readonly me = inject(CurrentFacility).me;
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  protected readonly sameDrug = viewChild(VrmSameDrug);
  private readonly frame = viewChild.required<VrmFormModal<GivenDose>>(VrmFormModal);
  private readonly amounts = this.store.selectSignal(PrnAmountsSelectors.selectEntities);
  private readonly prns = this.store.selectSignal(PrnsSelectors.selectEntities);
  /** By the id of its first amount, which was given to it here. */
  private readonly sent = signal('');
  /** What an earlier attempt has saved, whose response was lost. */
  private readonly saved = computed(() => this.prns()[this.amounts()[this.sent()]?.prnId ?? '']);
  private readonly onError = closesIfSaved(this.frame, this.saved);
  private readonly choices = new PrnOptions(this.prn, undefined, () => this.giving.givenAt());
  /** Another resident or medication is another dose, also if the response to the first one was lost. */
  private requestId = uuid();
  private readonly openedAt = nowText();
  /** When the user last said that the dose is given now: by opening the form, or as an answer. */
  private lookedAt = now();
  /** The amounts as the form filled them in. */
  private proposed: object[] = [];
  protected readonly giving = new PrnEligibility(this.prn);
  protected readonly dose = this.giving.dose;
  protected readonly obstacle = computed(() => this.giving.obstacle() || this.sameDrug()?.obstacle() || '');
  /** A dose from before followed what was prescribed then. */
  private readonly toFollow = computed(() => (this.giving.isNow() ? this.dose()?.medication : undefined));
  private readonly instructionsBefore = asOpened(
    () => [this.toFollow() ?? []].flat(),
    () => 'form',
    { keyOf: ({ batchId }) => batchId, textOf: ({ instructions }) => instructions?.trim() ?? '' },
  );
  protected readonly hasNewInstructions = computed(() => {
    const medication = this.toFollow();
    return !!medication && !!this.instructionsBefore(medication);
  });
  protected readonly tags = computed(() => warningTags(this.dose()?.medication));
  protected readonly prescribed = ({ availableInventoryItems: [item], context, medication, inForce }: PrnGraph) => {
    if (inForce.status === 'log' && medication) return medicationDose(medication, medication);
    const strength = packagedStrength(item, context.medication);
    return (inForce.status === 'give' && pieceDoseAsDrug(inForce.dose, strength, context)) || inForce.text;
  };
  /** "2 x 500 mg", "0.25 mL of 20 mg/mL" */
  protected readonly toTake = ({ availableInventoryItems: [item], context, inForce }: PrnGraph) =>
    inForce.status === 'give'
      ? toQuantifiableDoseString(inForce.dose, packagedStrength(item, context.medication), context)
      : '';

  protected readonly initialValues = computed((): Partial<GivenDose> => ({
    residentId: this.residentId() ?? null,
    givenBy: this.me(),
  }));
  protected readonly stored = computed(() => {
    const prn = this.giving.stored();
    if (!prn) return undefined;
    const { id, residentId, medicationId, givenAt, givenBy, amountNotes } = prn;
    const amounts = recordedRows(prn);
    return { id, residentId, medicationId, givenAt, givenBy, amountNotes, amounts, reason: prn.reason ?? '' };
  });

  private readonly fields = fields<GivenDose>(
    {
      residentId: select('Resident', () => this.choices.residents(), {
        noOptionsText: 'No residents',
        required: true,
        detailed: true,
        onChange: (dose) => {
          // another resident can't get the previous resident's medication; after a wrong tap, the recorded one is back
          const recorded = this.giving.stored();
          const ofOwn = recorded?.residentId === dose.residentId ? recorded.medicationId : null;
          const medicationId = this.choices.has(dose) ? dose.medicationId : ofOwn;
          void this.choose({ ...dose, medicationId });
          return { medicationId };
        },
      }),
      medicationId: select('PRN Medication', (dose) => this.choices.medications(dose), {
        required: true,
        detailed: true,
        noOptionsText: 'Choose a resident first',
        rule: (_, dose) => !this.choices.has(dose) && 'This can no longer be given. Choose again',
        onChange: (dose) => void this.choose(dose),
      }),
    },
    slot('medication'),
    ...amountFields<GivenDose>(this.dose, {
      visibleWhen: () => this.giving.hasAmounts(),
      mayOverride: () => this.permissions.hasPermission('medication.prn.overrideAmounts'),
      rule: (rows, { givenAt }) => {
        const dose = this.dose();
        const earlier = this.giving.earlier();
        if (!this.giving.isNow() || !dose?.medication || !earlier) return undefined;
        return tooMuch(rows, earlier, dose.medication, Date.parse(givenAt), dose.context)?.message;
      },
    }),
    {
      reason: textarea('Reason', { required: true }),
      givenAt: dateTime('Given', {
        now: true,
        required: true,
        latest: nowText,
        onChange: ({ givenAt, residentId, medicationId }) => this.isGivenAt(givenAt, { residentId, medicationId }),
      }),
      givenBy: staffMember('Given By', {
        required: true,
        fixedValue: ({ givenBy }) =>
          this.permissions.hasPermission('facilityUser.general.overrideRecordedBy') ? undefined : givenBy,
      }),
    },
  );
  protected readonly form = computed((): RecordForm<GivenDose, Partial<Prn>> => {
    const { residentId } = this.giving.choice();
    return {
      title: ['Give PRN', 'Edit PRN'],
      residentId,
      submit: 'Submit',
      fields: this.fields,
      permissionArea: 'medication.prn',
      // after a timeout it is unknown whether the dose was saved
      request: {
        onError: (error) => {
          this.onError(error);
          this.giving.isSaving.set(false);
          this.giving.loader.refresh();
        },
      },
      beforeSave: (save) => this.mayBeSaved(save),
      beforeLeave: () => this.giving.log.settle(),
      create: (dose, params) => DashboardPrnMedicationsPageActions.createPrn({ prn: this.toPrn(dose), params }),
      showsRivals: true,
      toStored: (changes) => this.toPrn(changes),
      update: DashboardPrnMedicationsPageActions.updatePrn,
    };
  });

  ngOnInit() {
    const prn = this.prn();
    this.giving.choice.set({
      residentId: prn?.residentId ?? this.residentId() ?? null,
      medicationId: prn?.medicationId ?? null,
    });
    const type = this.dose()?.logDependency?.type as LogId | undefined;
    if (prn && type && !this.dose()?.log) this.store.dispatch(getLogOfPrn[type]({ prnId: prn.id }));
  }

  protected async recordLog({ logDependency, residentId }: PrnGraph) {
    await this.giving.log.record(logDependency!.type, residentId);
    if (this.giving.log.current()) this.startAmounts();
  }

  protected async removeLog() {
    if (await this.giving.log.askToRemove()) this.startAmounts();
  }

  private async choose({ residentId, medicationId }: PrnOption) {
    await undefined; // wait until the form has applied the choice
    const before = this.giving.choice();
    if (residentId === before.residentId && medicationId === before.medicationId) return;
    const what = residentId === before.residentId ? 'medication' : 'resident';
    // another version of the same prescription is still the same dose
    const isSame = this.giving.versionAt(this.giving.givenAt())?.id === medicationId;
    if (!isSame && !(await this.giving.log.giveUpFor(what))) return this.frame().draft.set(before);
    this.giving.choice.set({ residentId, medicationId });
    if (isSame && !isEqual(this.entered(), this.proposed)) return;
    this.startAmounts();
    if (isSame) return;
    this.requestId = uuid();
    this.sent.set('');
  }

  /** What was given before a change of its prescription was given as that said then. */
  private isGivenAt(moment: string | null, choice: PrnOption): Partial<GivenDose> | undefined {
    if (!moment) return undefined; // it is still being typed
    const givenAt = isGivenNow(moment, now()) ? undefined : moment;
    const packages = this.dose()?.availableInventoryItems;
    this.giving.givenAt.set(givenAt);
    const medicationId = this.giving.versionAt(givenAt)?.id;
    if (!medicationId || medicationId === choice.medicationId) {
      // a package that is empty by now
      if (!packages?.length && this.dose()?.availableInventoryItems.length) void this.proposeAgain();
      return undefined;
    }
    void this.choose({ ...choice, medicationId });
    return { medicationId };
  }

  private async proposeAgain() {
    await undefined; // wait until the form has applied the time
    if (isEqual(this.entered(), this.proposed)) this.startAmounts();
  }

  /** A new choice starts with its own amounts, so that those of another medication can't be recorded for it. */
  private startAmounts() {
    const dose = this.dose();
    const amounts = dose?.inForce.dose ? amountsOf(dose) : { amounts: [], amountNotes: null };
    const { draft } = this.frame();
    // a row in the place of another one would be converted from its strength
    draft.set({ amounts: [], amountNotes: null });
    draft.set({ ...amounts, override: false });
    this.proposed = this.entered();
  }

  private entered() {
    return this.frame()
      .draft.record()
      .amounts.map((row) => without(row, 'id'));
  }

  /** Whoever was called away may submit the form hours after giving the dose. */
  private async isJustGiven(givenAt: string) {
    if (now() - this.lookedAt < SOON) return true;
    const { draft } = this.frame();
    const since = this.giving.tell(this.lookedAt);
    // of an attempt without a connection, or entered when it was the current one
    const hasTime = !draft.untouchedTimes().includes('givenAt');
    const isNow = await this.overlay.ask(`This form has been open since ${since}. When was the dose given?`, {
      title: 'Check the Time',
      primaryButtonText: 'Just Now',
      secondaryButtonText: hasTime ? `At ${this.giving.tell(givenAt)}` : 'Enter Time',
    });
    if (isNow) {
      this.lookedAt = now();
      draft.followClock('givenAt');
    } else if (isNow === false && hasTime) this.giving.givenAt.set(givenAt);
    return isNow || (isNow === false && hasTime);
  }

  private async mayBeSaved({ record, isNew }: Save<GivenDose>) {
    const { choice, isNow, log } = this.giving;
    if (isNow() && !(await this.isJustGiven(record.givenAt))) return false;
    await this.giving.lookAgain();
    const { draft } = this.frame();
    // the choice is still being applied, a colleague was faster, or an earlier attempt has arrived after all
    const isOther = draft.record().medicationId !== choice().medicationId;
    if (isOther || !this.dose()?.medication || this.obstacle() || (isNew && this.saved())) return false;
    if (draft.tree().invalid()) {
      draft.goToFirstError();
      return false;
    }
    const recorded = log.current();
    this.sent.set((isNew && record.amounts[0]?.id) || '');
    this.giving.isSaving.set(true);
    return {
      ...(isNew && { requestId: this.requestId }),
      query: {
        ...(isNew && { $openedAt: this.openedAt }),
        ...(recorded && { $actions: [{ linkLog: { logType: recorded.type, logId: recorded.log.id } }] }),
      },
    };
  }

  private toPrn({ amounts, ...dose }: Partial<GivenDose>) {
    const medication = this.dose()?.medication;
    return {
      ...(without(dose, 'override') as Partial<Prn>),
      ...(amounts && { amounts: amounts.map((row) => toAmount(row, this.dose()!)) }),
      ...(dose.medicationId && { medicationBatchId: medication!.batchId }),
    };
  }
}
