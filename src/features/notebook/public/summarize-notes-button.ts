/*
 * Offers the summary only under the feature flag `ai-summarize-notes`, and passes a click on to
 * the overlay service. The click reads the three inputs at that moment and hands them over as
 * plain values; the request to the server is left to the modal.
 */
import { Component, inject, input } from '@angular/core';
import type { DateRangeFilterValue } from '../../../core/time/date-range-filter';
import type { ShiftNote } from '../../../data/entities/records';
import { VrmFeatureFlagDirective } from '../../../ui/directives/permission';
import { OverlayService } from '../../../ui/overlay/overlay.service';

/** Summarizes the listed notes about a resident, if the facility has turned that on. */
@Component({
  selector: 'vrm-summarize-notes-button',
  imports: [VrmFeatureFlagDirective],
  template: `
    <button *vrmFeatureFlag="'ai-summarize-notes'" type="button" class="button button-outline" (click)="summarize()">
      Summarize
    </button>
  `,
})
export class VrmSummarizeNotesButton {
  readonly residentId = input.required<string>();
  readonly dateRange = input.required<DateRangeFilterValue>();
  readonly notes = input.required<readonly ShiftNote[]>();

  private readonly overlay = inject(OverlayService);

  protected summarize() {
    // The import sits inside a function, so the modal's code is not requested when this button is
    // created.
    const load = () => import('../summary/notes-summary.modal');
    // The keys have to match the names of the modal's required inputs.
    const inputs = { residentId: this.residentId(), dateRange: this.dateRange(), notes: this.notes() };
    return this.overlay.showModalSingleton(load, inputs);
  }
}
