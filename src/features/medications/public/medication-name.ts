/*
 * Shows a medication's name, followed by its strength in parentheses and its version in smaller
 * type. The name goes through a pipe and is inserted as HTML, while the strength is computed from
 * the record.
 */
import { Component, computed, input } from '@angular/core';
import { medicationStrength } from '../../../core/doses/texts';
import { Medication } from '../../../data/entities/records';
import { MedNamePipe } from '../../../ui/pipes/medication-pipes';

/**
 * Only the two names are required. A record without a strength or version can be passed as well,
 * and the template then leaves that part out.
 */
type Named = Pick<Medication, 'brandName' | 'genericName'> &
  Partial<Pick<Medication, 'displayName' | 'strength' | 'measurementId' | 'formId' | 'version'>>;

/** "Zestril (Lisinopril) (10 mg) v2", for use within a line of text. */
@Component({
  selector: 'vrm-medication-name',
  imports: [MedNamePipe],
  host: { translate: 'no' },
  template: `
    <span [innerHTML]="medication() | medName"></span>
    @if (strength() && !hideStrength()) {
      <small>({{ strength() }})</small>
    }
    @if (medication().version && !hideVersion()) {
      <small class="version">v{{ medication().version }}</small>
    }
  `,
  styles: `
    small {
      font-size: 0.85em;
    }
    .version {
      color: var(--vrm-text-soft);
    }
  `,
})
export class VrmMedicationNameComponent {
  readonly medication = input.required<Named>();
  readonly hideStrength = input(false);
  readonly hideVersion = input(false);

  protected readonly strength = computed(() => medicationStrength(this.medication()));
}
