/*
 * Puts a help button behind projected text and shows the explanation as a tooltip. The button
 * takes its accessible name from the text content of the label, so screen readers hear what it is
 * about. Touch gestures of the tooltip are off, and a click opens it instead, which works without
 * hovering.
 */
import { Component, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { VrmIcon } from '../../../ui/components/icon';

/** A text with a button that explains it. */
@Component({
  selector: 'vrm-help',
  imports: [MatTooltip, VrmIcon],
  template: `
    <span #label><ng-content /></span>
    <button
      #tip="matTooltip"
      type="button"
      matTooltipTouchGestures="off"
      [attr.aria-label]="'About: ' + label.textContent"
      [matTooltip]="text()"
      (click)="tip.show()"
    >
      <vrm-icon name="help-circle-outline" />
    </button>
  `,
  styles: `
    button {
      display: inline-grid;
      place-items: center;
      width: var(--vrm-target);
      height: 24px;
      margin: 0 calc(-1 * var(--vrm-2));
      padding: 0;
      border: 0;
      background: none;
      color: var(--vrm-text-soft);
      vertical-align: -6px;
      cursor: pointer;
    }
    vrm-icon {
      width: 20px;
      height: 20px;
    }
  `,
})
export class VrmHelp {
  /**
   * The explanation in the tooltip. The label itself is the projected content.
   */
  readonly text = input.required<string>();
}
