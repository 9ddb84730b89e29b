/*
 * A text field for an email address, tied by the id `known-emails` to a list of addresses stored
 * on the device. The ids are fixed, so a page can hold only one such field.
 */
import { Component, computed, inject, input } from '@angular/core';
import { FieldTree } from '@angular/forms/signals';
import { DeviceSettings } from '../../core/device/device-settings';
import { VrmTextField } from './text-field';

/** The email address of an account. Suggests addresses that signed in on this device before. */
@Component({
  selector: 'vrm-email-field',
  imports: [VrmTextField],
  template: `
    <vrm-text-field
      id="email"
      type="email"
      label="Email"
      autocomplete="username"
      list="known-emails"
      [field]="field()"
    />
    <datalist id="known-emails">
      @for (email of suggestions(); track email) {
        <option [value]="email"></option>
      }
    </datalist>
  `,
})
export class VrmEmailField {
  private readonly device = inject(DeviceSettings);
  readonly field = input.required<FieldTree<string>>();
  protected readonly suggestions = computed(() =>
    this.device.get('EMAILS_ON_THIS_DEVICE').filter((email) => email.includes(this.field()().value())),
  );
}
