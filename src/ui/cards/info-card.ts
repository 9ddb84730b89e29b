import { Component, EventEmitter, input, Output } from '@angular/core';
import type { PermissionIds } from '../../store/session/permission.service';
import { VrmIcon } from '../components/icon';
import type { IconName } from '../components/icon-names';
import { VrmPermissionDirective } from '../directives/permission';

/**
 * A card with a title. It has a button if somebody listens to `buttonClicked`; an element marked `info-card-button`
 * replaces that button.
 */
@Component({
  selector: 'vrm-info-card',
  imports: [VrmIcon, VrmPermissionDirective],
  // removes the attribute, which browsers would show as a tooltip all over the card
  host: { class: 'card', '[attr.title]': 'null' },
  template: `
    <div class="card-head">
      <ng-content select="[info-card-title]">
        <h2>{{ title() }}</h2>
      </ng-content>
      <ng-content select="[info-card-button]">
        @if (buttonClicked.observed) {
          <button
            *vrmPermission="buttonPermission()"
            type="button"
            class="icon-button"
            [attr.aria-label]="buttonLabel() + ' ' + title()"
            [attr.data-testid]="buttonTestId()"
            (click)="buttonClicked.emit($event)"
          >
            <vrm-icon [name]="icon()" />
          </button>
        }
      </ng-content>
    </div>
    <ng-content />
  `,
  styles: `
    :host {
      display: block;
      min-width: 0;
    }
  `,
})
export class VrmInfoCardComponent {
  readonly title = input('');
  readonly icon = input<IconName>('dots-vertical');
  /** What the button does. The card's title follows: "Edit" becomes "Edit Basic Information". */
  readonly buttonLabel = input('More options for');
  /** Without this permission, the button is hidden. */
  readonly buttonPermission = input<PermissionIds>();
  readonly buttonTestId = input<string>();
  // a plain `EventEmitter`, because `output()` can't tell whether anybody listens
  @Output() readonly buttonClicked = new EventEmitter<Event>();
}
