import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import {
  PharmaciesSelectors,
  PharmacyInfoPageActions,
  PharmacyPhonesSelectors,
} from '../../../store/contacts/pharmacies';
import { VrmInfoCardItemComponent } from '../../../ui/cards/facts';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { sender } from '../../../ui/forms/send';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { AddressPipe } from '../../../ui/pipes/text-pipes';
import { VrmContactDetails } from '../../contacts/public/contact-details';
import { openPharmacyForm } from '../../contacts/public/open-contacts';

export const PHARMACY_OPTIONS: readonly MenuOption[] = [
  { id: 'edit', label: 'Edit Pharmacy', icon: 'pencil', permission: 'facility.contacts.update' },
  { id: 'delete', label: 'Delete Pharmacy', icon: 'delete', danger: true, permission: 'facility.contacts.delete' },
];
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
    VrmMenuButtonComponent,
    VrmModalFrame,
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
        />
        <div class="column">
          <vrm-info-card title="Ordering">
            <vrm-info-card-item label="Ordering Method">{{
              pharmacy.orderingMethod | lookup: 'pharmacyOrderingMethods'
            }}</vrm-info-card-item>
          </vrm-info-card>
        </div>
      }
      <vrm-menu-button frame-action label="More options" [options]="options" (optionSelected)="choose($event)" />
      <button frame-action type="button" class="button button-outline" (click)="shown.close()">Close</button>
    </vrm-modal-frame>
  `,
})
export class VrmPharmacyInfoModal {
  readonly pharmacyId = input.required<string>();

  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  private readonly store = inject(Store);
  private readonly pharmacies = this.store.selectSignal(PharmaciesSelectors.selectEntities);
  private readonly allPhones = this.store.selectSignal(PharmacyPhonesSelectors.selectAllGroupedByPharmacyId);
  protected readonly shown = inject<VerimoModal<void>>(VerimoModal);
  protected readonly options = PHARMACY_OPTIONS;
  protected readonly pharmacy = computed(() => this.pharmacies()[this.pharmacyId()]);
  protected readonly phones = computed(() => this.allPhones()[this.pharmacyId()] ?? []);
  protected readonly of = computed(() => {
    const { name = '', email = null } = this.pharmacy() ?? {};
    return { firstName: name, email, notes: null };
  });
  protected readonly address = computed(() => {
    const pharmacy = this.pharmacy()!;
    const town = new AddressPipe().transform(pharmacy, ['city', 'state', 'postalCode']);
    return [pharmacy.address1, pharmacy.address2, town].filter((line) => !!line) as string[];
  });

  protected async choose(option: string) {
    if (option === 'edit') return void openPharmacyForm(this.overlay, this.pharmacy());
    if (!(await askPharmacyDeletion(this.overlay))) return;
    const id = this.pharmacyId();
    if (await this.send((params) => PharmacyInfoPageActions.deletePharmacy({ id, params }))) this.shown.close();
  }
}
