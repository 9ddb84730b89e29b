/*
 * Draws a card with one text and one bar for each fraction, or its projected content if there are
 * none. The arithmetic is in barOf, apart from the component, and runs again whenever the input
 * changes.
 */
import { Component, computed, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { VrmIcon } from '../../../ui/components/icon';
import type { IconName } from '../../../ui/components/icon-names';

/** A bar: `value` of `total` is done. */
export interface ProgressFraction {
  /**
   * Also identifies the bar: the template tracks by it, so the fractions of one metric need
   * different labels.
   */
  label: string;
  fractionType: 'percent' | 'proportion';
  value: number;
  total: number;
}
export interface ProgressMetric {
  label: string;
  icon: IconName;
  /** Empty if there is nothing to do. */
  metric: readonly ProgressFraction[];
  url?: string;
}

/** "66.7 %" or "2/3", and how much of the bar is filled. */
export function barOf({ fractionType, label, total, value }: ProgressFraction) {
  // A total of 0 gives 0, as dividing would give NaN or Infinity.
  const percent = total ? (value * 100) / total : 0;
  // Keeps one decimal at most: 2 of 3 is 66.67, times ten and rounded 667, so 66.7. 1 of 2 stays a
  // plain 50.
  const text = fractionType === 'proportion' ? `${value}/${total}` : `${Math.round(percent * 10) / 10} %`;
  // Only the bar is limited, not the text: 5 of 4 reads "125 %" and fills 100.
  return { label, text, percent: Math.min(100, Math.max(0, percent)) };
}

/** How much of something is done. Its content stands there if there is nothing to do. */
@Component({
  selector: 'vrm-linear-progress-metric-card',
  imports: [RouterLink, VrmIcon],
  template: `
    <div class="card">
      <h3>
        <vrm-icon [name]="options().icon" />
        @if (options().url; as url) {
          <a class="target" [routerLink]="url">{{ options().label }}</a>
        } @else {
          {{ options().label }}
        }
      </h3>
      @for (bar of bars(); track bar.label) {
        <div class="progress">
          <span>{{ bar.label }}</span>
          <span>{{ bar.text }}</span>
          <progress max="100" [attr.aria-label]="bar.label" [value]="bar.percent"></progress>
        </div>
      } @empty {
        <p class="soft"><ng-content /></p>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
    }
    .card {
      position: relative;
      display: grid;
      gap: var(--vrm-3);
      padding: var(--vrm-4);
    }
    .card:has(.target):hover {
      border-color: var(--vrm-control-edge);
    }
    h3 {
      display: flex;
      gap: var(--vrm-2);
      align-items: center;
      font: var(--vrm-label);
    }
    vrm-icon {
      color: var(--vrm-area-ink);
    }
  `,
})
export class VrmLinearProgressMetricCardComponent {
  readonly options = input.required<ProgressMetric>();
  protected readonly bars = computed(() => this.options().metric.map(barOf));
}
