import { Component, input } from '@angular/core';
import type { Loader } from '../../data/loading/loader';
import { VrmCalloutComponent } from '../states/callout';
import { VrmFailed, VrmPlaceholder } from './placeholder';
import { VrmSkeleton } from './skeleton';

/**
 * Stands above what a page has asked for, and says what is missing: nothing has come yet, it could not be loaded, or
 * what is on the screen may be incomplete or out of date. Its content takes the place of the skeleton.
 */
@Component({
  selector: 'vrm-load-state',
  imports: [VrmCalloutComponent, VrmFailed, VrmPlaceholder, VrmSkeleton],
  template: `
    @if (loader().failure(); as failure) {
      @if (loader().state() === 'ready' || hasRecords()) {
        <div role="alert">
          <vrm-callout type="warning">
            <p>
              The {{ loader().subject }} could not be loaded. {{ failure }} What you see may be incomplete or out of
              date.
            </p>
            @if (!loader().isMissing()) {
              <button
                type="button"
                class="button button-outline"
                [disabled]="loader().isRunning()"
                (click)="loader().refresh()"
              >
                Try Again
              </button>
            }
          </vrm-callout>
        </div>
      } @else if (loader().isMissing()) {
        <vrm-placeholder role="alert" icon="delete" title="Not found">{{ failure }}</vrm-placeholder>
      } @else {
        <vrm-failed [title]="'The ' + loader().subject + ' could not be loaded'" (retried)="loader().refresh()">
          {{ failure }} Nothing you recorded is lost.
        </vrm-failed>
      }
    } @else if (loader().state() === 'loading') {
      @if (hasRecords()) {
        <div class="line" role="status" aria-label="Loading more"></div>
      } @else {
        <ng-content><vrm-skeleton /></ng-content>
      }
    }
  `,
  styleUrl: './load-state.css',
})
export class VrmLoadState {
  readonly loader = input.required<Loader>();
  /** Some of it is on the screen already, because other pages needed it. */
  readonly hasRecords = input(false);
}
