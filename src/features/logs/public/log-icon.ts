/*
 * Draws the icon that logDetails holds for a log type, centered in a round tint of 40 pixels that
 * does not shrink in a flex row. It renders no text of its own.
 */
import { Component, computed, input } from '@angular/core';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import { VrmIcon } from '../../../ui/components/icon';

/** The icon of a log type. Put its name beside it. */
@Component({
  selector: 'vrm-log-icon',
  imports: [VrmIcon],
  template: '<vrm-icon [name]="icon()" />',
  styles: `
    :host {
      display: inline-grid;
      flex: none;
      place-items: center;
      width: 40px;
      height: 40px;
      border-radius: 50%;
      background: var(--vrm-log-tint);
      color: var(--vrm-log-ink);
    }
  `,
})
export class VrmLogIconComponent {
  readonly logId = input.required<LogTypeId>();
  protected readonly icon = computed(() => logDetails[this.logId()].icon);
}
