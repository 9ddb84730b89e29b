/*
 * Shows a facility's pharmacies and medical professionals as two sorted lists, each with a menu
 * per row and a selection of its own. Both lists come from the store, which one loader fills, and
 * changes go back as dispatched actions or through modals. The selections are built on the sorted
 * signals, so they must be declared after them. Merging works alike for both kinds: `merge` opens
 * one modal with the selected records and the description of how that kind merges.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import type { MedicalProfessional, Pharmacy } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { MedicalProfessionalsSelectors } from '../../../store/contacts/medical-professionals';
import { FacilityContactsPageActions, PharmaciesSelectors } from '../../../store/contacts/pharmacies';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmPermissionDirective } from '../../../ui/directives/permission';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { VrmMultiSelectHeaderComponent } from '../../../ui/lists/selection-bar';
import { Selections } from '../../../ui/lists/selections';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { AddressPipe, PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';
import { VrmMedicalProfessionalItemComponent } from '../../contacts/public/medical-professional-item';
import {
  openMedicalProfessionalForm,
  openMedicalProfessionalInfo,
  openPharmacyForm,
} from '../../contacts/public/open-contacts';
import { Merge, pharmacyMerge, professionalMerge } from './merges';
import { askPharmacyDeletion } from './pharmacy-info.modal';

/**
 * Shared by both menus, and its permissions also decide whether selecting is possible at all.
 */
const select: MenuOption = {
  id: 'select',
  label: 'Select Item',
  icon: 'cursor-default-click-outline',
  permission: ['facility.contacts.update', 'facility.contacts.delete'],
};
/**
 * Sorts a copy, since arrays from the store must not be changed in place. Surrounding spaces, case
 * and accents don't count: " élan" and "Elan" are equal and keep their order from the store.
 */
const byName = <T>(records: readonly T[], nameOf: (record: T) => string) =>
  records.toSorted((a, b) => nameOf(a).trim().localeCompare(nameOf(b).trim(), undefined, { sensitivity: 'base' }));

/** The pharmacies and medical professionals that the facility works with. Duplicates can be merged. */
@Component({
  selector: 'vrm-facility-contacts',
  imports: [
    AddressPipe,
    VrmGeneralListItemComponent,
    VrmIcon,
    VrmInfoCardComponent,
    VrmItem,
    VrmList,
    VrmMedicalProfessionalItemComponent,
    VrmMultiSelectHeaderComponent,
    VrmPage,
    VrmPermissionDirective,
    VrmPillComponent,
    VrmPlaceholder,
  ],
  host: { class: 'ion-page' },
  templateUrl: './contacts.page.html',
  styles: `
    .lists {
      display: grid;
      gap: var(--vrm-4);
      align-items: start;
    }
    @media (min-width: 1200px) {
      .lists {
        grid-template-columns: repeat(2, minmax(0, 1fr));
      }
    }
  `,
})
export default class VrmFacilityContactsPage {
  private readonly authorization = inject(PermissionService);
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  /**
   * In the order of the store. The page works with the sorted `pharmacies` instead.
   */
  private readonly allPharmacies = this.store.selectSignal(PharmaciesSelectors.selectCurrentFacilityPharmacies);
  private readonly allProfessionals = this.store.selectSignal(
    MedicalProfessionalsSelectors.selectCurrentFacilityMedicalProfessionals,
  );
  /**
   * Sorted again only when the store's list changes, not at each rendering.
   */
  protected readonly pharmacies = computed(() => byName(this.allPharmacies(), ({ name }) => name));
  /**
   * Uses the pipe as a plain class, so that people are sorted by the same text that the pipe
   * displays. It is created by hand, as pipes listed in `imports` are available just to the
   * template.
   */
  protected readonly professionals = computed(() =>
    byName(this.allProfessionals(), (person) => new PersonNamePipe().transform(person)),
  );
  // who is archived or merged leaves the list, and so the selection
  protected readonly chosenPharmacies = new Selections<Pharmacy>(this.pharmacies);
  /**
   * Separate from the chosen pharmacies, so a merge can't mix the two kinds.
   */
  protected readonly chosenProfessionals = new Selections<MedicalProfessional>(this.professionals);
  /**
   * Asks at each call. The `!` is needed because `permission` is optional in `MenuOption`,
   * although `select` has it.
   */
  protected readonly maySelect = () => this.authorization.hasPermission(select.permission!);

  /**
   * The permission stands after the spread and so replaces the pair in `select`: for pharmacies,
   * the option depends on the update permission alone. The ids are what `choosePharmacy` branches
   * on.
   */
  protected readonly pharmacyOptions: readonly MenuOption[] = [
    { ...select, permission: 'facility.contacts.update' },
    { id: 'edit', label: 'Edit Pharmacy', icon: 'pencil', permission: 'facility.contacts.update' },
    { id: 'delete', label: 'Delete Pharmacy', icon: 'delete', danger: true, permission: 'facility.contacts.delete' },
  ];
  /**
   * Keeps `select` with both permissions, as professionals can be archived as well as edited. The
   * ids are handled in `chooseProfessional`.
   */
  protected readonly professionalOptions: readonly MenuOption[] = [
    select,
    { id: 'edit', label: 'Edit Contact', icon: 'pencil', permission: 'facility.contacts.update' },
    { id: 'archive', label: 'Archive Contact', icon: 'archive', permission: 'facility.contacts.delete' },
  ];

  /**
   * One request for the facility of the current route covers both lists. `$eager` names the
   * relations to include, down to the phone numbers of each pharmacy and professional.
   */
  protected readonly loader = loader('contacts', ({ params: { facilityId } }) => {
    const $eager = { pharmacies: { pharmacyPhones: true }, medicalProfessionals: { phones: true } };
    return FacilityContactsPageActions.fetchFacility({ id: facilityId!, params: { query: { $eager } } });
  });

  /**
   * An arrow function, so `this` stays bound when it is passed on as a callback. Without a
   * pharmacy, the form opens for a new one.
   */
  protected readonly addPharmacy = () => openPharmacyForm(this.overlay);
  protected readonly addProfessional = () => openMedicalProfessionalForm(this.overlay);
  /**
   * Hands over just the id and not the record from the list.
   */
  protected readonly showProfessional = ({ id }: MedicalProfessional) => openMedicalProfessionalInfo(this.overlay, id);
  /**
   * The modal gets the id under the name `pharmacyId`, which has to match its input. The import is
   * wrapped in a function, so that the overlay decides when to load it.
   */
  protected showPharmacy({ id: pharmacyId }: Pharmacy) {
    const load = () => import('./pharmacy-info.modal');
    return this.overlay.showModal(load, { pharmacyId });
  }

  /**
   * Anything but 'select' and 'edit' ends at the question about deletion, so a new option needs a
   * branch before the last one. The action is dispatched only after the question is answered with
   * yes.
   */
  protected async choosePharmacy(option: string, pharmacy: Pharmacy) {
    if (option === 'select') this.chosenPharmacies.toggle(pharmacy);
    else if (option === 'edit') await openPharmacyForm(this.overlay, pharmacy);
    else if (await askPharmacyDeletion(this.overlay))
      this.store.dispatch(FacilityContactsPageActions.deletePharmacy({ id: pharmacy.id }));
  }

  /**
   * The last branch takes whatever is neither 'select' nor 'edit'. A single person is passed as a
   * list of one, so that a row's menu shares the question and the request with `archive`.
   */
  protected async chooseProfessional(option: string, medicalProfessional: MedicalProfessional) {
    if (option === 'select') this.chosenProfessionals.toggle(medicalProfessional);
    else if (option === 'edit') await openMedicalProfessionalForm(this.overlay, { medicalProfessional });
    else await this.archive([medicalProfessional]);
  }

  /**
   * Takes one person or several and sends a single request for them. Nothing is cleared here:
   * people who are archived leave `professionals`, and the selection follows that list.
   */
  protected async archive(people: readonly MedicalProfessional[]) {
    // Chooses the wording of the question. The loading text and the toast stay plural in either
    // case.
    const isOne = people.length === 1;
    const message = isOne
      ? "The medical professional will be hidden from view and won't show up in dropdowns."
      : `${people.length} medical professionals will be hidden from view and won't show up in dropdowns.`;
    const title = isOne ? 'Archive medical professional?' : 'Archive medical professionals?';
    // Waits for the answer before anything is dispatched, so declining leaves the store untouched.
    if (!(await this.overlay.confirm(message, { title }))) return;
    // `id` is null and `changes` is empty because the query names the records and the action says
    // what happens to them. For people a and b it selects `$in: ['a', 'b']` and archives both at
    // once.
    this.store.dispatch(
      FacilityContactsPageActions.archiveMedicalProfessional({
        id: null,
        changes: {},
        params: {
          query: { id: { $in: people.map(({ id }) => id) }, $actions: [{ archive: true }] },
          loading: 'Archiving medical professionals...',
          toast: 'Medical professionals archived successfully!',
        },
      }),
    );
  }

  /**
   * Pairs the description of a merge with the selection of the same kind. `merge` is generic over
   * the record, so the compiler rejects a mismatch of the two.
   */
  protected readonly mergePharmacies = () => this.merge(pharmacyMerge, this.chosenPharmacies);
  protected readonly mergeProfessionals = () => this.merge(professionalMerge, this.chosenProfessionals);

  /**
   * Needs nothing of a record but its id; the rest of what the modal shows comes from the `Merge`
   * description.
   */
  private async merge<T extends { id: string }>(merge: Merge<T>, selections: Selections<T>) {
    const load = () => import('./merge.modal');
    // `items` is what was selected at the moment of opening, so later changes to the selection
    // don't reach the open modal.
    const isDone = await this.overlay.showModal<boolean>(load, { merge, items: selections.selected() }, { size: 'md' });
    // Cancelling yields no value, and the selection then stays for another try.
    if (isDone) selections.clear();
  }
}
