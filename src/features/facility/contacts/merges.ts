/*
 * Describes, as plain data, how duplicate pharmacies and duplicate medical professionals are
 * merged. Each of the two descriptions holds the texts to show, the functions that label a record,
 * the fields to count and a function that builds the store action. That action names the record to
 * keep, leaves its `changes` empty and carries the merge itself in the request's query.
 * `filledFields` works with either description: it counts the fields in `counted` that hold a
 * value, with the number 0 taken as a value.
 */
import type { MedicalProfessional, Pharmacy } from '../../../data/entities/records';
import type { RequestParams } from '../../../data/requests/requests';
import { FacilityContactsPageActions } from '../../../store/contacts/pharmacies';
import { lookupValue } from '../../../core/lookups/lookups';
import { AddressPipe, PersonNamePipe } from '../../../ui/pipes/text-pipes';

/** How duplicates of one type of contact become one record. */
export interface Merge<T extends { id: string } = any> {
  title: string;
  listLabel: string;
  instructions: string;
  name(record: T): string;
  about(record: T): string;
  /** Fields that tell how complete a record is. */
  counted: readonly (keyof T & string)[];
  loading: string;
  toast: string;
  /** `others` become part of `id`. */
  event(
    id: string,
    others: string[],
    params: RequestParams,
  ): ReturnType<typeof FacilityContactsPageActions.mergePharmacies>;
}

const instructions = (one: string) =>
  `Select the ${one} that other ${one} records should merge into. Fields that already have a value will not be overwritten. Fields that are empty will be filled in if they exist in another record.`;
/**
 * `as const` keeps the literal names, so that spreading them into `counted` still satisfies `keyof
 * T`.
 */
const address = ['address1', 'address2', 'city', 'state', 'postalCode', 'country'] as const;
/**
 * Keeps the other params but replaces `query` as a whole: a query that `params` already had does
 * not reach the request.
 */
const withAction = (action: object, params: RequestParams) => ({ ...params, query: { $actions: [action] } });

export const pharmacyMerge: Merge<Pharmacy> = {
  title: 'Merge Pharmacies',
  listLabel: 'Select Primary Pharmacy',
  instructions: instructions('pharmacy'),
  name: ({ name }) => name,
  about: (pharmacy) => new AddressPipe().transform(pharmacy),
  counted: ['name', 'email', 'orderingMethod', ...address, 'isPrimary'],
  loading: 'Merging pharmacies...',
  toast: 'Pharmacies merged successfully!',
  // The parameter names become the property names of the request, so renaming one changes what is
  // sent. Keeping 'a' and merging 'b' and 'c' gives the id 'a' and the action `{ mergePharmacies:
  // { targetPharmacyId: 'a', sourcePharmacyIds: ['b', 'c'] } }`.
  event: (targetPharmacyId, sourcePharmacyIds, params) =>
    FacilityContactsPageActions.mergePharmacies({
      id: targetPharmacyId,
      changes: {},
      params: withAction({ mergePharmacies: { targetPharmacyId, sourcePharmacyIds } }, params),
    }),
};

export const professionalMerge: Merge<MedicalProfessional> = {
  title: 'Merge Medical Professionals',
  listLabel: 'Select Primary Medical Professional',
  instructions: instructions('medical professional'),
  name: (person) => new PersonNamePipe().transform(person),
  // An id that the lookup does not know gives an empty text, as `about` must return a string.
  about: ({ typeId }) => lookupValue('medicalProfessionalTypes', typeId) ?? '',
  counted: ['firstName', 'lastName', 'email', 'notes', ...address, 'typeId'],
  loading: 'Merging medical professionals...',
  toast: 'Medical professionals merged successfully!',
  // `Merge` types every event as the one for pharmacies. The cast lets this other action pass and
  // changes nothing at runtime.
  event: (targetMedicalProfessionalId, sourceMedicalProfessionalIds, params) =>
    FacilityContactsPageActions.mergeMedicalProfessionals({
      id: targetMedicalProfessionalId,
      changes: {},
      params: withAction(
        { mergeMedicalProfessionals: { targetMedicalProfessionalId, sourceMedicalProfessionalIds } },
        params,
      ),
    }) as never,
};

/** An empty text and an unticked box are not filled. */
export const filledFields = <T extends { id: string }>(record: T, { counted }: Merge<T>) =>
  counted.filter((name) => record[name] || record[name] === 0).length;
