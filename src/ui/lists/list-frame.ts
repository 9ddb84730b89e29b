/*
 * Decides what surrounds a list's records or stands in their place, reading everything from the
 * list that is passed in. Any shown record wins over the other states, so records stay visible
 * while loading goes on or has failed. Without one, the cases are tried in order: failed, loading,
 * not fully known, no matches, not permitted, and last the page's own placeholder for an empty
 * list.
 */
import { Component, computed, input } from '@angular/core';
import { VrmLoadState } from '../components/load-state';
import { VrmPlaceholder } from '../components/placeholder';
import { VrmSkeleton } from '../components/skeleton';
import { VrmCalloutComponent } from '../states/callout';
import type { ListBase } from './list-base';
import { VrmSearch } from './search';

/**
 * Draws the search box of a list and its loading, empty and failed states. The list marks its records with `records`; the
 * page's own content is shown above them.
 */
@Component({
  selector: 'vrm-list-frame',
  imports: [VrmCalloutComponent, VrmLoadState, VrmPlaceholder, VrmSearch, VrmSkeleton],
  template: `
    @let list = of();
    @let count = list.shown().length;
    @if (list.searchPlaceholder() && list.all().length) {
      <vrm-search [found]="count" [placeholder]="list.searchPlaceholder()" [(value)]="list.searchText" />
    } @else {
      <!-- the page has a search box of its own -->
      <p class="unseen" role="status">{{ list.searchText().trim() && count ? count + ' found' : '' }}</p>
    }
    <ng-content />
    @if (list.loader(); as loader) {
      <vrm-load-state [hasRecords]="count > 0 || (isKnown() && list.all().length > 0)" [loader]="loader" />
    }
    @if (count) {
      <ng-content select="[records]" />
    } @else if (list.loading() === 'failed') {
      <vrm-callout type="warning">These records could not be loaded</vrm-callout>
    } @else if (list.loading()) {
      <vrm-skeleton />
    } @else if (!isKnown()) {
      <!-- the load state above explains it -->
    } @else if (list.all().length) {
      <vrm-placeholder role="status" icon="magnify" [title]="noMatches()" />
    } @else if (list.withheld()) {
      <vrm-callout icon="lock">You don't have permission to view these records</vrm-callout>
    } @else if (!list.loader()?.withheld()?.length) {
      <ng-content select="vrm-placeholder" />
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-3);
    }
  `,
})
export class VrmListFrame {
  /**
   * The list passes itself, so the frame holds no copy of its state, and typing in the search box
   * writes straight to the list's search text.
   */
  readonly of = input.required<ListBase<any>>();

  protected readonly noMatches = computed(() => {
    // These are the signals themselves, not their values; calling them below is what makes the
    // message follow changes.
    const { among, searchText } = this.of();
    // The described set takes precedence over the typed text: "active residents" gives "No matches
    // among active residents", whatever was typed.
    if (among()) return `No matches among ${among()}`;
    return `No matches for ${searchText() ? `“${searchText()}”` : 'this filter'}`;
  });
  /** Whether all records are there that the user may view. */
  protected readonly isKnown = computed(() => {
    const loader = this.of().loader();
    // A list without a loader counts as known. A failure makes this false even in the state
    // "ready", so neither "no matches" nor the empty placeholder appears on the strength of
    // outdated records.
    return !loader || (loader.state() === 'ready' && !loader.failure());
  });
}
