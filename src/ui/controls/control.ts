import { Directive, ElementRef, inject, input, ModelSignal, output } from '@angular/core';
import { FormValueControl, ValidationError } from '@angular/forms/signals';
import { shownError } from '../components/error';

let count = 0;

/**
 * What all our controls share. Each stands in a form with `[formField]`, which feeds the inputs from `required` on, or
 * alone with `[(value)]`. Values are those of records: the control knows how people write them.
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
  readonly error = shownError(() => this);

  /** A form goes to its first mistake with this. */
  focus() {
    this.host.querySelector<HTMLElement>(':is(input, textarea, button):not(:disabled)')?.focus();
  }
}
