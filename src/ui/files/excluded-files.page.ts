/*
 * Shows a table in a modal with one row per excluded file: its name, its size and the reasons. The
 * caller passes the files in, and nothing is handed back, since both the frame's close event and
 * the Ok button close the modal without a value. Rows are tracked by index, so two files of the
 * same name don't collide. Reasons are tracked by their text, so they should differ within one
 * file.
 */
import { Component, inject, input } from '@angular/core';
import { VrmModalFrame } from '../overlay/modal-frame';
import { VerimoModal } from '../overlay/verimo-modal';
import { FileSizePipe } from '../pipes/text-pipes';
import type { ExcludedFile } from './file-rules';

/** Lists the files that were not added, with the reasons. */
@Component({
  selector: 'vrm-excluded-files-page',
  imports: [FileSizePipe, VrmModalFrame],
  host: { class: 'ion-page' },
  template: `
    <vrm-modal-frame title="Files Excluded" (closeClicked)="shown.close()">
      <p class="about">
        The following files could not be added for one reason or another. Check the report below for specific reasons.
      </p>
      <table>
        <thead>
          <tr>
            <th scope="col">Filename</th>
            <th scope="col">Reason</th>
          </tr>
        </thead>
        <tbody>
          @for (excluded of files(); track $index) {
            <tr>
              <td>
                {{ excluded.file.name }}<br /><small>{{ excluded.file.size | fileSize }}</small>
              </td>
              <td>
                @for (reason of excluded.reasons; track reason) {
                  <p>{{ reason }}</p>
                }
              </td>
            </tr>
          }
        </tbody>
      </table>
      <button frame-action type="button" class="button button-main" (click)="shown.close()">Ok</button>
    </vrm-modal-frame>
  `,
  styles: `
    .about {
      padding: var(--vrm-4);
    }
    table {
      width: 100%;
      border-collapse: collapse;
    }
    :is(th, td) {
      padding: var(--vrm-2) var(--vrm-4);
      border-top: 1px solid var(--vrm-edge);
      text-align: start;
      vertical-align: top;
      overflow-wrap: anywhere;
    }
    :is(th, td):last-child {
      width: 55%;
    }
    :is(th, small) {
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
    }
  `,
})
export default class VrmExcludedFilesPage {
  /**
   * Required, and expected to be filled: an empty list would leave only the introduction and the
   * table's head.
   */
  readonly files = input.required<readonly ExcludedFile[]>();
  /**
   * The modal this page is displayed in, which the template uses to close itself.
   */
  protected readonly shown = inject(VerimoModal);
}
