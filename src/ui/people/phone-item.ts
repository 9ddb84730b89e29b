/*
 * Shows one phone number as a list row that links to `tel:`, with an icon, a pill for the primary
 * number and an optional menu. The texts are computed from the `phone` input, so they follow when
 * it changes. The link gets the number as stored; formatting affects only the title.
 */
import { Component, computed, input, output } from '@angular/core';
import { lookups, lookupValue } from '../../core/lookups/lookups';
import type { PhoneDetails } from '../../data/entities/records';
import { VrmIcon } from '../components/icon';
import { VrmGeneralListItemComponent } from '../lists/general-list-item';
import type { MenuOption } from '../lists/menu-button';
import { textFormatters } from '../pipes/formatters';
import { VrmPillComponent } from '../states/pill';

/** A row for a phone number. A tap calls it. */
@Component({
  selector: 'vrm-phone-item',
  imports: [VrmGeneralListItemComponent, VrmIcon, VrmPillComponent],
  template: `
    <vrm-general-list-item
      [href]="'tel:' + phone().number"
      [icon]="icon()"
      [menuOptions]="menuOptions()"
      [subtitle]="about()"
      [title]="number()"
      (menuOptionSelected)="optionSelected.emit($event)"
    >
      @if (phone().isPrimary) {
        <vrm-pill color="primary" text="Primary" />
      }
      <vrm-icon row-end name="phone" />
    </vrm-general-list-item>
  `,
  styles: `
    :host {
      display: block;
    }
    /* says what a tap on the row does */
    vrm-icon {
      color: var(--vrm-text-soft);
      pointer-events: none;
    }
  `,
})
export class VrmPhoneItem<Id = string> {
  readonly phone = input.required<PhoneDetails>();
  readonly menuOptions = input<readonly MenuOption<Id>[]>([]);
  /**
   * Passes on the id of the chosen menu option; the parent acts on it.
   */
  readonly optionSelected = output<Id>();

  protected readonly icon = computed(() => lookupValue('phoneTypes', this.phone().type, 'icon') ?? 'phone');
  /**
   * The formatter returns an empty text unless there are seven or ten digits, hence `||` rather
   * than `??`: "911" is shown as stored.
   */
  protected readonly number = computed(() => textFormatters.phoneNumber(this.phone().number) || this.phone().number);
  protected readonly about = computed(() => {
    const { label, type } = this.phone();
    // new numbers have their type as a label, which is outdated once the type changes
    const isType = lookups.phoneTypes.some(({ name }) => name === label);
    // The type comes first and the label on a second line. Empty parts are dropped, so no blank
    // line is left.
    return [lookupValue('phoneTypes', type), isType ? '' : label].filter(Boolean).join('\n');
  });
}
