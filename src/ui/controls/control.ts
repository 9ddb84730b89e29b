import { Directive, ElementRef, inject, input, ModelSignal, output } from '@angular/core';
import { FormValueControl, ValidationError } from '@angular/forms/signals';
import { shownError } from '../components/error';

let count = 0;

/**
 * The base of all our controls. Use them in a form with `[formField]`, which sets the inputs from `required` on, or
 * alone with `[(value)]`. Values are those of records; the control formats them for people.
 */
@Directive()
export abstract class Control<V> implements FormValueControl<V> {
  abstract readonly value: ModelSignal<V>;
  readonly label = input('');
  readonly hint = input('');

  readonly required = input(false);
  readonly disabled = input(false);
  readonly touched = input(false);
  readonly errors = input<readonly ValidationError.WithOptionalFieldTree[]>([]);
  readonly touch = output<void>();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly id = `vrm-control-${++count}`;
  readonly noteId = `${this.id}-note`;
  /**
   * What is wrong with a text that is no value, such as half a date. Forms add it to `errors`. A control that contains this
   * one has to do so itself, or its form would save the value from before: see `VrmCountStepper`.
   */
  readonly textErrors: () => readonly ValidationError[] = () => [];
  readonly error = shownError(() => ({
    touched: this.touched,
    errors: () => (this.errors().length ? this.errors() : this.textErrors()),
  }));

  /** Forms call this to go to their first error. */
  focus() {
    this.host.querySelector<HTMLElement>(':is(input, textarea, button):not(:disabled)')?.focus();
  }
}
