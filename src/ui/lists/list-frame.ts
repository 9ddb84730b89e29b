import { Component, computed, input } from '@angular/core';
import { VrmLoadState } from '../components/load-state';
import { VrmPlaceholder } from '../components/placeholder';
import { VrmSkeleton } from '../components/skeleton';
import type { ListBase } from './list-base';
import { VrmSearch } from './search';

/**
 * The search box of a list, and a face for every state. What a page puts into the list stands above the records, which
 * are marked `records`; its placeholder is shown when there are none.
 */
@Component({
  selector: 'vrm-list-frame',
  imports: [VrmLoadState, VrmPlaceholder, VrmSearch, VrmSkeleton],
  template: `
    @let list = of();
    @let count = list.shown().length;
    @if (list.searchPlaceholder() && list.all().length) {
      <vrm-search [placeholder]="list.searchPlaceholder()" [(value)]="list.searchText" />
    }
    <ng-content />
    @if (list.loader(); as loader) {
      <vrm-load-state [hasRecords]="count > 0" [loader]="loader" />
    }
    @if (count) {
      <ng-content select="[records]" />
    } @else if (list.loading()) {
      <vrm-skeleton />
    } @else if (!isKnown()) {
      <!-- said above -->
    } @else if (list.all().length) {
      <vrm-placeholder
        role="status"
        icon="magnify"
        [title]="list.searchText() ? 'Nothing found for “' + list.searchText() + '”' : 'Nothing matches the filter'"
      />
    } @else {
      <ng-content select="vrm-placeholder" />
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--vrm-3);
    }
  `,
})
export class VrmListFrame {
  readonly of = input.required<ListBase<any>>();

  /** Only then can it be said that there are none. */
  protected readonly isKnown = computed(() => {
    const loader = this.of().loader();
    return !loader || (loader.state() === 'ready' && !loader.failure());
  });
}
