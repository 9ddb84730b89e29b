import { Component, computed, input } from '@angular/core';
import { FieldTree, FormField } from '@angular/forms/signals';

/** A text field with its label and error. Its content is shown as buttons inside the field. */
@Component({
  selector: 'vrm-text-field',
  imports: [FormField],
  // the id belongs to the input inside
  host: { '[attr.id]': 'null' },
  template: `
    <div class="field" [class.invalid]="isWrong()">
      <label [for]="id()">{{ label() }}</label>
      <input
        [id]="id()"
        [type]="type() === 'email' ? 'text' : type()"
        [attr.inputmode]="type() === 'email' ? 'email' : null"
        [autocomplete]="autocomplete()"
        [attr.list]="list()"
        [formField]="field()"
        [attr.aria-invalid]="isWrong()"
        [attr.aria-describedby]="id() + '-error'"
        [autocapitalize]="autocapitalize()"
        spellcheck="false"
        (change)="trim()"
      />
      <ng-content />
    </div>
    <p class="error" [id]="id() + '-error'">{{ isWrong() ? field()().errors()[0]?.message : '' }}</p>
  `,
  styleUrl: './text-field.css',
})
export class VrmTextField {
  readonly field = input.required<FieldTree<string>>();
  readonly id = input.required<string>();
  readonly label = input.required<string>();
  readonly type = input('text');
  readonly autocomplete = input<AutoFill>('off');
  readonly autocapitalize = input('off');
  /** Id of a `datalist` with suggestions. */
  readonly list = input<string>();

  /** Spaces around an address are removed when the field is left. Browsers do so while it is typed, and lose the cursor. */
  protected trim() {
    if (this.type() === 'email') this.field()().value.update((text) => text.trim());
  }

  protected readonly isWrong = computed(() => this.field()().touched() && this.field()().invalid());
}
