/*
 * Shows the modal form that creates a resident, edits a section of the record or reviews a
 * proposed change. When the component starts, its inputs are turned into a record form whose
 * options for rooms and pharmacies are computed from the store. On submit, `confirm` sees the
 * changes first. It can stop the save, or add server actions that run with it, such as
 * deactivating the resident or marking the proposal as applied. The create or update action then
 * carries the record and those additions to the store.
 */
import { Component, computed, inject, input, OnInit } from '@angular/core';
import { FormField } from '@angular/forms/signals';
import { Store } from '@ngrx/store';
import { nowText } from '../../../core/time/clock';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { formatDateTime } from '../../../core/time/formats';
import type { ProposedChange, Resident } from '../../../data/entities/records';
import { entitySelectors } from '../../../data/entities/slice';
import { loader } from '../../../data/loading/loader';
import { PermissionService } from '../../../store/session/permission.service';
import { ResidentModalActions, ResidentsSelectors } from '../../../store/residents/residents';
import { html } from '../../../ui/components/html';
import { VrmHeightInputComponent } from '../../../ui/controls/height-input';
import { loadNote } from '../../../ui/controls/load-note';
import type { DiffField } from '../../../ui/forms/diff';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { VrmProposedChange } from '../../../ui/forms/proposed-change';
import { RecordForm, recordForm, Save } from '../../../ui/forms/record-form';
import { isEmpty } from '../../../ui/forms/values';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { UtcDatePipe } from '../../../ui/pipes/date-pipes';
import { pharmacyOptions } from '../../contacts/public/contact-names';
import { openPharmacyForm } from '../../contacts/public/open-contacts';
import { dosesAfter } from './doses-after';
import { residentFields, ResidentSection } from './resident-fields';
import { roomOptions } from './rooms';

/**
 * Used twice: as the rows of the comparison and as the list of what `proposed` lets through. A
 * field that is missing here is neither shown nor taken over from a proposal.
 */
const PROPOSABLE: readonly DiffField<Resident>[] = [
  { id: 'firstName', label: 'First Name' },
  { id: 'middleName', label: 'Middle Name' },
  { id: 'lastName', label: 'Last Name' },
  { id: 'genderId', label: 'Gender' },
  { id: 'birthDate', label: 'Date of Birth', formatter: (day) => new UtcDatePipe().transform(day) },
];

/**
 * Second part of the alert after a resident became active again. The first part comes from `DOSES`
 * and depends on the status that was left.
 */
const AFTER_RETURN =
  'The care plan is still discontinued. Activate the items that apply. Appointments after the last day here were ' +
  'deleted. Enter them again if they still apply.';
/** What is due again: nobody was away by a death that is taken back. */
const DOSES = {
  discharged: 'Medications are scheduled again, starting now.',
  deceased: 'Medications are scheduled again. Record the doses that were given in the meantime.',
  active: '',
} as const;

/** The date field for each status that ends a stay. */
const END = { active: undefined, deceased: 'deceasedAt', discharged: 'dischargedAt' } as const;

/**
 * Adds a resident, or edits the given `section` of the record. It also reviews proposals from a pharmacy. Deactivating
 * a resident deletes everything planned after that date.
 */
@Component({
  selector: 'vrm-resident-form',
  imports: [FormField, VrmFormModal, VrmHeightInputComponent, VrmFormTemplate, VrmProposedChange],
  template: `
    <vrm-form-modal [form]="form" [proposed]="proposed()" [record]="stored()">
      <ng-template vrmFormTemplate="proposal">
        <vrm-proposed-change
          question="The resident will not be updated with what the pharmacy has on file."
          [about]="about"
          [change]="{ id: proposedChange()!.id, changes: proposed() }"
          [fields]="proposable"
          [original]="stored()"
          [rejection]="reject"
        />
      </ng-template>
      <ng-template vrmFormTemplate="height" let-control let-resident="record">
        <vrm-height-input label="Height" [formField]="control" [metric]="resident.heightUnitId === 'cm'" />
      </ng-template>
    </vrm-form-modal>
  `,
})
export default class VrmResidentForm implements OnInit {
  /**
   * Absent for a new resident. The type asks just for the id, because `stored` looks up the
   * record. The object itself is used when the store doesn't have that id.
   */
  readonly resident = input<Pick<Resident, 'id'>>();
  readonly section = input<ResidentSection | 'all'>('all');
  /**
   * Together with a resident this makes the form a review. Without one it is still marked as
   * applied when the new resident is saved.
   */
  readonly proposedChange = input<ProposedChange>();

  private readonly dosesAfter = dosesAfter();
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectAll);
  private readonly byId = this.store.selectSignal(ResidentsSelectors.selectEntities);
  private readonly rooms = this.store.selectSignal(entitySelectors('rooms').selectAll);
  private readonly pharmacies = this.store.selectSignal(entitySelectors('pharmacies').selectAll);

  /**
   * Active residents are enough here, because `roomOptions` ignores the others when it counts.
   */
  private readonly loader = loader('rooms', () => [
    // a room is as full as the residents in the store say
    ResidentModalActions.getResidents({ params: { query: { statusId: 'active' } } }),
    ResidentModalActions.loadRooms(),
  ]);
  /**
   * Separate from the rooms, so that each list of options carries the note about its own request.
   */
  private readonly contacts = loader('pharmacies', () => ResidentModalActions.loadPharmacies());

  protected readonly about = [
    'Below is a list of proposed changes for this resident based on your profile of them and the information provided ' +
      'from the pharmacy. N/A means that the field is not currently set.',
    'You can reject these changes completely or make any necessary adjustments in the form below before submitting.',
  ];
  protected readonly proposable = PROPOSABLE;
  protected readonly reject = ResidentModalActions.rejectProposedChange;

  /** Follows the store, because a colleague may edit the resident, too. */
  protected readonly stored = computed(() => {
    const resident = this.resident() as Resident | undefined;
    // The store wins over the input. The input is the fallback for a resident who isn't loaded,
    // and the result is undefined for a new one.
    return resident && (this.byId()[resident.id] ?? resident);
  });
  /**
   * Empty values are dropped, so a gap in the pharmacy's data can't clear a field. Example: first
   * name "Harold", middle name "Emil", last name null and a phone number leave just the first and
   * middle name.
   */
  protected readonly proposed = computed((): Partial<Resident> => {
    const changes = this.proposedChange()?.changes ?? {};
    return Object.fromEntries(PROPOSABLE.map(({ id }) => [id, changes[id]]).filter(([, value]) => !isEmpty(value)));
  });

  /**
   * Assigned in `ngOnInit`, because inputs have no values yet while the class fields are
   * initialized.
   */
  protected form!: RecordForm<Resident>;

  ngOnInit() {
    this.form = recordForm<Resident>({
      title: ['Create New Resident', 'Edit Resident'],
      residentId: this.resident()?.id,
      submit: ['Create', 'Update'],
      permissionArea: 'resident.residents',
      saving: ['Creating resident...', 'Updating resident...'],
      saved: ['Resident created successfully', 'Resident updated successfully'],
      invalid: 'Some fields appear to be invalid',
      fields: residentFields(this.section(), {
        isNew: !this.resident(),
        isReview: !!this.resident() && !!this.proposedChange(),
        canViewPrivate: this.permissions.hasPermission('resident.residents.viewPrivate'),
        today: `${this.ft.createDate().toISODate()}T23:59:59.999Z`,
        // A function rather than a value, so the present moment is read again while the form stays
        // open.
        now: () => new Date(this.ft.minute()).toISOString(),
        // Receives the values as they stand in the form, so the occupancy follows the chosen room
        // and status. The id is set from the input so that the resident is left out of the others
        // and not counted twice. For a new resident it is undefined and excludes nobody.
        rooms: (resident) => [
          ...roomOptions(this.rooms(), this.residents(), { ...resident, id: this.resident()?.id }),
          ...loadNote(this.loader),
        ],
        pharmacies: () => [
          ...pharmacyOptions(this.pharmacies()),
          ...loadNote(this.contacts, this.stored()?.preferredPharmacyId),
        ],
        addPharmacy: () => this.addPharmacy(),
      }),
      // Runs before the record is sent. False cancels the save, and an object adds to the request.
      beforeSave: (save) => this.confirm(save),
      create: (resident, params) => ResidentModalActions.createResident({ resident, params }),
      update: ResidentModalActions.updateResident,
    });
  }

  /**
   * Decides what goes along with a save. Example: Harold gets the status deceased with
   * `deceasedAt` 2024-03-10T07:30Z. `END` names that field, the changes contain it, the user is
   * asked, and the request gets a `deactivateResident` action with the same moment.
   */
  private async confirm({ record: { statusId }, changes, isNew }: Save<Resident>) {
    const $actions: object[] = [];
    const end = END[statusId];
    // Set when the end date itself was changed on an existing record. A new room for someone
    // already discharged asks nothing, while a corrected date of death asks again.
    const deactivatedAt = !isNew && end && changes[end];
    const proposedChangeId = this.proposedChange()?.id;
    // the server asks about what colleagues record while the question is open
    const $openedAt = nowText();
    if (deactivatedAt) {
      // Declining leaves before anything is added, and the form stays open with its input.
      if (!(await this.confirmDeactivation(deactivatedAt))) return false;
      $actions.push({ deactivateResident: { deactivatedAt } });
    }
    // Has to be read now. `stored` follows the store, so once the save has succeeded it would
    // already say active and the text would be empty.
    const doses = DOSES[this.stored()?.statusId ?? 'active'];
    const onSuccess = () => this.overlay.showAlert(`${doses} ${AFTER_RETURN}`, 'Resident Is Active Again');
    // The changes hold the status only if it differs from the stored one, so saving a resident who
    // was active all along shows no alert.
    const returns = !isNew && changes.statusId === 'active';
    if (proposedChangeId) $actions.push({ updateProposedChange: { proposedChangeId } });
    // `$openedAt` goes along with a deactivation only. Spreading a false or undefined value adds
    // nothing.
    const query = { $actions, ...(deactivatedAt && { $openedAt }) };
    // Without actions the query is left out altogether. `$openedAt` can't get lost that way, since
    // a deactivation has always added an action by then.
    return { ...($actions.length && { query }), ...(returns && { onSuccess }) };
  }

  /**
   * Counts the recorded doses first, because the question states their number, and resolves to the
   * user's answer. The moment is shown in facility time: 2024-03-10T07:30Z reads Saturday, March
   * 9, 2024 at 11:30 PM.
   */
  private async confirmDeactivation(moment: string) {
    // The resident is present here, because `confirm` gets this far for existing records only.
    const doses = await this.dosesAfter(this.resident()!.id, moment);
    const message = html`
      <p>
        Deactivating a resident will delete/deactivate records created after
        <b>${formatDateTime(this.ft.convertDateTime(moment), 'FULL_DATE_AND_TIME')}</b>. These include:
      </p>
      <p>
        Appointments, Medication Tasks, Omitted Medications, PRNs, Care Plan Items, Care Tasks, and Logs. Notes stay.
      </p>
      <p><b>${doses || 'No recorded dose will be deleted.'}</b></p>
    `;
    return this.overlay.confirmKeyword(message, 'DELETE RECORDS', { title: 'Deactivate resident?' });
  }

  /** Only adds the pharmacy to the list. The user decides whether the resident prefers it. */
  private async addPharmacy() {
    await openPharmacyForm(this.overlay);
    return undefined;
  }
}
