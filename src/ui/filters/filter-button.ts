/*
 * Counts how many of a page's filters are modified and shows the number as a badge on a button.
 * The count is computed from the inputs and the description for screen readers from the count, so
 * both follow when the filters change.
 */
import { Component, computed, input } from '@angular/core';
import { countModifiedFilters, FilterSet } from '../../core/filters/merge-filters';
import { VrmIcon } from '../components/icon';

/** Opens the filters of a page on `(click)`, and shows how many of them are modified. */
@Component({
  selector: 'vrm-filter-button',
  imports: [VrmIcon],
  template: `
    <button type="button" class="button button-choice" aria-label="Filter" [attr.aria-description]="told()">
      <vrm-icon name="filter-variant" />
      Filter
      @if (count()) {
        <span class="badge">{{ count() }}</span>
      }
    </button>
  `,
})
export class VrmFilterButtonComponent {
  readonly filters = input.required<object>();
  readonly defaultFilters = input.required<object>();
  /** Counts only these filters. By default all. */
  readonly includeFilters = input<readonly string[]>([]);

  protected readonly count = computed(() => {
    const names = this.includeFilters();
    // An empty list lets every filter through. With `['residentGroupId']`, a modified `status`
    // adds nothing to the badge.
    const counted = Object.entries(this.filters()).filter(([name]) => !names.length || names.includes(name));
    return countModifiedFilters({ filters: Object.fromEntries(counted) as FilterSet, defaults: this.defaultFilters() });
  });
  /**
   * For a count of 0 this is null, which makes Angular leave the attribute out.
   */
  protected readonly told = computed(() => (this.count() ? `${this.count()} modified` : null));
}
