/*
 * Lays out the contact details of one person or company: heading, notes, email and address,
 * phones, and then whatever the parent places inside. It loads and emits nothing; all it shows
 * comes in through inputs. Several parts depend on whether their input is empty, so the parent
 * controls the layout by what it passes.
 */
import { Component, input } from '@angular/core';
import type { PhoneDetails } from '../../../data/entities/records';
import { VrmInfoCardItemComponent } from '../../../ui/cards/facts';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { VrmIcon } from '../../../ui/components/icon';
import type { IconName } from '../../../ui/components/icon-names';
import { VrmPhoneItem } from '../../../ui/people/phone-item';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';

/**
 * Only what the template needs, so records of different kinds fit without a common base type. The
 * names may be missing altogether, while email and notes must be there, if only as null.
 */
interface Reachable {
  firstName?: string | null;
  lastName?: string | null;
  /**
   * Null and an empty text look the same: "Contact has no email" takes the place of the link.
   */
  email: string | null;
  /**
   * Null or an empty text leaves out the whole paragraph.
   */
  notes: string | null;
}

/** Contact details of a person or company outside the facility, then its content. Tapping a number calls it. */
@Component({
  selector: 'vrm-contact-details',
  imports: [PersonNamePipe, VrmIcon, VrmInfoCardComponent, VrmInfoCardItemComponent, VrmPhoneItem],
  template: `
    <header>
      <vrm-icon [name]="icon()" />
      <div>
        <h2 translate="no">{{ of() | personName }}</h2>
        @for (line of about(); track $index) {
          <p class="soft">{{ line }}</p>
        }
      </div>
    </header>
    @if (of().notes; as notes) {
      <p class="prose-plain">{{ notes }}</p>
    }
    <vrm-info-card title="Contact Info">
      <vrm-info-card-item label="Email Address">
        @if (of().email; as email) {
          <a class="text-link" target="_blank" [href]="'mailto:' + email">{{ email }}</a>
        } @else {
          Contact has no email
        }
      </vrm-info-card-item>
      <vrm-info-card-item [label]="addressLabel()">{{
        address().join(
          '
'
        )
      }}</vrm-info-card-item>
    </vrm-info-card>
    @if (phones().length || withoutPhones()) {
      <vrm-info-card title="Phones">
        <div role="list">
          @for (phone of phones(); track $index) {
            <vrm-phone-item role="listitem" [phone]="phone" />
          } @empty {
            <p class="soft none">{{ withoutPhones() }}</p>
          }
        </div>
      </vrm-info-card>
    }
    <ng-content />
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-4);
      max-width: var(--vrm-column);
      margin: 0 auto;
      padding: var(--vrm-4) var(--vrm-gutter);
    }
    [role='list'] {
      border-top: 1px solid var(--vrm-edge);
    }
    header {
      display: flex;
      align-items: center;
      gap: var(--vrm-4);
    }
    header > div {
      min-width: 0;
    }
    header vrm-icon {
      width: 56px;
      height: 56px;
      padding: 14px;
      border-radius: 50%;
      background: var(--vrm-area-tint);
      color: var(--vrm-area-ink);
    }
    h2 {
      font: var(--vrm-head);
    }
    .none {
      padding: var(--vrm-4);
    }
  `,
})
export class VrmContactDetails {
  /**
   * Required, because the heading and the email item read it without a check. Angular throws if a
   * required input is read before it is set.
   */
  readonly of = input.required<Reachable>();
  readonly icon = input.required<IconName>();
  /** What they are, one line each. */
  readonly about = input<readonly string[]>([]);
  /**
   * Can be replaced when the parent has a more precise name for the address.
   */
  readonly addressLabel = input('Address');
  /** The postal address, one line each. */
  readonly address = input<readonly string[]>([]);
  /**
   * Shown in the order given. With one number or more, the card lists them and ignores
   * `withoutPhones`. With none, the card appears only if `withoutPhones` has a text, and shows
   * just that. Rows are tracked by position, so the same number may occur twice.
   */
  readonly phones = input<readonly PhoneDetails[]>([]);
  /** Shown if there are no phone numbers. By default nothing is. */
  readonly withoutPhones = input('');
}
