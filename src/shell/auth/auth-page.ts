import { Component, input } from '@angular/core';
import { settings } from '../../core/settings';
import { VrmVersionMarker } from './version-marker';

/** The frame of all pages that need no session: who we are, and room for one thing to do. */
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
  /** Without one, what we stand for takes its place. */
  readonly heading = input<string>();
  protected readonly settings = settings;
}
