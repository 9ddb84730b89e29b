/*
 * Gives the pages of the dashboard's notebook a common title and tabs. A page names its own tab
 * and projects its content into the column, while an element marked `page-footer` is handed on to
 * `vrm-page`. A refresh is only passed up, so the page that uses the frame has to reload and
 * complete it.
 */
import { Component, EventEmitter, input, Output } from '@angular/core';
import { NOTEBOOK_PAGES } from '../../../ui/components/dashboard-pages';
import { VrmPage } from '../../../ui/components/page';
import { VrmSegmentLinks } from '../../../ui/components/segments';

/** The frame of the dashboard's notebook: what is written about residents, and about the facility. */
@Component({
  selector: 'vrm-dashboard-notebook',
  imports: [VrmPage, VrmSegmentLinks],
  template: `
    <vrm-page title="Notebook" (refreshed)="refreshed.emit($event)">
      <vrm-segment-links page-bar label="Notebook" [current]="current()" [segments]="tabs" />
      <div class="column"><ng-content /></div>
      <ng-content select="[page-footer]" ngProjectAs="[page-footer]" />
    </vrm-page>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class VrmDashboardNotebookFrame {
  readonly current = input.required<(typeof NOTEBOOK_PAGES)[number]['label']>();
  /** As for `vrm-page`. */
  @Output() readonly refreshed = new EventEmitter<{ complete(): unknown }>();
  protected readonly tabs = NOTEBOOK_PAGES;
}
