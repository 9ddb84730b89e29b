/*
 * Forwards a click on the visible button to a hidden file input, then splits the chosen files into
 * accepted and excluded ones and emits both.
 */
import { booleanAttribute, Component, computed, input, output } from '@angular/core';
import { expandAccept, splitAcceptedFiles, SplitFiles } from './file-rules';

/** Opens the device's file picker. Its content is the button's label. */
@Component({
  selector: 'vrm-file-browser-button',
  template: `
    <input #chooser hidden type="file" [accept]="accepted()" [multiple]="multiple()" (change)="choose(chooser)" />
    <button type="button" class="button button-outline" [disabled]="disabled()" (click)="chooser.click()">
      <ng-content />
    </button>
  `,
})
export class VrmFileBrowserButtonComponent {
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly multiple = input(false, { transform: booleanAttribute });
  readonly accept = input<string | null>();
  readonly maxSize = input<number | string | null>();
  readonly vrmChange = output<SplitFiles>();
  /**
   * The expanded form is for the browser's picker only; `choose` checks against `accept` as it was
   * given.
   */
  protected readonly accepted = computed(() => expandAccept(this.accept()));

  protected choose(chooser: HTMLInputElement) {
    // Has to run before the input is reset, because the reset drops its chosen files.
    this.vrmChange.emit(splitAcceptedFiles(chooser.files ?? [], { accept: this.accept(), maxSize: this.maxSize() }));
    // allows choosing the same file again after it was removed
    chooser.value = '';
  }
}
