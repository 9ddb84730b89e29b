import { Component, input, model } from '@angular/core';
import { Control } from './control';
import { VrmField, VrmInput } from './field';
import { pickerText } from './picker-text';
import { VrmPickerValue } from './picker-value';

/**
 * A time of day, stored as `14:30`. The device decides how it is displayed. The space in "11:40 PM" would open the browser's
 * clock, which swallows the "P".
 */
@Component({
  selector: 'vrm-time-input',
  imports: [VrmField, VrmInput, VrmPickerValue],
  template: `
    <vrm-field [clearable]="showClear()" [of]="this">
      <input
        #input
        type="time"
        [vrmInput]="this"
        [min]="earliest() ?? ''"
        [max]="latest() ?? ''"
        [class.empty]="!shown.text()"
        [vrmPickerValue]="shown.text()"
        (input)="shown.read(input)"
        (blur)="shown.read(input)"
        (keydown.space)="$event.preventDefault()"
      />
    </vrm-field>
  `,
  styleUrl: './input.css',
})
export class VrmTimeInputComponent extends Control<string | null> {
  readonly value = model<string | null>(null);
  override readonly label = input('Time');
  readonly earliest = input<string | null>();
  readonly latest = input<string | null>();
  readonly showClear = input(false);

  protected readonly shown = pickerText(this.value, {
    format: (value) => value,
    parse: (text) => text,
    error: 'Invalid time',
  });
}
