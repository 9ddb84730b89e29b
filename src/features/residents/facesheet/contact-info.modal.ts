/*
 * Shows the details of one contact in a modal that closes itself through the injected overlay
 * handle. The stored ids of relationship and state are turned into labels, and the address is
 * reduced to the lines that have content.
 */
import { Component, computed, inject, input } from '@angular/core';
import { lookupValue } from '../../../core/lookups/lookups';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { VrmContactDetails } from '../../contacts/public/contact-details';
import type { ContactWithPhones } from './facesheet.selectors';

/** "City, State 12345, Country", with commas only where needed. */
function lastLine({ city, state, postalCode, country }: ContactWithPhones) {
  // State and postal code are joined first because only a space separates them. With the state
  // label "Ohio", code "12345" and city "Dayton" the result is "Dayton, Ohio 12345"; without a
  // city it is "Ohio 12345".
  const place = [lookupValue('states', state), postalCode].filter(Boolean).join(' ');
  return [city, place, country].filter(Boolean).join(', ');
}

/** Contact details of a resident's relative or friend. */
@Component({
  selector: 'vrm-resident-contact-info',
  imports: [VrmContactDetails, VrmModalFrame],
  template: `
    <vrm-modal-frame title="Contact Info" [residentId]="contact().residentId" (closeClicked)="shown.close()">
      <vrm-contact-details
        icon="account-multiple"
        [about]="about()"
        [address]="address()"
        [of]="contact()"
        [phones]="contact().phones"
      />
    </vrm-modal-frame>
  `,
})
export default class VrmResidentContactInfo {
  readonly contact = input.required<ContactWithPhones>();
  protected readonly shown = inject<VerimoModal<void>>(VerimoModal);

  protected readonly about = computed(() => {
    const relationship = lookupValue('residentContactRelationships', this.contact().relationshipId);
    // Without a relationship the list is empty, not a list with one blank entry.
    return relationship ? [relationship] : [];
  });
  protected readonly address = computed(() => {
    const { address1, address2 } = this.contact();
    // lastLine returns empty text if all its parts are missing, so it is filtered like the other
    // lines.
    return [address1, address2, lastLine(this.contact())].filter((line) => !!line) as string[];
  });
}
