import { Component, computed, input } from '@angular/core';
import { MeasuredMedication } from '../../../core/doses/dose';
import { formatStrength } from '../../../core/doses/texts';
import { dotted } from '../../../core/helpers/dotted';
import { MedicationInventoryItem } from '../../../data/entities/records';

type Element = 'itemNumber' | 'rxNumber' | 'refills' | 'strength';

/** What tells one package of a medication from another: "#12 · Rx 700412 · 2 refills · 40 mg". */
@Component({
  selector: 'vrm-inventory-info',
  template: `
    @if (text(); as text) {
      {{ text }}
    } @else {
      <i>No Inventory Item</i>
    }
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class VrmInventoryInfoComponent {
  readonly inventoryItem = input.required<MedicationInventoryItem | null | undefined>();
  /** In whose measurement its strength is written. */
  readonly medication = input.required<MeasuredMedication | null | undefined>();
  readonly showElements = input<readonly Element[]>(['itemNumber', 'rxNumber', 'refills', 'strength']);

  protected readonly text = computed(() => {
    const item = this.inventoryItem(),
      { measurementId, formId } = this.medication() ?? {};
    if (!item) return '';
    const texts: Record<Element, string | null> = {
      itemNumber: `#${item.itemNumber}`,
      rxNumber: item.isOTC ? 'OTC' : item.rxNumber && `Rx ${item.rxNumber}`,
      refills: item.refills === null ? null : `${item.refills} ${item.refills === 1 ? 'refill' : 'refills'}`,
      strength: formatStrength(item.strength, measurementId, formId),
    };
    return dotted(this.showElements().map((element) => texts[element]));
  });
}
