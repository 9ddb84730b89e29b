/*
 * Builds the personal rights form: an explanation, who the client is, the agency's contact
 * details, and the text of the rights at the end.
 */
import { fields, note, readOnly, text } from '../../../ui/forms/fields';
import { printedTexts } from './printed-texts';
import { Answers, StateForm, telephone } from './shared-fields';

/**
 * Used for the agency's fields only; the ones above them keep the full width.
 */
const half = { half: true } as const;

/**
 * The plain keys `name`, `address`, `city`, `postalCode` and `phone` belong to the block under the
 * licensing agency's note. Facility and client have prefixed keys, which keeps the two addresses
 * apart.
 */
export const personalRights: StateForm = () =>
  fields<Answers>(
    note(printedTexts.personalRightsExplanation),
    {
      facility_name: readOnly('Facility Name', { defaultValue: '' }),
      facility_address: readOnly('Facility Address', { defaultValue: '' }),
      resident_clientName: readOnly('Client Name', { defaultValue: '' }),
      representativeTitle: text('Title of the Representative/Conservator'),
    },
    note(printedTexts.licensingAgency, { tone: 'info' }),
    {
      name: text('Name', half),
      address: text('Address', half),
      city: text('City', half),
      postalCode: text('Zip', half),
      phone: telephone(),
    },
    note(printedTexts.personalRights),
  );
