import { Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { VrmRecordTime } from './record-time';

/**
 * A row of the record. Its title (`row-title`) links to the details and keeps the page's filters. `row-start` is a
 * button or an icon before it. The time is at the end; pills and other content are below.
 */
@Component({
  selector: 'vrm-record-row',
  imports: [RouterLink, VrmRecordTime],
  template: `
    <ng-content select="[row-start]" />
    <div class="main">
      <a class="target" queryParamsHandling="preserve" [routerLink]="link()"><ng-content select="[row-title]" /></a>
      <ng-content />
      <div class="tags"><ng-content select="vrm-pill" /></div>
    </div>
    @if (at(); as at) {
      <time [vrmAt]="at"></time>
    }
  `,
  styleUrl: './record-row.css',
})
export class VrmRecordRow {
  readonly link = input.required<readonly unknown[]>();
  readonly at = input<string | null>();
}
