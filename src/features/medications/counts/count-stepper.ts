import { Component, input, model, viewChild } from '@angular/core';
import { transformedValue } from '@angular/forms/signals';
import { VrmIcon } from '../../../ui/components/icon';
import { Control } from '../../../ui/controls/control';
import { VrmNumberInput } from '../../../ui/controls/number-input';

/** A number with buttons, for values that are mostly right or off by one or two. */
@Component({
  selector: 'vrm-count-stepper',
  imports: [VrmIcon, VrmNumberInput],
  template: `
    <button type="button" class="icon-button" [attr.aria-label]="'One less: ' + label()" (click)="step(-1)">
      <vrm-icon name="minus" />
    </button>
    <vrm-number-input
      [errors]="errors()"
      [label]="label()"
      [required]="required()"
      [touched]="touched()"
      [value]="number()"
      (input)="number.set(field().value())"
      (touch)="touch.emit()"
    />
    <button type="button" class="icon-button" [attr.aria-label]="'One more: ' + label()" (click)="step(1)">
      <vrm-icon name="plus" />
    </button>
  `,
  styles: `
    :host {
      display: flex;
      align-items: flex-start;
      justify-content: center;
      gap: var(--vrm-3);
    }
    vrm-number-input {
      width: 9rem;
      font: var(--vrm-figure);
    }
    .icon-button {
      width: 56px;
      height: 56px;
      border: 1px solid var(--vrm-control-edge);
      background: var(--vrm-card);
    }
  `,
})
export class VrmCountStepper extends Control<number | null> {
  readonly value = model<number | null>(null);
  /** What the buttons start from while the field is empty. Until it is known, they do nothing. */
  readonly from = input<number>();
  protected readonly field = viewChild.required(VrmNumberInput);
  /** "3O" is no 3: the form waits until it is a number. */
  protected readonly number = transformedValue<number | null, number | null>(this.value, {
    format: (value) => value,
    parse: (value) => {
      const error = this.field().textErrors();
      return error.length ? { error } : { value };
    },
  });

  /** Not the button before it, which would change the number. */
  override focus() {
    this.field().focus();
  }

  protected step(by: 1 | -1) {
    const before = this.value() ?? this.from();
    if (before !== undefined) this.value.set(Math.max(0, before + by));
  }
}
