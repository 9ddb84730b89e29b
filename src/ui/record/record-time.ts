import { Component, input } from '@angular/core';
import { FacilityDateTimePipe } from '../pipes/date-pipes';

/** The day and below it the time of a record, at the end of its row: `<time [vrmAt]="log.recordAt"></time>`. */
@Component({
  selector: 'time[vrmAt]',
  imports: [FacilityDateTimePipe],
  host: { '[attr.datetime]': 'vrmAt()' },
  template: `
    {{ vrmAt() | facilityDateTime: 'DAY_DATE' }}
    <b>{{ vrmAt() | facilityDateTime: 'TIME_12' }}</b>
  `,
  styles: `
    :host {
      display: grid;
      align-content: start;
      justify-items: end;
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
      font-variant-numeric: tabular-nums;
      line-height: 1.5rem;
      white-space: nowrap;
    }
    b {
      color: var(--vrm-text);
      font-weight: 600;
    }
  `,
})
export class VrmRecordTime {
  readonly vrmAt = input.required<string>();
}
