import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, Directive, input } from '@angular/core';
import { VrmIcon } from '../components/icon';
import { Control } from './control';

/** Below a control: its error, or else its hint. */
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

/** More characters than this need two lines on a phone, which would cover the text in the field. */
const LONGEST_ON_BORDER = 40;

/** The frame of a text-like control: the label on its border, the note below. A long question stands above. */
@Component({
  selector: 'vrm-field',
  imports: [NgTemplateOutlet, VrmFieldNote, VrmIcon],
  template: `
    <ng-template #name>
      <label [for]="of().id + piece()">
        {{ text() }}
        @if (of().required()) {
          <span aria-hidden="true">*</span>
        }
      </label>
    </ng-template>
    @if (isLong()) {
      <ng-container [ngTemplateOutlet]="name" />
    }
    <div class="field" [class.invalid]="of().error()" [class.off]="of().disabled()">
      @if (!isLong()) {
        <ng-container [ngTemplateOutlet]="name" />
      }
      <ng-content />
      @if (clearable() && of().value() && !of().disabled()) {
        <button type="button" class="icon-button" [attr.aria-label]="'Clear ' + of().label()" (click)="clear()">
          <vrm-icon name="close" />
        </button>
      }
    </div>
    @if (!piece()) {
      <vrm-field-note [of]="of()" [count]="count()" />
    }
  `,
  styleUrl: './field.css',
})
export class VrmField {
  readonly of = input.required<Control<any>>();
  /** Characters used: "12 / 70" */
  readonly count = input('');
  /** Identifies an additional input of the same control, which has its own label. */
  readonly piece = input('');
  readonly label = input<string>();
  /** Shows a button that clears the field. */
  readonly clearable = input(false);

  protected readonly text = computed(() => this.label() ?? this.of().label());
  protected readonly isLong = computed(() => this.text().length > LONGEST_ON_BORDER);

  protected clear() {
    this.of().value.set(null);
    this.of().touch.emit();
  }
}

/** Connects an input element to its control: `<input [vrmInput]="this">`. */
@Directive({
  selector: 'input[vrmInput], textarea[vrmInput]',
  host: {
    '[id]': 'vrmInput().id + piece()',
    '[disabled]': 'vrmInput().disabled()',
    '[attr.aria-required]': 'vrmInput().required() || null',
    '[attr.aria-invalid]': '!!vrmInput().error() || null',
    '[attr.aria-describedby]': 'vrmInput().noteId',
    '(blur)': 'vrmInput().touch.emit()',
  },
})
export class VrmInput {
  readonly vrmInput = input.required<Control<any>>();
  readonly piece = input('');
}
