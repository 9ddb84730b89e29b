/*
 * Shows one medical professional in a modal with two parts, contact details and residents. On
 * opening, it dispatches a fetch for the record with its phones and residents, and from then on
 * reads only from the store. The computed values follow the store and the id, so the template
 * fills in once the record is there and shows an empty frame until then.
 */
import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { lookupValue } from '../../../core/lookups/lookups';
import {
  MedicalProfessionalInfoModalActions,
  MedicalProfessionalsSelectors,
} from '../../../store/contacts/medical-professionals';
import { VrmSegment } from '../../../ui/components/segments';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { VrmResidentAvatarComponent } from '../../../ui/people/resident-avatar';
import { VrmResidentLinkDirective } from '../../../ui/people/resident-link';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { AddressPipe } from '../../../ui/pipes/text-pipes';
import { VrmContactDetails } from './contact-details';

/** Contact details of a medical professional, and the residents they care for. */
@Component({
  selector: 'vrm-medical-professional-info',
  imports: [
    LookupPipe,
    VrmContactDetails,
    VrmModalFrame,
    VrmResidentAvatarComponent,
    VrmResidentLinkDirective,
    VrmSegment,
  ],
  template: `
    <vrm-modal-frame title="Medical Professional Info" (closeClicked)="shown.close()">
      <div class="segment-bar">
        <vrm-segment label="Medical professional" [options]="parts" [(value)]="part" />
      </div>
      @if (professional(); as professional) {
        @if (part() === 'General') {
          <vrm-contact-details
            icon="doctor"
            addressLabel="Office Address"
            withoutPhones="No phone numbers"
            [about]="about()"
            [address]="address()"
            [of]="professional"
            [phones]="professional.phones"
          />
        } @else {
          <ul class="rows">
            @for (resident of residents(); track resident.id) {
              <li>
                <a class="row" [vrmResidentLink]="resident.id">
                  <vrm-resident-avatar [resident]="resident">
                    {{ resident.dnrStatus | lookup: 'dnrStatuses.status' }}
                  </vrm-resident-avatar>
                </a>
              </li>
            }
          </ul>
        }
      }
    </vrm-modal-frame>
  `,
})
export default class VrmMedicalProfessionalInfoModal implements OnInit {
  readonly medicalProfessionalId = input.required<string>();

  private readonly store = inject(Store);
  private readonly all = this.store.selectSignal(MedicalProfessionalsSelectors.selectViewModelsById);
  protected readonly shown = inject<VerimoModal<void>>(VerimoModal);
  protected readonly parts = ['General', 'Residents'] as const;
  protected readonly part = signal<(typeof this.parts)[number]>('General');
  /**
   * Undefined as long as the store has no record under this id.
   */
  protected readonly professional = computed(() => this.all()[this.medicalProfessionalId()]);
  /**
   * The selector is built for one id, so it is made anew when the id changes. The last pair of
   * brackets reads the signal it gives, which makes this value follow the store too.
   */
  protected readonly residents = computed(() =>
    this.store.selectSignal(
      MedicalProfessionalsSelectors.selectResidentsByMedicalProfessionalId(this.medicalProfessionalId()),
    )(),
  );

  protected readonly about = computed(() => {
    const { typeId, specialty } = this.professional()!;
    // Type first, then specialty, such as "Dentist" and "Specialty: Geriatrics". An unknown type
    // becomes an empty text, and the filter drops it along with a missing specialty.
    return [lookupValue('medicalProfessionalTypes', typeId) ?? '', specialty ? `Specialty: ${specialty}` : ''].filter(
      Boolean,
    );
  });
  protected readonly address = computed(() => {
    const professional = this.professional()!;
    // City, state and postal code share one line, while the two street lines stay apart. Lines
    // that are empty are left out below, so the address has no gaps.
    const line = new AddressPipe().transform(professional, ['city', 'state', 'postalCode']);
    return [professional.address1, professional.address2, line].filter((part) => !!part) as string[];
  });

  /**
   * A required input can't be read in the constructor or a field initializer, so the fetch waits
   * until here.
   */
  ngOnInit() {
    const query = { $eager: { residentMedicalProfessionals: { resident: true }, phones: true } };
    this.store.dispatch(
      MedicalProfessionalInfoModalActions.fetchMedicalProfessional({
        id: this.medicalProfessionalId(),
        params: { query },
      }),
    );
  }
}
