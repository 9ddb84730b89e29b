import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { doseLines } from '../../../core/doses/dose-lines';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { PrescriptionsSelectors } from '../../../store/medications/prescriptions';

/** What a resident takes today, and below that what is planned: "from Jan 8: 10 mg daily at 8:00 AM". */
@Component({
  selector: 'vrm-dose-lines',
  template: `
    @for (line of lines().today; track $index) {
      <p>{{ line }}</p>
    }
    @for (line of lines().later; track $index) {
      <p class="later">{{ line }}</p>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    p {
      font: var(--vrm-label);
    }
    .later {
      color: var(--vrm-text-soft);
    }
  `,
})
export class VrmDoseLines {
  readonly batchId = input.required<string>();

  private readonly ft = inject(FacilityTimeService);
  private readonly versions = inject(Store).selectSignal(PrescriptionsSelectors.selectVersions);
  protected readonly lines = computed(() => {
    this.ft.minute(); // what is planned begins while the page is open
    return doseLines(this.versions()[this.batchId()] ?? [], this.ft.createDateTime());
  });
}
