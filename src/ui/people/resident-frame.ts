import { booleanAttribute, Component, computed, EventEmitter, inject, input, Output } from '@angular/core';
import { Store } from '@ngrx/store';
import { ResidentsSelectors } from '../../store/residents/residents';
import { VrmPage } from '../components/page';
import { Segment, VrmSegmentLinks } from '../components/segments';
import { PersonNamePipe } from '../pipes/text-pipes';

/** The frame of pages about one resident: whose they are, and the way to neighboring pages. Takes the places of `vrm-page`. */
@Component({
  selector: 'vrm-resident-frame',
  imports: [VrmPage, VrmSegmentLinks],
  template: `
    <vrm-page
      [back]="back()"
      [refreshable]="refreshed.observed"
      [residentId]="resident()?.id"
      [subtitle]="subtitle()"
      [title]="name()"
      (refreshed)="refreshed.emit($event)"
    >
      <ng-content select="[page-action]" ngProjectAs="[page-action]" />
      @if (segments().length) {
        <vrm-segment-links page-bar [current]="current()" [label]="subtitle()" [segments]="segments()" />
      }
      <div [class]="wide() ? 'wide-column' : 'column'"><ng-content /></div>
      <ng-content select="[page-footer]" ngProjectAs="[page-footer]" />
      <ng-content select="[page-floating]" ngProjectAs="[page-floating]" />
    </vrm-page>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class VrmResidentFrame {
  readonly subtitle = input.required<string>();
  readonly back = input.required<string>();
  readonly segments = input<readonly Segment[]>([]);
  /** For cards side by side. */
  readonly wide = input(false, { transform: booleanAttribute });
  /** Label of the current tab. */
  readonly current = input('');
  /** As for `vrm-page`. */
  @Output() readonly refreshed = new EventEmitter<{ complete(): unknown }>();

  protected readonly resident = inject(Store).selectSignal(ResidentsSelectors.selectResident);
  private readonly names = new PersonNamePipe();
  protected readonly name = computed(() => this.names.transform(this.resident()));
}
