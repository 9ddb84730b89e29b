/*
 * Edits one diet of a resident or collects several new ones, depending on whether residentDiet is
 * given. Both cases share the same row of fields, used directly or repeated in a list. Choosing a
 * diet fills in the facility's notes for it, as long as the user hasn't written other notes.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { compareByName } from '../../../core/helpers/sorting';
import { ResidentDiet } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { DietsSelectors, ResidentDietFormPageActions } from '../../../store/residents/resident-records';
import { loadNote } from '../../../ui/controls/load-note';
import { textarea, fields, FieldsOf, rows, select } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';

/** A resident's diet to edit, or a list of new ones. */
type Entry = ResidentDiet & { diets: ResidentDiet[] };

/** Adds diets to a resident, or edits one. */
@Component({
  selector: 'vrm-resident-diet-form',
  imports: [VrmFormModal],
  host: { '(keydown.enter)': 'addNext($event)' },
  template: '<vrm-form-modal [form]="form()" [proposed]="proposed()" [record]="residentDiet()" />',
})
export default class VrmResidentDietForm {
  readonly residentId = input.required<string>();
  /**
   * Its presence decides between editing and adding: the fields, the proposed notes and the Enter
   * key depend on it.
   */
  readonly residentDiet = input<ResidentDiet>();

  private readonly store = inject(Store);
  private readonly diets = this.store.selectSignal(DietsSelectors.selectEntities);
  private readonly all = this.store.selectSignal(DietsSelectors.selectAll);
  private readonly loader = loader('diets', () => ResidentDietFormPageActions.loadDiets());
  /**
   * The array is copied before sorting because sort changes it in place and this one belongs to
   * the store. Archived diets stay among the options but are marked as unlisted.
   */
  private readonly options = computed(() => [
    ...[...this.all()].sort(compareByName).map(({ id, name, archived }) => ({ id, name, unlisted: archived })),
    ...loadNote(this.loader),
  ]);
  /** The facility's notes for a diet, unless the resident has their own. */
  private readonly usualNotes = (dietId?: string | null) => this.diets()[dietId ?? '']?.notes ?? '';
  /**
   * Notes of the resident's own are left alone, so nothing is proposed. Otherwise the usual notes
   * of the diet are filled in.
   */
  protected readonly proposed = computed(() => {
    const { dietId, notes } = this.residentDiet() ?? {};
    return notes ? undefined : { notes: this.usualNotes(dietId) };
  });

  private readonly row: FieldsOf<ResidentDiet> = {
    dietId: select('Diet', () => this.options(), {
      required: true,
      noOptionsText: 'No diets found',
      // The entries from loadNote count as options too, so the hint appears only if there is
      // neither a diet nor a note about loading.
      hint: () => (this.options().length ? '' : 'Go to Configuration > Lists > Diets to add them.'),
      // Notes count as the user's own if they differ from the usual ones of the previous diet. If
      // those were "Low salt", an unchanged "Low salt" is replaced by the notes of the new diet,
      // but "Low salt, no soup" is kept.
      onChange: ({ dietId, notes }, before) => {
        const isOwn = notes && notes !== this.usualNotes(before.dietId);
        return isOwn ? undefined : { notes: this.usualNotes(dietId) };
      },
    }),
    notes: textarea('Notes', { lines: 4 }),
  };
  protected readonly form = computed(() =>
    recordForm<Entry>({
      title: ['Add Diets', 'Edit Diet'],
      residentId: this.residentId(),
      fields: this.residentDiet()
        ? fields<Entry>(this.row)
        : fields<Entry>({ diets: rows('Diet', this.row, { minLength: 1, uniqueBy: 'dietId' }) }),
      permissionArea: 'resident.medical',
      invalid: {
        title: 'Form fields invalid',
        message: 'Some fields are missing or invalid. Please correct the fields in red and try again',
      },
      // One action creates all rows. They contain only a diet and notes, so the resident's id is
      // added to each.
      create: ({ diets }, params) => {
        const residentDiet = diets.map((diet) => ({ ...diet, residentId: this.residentId() }));
        return ResidentDietFormPageActions.createResidentDiet({ residentDiet, params });
      },
      update: ResidentDietFormPageActions.updateResidentDiet,
    }),
  );

  /** Enter adds the next diet. Shift+Enter breaks the line. */
  protected addNext(event: Event) {
    const { currentTarget, target, shiftKey } = event as KeyboardEvent;
    // Outside a text area, with Shift held or while editing a single diet, Enter keeps its normal
    // effect.
    if (!(target instanceof HTMLTextAreaElement) || shiftKey || this.residentDiet()) return;
    // Stops the line break that Enter would otherwise put into the notes.
    event.preventDefault();
    // Clicks the button of the row list, so the new row is added as if by hand. The selector
    // depends on the markup of vrm-form-rows.
    (currentTarget as HTMLElement).querySelector<HTMLElement>('vrm-form-rows > .add')?.click();
  }
}
