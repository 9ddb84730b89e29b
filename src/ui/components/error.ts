import { Component, computed, input } from '@angular/core';
import type { FieldState, ValidationError } from '@angular/forms/signals';

type Words = (error: any) => string | undefined;

/** Default messages for each kind of error. Only a field's first error is shown. */
const WORDS: Record<string, Words> = {
  required: () => 'Required',
  min: ({ min }) => `Minimum is ${min}`,
  minLength: ({ minLength }) => `Minimum length is ${minLength}`,
  max: ({ max }) => `Maximum is ${max}`,
  maxLength: ({ maxLength }) => `Maximum length is ${maxLength}`,
  digits: () => 'Must be a whole number',
  email: () => 'Invalid email',
  emailNotFound: () => 'Email not found',
  invalidPassword: () => 'Invalid password',
  phoneNumber: () => 'Must be a valid phone number',
  customError: () => undefined,
  compare: () => 'Must match',
  medicationStrength: () => 'Invalid amount',
  equal: ({ value }) => `Must match ${value}`,
};
const KINDS = Object.keys(WORDS);

export function errorMessage(errors: readonly ValidationError[]) {
  const known = KINDS.map((kind) => errors.find((error) => error.kind === kind)).find(Boolean) ?? errors[0];
  return known?.message ?? (known && WORDS[known.kind]?.(known)) ?? '';
}

/** Shows the error of a field once the user has left it: `<p [vrmError]="form.name"></p>`. */
@Component({
  selector: '[vrmError]',
  host: { role: 'alert' },
  template: `{{ text() }}`,
  styles: `
    :host {
      color: var(--vrm-danger-ink);
      font: var(--vrm-small);
    }
  `,
})
export class VrmError {
  readonly vrmError = input.required<() => Pick<FieldState<unknown>, 'errors' | 'touched'>>();
  protected readonly text = computed(() => {
    const field = this.vrmError()();
    return field.touched() ? errorMessage(field.errors()) : '';
  });
}
