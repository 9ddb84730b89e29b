/*
 * Shows a resident's shift notes for a range of days, with a composer for new ones. The range is
 * derived from shared filters and feeds the notes, the loader, the print button and the summary,
 * so they agree on the days. A new range is dispatched as an action instead of being set here. The
 * summary is offered only where no `defaultHref` is given.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import type { DateRangeFilterValue } from '../../../core/time/date-range-filter';
import { pageParam } from '../../../data/loading/current-page';
import { loader } from '../../../data/loading/loader';
import { ShiftNotesListPageActions } from '../../../store/notebook/shift-notes';
import { ShiftNotesFilterPageActions, uiShiftNotesPageFeature } from '../../../store/shared/page-filters';
import { VrmPermissionDirective } from '../../../ui/directives/permission';
import { VrmDateRangeFilterButtonComponent } from '../../../ui/filters/date-range-button';
import { recordFilters } from '../../../ui/record/record-filters';
import { VrmNotebookFrame } from '../../notebook/public/notebook-frame';
import { VrmShiftNoteComposer } from '../../notebook/public/shift-note-composer';
import { VrmShiftNotesListComponent } from '../../notebook/public/shift-notes-list';
import { VrmSummarizeNotesButton } from '../../notebook/public/summarize-notes-button';
import { VrmPrintLogsButtonComponent } from '../public/print-logs-button';
import { logsOfDays } from '../history/logs-of-days';
import type { ShiftNote } from '../../../data/entities/records';

/** The notes of each shift about one resident. */
@Component({
  selector: 'vrm-shift-notes-page',
  imports: [
    VrmDateRangeFilterButtonComponent,
    VrmNotebookFrame,
    VrmPermissionDirective,
    VrmPrintLogsButtonComponent,
    VrmShiftNoteComposer,
    VrmShiftNotesListComponent,
    VrmSummarizeNotesButton,
  ],
  host: { class: 'ion-page' },
  template: `
    <vrm-notebook-frame current="Notes" [back]="defaultHref()" (refreshed)="loader.refresh($event)">
      <vrm-print-logs-button page-action logTypeId="note" [dateRange]="dateRange()" [residentId]="residentId()" />
      <p class="tools">
        <vrm-date-range-filter-button
          defaultPreset="past7Days"
          noQueryParams
          [dateRange]="dateRange()"
          (dateRangeChanged)="filter($event)"
        />
        @if (!defaultHref()) {
          <vrm-summarize-notes-button [dateRange]="dateRange()" [notes]="notes()" [residentId]="residentId() ?? ''" />
        }
      </p>
      <vrm-shift-notes-list [loader]="loader" [notes]="notes()" />
      <vrm-shift-note-composer
        *vrmPermission="'notebook.logs.create'"
        page-footer
        [create]="create"
        [residentId]="residentId() ?? null"
      />
    </vrm-notebook-frame>
  `,
  styles: `
    .tools {
      justify-content: space-between;
    }
  `,
})
export default class VrmShiftNotesPage {
  /** Set if the page is opened outside the resident's notebook. */
  readonly defaultHref = input('');

  private readonly store = inject(Store);
  /**
   * Can be undefined, which is why the template passes a fallback to the summary and null to the
   * composer.
   */
  protected readonly residentId = pageParam('residentId');
  /**
   * Just the filters are kept, as the defaults are not used on this page. The preset is also named
   * at the date button in the template, so the two have to be changed together.
   */
  private readonly filters = recordFilters<{ dateRange: DateRangeFilterValue }>(
    uiShiftNotesPageFeature.selectFilters,
    {},
    'past7Days',
  ).filters;
  /**
   * Splits the range off from the filters, since the template and `notes` need it alone.
   */
  protected readonly dateRange = computed(() => this.filters().dateRange);
  /**
   * The cast is for the compiler and checks nothing at runtime: the elements are notes because the
   * type passed is "note". The value is still a signal, so the template follows it when it is
   * called.
   */
  protected readonly notes = logsOfDays(() => 'note', this.dateRange) as unknown as () => readonly ShiftNote[];
  /**
   * Held in a field because a template can reach only the members of its component. The composer
   * gets the action creator itself and not a finished action.
   */
  protected readonly create = ShiftNotesListPageActions.createShiftNote;

  /**
   * Sends the filters as a whole rather than a finished query. The exclamation mark only tells the
   * compiler that the route has a `residentId`; it does not check for one.
   */
  protected readonly loader = loader('notes', ({ params }) =>
    ShiftNotesListPageActions.loadShiftNotes({ residentId: params['residentId']!, filters: this.filters() }),
  );

  /** Kept in the URL, and also used for the next resident's notes. */
  protected filter(dateRange: DateRangeFilterValue) {
    // No local copy of the range is set. The button, the notes and the summary change once the
    // filters behind `dateRange` do, so they cannot drift apart.
    this.store.dispatch(ShiftNotesFilterPageActions.filterChanged({ dateRange }));
  }
}
