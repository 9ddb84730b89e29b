import { Component, input } from '@angular/core';
import { VrmIcon } from './icon';
import { VrmPage } from './page';

/** Stands in for a page that isn't built yet. */
@Component({
  selector: 'vrm-coming-page',
  imports: [VrmIcon, VrmPage],
  host: { class: 'ion-page' },
  template: `
    <vrm-page [back]="defaultHref()" [title]="title()">
      <div class="column">
        <div class="card placeholder">
          <vrm-icon name="hammer-wrench" />
          <h2>{{ title() }} is coming soon</h2>
          <p>This part of Verimo is still being built.</p>
        </div>
      </div>
    </vrm-page>
  `,
})
export class ComingSoonPage {
  readonly title = input.required<string>();
  /** Target of the Back button, which then replaces the menu button. */
  readonly defaultHref = input<string>();
}

/** Route for an area whose pages aren't built yet. */
export const comingSoon = (path: string, title: string, more: { theme?: string; defaultHref?: string } = {}) => ({
  path,
  title,
  data: { title, ...more },
  children: [{ path: '**', component: ComingSoonPage, data: { title, ...more } }],
});
