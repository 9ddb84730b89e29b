import { Component, input } from '@angular/core';
import { VrmIcon } from './icon';
import { VrmPage } from './page';

/** Says honestly that a part of the app is still to come. */
@Component({
  selector: 'vrm-coming-page',
  imports: [VrmIcon, VrmPage],
  host: { class: 'ion-page' },
  template: `
    <vrm-page [back]="defaultHref()" [title]="title()">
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
export class ComingSoonPage {
  readonly title = input.required<string>();
  /** Where the arrow leads, in place of the menu button. */
  readonly defaultHref = input<string>();
}

/** An area whose pages are still to come. */
export const comingSoon = (path: string, title: string, more: { theme?: string; defaultHref?: string } = {}) => ({
  path,
  title,
  data: { title, ...more },
  children: [{ path: '**', component: ComingSoonPage, data: { title, ...more } }],
});
