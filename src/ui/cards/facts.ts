import { Component, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { VrmIcon } from '../components/icon';
import type { IconName } from '../components/icon-names';

/**
 * A label and its value in a card: `<vrm-info-card-item label="Eye Color">Blue</vrm-info-card-item>`. Without a value
 * it shows a dash.
 */
@Component({
  selector: 'vrm-info-card-item',
  template: `
    <span class="label">{{ label() }}</span>
    <div class="value"><ng-content /></div>
  `,
  styleUrl: './facts.css',
})
export class VrmInfoCardItemComponent {
  readonly label = input.required<string>();
}

/** A single value with its label above. */
@Component({
  selector: 'vrm-info-block',
  imports: [MatTooltip, VrmIcon],
  template: `
    <span class="label">
      {{ label() }}
      @if (tooltip(); as tooltip) {
        <button type="button" class="icon-button" [attr.aria-label]="'About ' + label()" [matTooltip]="tooltip">
          <vrm-icon name="help-circle-outline" />
        </button>
      }
    </span>
    <div class="value"><ng-content /></div>
  `,
  styleUrl: './facts.css',
})
export class VrmInfoBlockComponent {
  readonly label = input.required<string>();
  readonly tooltip = input('');
}

/** An icon and a few words, for a line of several. */
@Component({
  selector: 'vrm-indicator',
  imports: [VrmIcon],
  template: `
    <vrm-icon [name]="icon()" />
    {{ label() }}
  `,
  styleUrl: './facts.css',
})
export class VrmIndicatorComponent {
  readonly icon = input.required<IconName>();
  readonly label = input.required<string | number>();
}
