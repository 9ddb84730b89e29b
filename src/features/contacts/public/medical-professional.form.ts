/*
 * Builds the form that creates or edits a medical professional, optionally starting from changes
 * that a pharmacy proposes. For an existing record, the loader first fetches the phones, `stored`
 * then prefers the store's version, and `proposed` reduces the pharmacy's changes to those that
 * may be used. The template hands both to the form modal and to the comparison above the fields.
 * Saving goes through the create or update action, together with a note of the proposal that it
 * settles.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { lookups } from '../../../core/lookups/lookups';
import { MedicalProfessional, PhoneDetails, ProposedChange } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import {
  MedicalProfessionalFormActions,
  MedicalProfessionalInfoModalActions,
  MedicalProfessionalsSelectors,
} from '../../../store/contacts/medical-professionals';
import { CurrentFacility } from '../../../store/session/current-facility';
import { address } from '../../../ui/forms/address';
import { DiffField } from '../../../ui/forms/diff';
import { textarea, email, fields, slot, section, select, text } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { phones } from '../../../ui/forms/phones';
import { VrmProposedChange } from '../../../ui/forms/proposed-change';
import { recordForm } from '../../../ui/forms/record-form';

/**
 * The record as the form edits it, with its phones inside. `residentId` isn't a field that the
 * user sees: it comes in through the initial values.
 */
type Professional = MedicalProfessional & { phones: PhoneDetails[]; residentId?: string };

const NPI =
  'National Provider Identifier (NPI) is a unique 10-digit identification number issued to health care providers in the ' +
  'United States.';
/**
 * The fields that the comparison with the pharmacy's data can show. Phones and notes aren't among
 * them, so a proposed phone list appears in the form but not in the comparison.
 */
const compared: readonly DiffField<Professional>[] = [
  { id: 'firstName', label: 'First Name' },
  { id: 'lastName', label: 'Last Name' },
  { id: 'npi', label: 'NPI', tooltip: NPI },
  { id: 'typeId', label: 'Type' },
  { id: 'specialty', label: 'Specialty' },
  { id: 'email', label: 'Email' },
  { id: 'address1', label: 'Address 1' },
  { id: 'address2', label: 'Address 2' },
  { id: 'city', label: 'City' },
  { id: 'state', label: 'State' },
  { id: 'postalCode', label: 'Postal Code' },
  { id: 'country', label: 'Country' },
];

/** Adds or edits a physician, therapist or other professional outside the facility. Closes with the saved record. */
@Component({
  selector: 'vrm-medical-professional-form',
  imports: [VrmFormModal, VrmFormTemplate, VrmProposedChange],
  template: `
    <vrm-form-modal
      [form]="form"
      [initialValues]="{ residentId: residentId() }"
      [loader]="loader"
      [proposed]="proposed()"
      [record]="stored()"
    >
      <ng-template vrmFormTemplate="proposal">
        <vrm-proposed-change
          question="The medical professional will not be updated with what the pharmacy has on file."
          [about]="about"
          [change]="{ id: proposedChange()!.id, changes: proposed() }"
          [fields]="compared"
          [original]="stored()"
          [rejection]="reject"
        />
      </ng-template>
    </vrm-form-modal>
  `,
})
export default class VrmMedicalProfessionalFormPage {
  /** A new professional is linked to this resident. */
  readonly residentId = input<string>();
  readonly medicalProfessional = input<MedicalProfessional | null>();
  /**
   * `id` is needed to settle or reject the proposal, `action` decides whether the comparison is
   * shown, and `changes` holds the values.
   */
  readonly proposedChange = input<Pick<ProposedChange, 'id' | 'action' | 'changes'> | null>();

  private readonly store = inject(Store);
  private readonly facility = inject(CurrentFacility).record;
  private readonly all = this.store.selectSignal(MedicalProfessionalsSelectors.selectViewModelsById);
  /** The phone list is saved as a whole, so it has to be here first. */
  protected readonly loader = loader('phone numbers', () => {
    const id = this.medicalProfessional()?.id;
    const params = { query: { $eager: { phones: true } } };
    // A new professional has no id and no phones yet, so there is nothing to fetch.
    return id ? MedicalProfessionalInfoModalActions.fetchMedicalProfessional({ id, params }) : [];
  });
  /**
   * The record to edit, or null or undefined for a new one.
   */
  protected readonly stored = computed(() => {
    const given = this.medicalProfessional();
    // The store's version goes first, as it changes with what is fetched. The record that was
    // passed in serves until the store has one with that id.
    return given && (this.all()[given.id] ?? given);
  });
  /** Pharmacies don't know our notes, and our own phone numbers take precedence. */
  protected readonly proposed = computed(() => {
    // Fields in which the pharmacy has no say. With two phones stored, this is `notes` and
    // `phones`; with an empty phone list it is `notes` alone, so the pharmacy's numbers get
    // through.
    const own = ['notes', ...((this.stored() as Partial<Professional> | undefined)?.phones?.length ? ['phones'] : [])];
    // Null and empty text count as "not said", so a proposal can fill in or replace a value but
    // never clear one. Without a proposal, the result is an empty object.
    const said = Object.entries((this.proposedChange()?.changes ?? {}) as Partial<Professional>).filter(
      ([field, value]) => value !== null && value !== '' && !own.includes(field),
    );
    return Object.fromEntries(said) as Partial<Professional>;
  });

  /**
   * A template reaches only members of its class, so the constant has to be repeated here.
   */
  protected readonly compared = compared;
  protected readonly about = [
    'Below is a list of proposed changes for this medical professional based on your profile of them and the ' +
      'information provided from the pharmacy. N/A means that the field is not currently set.',
    'You can reject these changes completely or make any necessary adjustments in the form below before submitting.',
  ];
  /**
   * The action creator itself, not an action: it is handed to the comparison uncalled.
   */
  protected readonly reject = MedicalProfessionalFormActions.rejectProposedChange;

  /**
   * In each pair of texts, the first is for a new record and the second for an existing one. The
   * `proposal` slot is visible only for an `update`, which is why the template may write
   * `proposedChange()!`. In the address section, `...address` has to stay first, because the
   * fields after it replace the shared ones of the same name.
   */
  protected readonly form = recordForm<Professional>({
    title: ['New Medical Professional', 'Edit Medical Professional'],
    submit: ['Create', 'Update'],
    fields: fields<Professional>(
      slot('proposal', { visibleWhen: () => this.proposedChange()?.action === 'update' }),
      section('Basic Information'),
      {
        firstName: text('First Name', { half: true }),
        lastName: text('Last Name', { required: true, half: true }),
        npi: text('NPI', {
          defaultValue: null,
          hint: 'National Provider Identifier',
          // A proposed NPI goes before the stored one. `||` rather than `??` lets an empty text
          // fall through as well, so without any NPI the result is undefined.
          fixedValue: () => this.proposed().npi || this.stored()?.npi || undefined,
        }),
        typeId: select('Type', () => this.types(), { required: true }),
        email: email('Email', { defaultValue: null }),
        specialty: text('Specialty', { defaultValue: null }),
      },
      section('Phone Information'),
      { phones: phones() },
      section('Address Information'),
      {
        ...address,
        address1: text('Address 1', { defaultValue: null }),
        address2: text('Address 2', { defaultValue: null }),
        postalCode: text('Postal Code', { defaultValue: null, maxLength: 10, half: true }),
        country: { ...address.country!, fixedValue: ({ country }) => country ?? 'US' },
      },
      section('Additional Information'),
      { notes: textarea('Notes', { defaultValue: null }) },
    ),
    saved: ['Medical Professional created successfully!', 'Medical professional updated successfully!'],
    invalid: {
      title: 'Incorrect values',
      message: 'Please check the highlighted fields and make sure they are filled in properly.',
    },
    // Gives plain `true` when no proposal is involved. Otherwise it gives a query whose action
    // names the proposal, so that saving the record and settling the proposal belong to one
    // request.
    beforeSave: () => {
      const proposedChangeId = this.proposedChange()?.id;
      return !proposedChangeId || { query: { $actions: [{ updateProposedChange: { proposedChangeId } }] } };
    },
    create: (medicalProfessional, params) =>
      MedicalProfessionalFormActions.createMedicalProfessional({ medicalProfessional, params }),
    update: MedicalProfessionalFormActions.updateMedicalProfessional,
  });

  /** Service coordinators and regional centers only exist for adult homes in California. */
  private types() {
    // While no facility is known, both values are undefined and the two types count as not
    // offered. They are marked as `unlisted` instead of being removed, so a record that already
    // has such a type still finds its entry.
    const { state, type } = this.facility() ?? {};
    const isOffered = state === 'US-CA' && type === 'arf';
    return lookups.medicalProfessionalTypes.map((one) =>
      one.id === 'csc' || one.id === 'rc' ? { ...one, unlisted: !isOffered } : one,
    );
  }
}
