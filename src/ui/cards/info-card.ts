import { Component, EventEmitter, input, Output } from '@angular/core';
import type { PermissionIds } from '../../store/session/permission.service';
import { VrmIcon } from '../components/icon';
import type { IconName } from '../components/icon-names';
import { VrmPermissionDirective } from '../directives/permission';

/**
 * A card with a title and, if somebody listens to `buttonClicked`, a button beside it; one marked `info-card-button`
 * takes its place. What is marked `info-card-empty-state` shows while the card holds nothing else.
 */
@Component({
  selector: 'vrm-info-card',
  imports: [VrmIcon, VrmPermissionDirective],
  // without this, the browser would show the title of the card wherever the mouse rests on it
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
    <div class="body"><ng-content /></div>
    <div class="empty"><ng-content select="[info-card-empty-state]" /></div>
  `,
  styles: `
    :host {
      display: block;
      min-width: 0;
    }
    .empty {
      padding: 0 var(--vrm-4) var(--vrm-4);
    }
    .empty:empty,
    .body:has(> *) + .empty {
      display: none;
    }
  `,
})
export class VrmInfoCardComponent {
  readonly title = input('');
  readonly icon = input<IconName>('dots-vertical');
  /** What the button does, before the title of the card: "Edit" makes "Edit Basic Information". */
  readonly buttonLabel = input('More about');
  /** Who may not do it sees no button. */
  readonly buttonPermission = input<PermissionIds>();
  readonly buttonTestId = input<string>();
  // `output()` does not tell whether anybody listens
  @Output() readonly buttonClicked = new EventEmitter<Event>();
}
