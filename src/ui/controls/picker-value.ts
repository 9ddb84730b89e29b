import { Directive, effect, ElementRef, inject, input } from '@angular/core';

/**
 * The text of a browser's own date or time input. What somebody types there is never written back: on a slow device, the
 * next key may be pressed before the page is drawn, and the half-typed day would be lost.
 */
@Directive({ selector: 'input[vrmPickerValue]', host: { '(input)': 'read()', '(keyup)': 'tellIfEmptied()' } })
export class VrmPickerValue {
  readonly vrmPickerValue = input.required<string>();

  private readonly element = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;
  /** The last whole text in the field, typed or written. */
  private last = '';

  constructor() {
    effect(() => {
      const text = this.vrmPickerValue();
      if (text !== this.last) this.element.value = this.last = text;
    });
  }

  protected read() {
    if (!this.element.validity?.badInput) this.last = this.element.value;
  }

  /** When the last part of a date is deleted, the browser says nothing. */
  protected tellIfEmptied() {
    const { value, validity } = this.element;
    if (this.last && !value && !validity?.badInput) this.element.dispatchEvent(new Event('input', { bubbles: true }));
  }
}
