/*
 * Turns a report template into an order: which residents to print, and for which days. On opening,
 * the ranges are filled from the template's dated reports. The residents step comes first, and the
 * dates step follows only if there are such reports. `next()` drives both steps: it checks the
 * input, then moves on, or writes the chosen dates into the modal's template and closes with it.
 * Cancel closes without a value, which the reports page takes as no order.
 */
import { Component, computed, inject, input, linkedSignal, OnInit, signal, viewChildren } from '@angular/core';
import { DateRangeFilterValue, normalizeDateRangeFilter } from '../../../core/time/date-range-filter';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { loader } from '../../../data/loading/loader';
import { ResidentPickerModalActions } from '../../../store/residents/residents';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmRadioGroupControl } from '../../../ui/controls/radio-group';
import { VrmDateRangePickerControl } from '../../../ui/filters/date-range-control';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { VrmResidentPickerControl } from '../../../ui/people/resident-picker';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import type { ResidentReportConfigVM, ResidentReportVM } from '../template/resident-report-vm';

/**
 * `as const` keeps the ids as literals, and the types of `strategy` and `choose()` derive from
 * them. The code tests only for 'expand', so any other id would behave like one shared range.
 */
const STRATEGIES = [
  { id: 'consolidate', name: 'Set a single date range for all reports' },
  { id: 'expand', name: 'Set a date range for each report' },
] as const;

export interface ReportOrder {
  residentIds: readonly string[];
  /** The template with the chosen dates. */
  residentReport: ResidentReportVM;
}

/** Asks for whom a template is printed, and for which days. The saved template stays as it is. */
@Component({
  selector: 'vrm-generate-report-modal',
  imports: [
    VrmCalloutComponent,
    VrmDateRangePickerControl,
    VrmLoadState,
    VrmModalFrame,
    VrmRadioGroupControl,
    VrmResidentPickerControl,
  ],
  host: { class: 'ion-page' },
  template: `
    <vrm-modal-frame title="Generate Report" [subtitle]="residentReport().name ?? ''" (closeClicked)="shown.close()">
      <div class="body">
        @if (step() === 'residents') {
          <vrm-load-state [hasRecords]="loader.state() === 'ready'" [loader]="loader" />
          @if (loader.state() === 'ready') {
            <vrm-resident-picker multiple [(value)]="residentIds" />
          }
        } @else {
          <h2>Date Range Strategy</h2>
          <vrm-radio-group [list]="strategies" [value]="strategy()" (valueChange)="choose($any($event))" />
          <h2>{{ strategy() === 'expand' ? 'Date range for each report' : 'Date range for all reports' }}</h2>
          @for (range of ranges(); track range.name) {
            @if (strategy() === 'expand') {
              <h3>{{ range.name }}</h3>
            }
            <vrm-date-range-picker-control [(value)]="range.value" />
          }
        }
      </div>
      @if (complaint(); as complaint) {
        <vrm-callout frame-message type="warning" role="alert">{{ complaint }}</vrm-callout>
      }
      <button frame-action type="button" class="button button-outline" (click)="shown.close()">Cancel</button>
      @if (step() === 'dates') {
        <button frame-action type="button" class="button button-outline" (click)="step.set('residents')">
          Previous
        </button>
      }
      <button frame-action type="button" class="button button-main" (click)="next()">
        {{ step() === 'residents' && dated().length ? 'Next' : 'Submit' }}
      </button>
    </vrm-modal-frame>
  `,
  styles: `
    .body {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-3);
      padding: var(--vrm-4) var(--vrm-gutter);
    }
    h2 {
      margin-top: var(--vrm-2);
      font: var(--vrm-label);
    }
    h3 {
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
      font-weight: 600;
    }
  `,
})
export default class VrmGenerateReportModal implements OnInit {
  /** A copy that belongs to this modal. */
  readonly residentReport = input.required<ResidentReportVM>();

  private readonly ft = inject(FacilityTimeService);
  private readonly pickers = viewChildren(VrmDateRangePickerControl);
  protected readonly shown = inject<VerimoModal<ReportOrder>>(VerimoModal);
  protected readonly strategies = STRATEGIES;
  protected readonly loader = loader('residents', () =>
    ResidentPickerModalActions.loadResidents({ params: { query: { $sort: { firstName: 1, lastName: 1 } } } }),
  );

  protected readonly step = signal<'residents' | 'dates'>('residents');
  protected readonly residentIds = signal<any>([]);
  protected readonly strategy = signal<(typeof STRATEGIES)[number]['id']>('consolidate');
  /**
   * The pickers write into `value` of these objects through the two-way binding. An edit therefore
   * changes the object and not the array, and `next()` reads the current dates from the same
   * objects.
   */
  protected readonly ranges = signal<readonly { name: string; value: DateRangeFilterValue | null }[]>([]);
  /**
   * Outside the dates step there is no picker, so this is false, and a template without dated
   * reports can be submitted straight from the residents step.
   */
  private readonly isInvalid = computed(() => this.pickers().some((picker) => picker.isInvalid()));
  /** Until the user does something about it. */
  protected readonly complaint = linkedSignal({
    // A new array never equals the one before, so a change of the selection or of the validity
    // runs the computation again and empties the message.
    source: () => [this.residentIds(), this.isInvalid()],
    computation: () => '',
  });
  /**
   * `ranges` is built from this list in the same order, and `next()` matches the two by index, so
   * both have to use the same filter.
   */
  protected readonly dated = computed(() =>
    this.residentReport().configs.filter((config) => config.isActive && config.dateRange),
  );

  ngOnInit() {
    this.choose('consolidate');
  }

  /** Begins with the saved dates again. */
  protected choose(strategy: (typeof STRATEGIES)[number]['id']) {
    const rangeOf = ({ name, dateRange }: ResidentReportConfigVM) => ({
      name,
      value: normalizeDateRangeFilter(dateRange, this.ft),
    });
    this.strategy.set(strategy);
    // With three dated reports, 'expand' keeps all three, since an end of `undefined` cuts nothing
    // off. 'consolidate' keeps the first, whose saved dates become the suggestion for all.
    this.ranges.set(
      this.dated()
        .slice(0, strategy === 'expand' ? undefined : 1)
        .map(rangeOf),
    );
  }

  protected next() {
    if (!this.residentIds().length) return this.complaint.set('Select at least one resident');
    // Clears the message of an earlier attempt, since a second press without any change wouldn't
    // reset it.
    this.complaint.set('');
    if (this.step() === 'residents' && this.dated().length) return this.step.set('dates');
    if (this.isInvalid()) return this.complaint.set('Enter a valid date range');
    // "Past 7 Days" are others if midnight has passed meanwhile
    const ranges = this.ranges().map(({ value }) => value && normalizeDateRangeFilter(value, this.ft));
    for (const [index, config] of this.dated().entries()) {
      // Under 'expand' the third report takes `ranges[2]`; otherwise all of them take `ranges[0]`.
      // A null range leaves the saved value in place.
      const value = ranges[this.strategy() === 'expand' ? index : 0];
      // Makes new value options instead of changing the old ones, so whoever still holds an old
      // option object sees no change.
      config.options = config.options!.map((option) =>
        option.type === 'value' && value ? { ...option, value } : option,
      );
    }
    this.shown.close({ residentIds: this.residentIds(), residentReport: this.residentReport() });
  }
}
