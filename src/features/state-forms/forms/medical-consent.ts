/*
 * Builds the consent to emergency medical treatment, with a statement that is worded from the
 * form's own answers. The facility and resident fields come first, and the note reads the same
 * keys to fill in its sentences; allergies, address and phones follow.
 */
import { html } from '../../../ui/components/html';
import { textarea, fields, note, custom, section, readOnly } from '../../../ui/forms/fields';
import { Answers, emptyAddress, residentName, StateForm, telephone } from './shared-fields';

/**
 * An empty, null or undefined name becomes a line of eight underscores, so the sentence still
 * reads as a form with a gap.
 */
const named = (name: string) => name || '________';

/**
 * `emptyAddress` is one shared object with null in each part but the country, 'US'. Replace it
 * when an address is filled in, and don't write into it, or the default itself changes.
 */
export const medicalConsent: StateForm = () =>
  fields<Answers>(
    { facility_name: readOnly('Facility Name', { defaultValue: '' }), ...residentName },
    note(
      ({ facility_name: facility, resident_firstName: resident }) => html`
        <p>
          As the client, authorized representative or conservator, I consent that <b>${named(facility)}</b> provides all
          emergency medical or dental care that a licensed physician, osteopath or dentist prescribes for
          <b>${named(resident)}</b>. This care may be given under whatever conditions are needed to preserve the life,
          limb or well-being of <b>${named(resident)}</b>.
        </p>
      `,
      { formatted: true },
    ),
    { allergies: textarea('Client has the following medication allergies:') },
    section('Address'),
    { address: custom('Address', { defaultValue: emptyAddress }) },
    section('Phones'),
    { phone1: telephone('Home Number'), phone2: telephone('Work Number') },
  );
