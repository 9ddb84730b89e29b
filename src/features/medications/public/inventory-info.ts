/*
 * Turns a package and its medication into a single line of text, or into a notice in italics when
 * there is no package.
 */
import { Component, computed, input } from '@angular/core';
import { MeasuredMedication } from '../../../core/doses/dose';
import { MedicationInventoryItem } from '../../../data/entities/records';
import { PackageLabelPart, packageLabelOf } from './package-label';

/** Identifies a package in one line. */
@Component({
  selector: 'vrm-inventory-info',
  host: { translate: 'no' },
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
  /** The medication whose measurement the strength uses. */
  readonly medication = input.required<MeasuredMedication | null | undefined>();
  /**
   * Left unset, the choice of parts is up to `packageLabelOf`.
   */
  readonly showElements = input<readonly PackageLabelPart[]>();

  protected readonly text = computed(() => {
    const item = this.inventoryItem();
    // A missing medication becomes an empty object, so the package still gets a label. The empty
    // text is what makes the template show its notice.
    return item ? packageLabelOf(item, this.medication() ?? {}, this.showElements()) : '';
  });
}
