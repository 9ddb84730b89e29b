/*
 * Puts the content of a tab into the resident frame of a care plan item and adds a menu that opens
 * its report. The ids of the report come from the page parameters and its filters from the host,
 * so a tab hands over what it shows and does not open the report itself.
 */
import { Component, EventEmitter, inject, input, Output } from '@angular/core';
import { Store } from '@ngrx/store';
import { lookupValue } from '../../../core/lookups/lookups';
import type { DateRangeFilterValue } from '../../../core/time/date-range-filter';
import { pageParam } from '../../../data/loading/current-page';
import { CarePlanItemsSelectors } from '../../../store/care/care';
import { VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { VrmResidentFrame } from '../../../ui/people/resident-frame';
import { ReportOpener } from '../../reports/public/report-opener';

/** The frame of a care plan item, with tabs for what it is and for its care administration record. */
@Component({
  selector: 'vrm-careplan-detail',
  imports: [VrmMenuButtonComponent, VrmResidentFrame],
  template: `
    <vrm-resident-frame
      [back]="back()"
      [current]="current()"
      [segments]="segments"
      [subtitle]="item()?.name ?? 'Care Task'"
      (refreshed)="refreshed.emit($event)"
    >
      <vrm-menu-button
        page-action
        icon="file-pdf-box"
        label="Reports"
        [options]="reports"
        (optionSelected)="viewReport()"
      />
      <ng-content />
    </vrm-resident-frame>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class VrmCarePlanDetail {
  readonly back = input.required<string>();
  readonly current = input.required<'Info' | 'CAR'>();
  /** The filters of the record. The report starts with the same ones. */
  readonly filters = input<{ dateRange?: DateRangeFilterValue; missedOnly?: boolean }>({});
  /**
   * The event of the frame is passed on as it is. Nothing here calls complete(), so the listener
   * has to.
   */
  @Output() readonly refreshed = new EventEmitter<{ complete(): unknown }>();

  private readonly opener = inject(ReportOpener);
  private readonly store = inject(Store);
  /**
   * Both ids come from the parameters, not from the item, so a report does not have to wait for
   * the item to load.
   */
  private readonly residentId = pageParam('residentId');
  private readonly carePlanItemId = pageParam('careItemId');
  protected readonly item = this.store.selectSignal(CarePlanItemsSelectors.selectCarePlanItem);
  protected readonly segments = [
    { label: 'Info', link: '../info' },
    { label: 'CAR', link: '../car' },
  ];
  /**
   * With one option in the menu, viewReport need not look at which one was selected.
   */
  protected readonly reports = [
    { id: 'report', label: lookupValue('pdfReports', 'care-task-report')!, icon: 'file-pdf-box' as const },
  ];

  protected viewReport() {
    // Without filters, missedOnly becomes false and dateRange stays undefined.
    const { dateRange, missedOnly = false } = this.filters();
    const ids = { residentId: this.residentId(), carePlanItemId: this.carePlanItemId() };
    return this.opener.open('care-task-report', { ...ids, missedCareTasksOnly: missedOnly }, { dateRange });
  }
}
