/*
 * Renders a short text with an optional icon, in one of a fixed set of colors. The color name is
 * looked up in a table of classes, whose keys are also the type that callers may use.
 */
import { Component, computed, input } from '@angular/core';
import { VrmIcon } from '../components/icon';
import type { IconName } from '../components/icon-names';

const LOOKS = {
  plain: '',
  primary: 'pill-area',
  success: 'pill-given',
  warning: 'pill-warning',
  danger: 'pill-danger',
  'danger-quiet': 'pill-danger-quiet',
  dark: 'pill-dark',
} as const;
export type PillColor = keyof typeof LOOKS;

/** Describes a record in a word or two. */
@Component({
  selector: 'vrm-pill',
  imports: [VrmIcon],
  template: `
    <span class="pill" [class]="look()">
      @if (icon(); as icon) {
        <vrm-icon [name]="icon" />
      }
      {{ shown() }}
    </span>
  `,
  styles: `
    :host {
      display: inline-flex;
      min-width: 0;
    }
    .pill {
      white-space: normal;
    }
  `,
})
export class VrmPillComponent {
  readonly text = input.required<string>();
  readonly color = input<PillColor>('plain');
  readonly icon = input<IconName>();
  /** Shows "in progress" as "In Progress". */
  readonly format = input(true);

  protected readonly look = computed(() => LOOKS[this.color()]);
  /**
   * Raises only the first character of each word and leaves the rest alone. Turn `format` off for
   * phrases: "Due tomorrow" would become "Due Tomorrow".
   */
  protected readonly shown = computed(() =>
    this.format() ? this.text().replace(/(^| )\S/g, (start) => start.toUpperCase()) : this.text(),
  );
}
