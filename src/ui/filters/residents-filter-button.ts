/*
 * Connects the shared filter for residents with a filter button: its signals feed the count, a
 * click opens its popover, and the name of a chosen group is shown as text. Without the status,
 * both the count and the popover leave it out, so that they agree.
 */
import { booleanAttribute, Component, inject, input } from '@angular/core';
import { VrmFilterButtonComponent } from './filter-button';
import { ResidentsFilter } from './residents-filter';

/** Opens the `ResidentsFilter` of a page. Pages about active residents only leave out the status. */
@Component({
  selector: 'vrm-residents-filter-button',
  imports: [VrmFilterButtonComponent],
  template: `
    <vrm-filter-button
      [defaultFilters]="filter.defaults"
      [filters]="filter.filters()"
      [includeFilters]="withoutStatus() ? ['residentGroupId'] : []"
      (click)="filter.ask($event, { withStatus: !withoutStatus() })"
    />
    @if (filter.group(); as group) {
      <span class="soft">Only {{ group }}</span>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    /* below the tools of the page */
    span {
      flex: 1 0 100%;
      order: 1;
    }
  `,
})
export class VrmResidentsFilterButton {
  /**
   * The bare attribute `withoutStatus` arrives as an empty string, which the transform turns into
   * true.
   */
  readonly withoutStatus = input(false, { transform: booleanAttribute });
  protected readonly filter = inject(ResidentsFilter);
}
