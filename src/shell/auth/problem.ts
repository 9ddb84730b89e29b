import { Component, input } from '@angular/core';
import { classOf, ServerError } from '../../data/server/service';

/**
 * The reason for an error that belongs to no field. `unsure` is added after a timeout, when the change may have been
 * saved.
 */
export function reasonOf(error: unknown, unsure = 'Please try again.') {
  if (classOf(error) === 'timeout') return `The server did not respond. ${unsure}`;
  return classOf(error) ? (error as ServerError).message : 'Something went wrong. Please try again.';
}

/** Shows an error within the page. A toast would disappear, and can't be loaded without a connection. */
@Component({
  selector: 'vrm-problem',
  template: `
    @if (text()) {
      <p role="alert">
        <svg viewBox="0 0 24 24" aria-hidden="true">
          <circle cx="12" cy="12" r="9" />
          <path d="M12 7v6m0 2v2" />
        </svg>
        {{ text() }}
      </p>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    p {
      display: flex;
      gap: var(--vrm-2);
      margin: 0;
      padding: var(--vrm-3);
      border: 1px solid;
      border-radius: var(--vrm-round-s);
      background: var(--vrm-danger-tint);
      color: var(--vrm-danger-ink);
    }
    svg {
      flex: none;
      width: 24px;
      height: 24px;
      fill: none;
      stroke: currentColor;
      stroke-width: 2;
    }
  `,
})
export class VrmProblem {
  readonly text = input('');
}
