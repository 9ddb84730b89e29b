/*
 * Creates or edits a care plan item together with its schedules. The stored item and its active
 * schedules become a draft, which recordForm shows and hands back for saving. Before that,
 * confirmChanges puts its questions in a fixed order, and any of them can stop the save. Its last
 * answers stay in `decisions`, where toSchedules finds the start dates when the draft is turned
 * into what is stored. So the conversion for the request has to come after the questions.
 */
import { Component, computed, inject, input, viewChild } from '@angular/core';
import { Store } from '@ngrx/store';
import { lookups } from '../../../core/lookups/lookups';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import { isEqual } from '../../../core/helpers/is-equal';
import { now } from '../../../core/time/clock';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { formatDateTime } from '../../../core/time/formats';
import type { CarePlanItem, CarePlanItemSchedule, MedicalProfessional } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import type { RequestParams } from '../../../data/requests/requests';
import { CareItemFormActions } from '../../../store/care/care-pages';
import { CarePlanItemSchedulesSelectors } from '../../../store/care/care';
import { MedicalProfessionalsSelectors } from '../../../store/contacts/medical-professionals';
import { BehaviorsSelectors, ResidentBehaviorsPageActions } from '../../../store/logs/behaviors';
import { ResidentContactsSelectors } from '../../../store/residents/resident-records';
import { loadNote } from '../../../ui/controls/load-note';
import type { Option } from '../../../ui/controls/option';
import { choice, fields, section, select, textarea } from '../../../ui/forms/fields';
import { html } from '../../../ui/components/html';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { withLaterStart } from '../../../ui/forms/late-start';
import { recordForm, Save } from '../../../ui/forms/record-form';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { professionalNames } from '../../contacts/public/contact-names';
import type { ScheduleChangeDecision } from './schedule-change-confirmation';
import { summaryOf } from './schedule-texts';
import {
  isNeverDue,
  newSchedule,
  passedToday,
  proposedStart,
  restartOfDraft,
  schedulesOf,
  ScheduleDraft,
  scheduleDraftOf,
  scheduleOf,
  scheduleRows,
} from './care-schedule.fields';

/**
 * The schedules are rows of the same draft, so item and schedules are confirmed and saved in one
 * go.
 */
type CareItemDraft = CarePlanItem & { schedules: ScheduleDraft[] };

/**
 * Each entry becomes a paragraph of its own in confirmRemoval.
 */
const REMOVAL = [
  'You are about to remove a schedule that has tasks associated with it. As a result, those tasks and any record of ' +
    'them being completed or omitted will be lost.',
  'If you wish to keep those records but want to discontinue this schedule, consider setting the end date to now.',
  'Do you want to continue deleting this schedule?',
];

const NEVER_DUE =
  'This care task has no schedules. As a result it will never be due. Are you sure you want to continue with this ' +
  'configuration?';

/** What a resident needs, who asked for it, and when it is due. */
@Component({
  selector: 'vrm-care-item-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form()" [initialValues]="{ residentId: residentId() }" [record]="record()" />',
})
export default class VrmCareItemFormComponent {
  readonly residentId = input.required<string>();
  /**
   * Left out for a new care task; record is undefined then.
   */
  readonly carePlanItem = input<CarePlanItem>();

  /**
   * Gives beginsInTime access to the draft in the form, to write changed starts back into it.
   */
  private readonly frame = viewChild.required<VrmFormModal<CareItemDraft>>(VrmFormModal);
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly names = new PersonNamePipe();
  private readonly contacts = this.store.selectSignal(ResidentContactsSelectors.selectAll);
  private readonly behaviors = this.store.selectSignal(BehaviorsSelectors.selectAll);
  /**
   * The selector is made for one resident, so it is created inside the computed: another
   * residentId gets another selector.
   */
  private readonly professionals = computed(() =>
    this.store.selectSignal(
      MedicalProfessionalsSelectors.selectMedicalProfessionalsWithResidentId(this.residentId()),
    )(),
  );
  /**
   * Fetches the resident for the sake of its relations: contacts and medical professionals fill
   * the two selects for the issuer. Both selects also pass this loader to loadNote.
   */
  private readonly loader = loader('lists of this form', () => {
    const $eager = { contacts: true, residentMedicalProfessionals: { medicalProfessional: true } };
    return CareItemFormActions.fetchResident({ id: this.residentId(), params: { query: { $eager } } });
  });
  /**
   * Has a loader of its own, because logOptions must know whether the behaviors in particular are
   * forbidden to the user.
   */
  private readonly behaviorsLoader = loader('behaviors', () => {
    const query = { residentId: this.residentId(), $sort: { name: 1 as const } };
    return ResidentBehaviorsPageActions.getBehaviors({ params: { query } });
  });

  private readonly allSchedules = this.store.selectSignal(CarePlanItemSchedulesSelectors.selectAll);
  /** Those that are in force. The others stay as they are. */
  private readonly schedules = computed(() =>
    this.allSchedules().filter((one) => one.isActive && one.carePlanItemId === this.carePlanItem()?.id),
  );
  /**
   * Follows the store: if a colleague changes the item or its schedules, the record changes while
   * the form is open.
   */
  protected readonly record = computed(() => {
    const item = this.carePlanItem();
    return item && { ...item, schedules: this.schedules().map(scheduleDraftOf) };
  });
  /**
   * Answers of the latest confirmation, by schedule id. A plain field is enough, since it is read
   * while saving and not by the template.
   */
  private decisions: readonly ScheduleChangeDecision[] = [];

  protected readonly form = computed(() =>
    recordForm<CareItemDraft, Partial<CarePlanItem> & { schedules?: Partial<CarePlanItemSchedule>[] }>({
      title: ['New Care Task', 'Edit Care Task'],
      permissionArea: 'care.items',
      saving: ['Creating care plan item...', 'Updating care plan item...'],
      saved: ['Care plan item created successfully!', 'Care plan item updated successfully!'],
      invalid: { title: 'Validation Error' },
      fields: fields<CareItemDraft>(
        section('General Information'),
        {
          name: textarea('Name of Care Task', {
            required: true,
            maxLength: 50,
            lines: 1,
            hint: 'Short description of what needs to be done.',
          }),
          instructions: textarea('Instructions', { hint: 'In depth instruction and how-to' }),
          carePlanIssuerId: choice('Issuer Type', lookups.carePlanIssuers, { required: true, defaultValue: 'fac' }),
          residentContactId: select('Issuer Name', () => this.contactOptions(), {
            // Two selects share one label, and the issuer type decides which is visible: `fam`
            // shows the contacts, `mp` the medical professionals. For `fac` and `lic` neither is
            // shown.
            visibleWhen: ({ carePlanIssuerId }) => carePlanIssuerId === 'fam',
          }),
          medicalProfessionalId: select('Issuer Name', () => this.professionalOptions(), {
            visibleWhen: ({ carePlanIssuerId }) => carePlanIssuerId === 'mp',
          }),
          logDependency: select('Log Dependency', () => this.logOptions(), { noneLabel: 'None', placeholder: 'None' }),
        },
        section('Schedule Information'),
        {
          schedules: scheduleRows<CareItemDraft>({
            newRow: () => newSchedule(this.ft),
            proposedStart: (schedule) => proposedStart(schedule, this.ft),
            confirmRemove: (schedule) => this.confirmRemoval(schedule),
          }),
        },
      ),
      showsRivals: true,
      beforeSave: (save) => this.confirmChanges(save),
      // All schedules of a new item are new, so they are converted directly: there is nothing
      // stored to compare with and no decision to apply.
      create: ({ schedules, ...item }, params) =>
        CareItemFormActions.createCarePlanItem({
          carePlanItem: { ...item, schedules: schedules.map((schedule) => scheduleOf(schedule, this.ft)) },
          params,
        }),
      // Schedules that were not changed are left out of the request. An empty array still counts
      // as a change, because it is truthy: removing the last schedule sends an empty list.
      toStored: ({ schedules, ...changes }) => ({
        ...changes,
        ...(schedules && { schedules: this.toSchedules(schedules) }),
      }),
      update: CareItemFormActions.updateCarePlanItem,
    }),
  );

  constructor() {
    // who asked for the care may not be among the resident's medical professionals any more
    loader('issuer', () => {
      const id = this.carePlanItem()?.medicalProfessionalId;
      // Without a medical professional there is nothing to load, hence the empty list instead of
      // an action.
      return id ? CareItemFormActions.loadIssuer({ params: { query: { id } } }) : [];
    });
  }

  private async confirmRemoval({ id }: ScheduleDraft) {
    const message = REMOVAL.map((paragraph) => `<p>${paragraph}</p>`).join('');
    // Tasks and records can be lost only with a stored schedule. A row that was just added goes
    // without a question.
    const isStored = this.schedules().some((schedule) => schedule.id === id);
    const texts = { title: 'Warning', goOn: 'Delete Schedule', goBack: 'Keep Schedule' };
    return !isStored || this.overlay.mayGoOn(message, texts);
  }

  /** Asks what happens to the tasks of changed schedules. A new end needs no answer: it only ends the tasks. */
  private async confirmChanges({ record, changes }: Save<CareItemDraft>): Promise<RequestParams | boolean> {
    // A removed schedule comes first, as the other questions would be pointless for it. Returning
    // false stops the save, and the user stays in the form.
    if (await this.isRemoved(record)) return false;
    if (!(await this.beginsInTime(record))) return false;
    if (!(await this.isDue(record))) return false;
    // Must be emptied before toSchedules runs. Answers from an earlier attempt would otherwise put
    // their start dates into the schedules that are compared here.
    this.decisions = [];
    // Picks the stored schedules whose change affects tasks. If just `until` differs, there is no
    // question; if `until` and `dtstart` differ, there is one. New schedules drop out because
    // changesOf finds nothing for them, and so do those that still lie ahead.
    const schedules = this.toSchedules(changes.schedules ?? [])
      .filter((schedule) => this.changesOf(schedule).some((name) => name !== 'until') && !this.isAhead(schedule))
      .map((schedule) => ({ id: schedule.id!, summary: summaryOf(schedule), startDate: schedule.dtstart }));
    if (schedules.length) {
      // The dialog is imported on demand, so its code is not needed until a change has to be
      // decided.
      const load = () => import('./schedule-change-confirmation');
      const answer = await this.overlay.showModal<{ decisions: ScheduleChangeDecision[] }>(load, { schedules });
      // Closing the dialog without an answer stops the save; `decisions` stays empty.
      if (!answer) return false;
      this.decisions = answer.decisions;
    }
    // Turns the list into an object by schedule id: decisions for `a` and `b` become one entry
    // under `a` and one under `b`, each with its intent. They travel as query of the request.
    // Without decisions, plain `true` lets the save go on with no extra query.
    const $scheduleChanges = Object.fromEntries(this.decisions.map(({ id, intent }) => [id, intent]));
    return this.decisions.length ? { query: { $scheduleChanges } } : true;
  }

  /** `false` if the user goes back to schedules that are never due. A stored one may have been ended before its first task. */
  private async isDue({ schedules }: CareItemDraft) {
    const neverDue = { title: 'Continue without schedules?', goOn: 'Continue', goBack: 'Enter Schedules' };
    if (!schedules.length) return this.overlay.mayGoOn(NEVER_DUE, neverDue);
    // Finds the first such schedule, and the message names that one alone. Saving stays possible,
    // since the user may go on.
    const empty = schedules.find((draft) => !draft.isStored && isNeverDue(draft, this.ft));
    if (!empty) return true;
    const message = html`<b>${summaryOf(scheduleOf(empty, this.ft) as CarePlanItemSchedule)}</b> is never due: there is
      no such day from its start to its end.`;
    return this.overlay.mayGoOn(message, { title: 'Never Due', goOn: 'Save', goBack: 'Change Schedule' });
  }

  /** Whoever changes a schedule that a colleague has removed would plan its tasks again, beside those that are due instead. */
  private async isRemoved({ schedules }: CareItemDraft) {
    // The mark isStored belongs to the draft, while this looks into the store as it is now. A
    // marked draft that is no longer found there was removed in the meantime. One that is no
    // longer active counts as removed, too, because schedules() holds active ones.
    const isHere = ({ id }: ScheduleDraft) => this.schedules().some((one) => one.id === id);
    const removed = schedules.find((draft) => draft.isStored && !isHere(draft));
    if (!removed) return false;
    const summary = summaryOf(scheduleOf(removed, this.ft) as CarePlanItemSchedule);
    const message = html`A colleague has removed a schedule that you have changed: <b>${summary}</b>. Remove it here,
      too, or add a new one.`;
    await this.overlay.showAlert(message, 'Schedule Removed');
    return true;
  }

  /** `false` if the user wants to go back. Changes of stored schedules have a question of their own. */
  private async beginsInTime({ schedules }: CareItemDraft) {
    const isStored = ({ id }: ScheduleDraft) => this.schedules().some((one) => one.id === id);
    // Gives no list if the user goes back. Otherwise the drafts keep their order, on which the
    // comparison by index below relies.
    const wanted = await withLaterStart(schedules, this.overlay, {
      what: 'task',
      // Undefined for a stored schedule: no later start is proposed for it.
      restartOf: (draft) => (isStored(draft) ? undefined : restartOfDraft(draft, this.ft)),
      // An all-day task has no hour worth naming, so its start is shown as a date.
      say: (next, { typeId }) =>
        formatDateTime(this.ft.convertDateTime(next), typeId === 'allday' ? 'DATE_MONTH' : 'DATE_MONTH_TIME'),
    });
    if (!wanted) return false;
    // who wants earlier tasks, too, gets those of today
    const withStart = wanted.map((draft) => {
      // A new schedule gets the start that passedToday finds, and its startsAfter is cleared with
      // it. The other drafts stay the same objects.
      const startsAt = isStored(draft) ? undefined : passedToday(draft, this.ft);
      return startsAt ? { ...draft, startsAt, startsAfter: null } : draft;
    });
    // Compares objects, not contents: a draft counts as changed if it was replaced. The form is
    // left alone if none was.
    if (withStart.some((draft, index) => draft !== schedules[index])) this.frame().draft.set({ schedules: withStart });
    return true;
  }

  /**
   * Runs twice during a save with changed schedules. First `decisions` is empty, and the result
   * shows what the user changed. Later the start date from the dialog replaces dtstart, but just
   * where the schedule still differs from the stored one.
   */
  private toSchedules(drafts: readonly ScheduleDraft[]) {
    return schedulesOf(drafts, this.schedules(), this.ft).map((schedule) => {
      const decision = this.decisions.find(({ id }) => id === schedule.id);
      return decision && this.changesOf(schedule).length ? { ...schedule, dtstart: decision.startDate } : schedule;
    });
  }

  /** Whether a schedule was to begin later, and still does: it has no tasks before that, so there is nothing to decide. */
  private isAhead({ id, dtstart }: CarePlanItemSchedule) {
    const stored = this.schedules().find((schedule) => schedule.id === id);
    // Both the stored and the new start must be later than now. If today is the 10th, moving a
    // start from the 12th to the 15th needs no question. Moving it from the 12th to the 9th does,
    // and so does moving it from the 5th to the 12th. Without a stored schedule, the new start is
    // simply checked twice.
    return [stored?.dtstart ?? dtstart, dtstart].every((start) => Date.parse(start) > now());
  }

  /** Names of the fields in which a stored schedule differs. A new one has none. */
  private changesOf(schedule: CarePlanItemSchedule) {
    const stored = this.schedules().find(({ id }) => id === schedule.id);
    const names = Object.keys(schedule) as (keyof CarePlanItemSchedule)[];
    // Compares by value, because a converted schedule may hold new objects with the same content.
    // Fields that exist only in the stored schedule are not looked at.
    return stored ? names.filter((name) => !isEqual(schedule[name], stored[name])) : [];
  }

  private contactOptions(): Option<string>[] {
    // The store may hold contacts of other residents as well, so they are filtered here.
    const theirs = this.contacts().filter(({ residentId }) => residentId === this.residentId());
    const note = loadNote(this.loader, this.carePlanItem()?.residentContactId, 'residentContacts');
    return [...theirs.map((one) => ({ id: one.id, name: this.names.transform(one), isName: true })), ...note];
  }

  private professionalOptions(): Option<string>[] {
    const { resident, other } = this.professionals();
    const issuerId = this.carePlanItem()?.medicalProfessionalId;
    const nameOf = professionalNames([...resident, ...other]);
    const optionOf = (one: MedicalProfessional) => ({ id: one.id, name: nameOf(one), isName: true });
    // Keeps the current issuer selectable after leaving the resident's list. With A and B for the
    // resident, C and D as others and C as issuer, the options are A, B and C, with C marked as
    // unlisted. If A is the issuer, they are A and B.
    const issuer = other.filter(({ id }) => id === issuerId).map((one) => ({ ...optionOf(one), unlisted: true }));
    const note = loadNote(this.loader, issuerId, 'residentMedicalProfessionals');
    return [...resident.map(optionOf), ...issuer, ...note];
  }

  private logOptions(): Option<LogTypeId>[] {
    const hasBehaviors = this.behaviors().some(({ residentId }) => residentId === this.residentId());
    return Object.entries(logDetails).map(([id, { name }]) => {
      // Logging behaviors needs at least one behavior of this resident. Without one the option
      // stays in the list but is disabled, and its text tells a missing permission from an empty
      // list.
      const isMissing = id === 'behavior' && !hasBehaviors;
      const none = this.behaviorsLoader.isForbidden() ? `${name} (no permission to view)` : 'No behaviors created';
      return { id: id as LogTypeId, name: isMissing ? none : name, disabled: isMissing };
    });
  }
}
