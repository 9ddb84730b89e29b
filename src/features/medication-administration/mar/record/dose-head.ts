/*
 * Draws one dose as a card: an icon and title for the medication, the amount, the time, and
 * whatever content the parent projects below them. It keeps no state of its own. Its inputs go
 * straight into the template, where pipes choose the icon and format the time. The row for
 * projected content is hidden while it is empty.
 */
import { Component, input } from '@angular/core';
import type { Medication } from '../../../../data/entities/records';
import { VrmIcon } from '../../../../ui/components/icon';
import { FacilityDateTimePipe } from '../../../../ui/pipes/date-pipes';
import { MedIconPipe } from '../../../../ui/pipes/medication-pipes';
import { VrmMedicationTitle } from '../../../medications/public/medication-title';

/** The head of a recorded dose: medication, time and amount. Its content is the buttons. */
@Component({
  selector: 'vrm-record-dose-head',
  imports: [FacilityDateTimePipe, MedIconPipe, VrmIcon, VrmMedicationTitle],
  host: { class: 'card' },
  template: `
    @if (medication(); as medication) {
      <vrm-icon [name]="(medication | medIcon) ?? 'pill'" />
      <h2><vrm-medication-title [medication]="medication" /></h2>
    }
    <p>
      <span class="soft">Dose</span>&ngsp;
      <b translate="no">{{ dose() }}</b>
    </p>
    <p>{{ at() | facilityDateTime: 'DAY_DATE_TIME' }}</p>
    <div class="actions"><ng-content /></div>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: 24px 1fr;
      gap: var(--vrm-1) var(--vrm-3);
      padding: var(--vrm-4);
    }
    :host > :not(vrm-icon) {
      grid-column: 2;
    }
    :host > vrm-icon {
      margin-top: 2px;
      color: var(--vrm-area-ink);
    }
    b {
      font: var(--vrm-medication);
    }
    .actions {
      margin-top: var(--vrm-2);
    }
    .actions:empty {
      display: none;
    }
  `,
})
export class VrmRecordDoseHead {
  /**
   * Optional: without it the icon and the heading are left out, while dose and time still show. A
   * medication that gets no icon of its own is shown as a pill.
   */
  readonly medication = input<Medication>();
  /** "10 mg" */
  readonly dose = input.required<string>();
  /**
   * A point in time as text, which the template formats as day, date and time.
   */
  readonly at = input.required<string>();
}
