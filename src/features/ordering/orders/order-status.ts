/*
 * Shows a status as a pill with a colour, an icon and the name from the lookup. Both parts are
 * computed from the one input, so they change together.
 */
import { Component, computed, input } from '@angular/core';
import { LookupId, lookupValue } from '../../../core/lookups/lookups';
import type { IconName } from '../../../ui/components/icon-names';
import { PillColor, VrmPillComponent } from '../../../ui/states/pill';

type Status = LookupId<'medicationOrderStatuses'>;
/**
 * Only outcomes have a look of their own.
 */
const LOOKS: Partial<Record<Status, [PillColor, IconName]>> = {
  received: ['success', 'check-circle'],
  failed: ['danger', 'alert-circle'],
  cancelled: ['danger', 'cancel'],
};

/** The status of an order or of one of its items. */
@Component({
  selector: 'vrm-order-status',
  imports: [VrmPillComponent],
  template: '<vrm-pill [color]="look()[0]" [format]="false" [icon]="look()[1]" [text]="name()" />',
})
export class VrmOrderStatus {
  readonly status = input.required<Status>();

  /**
   * Statuses without an entry, such as 'pending' and 'ordered', share the clock in the primary
   * colour.
   */
  protected readonly look = computed(() => LOOKS[this.status()] ?? (['primary', 'clock-outline'] as const));
  /**
   * A status that the lookup does not know gives a pill without a name.
   */
  protected readonly name = computed(() => lookupValue('medicationOrderStatuses', this.status()) ?? '');
}
