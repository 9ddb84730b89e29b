/*
 * Lets the user link medical professionals to a resident, with one switch for each professional.
 * The store provides all professionals and, by resident, the links. A switch finds its link by the
 * professional's id and gets the actions to add or remove it, so there is nothing to submit at the
 * end: Done merely closes the dialog, as the close button does.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { loader } from '../../../data/loading/loader';
import {
  MedicalProfessionalsManagerActions,
  MedicalProfessionalsSelectors,
} from '../../../store/contacts/medical-professionals';
import { keyBy } from '../../../store/shared/selector-helpers';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmLinkSwitch } from '../../../ui/controls/link-switch';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { openMedicalProfessionalForm } from '../../contacts/public/open-contacts';

/** Selects a resident's medical professionals. */
@Component({
  selector: 'vrm-medical-professionals-manager',
  imports: [LookupPipe, PersonNamePipe, VrmIcon, VrmLinkSwitch, VrmLoadState, VrmModalFrame],
  template: `
    <vrm-modal-frame title="Manage Medical Professionals" [residentId]="residentId()" (closeClicked)="shown.close()">
      <vrm-load-state [hasRecords]="professionals().length > 0" [loader]="loader" />
      <ul>
        @for (professional of professionals(); track professional.id) {
          <li>
            <vrm-link-switch
              permissionArea="facility.contacts"
              [create]="actions.addResidentMedicalProfessional"
              [link]="links()[professional.id]?.residentMedicalProfessionalId"
              [record]="{ residentId: residentId(), medicalProfessionalId: professional.id }"
              [remove]="actions.removeResidentMedicalProfessional"
            >
              {{ professional | personName }} ({{ professional.typeId | lookup: 'medicalProfessionalTypes' }})
            </vrm-link-switch>
          </li>
        }
      </ul>
      <button type="button" class="button button-outline" (click)="create()">
        <vrm-icon name="plus" />Medical Professional
      </button>
      <button frame-action type="button" class="button button-main" (click)="shown.close()">Done</button>
    </vrm-modal-frame>
  `,
  styles: `
    .button-outline {
      margin: var(--vrm-4) var(--vrm-gutter);
    }
  `,
})
export default class VrmMedicalProfessionalsManager {
  readonly residentId = input.required<string>();

  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly all = this.store.selectSignal(MedicalProfessionalsSelectors.selectAll);
  /**
   * Grouped by the id of the resident. These entries carry `residentMedicalProfessionalId`, the id
   * of the link, in addition to the professional's own `id`.
   */
  private readonly byResident = this.store.selectSignal(MedicalProfessionalsSelectors.selectByResident);
  protected readonly shown = inject<VerimoModal<void>>(VerimoModal);
  protected readonly actions = MedicalProfessionalsManagerActions;

  /**
   * Archived professionals aren't offered, even if they are linked to the resident.
   */
  protected readonly professionals = computed(() => this.all().filter(({ archivedAt }) => !archivedAt));
  /**
   * Keyed by the professional's id, so that the template needs no search for each row. A resident
   * without links has no entry in the store's map, and `[]` then gives an empty result. For a
   * professional who isn't linked the lookup yields `undefined`, which the template passes on as
   * the switch's `link`.
   */
  protected readonly links = computed(() => keyBy(this.byResident()[this.residentId()] ?? [], ({ id }) => id));
  /**
   * Asks for at most 100 professionals. Those already in the store are listed regardless, since
   * the list reads from the store and not from the answer.
   */
  protected readonly loader = loader('medical professionals', () =>
    this.actions.loadMedicalProfessionals({ params: { query: { $limit: 100 } } }),
  );

  /**
   * The form isn't told about the resident. A new professional appears in the list once the store
   * has it, and is linked with its switch like the others.
   */
  protected create() {
    return openMedicalProfessionalForm(this.overlay);
  }
}
