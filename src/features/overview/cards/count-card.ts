import { Component, input } from '@angular/core';
import { Params, RouterLink } from '@angular/router';
import { VrmIcon } from '../../../ui/components/icon';
import type { IconName } from '../../../ui/components/icon-names';

/** What a card says. Without a URL, pressing it does nothing. */
export interface CountMetric {
  label: string;
  icon: IconName;
  /** `undefined` until it is known. */
  value: number | string | undefined;
  url?: string;
  queryParams?: Params;
  /** The number depends on the chosen days. */
  basedOnDateRange?: boolean;
}

/** A number that leads to the records behind it. */
@Component({
  selector: 'vrm-count-metric-card',
  imports: [RouterLink, VrmIcon],
  template: `
    <div class="card issue">
      <span class="icon-circle"><vrm-icon [name]="metric().icon" /></span>
      <span class="label">
        @if (metric().url; as url) {
          <a class="target" [queryParams]="metric().queryParams" [routerLink]="url">{{ metric().label }}</a>
        } @else {
          {{ metric().label }}
        }
        @if (metric().basedOnDateRange) {
          <vrm-icon name="calendar-range" />
        }
      </span>
      <strong>{{ metric().value ?? '–' }}</strong>
    </div>
  `,
  styleUrl: './count-card.css',
})
export class VrmCountMetricCardComponent {
  readonly metric = input.required<CountMetric>();
}
