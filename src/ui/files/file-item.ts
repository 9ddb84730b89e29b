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
    <ng-content />
  `,
  styles: `
    b {
      overflow-wrap: anywhere;
    }
  `,
})
export class VrmFileItemComponent {
  readonly name = input.required<string>();
  readonly size = input<number | string | null>();
  readonly type = input<string | null>();
}
