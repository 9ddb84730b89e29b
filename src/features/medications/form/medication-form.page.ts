import {
  afterRenderEffect,
  Component,
  computed,
  effect,
  inject,
  Injector,
  input,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { FieldTree, FormField } from '@angular/forms/signals';
import { Store } from '@ngrx/store';
import { doseLines } from '../../../core/doses/dose-lines';
import { medicationName, medicationStrength } from '../../../core/doses/texts';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { now, nowText } from '../../../core/time/clock';
import { formatDateTime } from '../../../core/time/formats';
import { Medication, MedicationSchedule } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { RequestParams } from '../../../data/requests/requests';
import { classOf } from '../../../data/server/service';
import { MedicalProfessionalsSelectors } from '../../../store/contacts/medical-professionals';
import { MedicationTasksSelectors } from '../../../store/medication-administration/medication-tasks';
import { MedicationFormModalActions } from '../../../store/medications/medications';
import { PrescriptionsSelectors, PrescriptionVersion } from '../../../store/medications/prescriptions';
import { PharmaciesSelectors } from '../../../store/contacts/pharmacies';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { keyBy } from '../../../store/shared/selector-helpers';
import { VrmSectionHeaderComponent } from '../../../ui/components/section-header';
import { loadNote } from '../../../ui/controls/load-note';
import { questionOf } from '../../../ui/forms/answer-text';
import { Draft } from '../../../ui/forms/draft';
import { isField } from '../../../ui/forms/fields';
import { followStore } from '../../../ui/forms/follow-store';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { injectAnswerText } from '../../../ui/forms/inject-answer-text';
import { VrmProposedChange } from '../../../ui/forms/proposed-change';
import { RecordForm, Save } from '../../../ui/forms/record-form';
import { Shown } from '../../../ui/overlay/options';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { pharmacyOptions } from '../../contacts/public/contact-names';
import { VrmDoseAmounts } from '../dose/dose-amounts';
import { withRuleIds } from '../dose/dose-validation';
import { VrmLogDependencyFormComponent } from '../dose/log-dependency.form';
import { VrmStrengthFormat } from '../dose/strength-format';
import { AlreadyPrescribed } from '../public/already-prescribed';
import { InventoryEmptyDateService } from '../public/empty-date.service';
import { VrmDoseAmountComponent } from '../public/dose-amount';
import { VrmDrugHelp } from './drug-help';
import { VrmDrugLookup } from './drug-lookup';
import type { Doubt } from './doubts';
import { medicationFields } from './medication.fields';
import { MedicationPreflights } from './preflights';
import { prescriberOptions } from './prescriber-options';
import { MedicationFormInputs, medicationOf, Prescription, RESUMED, startOf } from './prescription';
import { PrescriptionQuestions } from './prescription-questions';
import { VrmScheduleHelp } from './schedule-help';
import { takenBack } from './taken-back';
import {
  firstDoseAfter,
  newSchedule,
  scheduleDraftOf,
  scheduleOf,
  schedulesOf,
  startOn,
  startWith,
} from './medication-schedule.fields';
import { VrmScriptImage } from './script-image';
import {
  COMPARED,
  DIFFERENCES,
  NEVER_DUE,
  NEW_VERSION,
  NOTICES,
  ONLY_AS_NEEDED,
  plannedComesFirst,
  plannedIsRemoved,
  takenAgain,
  rejection,
  MODES,
} from './medication-form.texts';

type Schedules = MedicationFormInputs['existingSchedules'];

/** Numbers and their units: the server refuses to mix those of two people. */
const MEASURED: readonly string[] = ['strength', 'measurementId', 'dose', 'maxDose', 'doseTypeId', 'doseMeasurementId'];

/** The form for a prescription, from the drug to the script. Closes with the saved medication. */
@Component({
  selector: 'vrm-medication-form-page',
  imports: [
    FormField,
    VrmCalloutComponent,
    VrmDoseAmountComponent,
    VrmDoseAmounts,
    VrmDrugHelp,
    VrmDrugLookup,
    VrmFormModal,
    VrmFormTemplate,
    VrmLogDependencyFormComponent,
    VrmProposedChange,
    VrmScheduleHelp,
    VrmScriptImage,
    VrmSectionHeaderComponent,
    VrmStrengthFormat,
  ],
  providers: [PrescriptionQuestions],
  templateUrl: './medication-form.page.html',
  styles: `
    .medication {
      font: var(--vrm-medication);
    }
    .medication span {
      display: inline-block;
    }
    .callout + * {
      margin-top: var(--vrm-3);
    }
  `,
})
export default class VrmMedicationFormPage {
  readonly residentId = input.required<string>();
  readonly medication = input<Medication>();
  readonly action = input<MedicationFormInputs['action']>();
  readonly existingSchedules = input<Schedules>({});
  readonly proposedChange = input<MedicationFormInputs['proposedChange']>();
  readonly known = input<MedicationFormInputs['known']>(new Set());

  private readonly ft = inject(FacilityTimeService);
  private readonly injector = inject(Injector);
  private readonly inventory = inject(InventoryEmptyDateService);
  private readonly others = inject(AlreadyPrescribed);
  private readonly overlay = inject(OverlayService);
  private readonly settings = inject(CurrentFacility).settings;
  private readonly permissions = inject(PermissionService);
  private readonly preflights = inject(MedicationPreflights);
  private readonly questions = inject(PrescriptionQuestions);
  private readonly store = inject(Store);
  private readonly pharmacies = this.store.selectSignal(PharmaciesSelectors.selectCurrentFacilityPharmacies);
  private readonly professionals = computed(() =>
    this.store.selectSignal(MedicalProfessionalsSelectors.selectMedicalProfessionalsWithResidentId(this.residentId())),
  );
  /** Whoever may view the professionals may also view the pharmacies, which are there already. */
  private readonly contacts = loader('contacts', () => {
    const query = { $eager: { residentMedicalProfessionals: true } };
    return MedicationFormModalActions.loadMedicalProfessionals({ params: { query } });
  });
  private readonly tasks = this.store.selectSignal(MedicationTasksSelectors.selectAll);
  private readonly frame = viewChild.required<VrmFormModal<Prescription>>(VrmFormModal);

  /** Fields are checked before the frame is there. */
  private readonly drawn = viewChild<VrmFormModal<Prescription>>(VrmFormModal);

  private readonly prescriptions = this.store.selectSignal(PrescriptionsSelectors.selectByBatchId);
  private readonly text = injectAnswerText();
  /** What the form changes: the given version, until a colleague has made a new one. */
  protected readonly version = linkedSignal(() => ({
    medication: this.medication(),
    schedules: Object.values(this.existingSchedules() ?? {}),
    mode: this.action() ?? 'create',
  }));
  /** What the user had entered for the version before. They enter it again, because a dose may not fit the new one. */
  protected readonly entered = signal<readonly { label: string; text: string }[]>([]);

  private readonly mode = computed(() => this.version().mode);
  /** A pharmacy proposes changes to an existing medication. The user reviews them and can reject them. */
  protected readonly isReviewed = computed(() => !!this.proposedChange() && ['edit', 'update'].includes(this.mode()));
  protected readonly notices = computed(() => {
    if (this.mode() === 'resume') return NOTICES.resumed;
    if (!this.proposedChange()) return [];
    return this.isReviewed() ? NOTICES.changed : NOTICES.filledIn;
  });
  /** The medication and its schedules, with what colleagues have changed since the form was opened. */
  private readonly followed = followStore(
    () => {
      const { medication, schedules } = this.version();
      return medication && { ...medication, schedules };
    },
    () => ['schedules'],
  );
  private readonly current = computed(() => {
    const medication = this.followed();
    return medication && { ...withRuleIds(medication), schedules: medication.schedules.map(withRuleIds) };
  });
  private readonly schedules = computed(() => this.current()?.schedules ?? []);
  protected readonly stored = computed(() => this.current() as (Partial<Prescription> & { id: string }) | undefined);
  /** Doses can be prepared and given ahead. */
  protected readonly ahead = loader('doses', () => {
    const { batchId: medicationBatchId } = this.version().medication ?? {};
    const query = { medicationBatchId, currentState: { $ne: 'created' }, scheduledFor: { $gte: nowText() } };
    const isProposed = !!this.proposedChange() && this.mode() === 'update';
    const isAsked = isProposed && this.permissions.hasPermission('medication.tasks.view');
    return isAsked ? MedicationFormModalActions.loadMedicationTasks({ params: { query } }) : [];
  });
  /** What a pharmacy proposes begins now, or after the last dose that somebody has prepared or given. */
  private readonly proposedFrom = computed(() => {
    const { batchId } = this.version().medication ?? {};
    const recorded = this.tasks().filter((one) => one.medicationBatchId === batchId && one.currentState !== 'created');
    const afterLast = recorded.map(({ scheduledFor }) => Date.parse(scheduledFor) + 60_000);
    return this.ft.createDateTime(new Date(Math.max(now(), ...afterLast)));
  });
  protected readonly start = computed(() =>
    startOf(
      {
        residentId: this.residentId(),
        medication: this.current() ?? undefined,
        action: this.mode(),
        existingSchedules: keyBy(this.schedules(), ({ id }) => id) as Schedules,
        proposedChange: this.proposedChange(),
      },
      this.proposedFrom(),
    ),
  );

  protected readonly about = [DIFFERENCES];
  protected readonly compared = COMPARED;
  protected readonly question = computed(() => rejection(this.planned().length > 0));
  protected readonly reject = MedicationFormModalActions.rejectProposedChange;
  protected readonly medicationName = medicationName;
  protected readonly strengthOf = medicationStrength;

  /** The change whose response was lost. The user has confirmed it, and the server saves it once. */
  private unanswered = '';

  private readonly countsNarcotics = () => !!this.settings()['general.medication.inventoryCount']?.value;
  private readonly fields = medicationFields({
    pharmacies: () => [...pharmacyOptions(this.pharmacies()), ...loadNote(this.contacts, this.current()?.pharmacyId)],
    prescribers: () => [
      ...prescriberOptions(this.professionals()(), this.contacts.isComplete()),
      ...loadNote(this.contacts, this.current()?.medicalProfessionalId),
    ],
    newPharmacy: () => this.idOfNew(() => import('../../contacts/public/pharmacy.form')),
    newPrescriber: () =>
      this.idOfNew(() => import('../../contacts/public/medical-professional.form'), { residentId: this.residentId() }),
    newSchedule: () => newSchedule(this.frame().draft.record(), this.ft),
    medication: () => this.drawn()?.draft?.record(),
    countsNarcotics: this.countsNarcotics,
    firstDoseAfter: (after, draft) => firstDoseAfter(after, draft, this.ft),
    startOn: (start, proposed, times) => startOn(start, proposed, times, this.ft),
    startWith: (start, before, times) => startWith(start, before, times, this.ft),
    storedUnit: () => {
      const { medication } = this.version();
      return medication?.measurementId === 'unit' ? medication.strength : undefined;
    },
  });

  protected readonly form = computed((): RecordForm<Prescription> => {
    const { title, submit, loading } = MODES[this.mode()];
    return {
      title,
      submit,
      residentId: this.residentId(),
      permissionArea: 'medication.medications',
      followsItself: true,
      showsRivals: true,
      fields: this.fields,
      invalid: { title: 'Validation Error' },
      request: { loading: { message: loading } },
      beforeSave: (save) => this.mayBeSaved(save),
      create: (record, params) =>
        MedicationFormModalActions.createMedication({ medication: this.newMedication(record), params }),
      update: ({ id, changes, params }) => {
        const medication = this.changeOf({ record: this.frame().draft.record(), changes });
        return MedicationFormModalActions.updateMedication({ id, medication, params });
      },
    };
  });

  constructor() {
    effect(() => {
      this.ft.minute();
      if (this.drawn()) untracked(() => this.followTime());
    });
  }

  /**
   * A form may stay open for days. Until the user chooses a start, it is the next dose. Only that field is set: copies of the
   * schedules would be drawn anew while somebody types in them.
   */
  private followTime() {
    const { schedules } = this.frame().draft.tree as unknown as FieldTree<Prescription>;
    for (const { startsAfter, dtstart } of schedules)
      if (startsAfter!().value() && Date.parse(dtstart().value()!) <= now()) startsAfter!().value.set(nowText());
  }

  /** `false` if the user wants to go back. */
  private async beginsInTime({ isPrn, schedules }: Prescription) {
    if (isPrn) return true;
    const wanted = await this.questions.startsOf(schedules, this.mode() === 'edit' ? this.schedules() : []);
    if (wanted && wanted !== schedules) this.frame().draft.set({ schedules: [...wanted] });
    return !!wanted;
  }

  protected isStrengthMistaken({ tree, record }: Draft<Prescription>) {
    const strength = (tree as unknown as FieldTree<Prescription>).strength();
    return strength.touched() && strength.invalid() && !!record().strength;
  }

  /** Selects the record that another form has just created. */
  private async idOfNew(form: Shown, inputs?: object) {
    return (await this.overlay.showModal<{ id: string }>(form, inputs))?.id;
  }

  private newMedication(record: Prescription) {
    const residentId = this.residentId();
    return {
      statusId: 'active' as const,
      ...medicationOf(record, record),
      residentId,
      schedules: record.schedules.map(scheduleOf),
    };
  }

  private changeOf({ record, changes }: Pick<Save<Prescription>, 'record' | 'changes'>) {
    const isNewVersion = this.mode() !== 'edit';
    return {
      ...medicationOf(isNewVersion ? record : changes, record),
      ...(isNewVersion && { residentId: this.residentId() }),
      ...(this.mode() === 'resume' && RESUMED),
      ...(this.endBefore(record) && this.takenAgain()),
      id: this.version().medication!.id,
      schedules: schedulesOf(record.schedules, this.schedules()),
    };
  }

  /** The same fields as the form last took them over, and those that say what a number means. */
  private wasOf(change: object) {
    const known = Object.entries(this.current() ?? {}).filter(([name]) => name in change || MEASURED.includes(name));
    const schedules = schedulesOf(this.schedules().map(scheduleDraftOf), this.schedules());
    return { ...Object.fromEntries(known), schedules };
  }

  /** Asks for the necessary confirmations, and adds server actions to the request. */
  private async mayBeSaved({ isNew, ...save }: Save<Prescription>): Promise<RequestParams | boolean> {
    const { draft } = this.frame();
    const contentOfNew = () => JSON.stringify(this.newMedication(draft.record()));
    // after a lost response, it may have been saved as it is
    const isRepeated = !!this.unanswered && (!isNew || contentOfNew() === this.unanswered);
    if (!isRepeated && !(await this.isMeant(isNew))) return false;
    const record = draft.record();
    const changes = { ...save.changes, ...draft.changes() };
    const isNeverDue = !record.schedules.length && !record.isPrn;
    const neverDue = { title: 'Continue without schedules?', goOn: 'Continue', goBack: 'Enter Schedules' };
    if (isNeverDue && !(await this.overlay.mayGoOn(NEVER_DUE, neverDue))) return false;
    const asNeeded = { title: 'Only as Needed?', goOn: 'Only as Needed', goBack: 'Go Back' };
    if (this.losesSchedules(record) && !(await this.overlay.mayGoOn(ONLY_AS_NEEDED, asNeeded))) return false;
    const isDueAnew = isNew || 'schedules' in changes;
    if (isDueAnew && this.goesTo(await this.questions.scheduleToCheck(record))) return false;
    // a colleague's schedule may have arrived during a question
    const change = isNew ? undefined : this.changeOf({ record: draft.record(), changes });
    const $was = change && this.wasOf(change);
    const content = change ? JSON.stringify(change) : contentOfNew();
    if (change && content !== this.unanswered) {
      const goesOn =
        this.mode() === 'edit'
          ? await this.preflights.preflightMedicationEdit(change, $was)
          : await this.preflights.preflightMedicationUpdate(change, $was);
      if (!goesOn) return false;
    }
    const onError = (error: unknown) => void (this.unanswered = classOf(error) === 'timeout' ? content : '');
    return { query: { $actions: this.actionsFor(record), ...($was && { $was }) }, onError };
  }

  /** Questions about who changed it before, about its start, and about what the resident takes already. */
  private async isMeant(isNew: boolean) {
    const { draft } = this.frame();
    if (await this.hasMoved()) return false;
    if ((isNew || this.mode() === 'resume') && !(await this.isAnother(draft.record()))) return false;
    const earlier = {
      before: this.current() as Prescription | undefined,
      isResumed: this.mode() === 'resume',
      countsNarcotics: this.countsNarcotics(),
    };
    const takesBack = this.takenBack(draft.record());
    if (this.goesTo(await this.questions.fieldToCheck(draft.record(), earlier, takesBack))) return false;
    this.followTime();
    if (!(await this.beginsInTime(draft.record()))) return false;
    const record = draft.record();
    if (!isNew && !(await this.mayReplace(record))) return false;
    const wasCounted = this.mode() !== 'resume' && earlier.before?.isNarcotic && earlier.countsNarcotics;
    if (wasCounted && !record.isNarcotic && !(await this.inventory.mayEndCounts(this.version().medication!.batchId)))
      return false;
    return !this.endBefore(record) || ((await this.isMeantAgain(record)) && this.isAnother(record));
  }

  /** Leads the user to the field that they want to check, as soon as the form is no longer being saved. */
  private goesTo(field: Doubt['field'] | undefined) {
    if (!field) return false;
    const { tree } = this.frame().draft;
    const found = field.reduce((within, key) => (within as unknown as Record<string, typeof tree>)[key]!, tree);
    const waiting = afterRenderEffect(
      () => {
        if (tree().submitting()) return;
        waiting.destroy();
        found().focusBoundControl();
      },
      { injector: this.injector },
    );
    return true;
  }

  /** Who enters a discharge list may not know what is on hold. */
  private isAnother(record: Prescription) {
    const { batchId } = this.version().medication ?? {};
    const from = this.takenFrom(record);
    return this.others.mayPrescribe(this.residentId(), record, { batchId, known: this.known(), from });
  }

  /** Nobody can change an earlier version. The form goes on with that of today, beside what was entered. */
  private async hasMoved() {
    const { medication: before, mode } = this.version();
    const { version: medication, planned = [] } = this.prescriptions()[before?.batchId ?? ''] ?? {};
    if (!medication || [medication, ...planned.map(({ version }) => version)].some(({ id }) => id === before?.id))
      return false;
    const texts = { title: 'New Version', primaryButtonText: 'Continue', secondaryButtonText: 'Cancel' };
    if (!(await this.overlay.confirm(NEW_VERSION, texts))) return true;
    const { draft } = this.frame();
    const [record, edited] = [draft.record(), draft.edited()];
    const fields = this.fields.filter(isField).filter(({ key }) => key in edited);
    const entered = fields.map((field) => ({ label: questionOf(field, record), text: this.text(field, record) }));
    this.entered.update((earlier) => [...earlier, ...entered]);
    const schedules = medication.schedules.filter(({ isActive }) => isActive);
    this.version.set({ medication, schedules, mode: mode === 'resume' ? 'update' : mode });
    return true;
  }

  /** The first dose. One that is taken as needed begins at once. */
  private firstDose({ isPrn, schedules }: Pick<Prescription, 'isPrn' | 'schedules'>) {
    const starts = isPrn ? [] : schedules.map(({ dtstart }) => Date.parse(dtstart!));
    return Math.min(...(starts.length ? starts : [now()]));
  }

  /**
   * When the medication ends or has ended, if that is before a change of its prescription begins. One that has ended already
   * stays so, also if the change begins before that.
   */
  private endBefore(record: Prescription) {
    const { discontinuedAt } = this.current() ?? {};
    const isLater = this.mode() === 'update' && !!discontinuedAt;
    return isLater && Date.parse(discontinuedAt) <= this.takenFrom(record) ? discontinuedAt : undefined;
  }

  /** The first dose that can still be given. */
  private readonly takenFrom = (record: Prescription) => Math.max(this.firstDose(record), now());

  /** A hold goes on until somebody resumes it, also if the medication ends in the meantime. */
  private takenAgain() {
    const { statusId, heldAt } = this.current() ?? {};
    return statusId === 'dc' ? RESUMED : { discontinuedAt: null, ...(!heldAt && { changeReason: null }) };
  }

  /** Otherwise the new version would have ended before it begins, and nobody would be given a dose of it. */
  private isMeantAgain(record: Prescription) {
    const [ends, begins] = [this.endBefore(record)!, new Date(this.takenFrom(record)).toISOString()].map((moment) =>
      formatDateTime(this.ft.convertDateTime(moment), 'DATE_MED'),
    );
    return this.overlay.mayGoOn(takenAgain(ends!, begins!), {
      title: 'Prescribe It Again?',
      goOn: 'Prescribe Again',
      goBack: 'Keep Discontinued',
    });
  }

  /** What is taken as needed begins at once, whatever its schedules say, and no dose of them is due. */
  private losesSchedules({ isPrn, schedules }: Prescription) {
    const { id } = this.version().medication ?? {};
    return isPrn && (schedules.length > 0 || this.planned().some(({ version }) => version.id === id));
  }

  private planned() {
    return this.prescriptions()[this.version().medication?.batchId ?? '']?.planned ?? [];
  }

  private takenBack(record: Prescription) {
    const [start, today] = [this.firstDose(record), this.stored()];
    const before = this.planned().filter(({ from }) => from < start);
    const last = before.at(-1);
    if (this.mode() !== 'update' || this.isReviewed() || !last || !today) return [];
    const planned = { ...last.version, schedules: last.version.schedules.map(scheduleDraftOf) };
    const [from, until] = this.daysOf([last, { from: start }]);
    const versions = { today: today as Prescription, planned: planned as unknown as Prescription };
    return takenBack(record, { ...versions, days: [from!, until!] }, this.fields, this.text);
  }

  /** A version also replaces earlier ones that were planned to begin later than it, and never begins after a newer one. */
  private async mayReplace(record: Prescription) {
    const start = this.firstDose(record);
    const corrected = this.mode() === 'edit' ? this.version().medication!.version : Infinity;
    // a pharmacy that repeats today's dose doesn't know of the planned one, whichever begins first
    const isLater = ({ from }: { from: number }) => from >= start || this.isReviewed();
    const replaced = this.planned().filter((one) => isLater(one) && one.version.version < corrected);
    const newer = this.planned().filter(({ from, version: { version } }) => from <= start && version > corrected);
    const skip = { title: 'Skip This Change?', goOn: 'Skip It', goBack: 'Go Back' };
    return (
      (!replaced.length || (await this.mayRemove(replaced, record))) &&
      (!newer.length || this.overlay.mayGoOn(plannedComesFirst(this.daysOf(newer)), skip))
    );
  }

  /** Names both doses: whoever answers may know only one of them. */
  private async mayRemove(planned: readonly { version: PrescriptionVersion }[], record: Prescription) {
    const dosesOf = (version: PrescriptionVersion) => {
      const { today, later } = doseLines([version], this.ft.createDateTime());
      const lines = [...today, ...later].join(' and ');
      return `${medicationName(version)} ${medicationStrength(version)}, ${lines || 'without a dose'}`;
    };
    const schedules = record.schedules.map((draft) => scheduleOf(draft) as MedicationSchedule);
    const replacement = dosesOf({ ...planned[0]!.version, ...record, schedules });
    const doses = planned.map(({ version }) => dosesOf(version));
    if (doses.every((one) => one === replacement)) return true;
    const texts = { title: 'Remove Planned Change?', goOn: 'Replace It', goBack: 'Keep Planned Change' };
    return this.overlay.mayGoOn(plannedIsRemoved(doses, replacement, this.isReviewed()), texts);
  }

  private daysOf(planned: readonly { from: number }[]) {
    return planned.map(({ from }) => formatDateTime(this.ft.convertDateTime(new Date(from)), 'DATE_MONTH'));
  }

  private actionsFor({ script }: Prescription) {
    const { medication } = this.version();
    const proposedChangeId = this.proposedChange()?.id;
    const fileId = medication?.scriptImageFileId;
    return [
      medication && (this.mode() === 'edit' ? { editMedication: true } : { updateMedication: true }),
      proposedChangeId && { updateProposedChange: { proposedChangeId } },
      script && { uploadPrescriptionPicture: script },
      // a new version needs its own copy of the picture
      !script && fileId && this.mode() !== 'edit' && { duplicateFile: { fileId, medicationId: medication!.id } },
    ].filter((action) => !!action);
  }
}
