/*
 * Shows a turning wheel above a line of text, as a status that screen readers can announce; for
 * users who prefer reduced motion a turn takes four seconds instead of one.
 */
import { Component, input } from '@angular/core';

/** A loading message for anything that isn't a list, such as a document. */
@Component({
  selector: 'vrm-loading-placeholder',
  host: { class: 'placeholder', role: 'status' },
  template: `
    <i class="wheel"></i>
    <p>{{ text() }}</p>
  `,
  styles: `
    :host {
      align-content: center;
      min-height: 100%;
    }
    .wheel {
      width: 40px;
      height: 40px;
      border: 4px solid var(--vrm-sunken);
      border-top-color: var(--vrm-area-ink);
      border-radius: 50%;
      animation: turn 1s linear infinite;
    }
    @keyframes turn {
      to {
        rotate: 1turn;
      }
    }
    @media (prefers-reduced-motion: reduce) {
      .wheel {
        animation-duration: 4s;
      }
    }
  `,
})
export class VrmLoadingPlaceholderComponent {
  /**
   * The wheel has no text of its own, so this is all that a screen reader gets.
   */
  readonly text = input('Loading...');
}
