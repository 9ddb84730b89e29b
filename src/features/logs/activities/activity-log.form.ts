/*
 * A form in steps that creates or updates a group of activity logs as one batch. If a log is
 * passed in, the batch around it is derived from the store and counts as the stored record;
 * otherwise the form starts from the initial values. The choices offered combine what the store
 * lists now with what the batch already holds, so an old record keeps its entries when it is
 * edited. On saving, helpers turn the batch back into actions on single logs.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { FormField } from '@angular/forms/signals';
import { Store } from '@ngrx/store';
import { v4 as uuid } from 'uuid';
import { fullName, Named } from '../../../core/helpers/person-names';
import { compareByName } from '../../../core/helpers/sorting';
import { lookups } from '../../../core/lookups/lookups';
import { textFinder } from '../../../core/matcher/contains-text';
import { nowText } from '../../../core/time/clock';
import { loader } from '../../../data/loading/loader';
import type { ActivityLog } from '../../../data/entities/records';
import { ActivitiesSelectors, ActivityLogModalActions } from '../../../store/logs/activities';
import { logActions } from '../../../store/logs/log-events';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmCheckboxGroupControl } from '../../../ui/controls/checkbox-group';
import { goneFrom } from '../../../ui/controls/gone-from';
import { VrmRadioGroupControl } from '../../../ui/controls/radio-group';
import { emptied } from '../../../ui/forms/emptied';
import { custom, dateTime, fields, staffMember, textarea } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { VrmSearch } from '../../../ui/lists/search';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { VrmBirthdayRoomLabelComponent } from '../../../ui/people/resident-avatar';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { openCareTask } from '../forms/open-care-task';
import { Batch, batchSelectors, changesOf, logsOf } from './activity-batch';

/** Activities that were planned here before, when that was possible, can still be changed. */
const happened = { required: true, autoSetTime: 'currentTime', latest: nowText, keepsStored: true } as const;
/**
 * Needs no more than the type, and is false before one is chosen, so the second step is called
 * "Select Activities" until the user picks an outing.
 */
const isOuting = ({ type }: Pick<Batch, 'type'>) => type === 'outing';

/** Records what several residents did together. Each activity has its own log, but all are edited together. */
@Component({
  selector: 'vrm-activity-log-modal',
  imports: [
    FormField,
    PersonNamePipe,
    VrmAvatarComponent,
    VrmBirthdayRoomLabelComponent,
    VrmCheckboxGroupControl,
    VrmFormModal,
    VrmFormTemplate,
    VrmPlaceholder,
    VrmRadioGroupControl,
    VrmSearch,
  ],
  templateUrl: './activity-log.form.html',
  styleUrl: './activity-log.form.css',
})
export default class VrmActivityLogModal {
  /** Preselected as a participant. */
  readonly residentId = input<string>();
  /** One of the logs to edit. */
  readonly log = input<ActivityLog>();
  /**
   * Makes the resident given by residentId obligatory in the residents step. The logs that are
   * created carry the care task's id.
   */
  readonly careTask = input<{ id: string }>();
  // inputs of all log forms, not needed for activities
  readonly medicationTask = input<object>();
  readonly prn = input<object>();
  readonly defaultTimestamp = input<string>();

  private readonly me = inject(CurrentFacility).me;
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  private readonly activities = this.store.selectSignal(ActivitiesSelectors.selectAll);
  private readonly gone = goneFrom(this.activities);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectAll);
  private readonly batchOf = this.store.selectSignal(batchSelectors.selectBatchOf);

  /** The same for every attempt to save. */
  private readonly batchId = uuid();
  /**
   * Takes the input signal itself and not its value, because Angular hasn't set the inputs yet
   * when the fields of a class are initialised.
   */
  private readonly careTaskId = openCareTask('activity', this.careTask);
  protected readonly types = lookups.activityTypes;
  protected readonly typed = signal('');
  /**
   * Undefined without a log, which the methods below treat as creating. The batch selector is read
   * as a signal, so the batch is derived anew when the selector's result changes, for example
   * after the loader has brought in more logs.
   */
  protected readonly stored = computed(() => {
    const log = this.log();
    return log && this.batchOf()(log);
  });
  /**
   * Without a resident the list is empty and doesn't hold an undefined entry, because the ids are
   * sent to the server as they stand. The recorder starts as the current user.
   */
  protected readonly initialValues = computed((): Partial<Batch> => ({
    residents: this.residentId() ? [this.residentId()!] : [],
    recordedBy: this.me(),
  }));

  /**
   * A new batch needs just the active residents. To edit, the logs are requested as well: a log
   * with a batchId asks for all logs of that batch, one without asks for itself by id. The eager
   * part brings the participants' own records along, since the request for active residents leaves
   * out those who have left.
   */
  protected readonly loader = loader('residents and activities', () => {
    const { getActivityLogs, getResidents } = ActivityLogModalActions;
    const residents = getResidents({ params: { query: { statusId: 'active' } } });
    const log = this.log();
    if (!log) return residents;
    const $eager = { activityResidents: { resident: true } };
    const which = log.batchId ? { batchId: log.batchId } : { id: log.id };
    return [residents, getActivityLogs({ params: { query: { ...which, $eager } } })];
  });

  /**
   * In the pairs of texts, the wording for a new record comes first and the one for a stored
   * record second. The steps refer to the keys under "fields", so a renamed field has to be
   * renamed in its step, too. The name of the second step is a function because it depends on the
   * type chosen in the first.
   */
  protected readonly form = recordForm<Batch>({
    title: ['Record Activities/Outings', 'Update Activities/Outings'],
    submit: ['Record', 'Update'],
    permissionArea: 'notebook.logs',
    saving: ['Creating activity logs...', 'Updating Activity Log...'],
    saved: ['Activity logs created', 'Updated Activity Log'],
    steps: [
      { name: 'Start', fields: ['type'] },
      { name: (batch) => `Select ${isOuting(batch) ? 'Outings' : 'Activities'}`, fields: ['activities'] },
      { name: 'Select Residents', fields: ['residents'] },
      { name: 'Finish', fields: ['startAt', 'endAt', 'notes', 'recordAt', 'recordedBy'] },
    ],
    fields: fields<Batch>({
      type: custom('Is this an activity or an outing?', {
        required: true,
        // The chosen activities belong to the former type. After a change from activity to outing,
        // the list would no longer offer them, so they must not stay chosen out of sight.
        onChange: (now, before) => emptied(before, [before.type, now.type], { activities: [] }),
      }),
      activities: custom('Activities', {
        required: true,
        defaultValue: [],
        // Names one deleted activity at a time: with two of them, the second is reported once the
        // first is unchecked. If there is none, the result is undefined and the choice is valid.
        rule: (ids) => {
          const [deleted] = this.deletedAmong(ids);
          return deleted && `"${deleted.name}" was deleted. Uncheck it.`;
        },
      }),
      residents: custom('Residents', {
        required: true,
        defaultValue: [],
        // Applies only when the form was opened for a care task. As long as that resident isn't in
        // the store, the search finds nobody and the rule lets the choice pass.
        rule: (ids) => {
          const whose = this.careTask() && this.residents().find(({ id }) => id === this.residentId());
          return whose && !ids.includes(whose.id) && `Check ${fullName(whose)}, whose care task needs this log.`;
        },
      }),
      startAt: dateTime('Activity Start', happened),
      endAt: dateTime('Activity End', happened),
      notes: textarea('Notes', { placeholder: 'Notes about the activity' }),
      recordAt: dateTime('Recorded', { now: 'entry', required: true, latest: nowText }),
      recordedBy: staffMember('Recorded By', {
        required: true,
        // Undefined leaves the field open to users who may override the recorder. For others the
        // recorder already in the values is kept, which in a new batch is the current user from
        // initialValues.
        fixedValue: ({ recordedBy }) =>
          this.permissions.hasPermission('facilityUser.general.overrideRecordedBy') ? undefined : recordedBy,
      }),
    }),
    // The participants aren't passed as a field of their own but as an action in the query, which
    // carries the ids of all chosen residents. The query is spread first, so its other entries
    // survive, while $actions is always the one built here.
    create: (batch, params) => {
      const $actions = [{ createActivityResidents: { residentIds: batch.residents } }];
      const logs = logsOf(batch, { batchId: this.batchId, careTaskId: this.careTaskId() });
      return logActions.activity.create(logs, { ...params, query: { ...params.query, $actions } });
    },
    // One batch stands for several logs, so changesOf gets the stored batch beside the changes.
    // The assertion relies on a log having been passed in, because stored() is undefined without
    // one.
    update: ({ changes, params }) => logActions.activity.update(changesOf(this.stored()!, changes, params)),
  });

  /** Chosen activities that can't be recorded any more. Those that were recorded before stay. */
  private deletedAmong(ids: readonly string[]) {
    const gone = this.gone(); // always read, because it only remembers what it was read with
    // Empty for a new batch, so there every chosen activity that has been deleted is reported.
    const recorded = this.stored()?.activities ?? [];
    // With the ids a, b and c, where a was recorded before, b is gone and c still exists, the
    // result holds only b.
    return ids.flatMap((id) => (recorded.includes(id) ? [] : (gone.find((activity) => activity.id === id) ?? [])));
  }

  /** Activities of the chosen type, and recorded or chosen ones that the facility has deleted since. */
  protected activitiesFor(batch: Partial<Batch>) {
    // A new batch has neither a type nor names, so nothing is added from a record.
    const { type, names = {} } = this.stored() ?? {};
    // The recorded names count only while the form shows the recorded type. Otherwise, switching a
    // stored outing to an activity would offer the old outings among the activities.
    const recorded = type === batch.type ? names : {};
    const listed = this.activities().filter((activity) => activity.type === batch.type);
    // The batch keeps the names of its activities by id, which is enough to show one that the
    // store no longer has. Those still listed are skipped to avoid duplicates: with the names a
    // and b, and only a listed, just b is added.
    const gone = Object.entries(recorded)
      .filter(([id]) => !listed.some((activity) => activity.id === id))
      .map(([id, name]) => ({ id, name }));
    // Deleted activities chosen in this form are added so that their checkbox remains and the user
    // can uncheck them, as the rule of the field demands.
    return [...listed, ...gone, ...this.deletedAmong(batch.activities ?? [])].sort(compareByName);
  }

  /** Active residents, and participants who have left since. */
  protected residentsFor({ residents: chosen = [] }: Partial<Batch>) {
    // Residents who are checked now stay in the list even if their status changes meanwhile;
    // otherwise they would be saved without being visible. The filter makes a new array, so the
    // sorting doesn't reorder the store's own.
    const took = this.stored()?.residents ?? [];
    return this.residents()
      .filter(({ id, statusId }) => statusId === 'active' || took.includes(id) || chosen.includes(id))
      .sort(compareByName);
  }
  /**
   * Blank input, spaces included, gives undefined instead of a function, which stands for no
   * search. Otherwise the text is looked for in the resident's full name.
   */
  protected readonly search = computed(() => {
    const finds = this.typed().trim() && textFinder(this.typed());
    return finds ? (resident: Named) => finds(fullName(resident, 'full')) : undefined;
  });
}
