import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { dosesByInstructions } from '../../../core/doses/dose-lines';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { PrescriptionsSelectors } from '../../../store/medications/prescriptions';

/** What a resident takes today, and below that what is planned: "from Jan 8: 10 mg daily at 8:00 AM". */
@Component({
  selector: 'vrm-dose-lines',
  template: `
    @for (part of parts(); track $index) {
      @for (line of part.lines; track $index) {
        <p class="dose" [class.later]="line.isLater">{{ line.text }}</p>
      }
      @if (part.instructions) {
        <p>{{ part.instructions }}</p>
      }
    }
  `,
  styles: `
    :host {
      display: block;
    }
    .dose {
      font: var(--vrm-label);
    }
    p:not(.dose) + .dose {
      margin-top: var(--vrm-1);
    }
    .later {
      color: var(--vrm-text-soft);
    }
  `,
})
export class VrmDoseLines {
  readonly batchId = input.required<string>();
  /** The instructions that apply now. With them, those of each dose stand below it. */
  readonly instructions = input<string | null>();

  private readonly ft = inject(FacilityTimeService);
  private readonly versions = inject(Store).selectSignal(PrescriptionsSelectors.selectVersions);
  protected readonly parts = computed(() => {
    this.ft.minute(); // what is planned begins while the page is open
    return dosesByInstructions(this.versions()[this.batchId()] ?? [], this.ft.createDateTime(), this.instructions());
  });
}
