/*
 * Builds the fields of the telecommunications device form: an info note, the facility's name and
 * address as read-only text, a facility type with a preset value, and a closing note.
 */
import { choice, fields, note, readOnly } from '../../../ui/forms/fields';
import { printedTexts } from './printed-texts';
import { Answers, StateForm } from './shared-fields';

/** What the form calls each type of facility. */
const homes: Record<string, string> = {
  arf: 'Adult Residential Facility',
  adp: 'Adult Day Program',
  rcfci: 'Residential Care Facility for the Chronically Ill',
  srf: 'Social Rehabilitation Facility',
  ffh: 'Foster Family Home',
  groupHome: 'Group Home',
  sfh: 'Small Family Home',
  rcfe: 'Residential Care Facility for the Elderly',
};
/**
 * The id is the lower-cased name, so 'Group Home' has the id 'group home'. The preset value below
 * is lower-cased as well, because it has to equal one of these ids.
 */
const options = Object.values(homes).map((name) => ({ id: name.toLowerCase(), name }));

/**
 * A facility type that is null or not a key of `homes` falls back to `rcfe`.
 */
export const telecommunicationsDevice: StateForm = ({ facilityType }) =>
  fields<Answers>(
    note(printedTexts.telecommunications, { tone: 'info' }),
    {
      facility_name: readOnly('Facility Name'),
      facility_address: readOnly('Facility Address'),
      homeType: choice('Facility Type', options, {
        // a saved form keeps the type that it was signed with
        fixedValue: ({ homeType }) => homeType || (homes[facilityType ?? ''] ?? homes['rcfe']!).toLowerCase(),
      }),
    },
    note(printedTexts.publicUtilitiesCode),
  );
