/*
 * Shows one pharmacy in a modal and lets staff with the matching permissions edit or delete it.
 * The modal receives only an id and looks up the record and its phones in the store, so what it
 * shows follows each change there. Computed signals turn the record into the shape that the
 * contact details expect. Deleting asks first, then sends the request, and closes the modal only
 * if that succeeds.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import {
  PharmaciesSelectors,
  PharmacyInfoPageActions,
  PharmacyPhonesSelectors,
} from '../../../store/contacts/pharmacies';
import { VrmInfoCardItemComponent } from '../../../ui/cards/facts';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { VrmPermissionDirective } from '../../../ui/directives/permission';
import { sender } from '../../../ui/forms/send';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { AddressPipe } from '../../../ui/pipes/text-pipes';
import { VrmContactDetails } from '../../contacts/public/contact-details';
import { openPharmacyForm } from '../../contacts/public/open-contacts';

/**
 * Only asks. The caller awaits the answer and does the deleting itself, so other places can put
 * the same question.
 */
export const askPharmacyDeletion = (overlay: OverlayService) =>
  overlay.confirm('The pharmacy will be permanently deleted.', { title: 'Delete pharmacy?', danger: true });

/** How to reach a pharmacy, and how it takes orders. */
@Component({
  selector: 'vrm-pharmacy-info',
  imports: [
    LookupPipe,
    VrmContactDetails,
    VrmInfoCardComponent,
    VrmInfoCardItemComponent,
    VrmModalFrame,
    VrmPermissionDirective,
  ],
  host: { class: 'ion-page' },
  template: `
    <vrm-modal-frame title="Pharmacy Info" (closeClicked)="shown.close()">
      @if (pharmacy(); as pharmacy) {
        <vrm-contact-details
          icon="pill"
          withoutPhones="No phone numbers"
          [about]="pharmacy.isPrimary ? ['Primary'] : []"
          [address]="address()"
          [of]="of()"
          [phones]="phones()"
        >
          <vrm-info-card title="Ordering">
            <vrm-info-card-item label="Ordering Method">{{
              pharmacy.orderingMethod | lookup: 'pharmacyOrderingMethods'
            }}</vrm-info-card-item>
          </vrm-info-card>
        </vrm-contact-details>
      }
      <button
        *vrmPermission="'facility.contacts.delete'"
        frame-action
        type="button"
        class="button button-outline"
        (click)="delete()"
      >
        Delete Pharmacy
      </button>
      <button
        *vrmPermission="'facility.contacts.update'"
        frame-action
        type="button"
        class="button button-main"
        (click)="edit()"
      >
        Edit Pharmacy
      </button>
    </vrm-modal-frame>
  `,
})
export default class VrmPharmacyInfoModal {
  readonly pharmacyId = input.required<string>();

  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  private readonly store = inject(Store);
  /**
   * A map from id to record, which makes the lookup below a plain index.
   */
  private readonly pharmacies = this.store.selectSignal(PharmaciesSelectors.selectEntities);
  private readonly allPhones = this.store.selectSignal(PharmacyPhonesSelectors.selectAllGroupedByPharmacyId);
  protected readonly shown = inject<VerimoModal<void>>(VerimoModal);
  protected readonly pharmacy = computed(() => this.pharmacies()[this.pharmacyId()]);
  /**
   * A pharmacy without phones may have no group at all. The empty array stands in for it, so the
   * details can show their text for no phone numbers.
   */
  protected readonly phones = computed(() => this.allPhones()[this.pharmacyId()] ?? []);
  /**
   * The contact details take a person's fields, so the pharmacy's whole name goes in as
   * `firstName`. The defaults apply to undefined only: without a record the name is '' and the
   * email null.
   */
  protected readonly of = computed(() => {
    const { name = '', email = null } = this.pharmacy() ?? {};
    return { firstName: name, email, notes: null };
  });
  protected readonly address = computed(() => {
    const pharmacy = this.pharmacy()!;
    // The town parts share one line, while the two street lines stay separate. With an `address1`,
    // no `address2` and a town, the result has two lines, as empty ones are filtered out.
    const town = new AddressPipe().transform(pharmacy, ['city', 'state', 'postalCode']);
    return [pharmacy.address1, pharmacy.address2, town].filter((line) => !!line) as string[];
  });

  /**
   * Reads the record at the time of the click, so the form starts with what the store holds then.
   */
  protected readonly edit = () => openPharmacyForm(this.overlay, this.pharmacy());

  /**
   * Declining the question ends here, with nothing sent and the modal still open.
   */
  protected async delete() {
    if (!(await askPharmacyDeletion(this.overlay))) return;
    const id = this.pharmacyId();
    // `send` supplies the request params and tells whether the request succeeded. After a failure
    // the modal stays open, so the user can try again.
    if (await this.send((params) => PharmacyInfoPageActions.deletePharmacy({ id, params }))) this.shown.close();
  }
}
