/*
 * Shows the shift notes about the facility within a range of days, with a composer for new ones.
 * The range comes from the route and is used twice: the loader requests the notes of these days,
 * and `notes` picks those of the same days from the store. A refresh of the frame goes to the same
 * loader.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { utcTexts } from '../../../core/time/date-range-filter';
import { loader } from '../../../data/loading/loader';
import { DashboardGeneralNotesPageActions, ShiftNotesSelectors } from '../../../store/notebook/shift-notes';
import { VrmPermissionDirective } from '../../../ui/directives/permission';
import { VrmDateRangeFilterButtonComponent } from '../../../ui/filters/date-range-button';
import { RouteDateSelectors } from '../../../ui/filters/route-dates';
import { VrmShiftNoteComposer } from '../public/shift-note-composer';
import { VrmShiftNotesListComponent } from '../public/shift-notes-list';
import { VrmDashboardNotebookFrame } from './dashboard-notebook-frame';

/**
 * Shared by the selector and the filter button. If they differed, the button could name another
 * range than the one that is loaded.
 */
const DEFAULT_PRESET = 'past30Days';

/** The notes of each shift about the whole facility. */
@Component({
  selector: 'vrm-dashboard-general-notes',
  imports: [
    VrmDashboardNotebookFrame,
    VrmDateRangeFilterButtonComponent,
    VrmPermissionDirective,
    VrmShiftNoteComposer,
    VrmShiftNotesListComponent,
  ],
  host: { class: 'ion-page' },
  template: `
    <vrm-dashboard-notebook current="General" (refreshed)="loader.refresh($event)">
      <p class="tools"><vrm-date-range-filter-button [defaultPreset]="defaultPreset" /></p>
      <vrm-shift-notes-list [loader]="loader" [notes]="notes()" />
      <vrm-shift-note-composer
        *vrmPermission="'notebook.logs.create'"
        page-footer
        [create]="create"
        [residentId]="null"
      />
    </vrm-dashboard-notebook>
  `,
})
export default class VrmDashboardGeneralNotesPage {
  private readonly store = inject(Store);
  private readonly all = this.store.selectSignal(ShiftNotesSelectors.selectGeneralShiftNotes);
  private readonly days = this.store.selectSignal(
    RouteDateSelectors.selectDateRangePickerParamsWithDefault(DEFAULT_PRESET),
  );
  protected readonly defaultPreset = DEFAULT_PRESET;
  protected readonly create = DashboardGeneralNotesPageActions.createShiftNote;

  protected readonly notes = computed(() => {
    const [start, end] = utcTexts(this.days());
    // Compares texts, which follows the order in time only while both sides are UTC in the same
    // ISO format. Both ends belong to the range.
    return this.all().filter(({ recordAt }) => recordAt >= start && recordAt <= end);
  });
  protected readonly loader = loader('notes', () => {
    // The same bounds as in `notes`. If only one of them changed, the list could lack notes or
    // hide loaded ones.
    const recordAt = { $between: utcTexts(this.days()) };
    // Null asks for notes that belong to no resident, as the composer creates them; the newest
    // come first.
    const query = { residentId: null, recordAt, $sort: { recordAt: -1 as const }, $eager: { facilityUser: true } };
    return DashboardGeneralNotesPageActions.loadShiftNotes({ params: { query } });
  });
}
