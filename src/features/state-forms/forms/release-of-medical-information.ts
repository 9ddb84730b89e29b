/*
 * Builds the authorization to release medical information: who is asked for it, whose record it
 * concerns, who requests it and until when, and who signs for the client.
 */
import { facilityDate, fields, note, section, text } from '../../../ui/forms/fields';
import { printedTexts } from './printed-texts';
import { Answers, residentName, StateForm } from './shared-fields';

/**
 * `residentName` goes in as it is, since it is already a record of fields: its two keys show as
 * one line, 'Ann' and 'Lee' as 'Ann Lee'. Of the three addresses, the plain `address` is that of
 * the client or representative.
 */
export const releaseOfMedicalInformation: StateForm = () =>
  fields<Answers>(
    section('To'),
    {
      to: text(
        'Physician, Clinic, Hospital, Hospice, Home Health Agency, Attending Nurse, Psychologist, Counselor, Therapist, Etc.',
      ),
      toAddress: text('Address', { half: true }),
      date: facilityDate('Date', { half: true }),
    },
    section(
      'I hereby authorize you to release any and all medical or confidential information contained in the record of:',
    ),
    residentName,
    section('Person or Agency Requesting Information'),
    {
      requestingName: text('Name', { half: true }),
      expirationDate: facilityDate('This Authorization Shall Expire On', { half: true }),
      requestingAddress: text('Address'),
    },
    section('Client or Authorized Representative'),
    {
      clientOrAuthorizedRep: text('Name', { half: true }),
      relationshipToResident: text('Relationship to Resident', { half: true }),
      address: text('Address'),
    },
    note(printedTexts.releaseOfInformation, { tone: 'info' }),
  );
