import { Component, input } from '@angular/core';
import { settings } from '../../core/settings';
import { VrmVersionMarker } from './version-marker';

/** The frame of all pages that need no session: the logo, a heading and a form. */
@Component({
  selector: 'vrm-auth-page',
  imports: [VrmVersionMarker],
  template: `
    <main>
      <div class="art"></div>
      <div class="content">
        <img src="assets/images/verimo-logo.svg" alt="Verimo Logo" width="186" height="44" />
        @if (heading()) {
          <h1>{{ heading() }}</h1>
        } @else {
          <h1 class="tagline">{{ settings.tagline }}</h1>
        }
        <ng-content />
      </div>
      <vrm-version-marker />
    </main>
  `,
  styleUrl: './auth-page.css',
})
export class VrmAuthPage {
  /** Without a heading, the app's slogan is shown. */
  readonly heading = input<string>();
  protected readonly settings = settings;
}
