import { NgTemplateOutlet } from '@angular/common';
import { booleanAttribute, Component, EventEmitter, input, output, Output } from '@angular/core';
import { RouterLink } from '@angular/router';
import { breakable } from '../components/html';
import { VrmIcon } from '../components/icon';
import type { IconName } from '../components/icon-names';
import { MenuOption, VrmMenuButtonComponent } from './menu-button';

/**
 * The standard row: a title, a second line, pills (`row-pill`), more content below, and a menu. The whole row can be
 * tapped: it opens `link` or `href`, or emits `(itemClick)`. It starts with an icon, or with a picture marked `row-start`; small
 * signs after the title are marked `row-title-end`.
 */
@Component({
  selector: 'vrm-general-list-item',
  imports: [NgTemplateOutlet, RouterLink, VrmIcon, VrmMenuButtonComponent],
  // removes the attribute, which browsers would show as a tooltip
  host: { '[attr.title]': 'null' },
  template: `
    @if (icon(); as icon) {
      <vrm-icon class="sign" [name]="icon" />
    }
    <ng-content select="[row-start]" />
    <div class="main">
      <div class="row-text">
        @if (link(); as link) {
          <a class="target" [routerLink]="link"><ng-container [ngTemplateOutlet]="name" /></a>
        } @else if (href(); as href) {
          <a class="target" [attr.href]="href"><ng-container [ngTemplateOutlet]="name" /></a>
        } @else if (itemClick.observed) {
          <button type="button" class="target" (click)="itemClick.emit($event)">
            <ng-container [ngTemplateOutlet]="name" />
          </button>
        } @else {
          <ng-container [ngTemplateOutlet]="name" />
        }
        @if (subtitle()) {
          <span [innerHTML]="breakable(subtitle())"></span>
        }
      </div>
      <div class="tags"><ng-content select="[row-pill], vrm-pill" /></div>
      <div class="more"><ng-content /></div>
    </div>
    <ng-content select="[row-end]" />
    <vrm-menu-button
      [label]="'More options for ' + title()"
      [options]="menuOptions()"
      [testId]="menuButtonTestId()"
      (optionSelected)="menuOptionSelected.emit($event)"
    />
    <ng-template #name>
      <b [attr.translate]="isName() ? 'no' : null">{{ title() }}</b>
      <ng-content select="[row-title-end]" />
    </ng-template>
  `,
  styleUrl: './general-list-item.css',
})
export class VrmGeneralListItemComponent<Id = string> {
  protected readonly breakable = breakable;
  readonly title = input.required<string>();
  /** The title names a person or a medication, and is not translated. */
  readonly isName = input(false, { transform: booleanAttribute });
  readonly subtitle = input<string | null>('');
  readonly icon = input<IconName>();
  /** The target, as for `routerLink`. */
  readonly link = input<string | readonly unknown[]>();
  /** A target outside the app, such as a phone number. */
  readonly href = input<string>();
  readonly menuOptions = input<readonly MenuOption<Id>[]>([]);
  readonly menuButtonTestId = input<string>();
  readonly menuOptionSelected = output<Id>();
  // a plain `EventEmitter`, because `output()` can't tell whether anybody listens
  @Output() readonly itemClick = new EventEmitter<Event>();
}
