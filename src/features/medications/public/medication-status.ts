/*
 * Shows a medication's status as an icon with a text. The status picks class and icon from one
 * table, while the text comes from the lookup, except that `dc` can be abbreviated.
 */
import { booleanAttribute, Component, input } from '@angular/core';
import { LookupId } from '../../../core/lookups/lookups';
import { VrmIcon } from '../../../ui/components/icon';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';

/**
 * Keyed by status id. The template reads `look.look` and `look.icon` without a fallback, so an id
 * without an entry would break it.
 */
const LOOKS = {
  active: { look: 'state-given', icon: 'check-circle' },
  hold: { look: 'state-hold', icon: 'pause-circle' },
  dc: { look: 'state-omitted', icon: 'minus-circle' },
} as const;

/** Whether a medication is active, on hold or discontinued. */
@Component({
  selector: 'vrm-medication-status',
  imports: [LookupPipe, VrmIcon],
  template: `
    @let look = looks[status()];
    <span class="state" [class]="look.look">
      <vrm-icon [name]="look.icon" />{{
        short() && status() === 'dc' ? 'D/C' : (status() | lookup: 'medicationStatuses')
      }}
    </span>
  `,
  styles: `
    :host {
      display: inline-flex;
    }
  `,
})
export class VrmMedicationStatus {
  readonly status = input.required<LookupId<'medicationStatuses'>>();
  /**
   * Changes the text of `dc` only; the others keep their lookup label.
   */
  readonly short = input(false, { transform: booleanAttribute });
  protected readonly looks = LOOKS;
}
