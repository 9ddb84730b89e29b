/*
 * Lays out one file as a row: an icon chosen from its type, then its name above its formatted
 * size, then whatever the parent projects, usually buttons. It holds no state and does no loading,
 * so the parent supplies all the values.
 */
import { Component, input } from '@angular/core';
import { FileSizePipe } from '../pipes/text-pipes';
import { VrmFileIconComponent } from './file-icon';

/** A file in a list: icon, name and size. The content goes to the end of the row. */
@Component({
  selector: 'vrm-file-item',
  imports: [FileSizePipe, VrmFileIconComponent],
  host: { class: 'row' },
  template: `
    <vrm-file-icon [type]="type()" />
    <div class="row-text">
      <b>{{ name() }}</b>
      <span>{{ size() | fileSize }}</span>
    </div>
    <div class="buttons"><ng-content /></div>
  `,
  styles: `
    /* long names get a line of their own on phones */
    .row-text {
      flex-basis: 12rem;
    }
    b {
      overflow-wrap: anywhere;
    }
    .buttons {
      display: flex;
      align-items: center;
      gap: var(--vrm-2);
      margin-left: auto;
    }
    .buttons > ::ng-deep :is(vrm-menu-button, .icon-button):last-child {
      margin-right: calc((24px - var(--vrm-target)) / 2);
    }
  `,
})
export class VrmFileItemComponent {
  readonly name = input.required<string>();
  readonly size = input<number | string | null>();
  /**
   * A kind such as "pdf" or a MIME type. Without it the row shows the general document icon.
   */
  readonly type = input<string | null>();
}
