import { Component, Directive, input } from '@angular/core';
import { Control } from './control';

/** Below a control: what is wrong, else the hint. */
@Component({
  selector: 'vrm-field-note',
  host: { '[id]': 'of().noteId', '[class.error]': '!!of().error()' },
  template: `{{ of().error() || of().hint() }}
    @if (count()) {
      <span class="count">{{ count() }}</span>
    }`,
  styles: `
    :host {
      display: block;
      padding-top: var(--vrm-1);
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
    }
    :host(:empty) {
      display: none;
    }
    :host(.error) {
      color: var(--vrm-danger-ink);
    }
    .count {
      float: right;
      padding-left: var(--vrm-2);
      color: var(--vrm-text-soft);
    }
  `,
})
export class VrmFieldNote {
  readonly of = input.required<Control<any>>();
  readonly count = input('');
}

/** The frame of a control that is written into: its label on the edge, its note below. */
@Component({
  selector: 'vrm-field',
  imports: [VrmFieldNote],
  template: `
    <div class="field" [class.invalid]="of().error()" [class.off]="of().disabled()">
      <label [for]="of().id + part()">
        {{ label() ?? of().label() }}
        @if (of().required()) {
          <span aria-hidden="true">*</span>
        }
      </label>
      <ng-content />
    </div>
    @if (!part()) {
      <vrm-field-note [of]="of()" [count]="count()" />
    }
  `,
  styleUrl: './field.css',
})
export class VrmField {
  readonly of = input.required<Control<any>>();
  /** How much of the room is taken: "12 / 70" */
  readonly count = input('');
  /** Names a further input of the same control, which has a label of its own. */
  readonly part = input('');
  readonly label = input<string>();
}

/** Ties an input element to its control: `<input [vrmInput]="this">`. */
@Directive({
  selector: 'input[vrmInput], textarea[vrmInput]',
  host: {
    '[id]': 'vrmInput().id + part()',
    '[disabled]': 'vrmInput().disabled()',
    '[attr.aria-required]': 'vrmInput().required() || null',
    '[attr.aria-invalid]': '!!vrmInput().error() || null',
    '[attr.aria-describedby]': 'vrmInput().noteId',
    '(blur)': 'vrmInput().touch.emit()',
  },
})
export class VrmInput {
  readonly vrmInput = input.required<Control<any>>();
  readonly part = input('');
}
