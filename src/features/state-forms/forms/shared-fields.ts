import { formatDateTime } from '../../../core/time/formats';
import { parseDateTime } from '../../../core/time/facility-time';
import type { Address } from '../../../data/entities/records/contact-details';
import { masked, phoneMask } from '../../../ui/controls/masks';
import { address } from '../../../ui/forms/address';
import { Field, fields, Items, hidden, phone, readOnly } from '../../../ui/forms/fields';

/** The answers of a form by their keys. The server fills the state's PDF from them, so keys and values stay as they are. */
export type Answers = Record<string, any>;

/** What a form needs to know beyond its answers. */
export interface Surroundings {
  /** The signed-in member of staff; `null` for a visitor who has come by a link. */
  me: string | null;
  mayRecordForOthers: boolean;
  /** Without it, nobody can send reports to the licensing agency. */
  mayShareWithAgencies: boolean;
  /** Without it, the stored social security number doesn't come along. */
  maySeeNumbers: boolean;
  facilityType: string | null;
  facilityState: string | null;
  /** Where the agency wants reports of deaths. */
  deathReportAddress: string | null;
}
export type StateForm = (around: Surroundings) => Items<Answers>;

/** For numbers and choices that are kept as an empty text while nobody has answered. */
export const blank = { defaultValue: '' as never };

const usDay = (iso: string | null) => (iso ? formatDateTime(parseDateTime(iso).toUTC(), 'MM/dd/yyyy') : '');
export const shownDay = (label: string, defaultValue: '' | null = ''): Field<any, Answers> =>
  readOnly(label, { defaultValue, format: usDay });

export const shownPhone = (label: string): Field<any, Answers> =>
  readOnly(label, { defaultValue: '', format: (number: string) => masked(number, phoneMask) });

/** Two keys that read as one name. */
export const residentName: Record<string, Field<any, Answers>> = {
  resident_firstName: readOnly('Resident Name', {
    defaultValue: '',
    format: (first, { resident_lastName: last }) => [first, last].filter(Boolean).join(' '),
  }),
  resident_lastName: hidden(''),
};

export const telephone = (label = 'Telephone'): Field<string, Answers> => phone(label, { half: true });

/** The fields of `custom('Address')`. The country is kept and not asked. */
export const postalAddress = fields<Address>({ ...address, country: hidden('US') });
export const emptyAddress: Address = {
  address1: null,
  address2: null,
  city: null,
  state: null,
  postalCode: null,
  country: 'US',
};
