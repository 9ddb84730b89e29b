/*
 * Wraps a native button as a checkbox that works alone or as a control of a signal form. The
 * checked state lives in a model, so the owner and a tap can both change it, and the look follows
 * from `aria-checked` in the styles. Leaving the button reports a touch.
 */
import { Component, input, model, output } from '@angular/core';
import { FormCheckboxControl } from '@angular/forms/signals';
import { VrmIcon } from '../components/icon';
import type { IconName } from '../components/icon-names';
import type { PaletteColor } from './palette';

/**
 * A round checkbox with a letter or an icon, such as a day of the week: `<vrm-checkbox
 * label="Monday">M</vrm-checkbox>`.
 */
@Component({
  selector: 'vrm-checkbox',
  imports: [VrmIcon],
  template: `
    <button
      type="button"
      role="checkbox"
      [attr.aria-checked]="checked()"
      [attr.aria-label]="label()"
      [class]="'ion-color-' + color()"
      [disabled]="disabled()"
      [title]="label()"
      (blur)="touch.emit()"
      (click)="toggle()"
    >
      <span>
        @if (icon(); as icon) {
          <vrm-icon [name]="icon" />
        } @else {
          <ng-content />
        }
      </span>
    </button>
  `,
  styles: `
    :host {
      display: inline-block;
    }
    /* The circle may be small, but the area to tap is not. */
    button {
      display: grid;
      place-items: center;
      width: var(--vrm-target);
      height: var(--vrm-target);
      padding: 0;
      border: 0;
      border-radius: 50%;
      background: none;
      cursor: pointer;
    }
    span {
      display: grid;
      place-items: center;
      width: 40px;
      height: 40px;
      border: 1px solid var(--vrm-control-edge);
      border-radius: 50%;
      background: var(--vrm-card);
      color: var(--vrm-ink);
      font: var(--vrm-label);
    }
    [aria-checked='true'] span {
      border-color: var(--vrm-ink);
      background: var(--vrm-ink);
      color: #fff;
    }
    button:disabled {
      opacity: 0.5;
      cursor: default;
    }
  `,
})
export class VrmCheckboxComponent implements FormCheckboxControl {
  readonly checked = model(false);
  /**
   * Passed to the native button, which then fires no click, so `toggle` needs no check of its own.
   */
  readonly disabled = input(false);
  readonly touch = output<void>();
  /**
   * Required because the visible content may be a single letter or an icon. It is both the
   * accessible name and the tooltip.
   */
  readonly label = input.required<string>();
  /**
   * Takes the place of the projected content if set.
   */
  readonly icon = input<IconName>();
  readonly color = input<PaletteColor>('primary');
  /**
   * Fires only when the user toggles, not when the owner sets `checked`.
   */
  readonly changed = output<boolean>();

  protected toggle() {
    // Must come before the emit below, which reads the new value back from the model.
    this.checked.update((checked) => !checked);
    this.changed.emit(this.checked());
  }
}
