/*
 * A text field that parses its content into a number or null on every input. `typed` holds the
 * text and `value` the last usable result. Text that is no number gives an error and leaves
 * `value` unchanged, so whoever reads `value` must look at `textErrors` as well.
 */
import { Component, input, model } from '@angular/core';
import { transformedValue } from '@angular/forms/signals';
import { readCommas } from '../../core/doses/exact';
import { Control } from './control';
import { VrmField, VrmInput } from './field';

/**
 * Accepts "5.", ".5" and "-2.5", but not "." or "1e3", although `Number` would take the latter.
 */
const IS_NUMBER = /^[+-]?(\d+\.?\d*|\.\d+)$/;

/** Not `type="number"`: there the mouse wheel changes the value, and letters disappear without an error. */
@Component({
  selector: 'vrm-number-input',
  imports: [VrmField, VrmInput],
  template: `
    <vrm-field [of]="this">
      <input
        [vrmInput]="this"
        type="text"
        autocomplete="off"
        [inputMode]="integer() ? 'numeric' : 'decimal'"
        [placeholder]="placeholder()"
        [value]="typed()"
        (change)="typed.set(readCommas(typed()))"
        (input)="typed.set($any($event.target).value)"
      />
      @if (unit()) {
        <span class="unit">{{ unit() }}</span>
      }
      <ng-content />
    </vrm-field>
  `,
  styleUrl: './input.css',
})
export class VrmNumberInput extends Control<number | null> {
  readonly value = model<number | null>(null);
  readonly unit = input('');
  readonly placeholder = input('');
  readonly integer = input(false);

  /**
   * A template reaches only members of its class, not imports.
   */
  protected readonly readCommas = readCommas;
  protected readonly typed = transformedValue<number | null, string>(this.value, {
    format: (value) => value?.toString() ?? '',
    parse: (typed) => {
      const text = readCommas(typed.trim());
      if (!text) return { value: null };
      return IS_NUMBER.test(text)
        ? { value: Number(text) }
        : { error: { kind: 'number', message: 'Must be a number' } };
    },
  });
  /**
   * The height input reads these to tell unusable text from an unchanged number.
   */
  override readonly textErrors = () => this.typed.parseErrors();
}
