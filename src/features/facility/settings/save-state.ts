import { Component, input } from '@angular/core';
import { VrmIcon } from '../../../ui/components/icon';
import type { SaveState } from '../../../ui/forms/auto-save';

/** Says beside a setting what became of its latest change. */
@Component({
  selector: 'vrm-save-state',
  imports: [VrmIcon],
  host: { role: 'status', '[class]': 'state() ?? ""' },
  template: `
    @switch (state()) {
      @case ('saving') {
        Saving...
      }
      @case ('saved') {
        <vrm-icon name="check" />
        Saved
      }
      @case ('failed') {
        <vrm-icon name="alert-circle" />
        Not saved{{ stored() === undefined ? '' : ', still ' + stored() }}
      }
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--vrm-1);
      color: var(--vrm-text-soft);
      font: 600 0.875rem/1.25rem var(--vrm-font);
    }
    :host(.saved) {
      color: var(--vrm-given-ink);
    }
    :host(.failed) {
      color: var(--vrm-danger-ink);
    }
    vrm-icon {
      width: 18px;
      height: 18px;
    }
  `,
})
export class VrmSaveState {
  readonly state = input<SaveState>();
  /** What is still stored after a failure. */
  readonly stored = input<string | number>();
}
