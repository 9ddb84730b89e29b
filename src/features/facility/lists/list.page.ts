/*
 * Shows one list of the facility, chosen by the id in the route's data, and lets staff add, edit,
 * delete or archive its entries. What differs between lists comes from the matching row of
 * `PICK_LISTS`: texts, selector, requests to load and the delete action. Entries come from the
 * store, without the archived ones and sorted by name. Changes go back as dispatched actions, so a
 * row disappears when the store changes, not when the menu is clicked. Diets get extra care, as
 * residents may be following them.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { compareByName } from '../../../core/helpers/sorting';
import type { Symptom } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { DietsListPageActions, ResidentDietsSelectors } from '../../../store/residents/resident-records';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmAddButton } from '../../../ui/lists/add-button';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmPillComponent } from '../../../ui/states/pill';
import { openSymptomForm } from '../../logs/public/open-symptom-form';
import { Entry, ListId, PICK_LISTS, seesResidentDiets } from './pick-lists';

/**
 * The template treats each option other than 'archive' as a deletion, so a further option needs
 * its own case there.
 */
const REMOVE: readonly MenuOption[] = [
  { id: 'delete', label: 'Delete', icon: 'delete', danger: true, permission: 'facility.lists.delete' },
];
const ARCHIVE: readonly MenuOption[] = [
  { id: 'archive', label: 'Archive', icon: 'archive', permission: 'facility.lists.update' },
];

/** One of the facility's lists. A diet that a resident follows can only be archived. */
@Component({
  selector: 'vrm-pick-list-page',
  imports: [VrmAddButton, VrmGeneralListItemComponent, VrmItem, VrmList, VrmPage, VrmPillComponent, VrmPlaceholder],
  host: { class: 'ion-page' },
  template: `
    <vrm-page [back]="back()" [title]="list().heading" (refreshed)="loader.refresh($event)">
      <div class="column">
        <vrm-list [loader]="loader">
          <vrm-general-list-item
            *vrmItem="let entry of entries()"
            [menuOptions]="optionsFor(entry)"
            [subtitle]="entry.description ?? entry.notes ?? ''"
            [title]="entry.name"
            (itemClick)="edit(entry)"
            (menuOptionSelected)="$event === 'archive' ? archive(entry) : delete(entry)"
          >
            @if (entry.type) {
              <vrm-pill [color]="entry.type === 'activity' ? 'primary' : 'plain'" [text]="entry.type" />
            }
          </vrm-general-list-item>
          <vrm-placeholder icon="format-list-bulleted" permission="facility.lists.create" [title]="list().emptyTitle">
            Use the + button to add {{ list().one }} for your facility.
          </vrm-placeholder>
        </vrm-list>
      </div>
      <vrm-add-button page-floating [label]="'Add ' + list().one" permission="facility.lists.create" (click)="edit()" />
    </vrm-page>
  `,
})
export default class VrmPickListPage {
  readonly listId = input.required<ListId>();
  /**
   * The assertion holds because the routes are made from the same `PICK_LISTS`, so each id in a
   * route has its row.
   */
  protected readonly list = computed(() => PICK_LISTS.find(({ id }) => id === this.listId())!);

  private readonly facility = inject(CurrentFacility).record;
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  private readonly residentDiets = this.store.selectSignal(ResidentDietsSelectors.selectAll);
  protected readonly back = computed(() => `/facilities/${this.facility()?.id}/lists`);
  /**
   * Gives the actions that fetch this list. A list without `load` yields an empty array, as its
   * entries are already in the store. The permission check is passed in because diets request the
   * residents' diets only for users who may see them.
   */
  protected readonly loader = loader(
    'list',
    () => this.list().load?.((id) => this.permissions.hasPermission(id)) ?? [],
  );

  /**
   * Each list has its own selector, so the signal itself depends on the list. That is why it is
   * called twice below: once for the signal, once for its entries.
   */
  private readonly all = computed(() => this.store.selectSignal(this.list().entries));
  /**
   * Filtering and `toSorted` both return new arrays, so the array in the store is not reordered.
   */
  protected readonly entries = computed(() =>
    this.all()()
      .filter(({ archived }) => !archived)
      .toSorted(compareByName),
  );
  /**
   * A set, because it is asked once for each row shown. Several residents on the same diet add its
   * id just once.
   */
  private readonly followed = computed(() => new Set<string>(this.residentDiets().map(({ dietId }) => dietId)));
  /**
   * Example for a user who may see residents' diets: if a resident follows 'd1' and nobody follows
   * 'd2', then 'd1' offers Archive and 'd2' offers Delete. A user who may not see them gets both
   * options on each diet.
   */
  protected optionsFor({ id }: Entry) {
    // without this permission it is unknown who follows a diet, so the server decides whether it can be deleted
    if (this.listId() === 'diets' && !this.permissions.hasPermission(seesResidentDiets)) return [...ARCHIVE, ...REMOVE];
    return this.followed().has(id) ? ARCHIVE : REMOVE;
  }

  /**
   * Without an entry the form opens for a new one, which is how the + button calls it.
   */
  protected edit(entry?: Entry) {
    const { id } = this.list();
    // Leaving early also narrows the type of `id`: after this line it can no longer be 'symptoms',
    // which the form below does not accept.
    if (id === 'symptoms') return openSymptomForm(this.overlay, entry as Symptom | undefined);
    // Imported on demand, so the form's code is not loaded until somebody opens it.
    const load = () => import('./entry.form');
    return this.overlay.showModal(load, { list: id, entry }, { size: 'sm-tall' });
  }

  /**
   * The question and the action both come from the list's own `deletion`, so this works for each
   * list without a case of its own.
   */
  protected async delete({ id }: Entry) {
    const { title, message, event } = this.list().deletion;
    if (await this.overlay.confirm(message, { title, danger: true })) this.store.dispatch(event({ id }));
  }

  /**
   * Marks the diet instead of removing it. Once the store has `archived: true`, the filter in
   * `entries` hides the row. Text and action are those of diets, so no other list may offer this
   * option.
   */
  protected async archive({ id }: Entry) {
    const message = 'The diet will be archived, but existing diet records will continue to show it as the diet.';
    if (await this.overlay.confirm(message, { title: 'Archive diet?' }))
      this.store.dispatch(DietsListPageActions.archiveDiet({ id, changes: { archived: true } }));
  }
}
