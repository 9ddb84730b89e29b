/*
 * Builds the page around one resident, found in the store by the page's `residentId` parameter.
 * The title, the content and the projected action, footer and floating parts all depend on whether
 * that resident is missing; if so, a notice replaces the content and the other parts are left out.
 * `refreshed` is an `EventEmitter` because the template reads its `observed` property: the page
 * can be refreshed only if a parent listens.
 */
import { booleanAttribute, Component, computed, EventEmitter, inject, input, Output } from '@angular/core';
import { Store } from '@ngrx/store';
import { pageParam } from '../../data/loading/current-page';
import { ResidentsSelectors } from '../../store/residents/residents';
import { NamedRecords } from '../../store/shared/route-loading';
import { VrmPage } from '../components/page';
import { Segment, VrmSegmentLinks } from '../components/segments';
import { PersonNamePipe } from '../pipes/text-pipes';
import { VrmMissingResident } from './missing-resident';

/**
 * The frame of pages about one resident: whose they are, and the way to neighboring pages. Takes the places of `vrm-page`,
 * each in a container: an `@if` around it would put it among the content.
 */
@Component({
  selector: 'vrm-resident-frame',
  imports: [VrmMissingResident, VrmPage, VrmSegmentLinks],
  template: `
    <vrm-page
      [back]="back()"
      [refreshable]="refreshed.observed"
      [residentId]="resident()?.id"
      [subtitle]="subtitle()"
      [subtitleIsName]="subtitleIsName()"
      [title]="isMissing() ? 'Resident' : name()"
      (refreshed)="refreshed.emit($event)"
    >
      <ng-container ngProjectAs="[page-action]">
        @if (!isMissing()) {
          <ng-content select="[page-action]" />
        }
      </ng-container>
      @if (segments().length) {
        <vrm-segment-links page-bar [current]="current()" [label]="subtitle()" [segments]="segments()" />
      }
      @if (isMissing()) {
        <vrm-missing-resident />
      } @else {
        <div [class]="wide() ? 'wide-column' : 'column'"><ng-content /></div>
      }
      <ng-container ngProjectAs="[page-footer]">
        @if (!isMissing()) {
          <ng-content select="[page-footer]" />
        }
      </ng-container>
      <ng-container ngProjectAs="[page-floating]">
        @if (!isMissing()) {
          <ng-content select="[page-floating]" />
        }
      </ng-container>
    </vrm-page>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class VrmResidentFrame {
  /**
   * Also labels the links between the segments, if there are any.
   */
  readonly subtitle = input.required<string>();
  /** As for `vrm-page`. */
  readonly subtitleIsName = input(false, { transform: booleanAttribute });
  readonly back = input.required<string>();
  /**
   * Without segments the bar is not rendered at all.
   */
  readonly segments = input<readonly Segment[]>([]);
  /** For cards side by side. */
  readonly wide = input(false, { transform: booleanAttribute });
  /** Label of the current tab. */
  readonly current = input('');
  /** As for `vrm-page`. */
  @Output() readonly refreshed = new EventEmitter<{ complete(): unknown }>();

  private readonly id = pageParam('residentId');
  private readonly residents = inject(Store).selectSignal(ResidentsSelectors.selectEntities);
  /**
   * Undefined as long as the store has no such resident, which alone does not mean that the
   * resident is missing.
   */
  protected readonly resident = computed(() => this.residents()[this.id() ?? '']);
  private readonly loader = inject(NamedRecords).resident;
  /**
   * A resident in the store counts as present whatever the loader reports. While loading is still
   * undecided this is false, so the content is already shown and has to cope with a resident who
   * isn't there yet.
   */
  protected readonly isMissing = computed(() => !this.resident() && this.loader.isMissing());
  /**
   * The pipe is used as a plain object because the title is needed as a value in code.
   */
  private readonly names = new PersonNamePipe();
  protected readonly name = computed(() => this.names.transform(this.resident()));
}
