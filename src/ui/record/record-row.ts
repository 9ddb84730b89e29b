import { Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { FacilityDateTimePipe } from '../pipes/date-pipes';

/**
 * One line of the record: what it is about (`row-title`) leads to more, with the filters of this page. Before it stands
 * a button or an icon (`row-start`), behind it the moment; pills and all else follow below.
 */
@Component({
  selector: 'vrm-record-row',
  imports: [FacilityDateTimePipe, RouterLink],
  template: `
    <ng-content select="[row-start]" />
    <div class="main">
      <a class="target" queryParamsHandling="preserve" [routerLink]="link()"><ng-content select="[row-title]" /></a>
      <ng-content />
      <div class="tags"><ng-content select="vrm-pill" /></div>
    </div>
    @if (at(); as at) {
      <time [attr.datetime]="at">
        {{ at | facilityDateTime: 'DAY_DATE_SHORT' }}
        <b>{{ at | facilityDateTime: 'TIME_12' }}</b>
      </time>
    }
  `,
  styleUrl: './record-row.css',
})
export class VrmRecordRow {
  readonly link = input.required<readonly unknown[]>();
  readonly at = input<string | null>();
}
