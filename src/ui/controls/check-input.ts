/*
 * Binds a labeled checkbox to a value that may also be `null`, with a note for the field below.
 */
import { Component, model } from '@angular/core';
import { Control } from './control';
import { VrmFieldNote, VrmInput } from './field';

/** A checkbox. `null` counts as "No". */
@Component({
  selector: 'vrm-check-input',
  imports: [VrmFieldNote, VrmInput],
  template: `
    <label class="line">
      <input type="checkbox" [vrmInput]="this" [checked]="value()" (change)="value.set($any($event.target).checked)" />
      <span>{{ label() }}</span>
    </label>
    <vrm-field-note [of]="this" />
  `,
  styleUrl: './choice.css',
})
export class VrmCheckInput extends Control<boolean | null> {
  /**
   * A `null` is drawn unchecked and stays `null` until the user changes the box, which writes
   * `true` or `false`.
   */
  readonly value = model<boolean | null>(false);
}
