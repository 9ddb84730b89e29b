/*
 * Renders a medication's name, then its strength and, if there is one, its version. The name
 * component is told to hide the last two, because they follow in a span of their own. The strength
 * is that of the prescription unless the caller passes the one of a package.
 */
import { Component, computed, input } from '@angular/core';
import { formatOwnStrength, formatStrength } from '../../../core/doses/texts';
import { Medication } from '../../../data/entities/records';
import { VrmMedicationNameComponent } from './medication-name';

/** Name and strength in large letters. They wrap between words, never within a strength. */
@Component({
  selector: 'vrm-medication-title',
  imports: [VrmMedicationNameComponent],
  host: { translate: 'no' },
  template: `
    <vrm-medication-name [hideStrength]="true" [hideVersion]="true" [medication]="medication()" />
    <span>
      {{ strength() }}
      @if (medication().version; as version) {
        <small>v{{ version }}</small>
      }
    </span>
  `,
  styles: `
    :host,
    span {
      display: inline-flex;
      flex-wrap: wrap;
      align-items: baseline;
      gap: 0 var(--vrm-2);
      min-width: 0;
    }
    :host {
      font: var(--vrm-medication);
      overflow-wrap: anywhere;
    }
    span {
      white-space: nowrap;
    }
    small {
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
    }
  `,
})
export class VrmMedicationTitle {
  readonly medication = input.required<Medication>();
  /** The strength of a package, if it differs from the prescription. */
  readonly ofStrength = input<string | null>();

  protected readonly strength = computed(() => {
    // A package brings only its strength. Measurement and form are the medication's in both cases.
    const { strength, measurementId, formId } = this.medication();
    const own = this.ofStrength();
    // Null, a missing input and an empty text all fall back to the prescription's strength.
    return own ? formatOwnStrength(own, measurementId, formId) : formatStrength(strength, measurementId, formId);
  });
}
