import { Component, computed, input } from '@angular/core';
import { MeasuredMedication } from '../../../core/doses/dose';
import { MedicationInventoryItem } from '../../../data/entities/records';
import { PackageLabelPart, packageLabelOf } from './package-label';

/** Which package it is, in a line. */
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
  readonly showElements = input<readonly PackageLabelPart[]>();

  protected readonly text = computed(() => {
    const item = this.inventoryItem();
    return item ? packageLabelOf(item, this.medication() ?? {}, this.showElements()) : '';
  });
}
