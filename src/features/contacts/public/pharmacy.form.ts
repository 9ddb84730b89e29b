/*
 * Builds the form that creates or edits a pharmacy, including how it takes orders and which
 * software it uses. An existing pharmacy is joined with its phones from the store before the form
 * gets it, since the form edits both as one record. Several notes depend on the answers and change
 * while the user types. Email addresses are put in lower case on their way out.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { lookups } from '../../../core/lookups/lookups';
import { Pharmacy, PhoneDetails } from '../../../data/entities/records';
import { PharmacyFormPageActions, PharmacyPhonesSelectors } from '../../../store/contacts/pharmacies';
import { obstacleOf } from '../../../store/ordering/to-order';
import { PermissionService } from '../../../store/session/permission.service';
import { address } from '../../../ui/forms/address';
import { checkbox, email, fields, hidden, note, phone, section, select, text } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { phones } from '../../../ui/forms/phones';
import { recordForm } from '../../../ui/forms/record-form';
import { phoneNumber, zipCode } from '../../../ui/forms/rules';

/**
 * The record as the form edits it. The store keeps the phones apart from their pharmacy, so
 * `stored` has to put them together.
 */
type WithPhones = Pharmacy & { phones: PhoneDetails[] };

const NO_VENDOR =
  'Your pharmacy may not be using one of our partners for their software solution, or they may not be set up for ' +
  'integration with Verimo. In any case, please contact Verimo support, so we can start the process of integrating ' +
  'your pharmacy with Verimo.';

/**
 * Returns a copy with the email in lower case, so the values passed in stay as they are. Without
 * an email, the same object comes back. It takes partial records too, because an email may be
 * absent from them.
 */
const withPlainEmail = <T extends Partial<WithPhones>>(pharmacy: T) =>
  pharmacy.email ? { ...pharmacy, email: pharmacy.email.toLowerCase() } : pharmacy;

/** Adds or edits a pharmacy. Closes with the saved record. */
@Component({
  selector: 'vrm-pharmacy-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form" [record]="stored()" />',
})
export default class VrmPharmacyFormPage {
  readonly pharmacy = input<Pharmacy | null>();

  /**
   * Phones of all pharmacies in the store, listed under the id of their pharmacy. Nothing in this
   * class fetches them.
   */
  private readonly phones = inject(Store).selectSignal(PharmacyPhonesSelectors.selectAllGroupedByPharmacyId);
  protected readonly stored = computed(() => {
    const pharmacy = this.pharmacy();
    // Null or undefined passes through and means a new pharmacy. Otherwise the phones are copied
    // into a new array, so the form doesn't share the store's list, and a pharmacy without phones
    // gets an empty one.
    return pharmacy && { ...pharmacy, phones: [...(this.phones()[pharmacy.id] ?? [])] };
  });

  private readonly authorization = inject(PermissionService);
  /**
   * Has to stay above `form`, which takes this function as a value while the fields are being
   * initialized. Being a function, it asks for the flag when the section's visibility is worked
   * out, not when the form is built.
   */
  private readonly hasIntegration = () => this.authorization.hasFeatureFlags('pharmacy-integration-medication-review');

  /**
   * The warning below the ordering method passes the current answers and their phones to
   * `obstacleOf`, so it follows edits before they are saved. Its text has two cases: fax asks for
   * a fax number, and every other method for an email address. In the address section,
   * `...address` has to come first so that the zip code and country here replace the shared
   * fields.
   */
  protected readonly form = recordForm<WithPhones>({
    title: ['New Pharmacy', 'Edit Pharmacy'],
    fields: fields<WithPhones>(
      section('Basic Info'),
      {
        name: text('Pharmacy Name', { required: true }),
        isPrimary: checkbox('Is Primary?'),
        email: email('Email Address', { defaultValue: null }),
      },
      section('Phone Numbers'),
      {
        phones: phones(
          {
            label: text('Label', { defaultValue: null, maxLength: 80, half: true }),
            number: phone('Phone Number', { required: true, rule: phoneNumber, half: true }),
            type: select('Type', lookups.phoneTypes, { required: true, defaultValue: 'work' }),
            isPrimary: hidden(false),
          },
          { minLength: 1 },
        ),
      },
      section('Physical Address'),
      {
        ...address,
        postalCode: text('Zipcode', { defaultValue: null, rule: zipCode, keepsStored: true, half: true }),
        country: { ...address.country!, fixedValue: ({ country }) => country ?? 'US' },
      },
      section('Ordering'),
      {
        orderingMethod: select('Preferred Ordering Method', lookups.pharmacyOrderingMethods, {
          required: true,
          defaultValue: 'fax',
          hint: 'How does your pharmacy want orders sent?',
        }),
      },
      note(
        ({ orderingMethod }) =>
          orderingMethod === 'fax'
            ? 'Orders can\'t be sent yet. Add a phone number of the type "Fax".'
            : "Orders can't be sent yet. Add an email address.",
        { tone: 'warning', visibleWhen: (pharmacy) => obstacleOf(pharmacy, pharmacy.phones) },
      ),
      section('Pharmacy Integration', { visibleWhen: this.hasIntegration }),
      {
        softwareVendorId: select('Software Vendor', lookups.pharmacySoftwareVendors, { noneLabel: 'None' }),
        storeId: text('Store ID', { defaultValue: null }),
      },
      note(NO_VENDOR, { tone: 'info', visibleWhen: ({ softwareVendorId }) => !softwareVendorId }),
    ),
    saved: ['Pharmacy created successfully!', 'Pharmacy updated successfully!'],
    // Lowers the email itself before the action is made; `toStored` gets the same function, so
    // both apply one rule.
    create: (pharmacy, params) =>
      PharmacyFormPageActions.createPharmacy({ pharmacy: withPlainEmail(pharmacy), params }),
    toStored: withPlainEmail,
    update: PharmacyFormPageActions.updatePharmacy,
  });
}
