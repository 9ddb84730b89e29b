/*
 * Builds the form for an entry of a destruction method, activity or diet list, from a table with
 * one row per list. With an entry it edits that one; without, it offers several rows at once,
 * except for lists marked `isSingle`. Both ways of adding end in the same `create`, which takes an
 * array. The Enter key is caught on the host element and adds another row instead of submitting.
 */
import { Component, computed, input, viewChild } from '@angular/core';
import { lookups } from '../../../core/lookups/lookups';
import { ActivitiesFormPageActions } from '../../../store/logs/activities';
import { DestructionMethodFormPageActions } from '../../../store/medication-administration/destructions';
import { DietsFormPageActions } from '../../../store/residents/resident-records';
import { choice, fields, FieldsOf, rows, text, textarea } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { RecordForm, recordForm } from '../../../ui/forms/record-form';
import type { Entry, ListId } from './pick-lists';

/** An entry to edit, or a list of new ones. */
type Entries = Entry & { entries: Entry[] };

/**
 * `update` is taken from a form of `any`, since each list's update action has a payload type of
 * its own.
 */
interface EntryForm extends Pick<RecordForm<any>, 'update'> {
  name: string;
  row: FieldsOf<Entry>;
  /**
   * Gets an array even when there is just one new entry.
   */
  create(entries: readonly Entry[], params: object): ReturnType<NonNullable<RecordForm<Entry>['create']>>;
  /** New ones are added one at a time. */
  isSingle?: true;
}

/**
 * Shared by the lists below, which need the same field.
 */
const name = text<Entry>('Name', { required: true });
const description = textarea<Entry>('Description', { defaultValue: null });

/**
 * Symptoms are excluded because they have their own form. A new `ListId` does not compile until it
 * has a row here or is excluded too.
 */
const FORMS: Readonly<Record<Exclude<ListId, 'symptoms'>, EntryForm>> = {
  'destruction-methods': {
    name: 'Destruction Method',
    row: { name, description },
    isSingle: true,
    // Takes only the first entry. `isSingle` guarantees that there is exactly one, which is what
    // the assertion relies on.
    create: ([destructionMethod], params) =>
      DestructionMethodFormPageActions.createDestructionMethod({ destructionMethod: destructionMethod!, params }),
    update: DestructionMethodFormPageActions.updateDestructionMethod,
  },
  activities: {
    name: 'Activity',
    row: {
      name,
      type: choice('Type', lookups.activityTypes, { required: true, defaultValue: 'activity' }),
      description,
    },
    // The whole array goes out under the singular name `activity`; `diet` below works the same
    // way.
    create: (activity, params) => ActivitiesFormPageActions.createActivity({ activity, params }),
    update: ActivitiesFormPageActions.updateActivity,
  },
  diets: {
    name: 'Diet',
    row: { name, notes: textarea('Notes', { defaultValue: null, lines: 4 }) },
    create: (diet, params) => DietsFormPageActions.createDiet({ diet, params }),
    update: DietsFormPageActions.updateDiet,
  },
};

/** Edits an entry of one of the facility's lists, or adds several at once. */
@Component({
  selector: 'vrm-entry-form',
  imports: [VrmFormModal],
  host: { '(keydown.enter)': 'addNext($event)' },
  template: '<vrm-form-modal [form]="form()" [record]="entry()" />',
})
export default class VrmEntryForm {
  readonly list = input.required<Exclude<ListId, 'symptoms'>>();
  /**
   * Left out when adding. Its presence alone decides between editing and creating.
   */
  readonly entry = input<Entry>();

  /**
   * A required view child throws when read before the view exists. `newRow` reads it only when it
   * is called, not while the form is being built.
   */
  private readonly frame = viewChild.required<VrmFormModal<Entries>>(VrmFormModal);
  protected readonly form = computed(() => {
    const { name, row, create, update, isSingle } = FORMS[this.list()];
    // an outing is mostly followed by another one
    const newRow = (): Partial<Entry> => ({ type: this.frame().draft.record().entries.at(-1)?.type });
    // A new row takes over the type of the last one: after 'activity' and 'outing' it starts as
    // 'outing'. Where there is no last row, or it has no type, the value is undefined.
    return recordForm<Entries>({
      title: [`New ${name}`, `Edit ${name}`],
      fields:
        isSingle || this.entry()
          ? fields<Entries>(row)
          : fields<Entries>({ entries: rows<Entry, Entries>(name, row, { minLength: 1, newRow }) }),
      permissionArea: 'facility.lists',
      invalid: {
        title: 'Form fields invalid',
        message: 'Some fields are invalid. Please correct the fields in red and try again.',
      },
      // With rows the draft is `{ entries: [a, b] }`, and `create` gets `[a, b]`. A single form
      // has no `entries`, so its own fields are wrapped as `[entry]`.
      create: ({ entries, ...entry }, params) => create(entries ?? [entry], params),
      update,
    });
  });

  /** Enter goes on with the next entry, and never saves by accident. */
  protected addNext(event: Event) {
    const { currentTarget, target, shiftKey } = event as KeyboardEvent;
    const isText = target instanceof HTMLInputElement && target.type === 'text';
    // Only the notes of a diet count here. In the description of an activity Enter still starts a
    // new line.
    const isNotes = target instanceof HTMLTextAreaElement && this.list() === 'diets';
    if (shiftKey || FORMS[this.list()].isSingle || !(isText || isNotes)) return;
    // Stops the browser from submitting the form from a text field, or from breaking the line in
    // the notes. It applies to editing too, where no row is added afterwards.
    event.preventDefault();
    // Clicks the form's own add button, so the keyboard takes the same path as the mouse. Without
    // such a button nothing happens.
    if (!this.entry()) (currentTarget as HTMLElement).querySelector<HTMLElement>('vrm-form-rows > .add')?.click();
  }
}
