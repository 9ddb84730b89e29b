/*
 * Shows a placeholder card in place of a page, worded with the title it is given.
 */
import { Component, input } from '@angular/core';
import { VrmIcon } from '../../ui/components/icon';
import { VrmPage } from '../../ui/components/page';

/** Says honestly that a part of the app is still to come. */
@Component({
  selector: 'vrm-coming-page',
  imports: [VrmIcon, VrmPage],
  host: { class: 'ion-page' },
  template: `
    <vrm-page [title]="title()">
      <div class="column">
        <div class="card placeholder">
          <vrm-icon name="hammer-wrench" />
          <h2>{{ title() }} is not there yet</h2>
          <p>This part of Verimo is still being built.</p>
        </div>
      </div>
    </vrm-page>
  `,
})
export class ComingPage {
  /**
   * Serves as page title and begins the heading, so "Reports" gives "Reports is not there yet".
   */
  readonly title = input.required<string>();
}
