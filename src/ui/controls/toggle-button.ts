/*
 * Draws one button per offered option and marks the one whose id equals the value as pressed. A
 * click goes through `choose`, which updates the value first and then emits it. The layout depends
 * on the summed name lengths plus 3 per option: three names of 12 characters give 45, over 40, so
 * they are stacked, while three of 10 give 39 and stay side by side.
 */
import { Component, computed, input, model, output } from '@angular/core';
import { Control } from './control';
import { VrmFieldNote } from './field';
import { Option } from './option';

/** Selects one of a few options, all visible at once. */
@Component({
  selector: 'vrm-toggle-button',
  imports: [VrmFieldNote],
  template: `
    @if (label()) {
      <div class="label" [id]="id + '-label'">
        {{ label() }}
        @if (required()) {
          <span aria-hidden="true">*</span>
        }
      </div>
    }
    <div
      class="segment"
      role="group"
      [class.stacked]="stacked()"
      [class.wrong]="error()"
      [attr.aria-labelledby]="label() ? id + '-label' : null"
      [attr.aria-describedby]="noteId"
    >
      @for (option of offered(); track option.id) {
        <button
          type="button"
          [disabled]="disabled() || option.disabled"
          [attr.aria-pressed]="option.id === value()"
          (click)="choose(option.id)"
          (blur)="touch.emit()"
        >
          {{ option.name }}
        </button>
      }
    </div>
    <vrm-field-note [of]="this" />
  `,
  styleUrl: './choice.css',
})
export class VrmToggleButtonComponent<Id = any> extends Control<Id | null> {
  readonly value = model<Id | null>(null);
  readonly options = input.required<readonly Option<Id>[]>();
  /** Tapping the chosen option again clears the value. */
  readonly unselectable = input(false);
  readonly vrmChange = output<{ value: Id | null }>();

  /**
   * An unlisted option is still offered while it is the current value, so a stored choice stays
   * visible. Once another is chosen, it disappears.
   */
  protected readonly offered = computed(() =>
    this.options().filter(({ id, unlisted }) => !unlisted || id === this.value()),
  );
  /** Long texts are stacked, short ones are side by side. */
  protected readonly stacked = computed(
    () => this.options().reduce((width, { name }) => width + name.length + 3, 0) > 40,
  );

  protected choose(id: Id) {
    // Without `unselectable`, a second tap changes and emits nothing.
    if (id === this.value() && !this.unselectable()) return;
    this.value.set(id === this.value() ? null : id);
    this.vrmChange.emit({ value: this.value() });
  }
}
