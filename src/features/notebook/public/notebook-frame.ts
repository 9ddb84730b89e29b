import { booleanAttribute, Component, computed, EventEmitter, input, Output } from '@angular/core';
import { pageParam } from '../../../data/loading/current-page';
import { VrmResidentFrame } from '../../../ui/people/resident-frame';

const TABS = { Logs: 'logs', Events: 'events', Notes: 'notes' };

/** The frame of a resident's notebook, with tabs for its pages. It has the same places as `vrm-page`. */
@Component({
  selector: 'vrm-notebook-frame',
  imports: [VrmResidentFrame],
  template: `
    <vrm-resident-frame
      [back]="back() || '/residents/list'"
      [subtitle]="back() ? current() : 'Notebook'"
      [current]="current()"
      [segments]="segments()"
      [wide]="wide()"
      (refreshed)="refreshed.emit($event)"
    >
      <ng-content select="[page-action]" ngProjectAs="[page-action]" />
      <ng-content />
      <ng-content select="[page-footer]" ngProjectAs="[page-footer]" />
      <ng-content select="[page-floating]" ngProjectAs="[page-floating]" />
    </vrm-resident-frame>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class VrmNotebookFrame {
  readonly current = input.required<keyof typeof TABS>();
  /** The target of the Back button for a page that is opened alone, such as from the dashboard. It hides the tabs. */
  readonly back = input('');
  readonly wide = input(false, { transform: booleanAttribute });
  @Output() readonly refreshed = new EventEmitter<{ complete(): unknown }>();

  private readonly residentId = pageParam('residentId');
  protected readonly segments = computed(() =>
    Object.entries(this.back() ? {} : TABS).map(([label, path]) => ({
      label,
      link: ['/residents', this.residentId(), 'notebook', path],
    })),
  );
}
