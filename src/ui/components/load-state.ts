import { Component, computed, inject, Injector, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { areasToView } from '../../core/permissions/permissions';
import { pathOf } from '../../data/entities/names';
import type { Loader } from '../../data/loading/loader';
import { UserSelectors } from '../../data/session/user.state';
import { StateConfigSelectors } from '../../store/facility/state-config';
import { VrmCalloutComponent } from '../states/callout';
import { VrmFailed, VrmPlaceholder } from './placeholder';
import { VrmSkeleton } from './skeleton';

const anyOf = new Intl.ListFormat('en-US', { type: 'disjunction' });

/**
 * Stands above what a page has asked for, and says what is missing: nothing has come yet, it could not be loaded, the user
 * may not view some of it, or what is on the screen may be out of date. Its content takes the place of the skeleton.
 */
@Component({
  selector: 'vrm-load-state',
  imports: [VrmCalloutComponent, VrmFailed, VrmPlaceholder, VrmSkeleton],
  template: `
    @if (!loader().isForbidden() && loader().failure(); as failure) {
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
    } @else if (withheld(); as areas) {
      @if (hasRecords()) {
        <vrm-callout icon="lock">You don't have permission to view {{ areas }}. Some details are missing.</vrm-callout>
      } @else {
        <vrm-placeholder role="status" icon="lock" [title]="'Your role may not view ' + areas + '.'" />
      }
    }
  `,
  styleUrl: './load-state.css',
})
export class VrmLoadState {
  readonly loader = input.required<Loader>();
  /** Some of it is on the screen already, because other pages needed it. */
  readonly hasRecords = input(false);

  private readonly injector = inject(Injector);
  /** "Medical Information or Facility Contacts", as the role page calls them. */
  protected readonly withheld = computed(() => {
    const { isForbidden, subject, withheld } = this.loader();
    const types = withheld();
    if (!types.length) return '';
    const store = this.injector.get(Store);
    // a refused question may be about several types, of which the user lacks only one
    const granted = (isForbidden() && store.selectSignal(UserSelectors.selectPermissions)()) || {};
    const stateConfig = store.selectSignal(StateConfigSelectors.selectStateConfig)();
    const areas = anyOf.format(areasToView(types.map(pathOf), granted, { stateConfig }));
    return areas || (isForbidden() ? `the ${subject}` : '');
  });
}
