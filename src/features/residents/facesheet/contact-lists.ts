/*
 * Lists a resident's personal contacts and medical professionals in two cards and carries out what
 * is chosen in their menus. The rows come from the facesheet selectors, and changes go back as
 * store actions, so a row changes when the store does. Removing someone asks for confirmation
 * first. The store, the overlay, the resident and the loading state are inherited from
 * RecordLists.
 */
import { Component, computed } from '@angular/core';
import { ResidentContactsPageActions, ResidentFacesheetPageActions } from '../../../store/residents/resident-records';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { html } from '../../../ui/components/html';
import type { IconName } from '../../../ui/components/icon-names';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { PillColor, VrmPillComponent } from '../../../ui/states/pill';
import { VrmMedicalProfessionalItemComponent } from '../../contacts/public/medical-professional-item';
import { openMedicalProfessionalForm, openMedicalProfessionalInfo } from '../../contacts/public/open-contacts';
import { ContactWithPhones, FacesheetSelectors, ResidentProfessional } from './facesheet.selectors';
import { RecordLists } from './record-lists';

/**
 * A short name for the actions of personal contacts. Those of professionals come from
 * ResidentFacesheetPageActions.
 */
const events = ResidentContactsPageActions;
/** The roles of a contact. Each is saved separately. */
const roles = {
  isEmergency: { name: 'Emergency', color: 'danger', icon: 'alarm-light', event: events.setEmergencyContact },
  isPowerOfAttorney: { name: 'POA', color: 'success', icon: 'gavel', event: events.setPowerOfAttorney },
  isPrimary: { name: 'Primary', color: 'primary', icon: 'account-arrow-left', event: events.setPrimaryContact },
  isConservator: { name: 'Conservator', color: 'success', icon: 'account-key-outline', event: events.setConservator },
} satisfies Record<string, { name: string; color: PillColor; icon: IconName; event: unknown }>;
/**
 * The keys of roles are also the names of the boolean fields of a contact. The menu, the pills and
 * changeContact rely on that, so a key can't be renamed on its own.
 */
type Role = keyof typeof roles;
/**
 * Object.keys is typed as string[], hence the cast. The order of the keys in roles is the order of
 * the menu entries and of the pills.
 */
const roleIds = Object.keys(roles) as Role[];

type ContactOption = Role | 'edit' | 'delete';
/**
 * Builds the menu for the current state of one contact. If isPrimary is true its entry reads
 * "Remove as Primary", otherwise "Set As Primary". Choosing it emits the id, here isPrimary, to
 * changeContact.
 */
const optionsOf = (contact: ContactWithPhones): readonly MenuOption<ContactOption>[] => [
  ...roleIds.map((id) => ({
    id,
    label: `${contact[id] ? 'Remove as' : 'Set As'} ${roles[id].name}`,
    icon: roles[id].icon,
    permission: 'resident.contacts.update' as const,
  })),
  { id: 'edit', label: 'Edit Contact', icon: 'pencil', permission: 'resident.contacts.update' },
  { id: 'delete', label: 'Delete Contact', icon: 'delete', danger: true, permission: 'resident.contacts.delete' },
];

/**
 * Unlike ContactOption this has no toggles: a professional can be made primary here, but the menu
 * has no entry to undo it.
 */
type ProfessionalOption = 'setPrimary' | 'remove' | 'edit';

/** A resident's contacts and medical professionals. */
@Component({
  selector: 'vrm-contact-lists',
  imports: [
    LookupPipe,
    PersonNamePipe,
    VrmCalloutComponent,
    VrmGeneralListItemComponent,
    VrmInfoCardComponent,
    VrmItem,
    VrmList,
    VrmMedicalProfessionalItemComponent,
    VrmPillComponent,
  ],
  template: `
    <vrm-info-card
      title="Family & Friends"
      icon="account-plus"
      buttonLabel="Add to"
      buttonPermission="resident.contacts.create"
      (buttonClicked)="open('contact')"
    >
      <vrm-list [loading]="loading()" [withheld]="withheld.has('residentContacts')">
        <vrm-general-list-item
          *vrmItem="let row of contacts()"
          [menuOptions]="row.options"
          [subtitle]="row.contact.relationshipId | lookup: 'residentContactRelationships'"
          isName
          [title]="row.contact | personName"
          (itemClick)="showContact(row.contact)"
          (menuOptionSelected)="changeContact(row.contact, $event)"
        >
          <ng-container row-pill>
            @for (role of row.roles; track role.name) {
              <vrm-pill [color]="role.color" [format]="false" [text]="role.name" />
            }
          </ng-container>
        </vrm-general-list-item>
        <vrm-callout>This resident has no Family & Friends contacts</vrm-callout>
      </vrm-list>
    </vrm-info-card>
    <vrm-info-card
      title="Medical Professionals"
      icon="account-details"
      buttonLabel="Manage"
      buttonPermission="facility.contacts.create"
      (buttonClicked)="manageProfessionals()"
    >
      <vrm-list [loading]="loading()" [withheld]="withheld.has('residentMedicalProfessionals', 'medicalProfessionals')">
        <vrm-medical-professional-item
          *vrmItem="let professional of professionals()"
          [item]="professional"
          [menuOptions]="professionalOptions"
          (itemClick)="showProfessional(professional.id)"
          (optionSelected)="changeProfessional(professional, $event)"
        />
        <vrm-callout>This resident has no Medical Professional contacts</vrm-callout>
      </vrm-list>
    </vrm-info-card>
  `,
  styleUrl: './record-lists.css',
})
export class VrmContactLists extends RecordLists {
  /**
   * Already in order of urgency, with the phone numbers joined to each contact.
   */
  private readonly allContacts = this.store.selectSignal(FacesheetSelectors.selectFacesheetContacts);
  /**
   * Prepares what the template needs for each row. A contact with isEmergency and isConservator
   * set gets the pills Emergency and Conservator, in that order.
   */
  protected readonly contacts = computed(() =>
    this.allContacts().map((contact) => ({
      id: contact.id,
      contact,
      // no menu until the phone numbers have loaded, because saving without them would remove them
      options: this.loading() ? [] : optionsOf(contact),
      roles: roleIds.filter((id) => contact[id]).map((id) => roles[id]),
    })),
  );
  /**
   * The primary professional comes first, the others follow by name.
   */
  protected readonly professionals = this.store.selectSignal(FacesheetSelectors.selectFacesheetMedicalProfessionals);
  /**
   * One constant menu serves all rows, because no label depends on the professional.
   */
  protected readonly professionalOptions: readonly MenuOption<ProfessionalOption>[] = [
    { id: 'setPrimary', label: 'Set As Primary', icon: 'account-arrow-left', permission: 'facility.contacts.update' },
    { id: 'remove', label: 'Remove', icon: 'account-remove', permission: 'facility.contacts.delete' },
    { id: 'edit', label: 'Edit Contact', icon: 'pencil', permission: 'facility.contacts.update' },
  ];

  /**
   * The modal is imported on the first click, which keeps its code out of the initial load of this
   * page.
   */
  protected showContact(contact: ContactWithPhones) {
    return this.overlay.showModal(() => import('./contact-info.modal'), { contact });
  }

  /**
   * Carries out a menu entry of a contact. Once edit and delete are ruled out, TypeScript knows
   * that the option is a role, so it can be used both to find the action and as the name of the
   * field to change.
   */
  protected async changeContact(contact: ContactWithPhones, option: ContactOption) {
    // The name is taken before the question is shown; the id identifies the contact in the actions
    // for roles and removal.
    const { id, firstName } = contact;
    // The whole contact is passed, including its phone numbers, because the form edits them
    // together.
    if (option === 'edit') await this.open('contact', contact);
    else if (option !== 'delete')
      this.store.dispatch(roles[option].event({ id, changes: { [option]: !contact[option] } }));
    else {
      // Both first names appear in the question, so the user can tell whose contact is about to
      // go.
      const question = html`<p>
        Are you sure that you want to remove ${firstName} from ${this.resident().firstName}'s contacts?
      </p>`;
      // Waits for the answer. Nothing is dispatched unless the user confirms.
      if (await this.overlay.confirm(question, { title: 'Remove Contact?', danger: true }))
        this.store.dispatch(events.deleteResidentContact({ id }));
    }
  }

  protected manageProfessionals() {
    // Only the id of the resident is passed on; the modal gets no list of the current
    // professionals from here.
    return this.overlay.showModal(() => import('./professionals.modal'), { residentId: this.resident().id });
  }

  /**
   * Takes the id of the professional, not that of the link to this resident, which
   * changeProfessional uses.
   */
  protected showProfessional(id: string) {
    return openMedicalProfessionalInfo(this.overlay, id);
  }

  /**
   * Carries out a menu entry of a professional. Edit concerns the professional's own record, while
   * the other two entries concern the link to this resident.
   */
  protected async changeProfessional(professional: ResidentProfessional, option: ProfessionalOption) {
    // A row carries two ids. This one belongs to the link between resident and professional, so
    // removing it targets that link. Passing professional.id to these actions would name the wrong
    // kind of record.
    const id = professional.residentMedicalProfessionalId;
    const actions = ResidentFacesheetPageActions;
    if (option === 'edit') await openMedicalProfessionalForm(this.overlay, { medicalProfessional: professional });
    else if (option === 'setPrimary')
      this.store.dispatch(actions.setPrimaryMedicalProfessional({ id, changes: { isPrimary: true } }));
    else {
      const question = html`<p>
        Are you sure you want to remove ${professional.lastName} from ${this.resident().firstName}'s medical
        professionals?
      </p>`;
      // As with contacts, the action is sent only after the user confirms.
      if (await this.overlay.confirm(question, { title: 'Remove Medical Professional?', danger: true }))
        this.store.dispatch(actions.removeResidentMedicalProfessional({ id }));
    }
  }
}
