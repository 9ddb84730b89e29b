/*
 * Computes the figures of one log type for a range of days from the logs in the store, and offers
 * ways to record a log or to open the history. The card has a loader of its own, so it waits,
 * fails and is retried independently of other cards. Until the loader is ready, labels are shown
 * with bars in place of the values; after a failure, a message with a retry button replaces the
 * figures. Both links carry the same days along.
 */
import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { logDetails } from '../../../core/logs/log-types';
import type { DateRangeFilterValue } from '../../../core/time/date-range-filter';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { loader } from '../../../data/loading/loader';
import type { LogId } from '../../../store/logs/log-events';
import { LogsPageActions } from '../../../store/logs/logs-page';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmPermissionDirective } from '../../../ui/directives/permission';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { figuresOf } from '../definitions/log-definitions';
import { logsOfDays } from '../history/logs-of-days';
import { VrmLogIconComponent } from '../public/log-icon';
import { openLogForm } from '../public/open-log-form';

/** One type of log in the overview: its figures for the chosen days, with buttons to record a log and to see all. */
@Component({
  selector: 'vrm-log-type-card',
  imports: [RouterLink, VrmIcon, VrmLogIconComponent, VrmPermissionDirective],
  host: { class: 'card' },
  template: `
    @let name = details().baseDisplayLabel;
    <a class="head target" [queryParams]="days()" [routerLink]="link()"><vrm-log-icon [logId]="type()" />{{ name }}</a>
    @if (loader.failure()) {
      <p class="danger" role="alert">
        The {{ loader.subject }} could not be loaded.
        <button type="button" class="text-link" [disabled]="loader.isRunning()" (click)="loader.refresh()">
          Try Again
        </button>
      </p>
    } @else {
      <dl [attr.aria-busy]="!isReady()">
        @for (figure of figures(); track figure.label) {
          <div>
            <dt>{{ figure.label }}</dt>
            <dd>
              @if (isReady()) {
                {{ figure.value }}
                @if (figure.unit) {
                  <small>{{ figure.unit }}</small>
                }
              } @else {
                <i class="bone"></i>
              }
            </dd>
          </div>
        }
      </dl>
    }
    <footer>
      <button *vrmPermission="'notebook.logs.create'" type="button" class="button button-quiet" (click)="record()">
        <vrm-icon name="plus" />Record<span class="unseen"> {{ name }}</span>
      </button>
      <a class="button button-quiet" [queryParams]="days()" [routerLink]="link()">
        View Logs<span class="unseen">: {{ name }}</span>
      </a>
    </footer>
  `,
  styleUrl: './log-type-card.css',
})
export class VrmLogTypeCard {
  readonly type = input.required<LogId>();
  readonly residentId = input.required<string>();
  /**
   * Has to describe the same days as `days`. This one selects and loads the logs, the other goes
   * into the links, and nothing here compares them; if they differed, the history would open on
   * other days than the figures cover.
   */
  readonly dateRange = input.required<DateRangeFilterValue>();
  /** The same days for the URL of the history. */
  readonly days = input.required<object>();

  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  /**
   * The inputs are passed unread, because required inputs have no value yet while the fields are
   * being set up.
   */
  private readonly logs = logsOfDays(this.type, this.dateRange);
  protected readonly details = computed(() => logDetails[this.type()]);
  protected readonly link = computed(() => this.details().getResidentUrl(this.residentId()));
  /**
   * Works on whatever logs the store holds, even during loading. If 2 of 5 logs were there
   * already, a count would read 2, so the template holds the values back until `isReady` is true.
   */
  protected readonly figures = computed(() => figuresOf(this.type(), this.logs(), this.ft));

  /** Figures are only right once all logs of these days have loaded. */
  protected readonly isReady = computed(() => this.loader.state() === 'ready');
  /**
   * `isReady` can refer to this field before its declaration, because a computed runs its function
   * when it is first read and not when it is created. The action creator is looked up by type, so
   * `getLogs` needs an entry for the type of the card.
   */
  protected readonly loader = loader('logs', () =>
    LogsPageActions.getLogs[this.type()]({ residentId: this.residentId(), dateRange: this.dateRange() }),
  );

  /**
   * The resident comes from the input here, not from the URL, so the log belongs to the resident
   * whose figures are shown.
   */
  protected record() {
    return openLogForm(this.overlay, this.type(), { residentId: this.residentId() });
  }
}
