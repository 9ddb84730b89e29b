/*
 * Draws one medication as an icon, a linked title, dose lines and a row of pills. The parent
 * supplies the medication, the link target and extra tags, and the pills are derived from these
 * inputs, so the component holds no state of its own. The pill row is left out if there are no
 * pills, no script image and the status is active.
 */
import { Component, computed, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { lookupValue } from '../../../core/lookups/lookups';
import { Medication } from '../../../data/entities/records';
import { VrmIcon } from '../../../ui/components/icon';
import { MedIconPipe } from '../../../ui/pipes/medication-pipes';
import { PillColor, VrmPillComponent } from '../../../ui/states/pill';
import { VrmDoseLines } from '../public/dose-lines';
import { VrmMedicationStatus } from '../public/medication-status';
import { VrmMedicationTitle } from '../public/medication-title';

/** A prescription in a list: name and strength in large letters, dose, instructions and warnings. */
@Component({
  selector: 'vrm-medication-row',
  imports: [MedIconPipe, RouterLink, VrmDoseLines, VrmIcon, VrmMedicationTitle, VrmMedicationStatus, VrmPillComponent],
  template: `
    @let one = medication();
    <vrm-icon class="sign" [name]="(one | medIcon) ?? 'pill'" />
    <div class="main">
      <a class="target" [routerLink]="link()"><vrm-medication-title [medication]="one" /></a>
      <vrm-dose-lines [batchId]="one.batchId" [instructions]="one.instructions" />
      @if (pills().length || one.scriptImageFileId || one.statusId !== 'active') {
        <div class="tags">
          @if (one.statusId !== 'active') {
            <vrm-medication-status short [status]="one.statusId" />
          }
          @for (pill of pills(); track pill.text) {
            <vrm-pill [color]="pill.color" [format]="false" [text]="pill.text" />
          }
          @if (one.scriptImageFileId) {
            <vrm-pill icon="file-document-outline" text="Script" />
          }
        </div>
      }
    </div>
  `,
  styleUrl: './medication-row.css',
})
export class VrmMedicationRow {
  readonly medication = input.required<Medication>();
  /**
   * Handed to `routerLink` as it is, so the parent decides where the title leads.
   */
  readonly link = input.required<readonly unknown[]>();
  /** "New", "Begins Jan 8" */
  readonly tags = input<readonly string[]>([]);

  /**
   * The order of the entries is the order on screen, with the parent's tags first. The template
   * tracks pills by their text, so texts should be unique within a row.
   */
  protected readonly pills = computed(() => {
    const { hasBlackBoxWarning, isNarcotic, foodRequirementId, needsOrdering, isCycle, isCrush } = this.medication();
    // 'none' is an id of its own and not an empty value, so it has to be excluded before the
    // lookup.
    const food = foodRequirementId !== 'none' && lookupValue('foodRequirements', foodRequirementId);
    const pills: [text: string | false | null | undefined, color: PillColor][] = [
      ...this.tags().map((tag): [string, PillColor] => [tag, 'primary']),
      [hasBlackBoxWarning && 'Black Box', 'dark'],
      [isNarcotic && 'Narcotic', 'danger'],
      [food, 'plain'],
      [needsOrdering && 'Order', 'warning'],
      [isCycle && 'Cycle', 'plain'],
      [isCrush && 'Crush', 'plain'],
    ];
    // Drops entries whose flag is unset and narrows the text to a string in the same step. A
    // narcotic to be ordered, with the tag "New" and no other flags or food requirement, gives
    // New, Narcotic and Order.
    return pills.flatMap(([text, color]) => (text ? { text, color } : []));
  });
}
