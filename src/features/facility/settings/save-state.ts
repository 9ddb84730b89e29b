/*
 * Shows a short text for each state of a save, and after a failure also the value that is still
 * stored. It keeps nothing itself: the parent passes in both inputs, and without a state the
 * element stays empty. Its status role lets screen readers announce each change.
 */
import { Component, input } from '@angular/core';
import { VrmIcon } from '../../../ui/components/icon';
import type { SaveState } from '../../../ui/forms/auto-save';

/** Says beside a setting what became of its latest change. */
@Component({
  selector: 'vrm-save-state',
  imports: [VrmIcon],
  host: { role: 'status', '[class.saved]': "state() === 'saved'", '[class.not-saved]': "state() === 'failed'" },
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
    }
  `,
})
export class VrmSaveState {
  readonly state = input<SaveState>();
  /** What is still stored after a failure. */
  readonly stored = input<string | number>();
}
