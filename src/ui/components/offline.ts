import { Component, input } from '@angular/core';
import { VrmIcon } from './icon';

/** Says above a list, or below a page, that the line is down. */
@Component({
  selector: 'vrm-offline',
  imports: [VrmIcon],
  host: { role: 'status' },
  template: `
    <vrm-icon name="cloud-off-outline" />
    <span>
      <b>You are offline.</b>
      @if (asOf()) {
        Shown as of {{ asOf() }}.
      }
      Recording works again once you are connected.
    </span>
  `,
  styles: `
    :host {
      display: flex;
      gap: var(--vrm-3);
      padding: var(--vrm-3) var(--vrm-4);
      background: var(--vrm-missed-fill);
      color: var(--vrm-missed-ink);
    }
  `,
})
export class VrmOffline {
  /** "8:02 AM", if what is shown may be out of date. */
  readonly asOf = input('');
}
