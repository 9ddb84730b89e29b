import { Component, input, linkedSignal, signal } from '@angular/core';
import type { ValidationError } from '@angular/forms/signals';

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

interface Visited {
  readonly touched: () => boolean;
  readonly errors: () => readonly ValidationError[];
}

const isPressing = signal(false);
addEventListener('pointerdown', () => isPressing.set(true), true);
for (const end of ['pointerup', 'pointercancel'])
  addEventListener(end, () => setTimeout(() => isPressing.set(false)), true); // the click comes first

/**
 * What is wrong with a field, once the user has left it. A press on a button leaves the field, too: the message waits
 * for its end, or it would push the button away and the click would be lost.
 */
export const shownError = (field: () => Visited) =>
  linkedSignal<{ message: string; waits: boolean }, string>({
    source: () => ({ message: field().touched() ? errorMessage(field().errors()) : '', waits: isPressing() }),
    computation: ({ message, waits }, previous) => (waits && previous ? previous.value : message),
  }).asReadonly();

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
  readonly vrmError = input.required<() => Visited>();
  protected readonly text = shownError(() => this.vrmError()());
}
