/*
 * Lays out one medication as a row, with an icon, a linked title, tags and a slot at the end.
 * Content from the parent is sorted by selector: `vrm-pill` elements join the tags, `row-end`
 * elements go to the end, and the rest lands below the title. The status tag appears only when the
 * medication is not active.
 */
import { Component, computed, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Medication } from '../../data/entities/records';
import { VrmIcon } from '../../ui/components/icon';
import { MedIconPipe } from '../../ui/pipes/medication-pipes';
import { VrmPillComponent } from '../../ui/states/pill';
import { VrmMedicationStatus } from '../medications/public/medication-status';
import { VrmMedicationTitle } from '../medications/public/medication-title';

/** A medication that is or will be ordered. All of the row leads to its details, except for what is marked `row-end`. */
@Component({
  selector: 'vrm-ordered-medication',
  imports: [MedIconPipe, RouterLink, VrmIcon, VrmMedicationStatus, VrmMedicationTitle, VrmPillComponent],
  template: `
    <vrm-icon class="sign" [name]="(medication() | medIcon) ?? 'pill'" />
    <div class="main">
      <a class="target" queryParamsHandling="preserve" [routerLink]="link()">
        <vrm-medication-title [medication]="medication()" />
      </a>
      <ng-content />
      <div class="tags">
        @if (medication().statusId !== 'active') {
          <vrm-medication-status short [status]="medication().statusId" />
        }
        @for (pill of pills(); track pill) {
          <vrm-pill [color]="pill === 'Narcotic' ? 'danger-quiet' : 'plain'" [format]="false" [text]="pill" />
        }
        <ng-content select="vrm-pill" />
      </div>
    </div>
    <div class="end"><ng-content select="[row-end]" /></div>
  `,
  styleUrl: './ordered-medication.css',
})
export class VrmOrderedMedication {
  readonly medication = input.required<Medication>();
  /**
   * Router commands for the title's link. The current query parameters are kept on the way.
   */
  readonly link = input.required<readonly unknown[]>();

  /**
   * The texts double as keys: the template tracks the pills by them and compares with 'Narcotic'
   * to choose the colour, so a changed wording must be changed there too.
   */
  protected readonly pills = computed(() => {
    const { isNarcotic, isCycle, isPrn } = this.medication();
    // A flag that is not set leaves a falsy entry, which the filter drops. A narcotic taken as PRN
    // but not in a cycle gives 'Narcotic' and 'PRN', in that order.
    return [isNarcotic && 'Narcotic', isCycle && 'Cycle', isPrn && 'PRN'].filter((text) => !!text) as string[];
  });
}
