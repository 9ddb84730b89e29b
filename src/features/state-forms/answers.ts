import type { DocumentRecord } from '../../data/entities/records';
import { identified } from '../../core/helpers/merged';
import { isEmpty } from '../../ui/forms/values';
import { Answers, emptyAddress } from './forms/shared-fields';

/** Postal codes are stored as numbers, except where that would lose a zero. */
const toNumber = (code: string | null) => (code && String(Number(code)) === code ? Number(code) : code || null);
const toText = (code: unknown) => (code == null ? null : String(code));

function withPostalCode(answers: Answers, convert: (code: any) => unknown): Answers {
  return 'postalCode' in answers ? { ...answers, postalCode: convert(answers['postalCode']) } : answers;
}

const isAddress = (value: unknown) => !!value && typeof value === 'object' && !Array.isArray(value);

/** What the form shows: the stored answers, and what is known already where there is none. */
export function shownAnswers({ initialFormData, formData }: Pick<DocumentRecord, 'initialFormData' | 'formData'>) {
  const known = { ...initialFormData, ...formData };
  const answers = Object.fromEntries(
    Object.entries(known)
      // an empty list would keep the rows that a form starts with from showing
      .filter(([, value]) => !(Array.isArray(value) && !value.length))
      .map(([key, value]) => [
        key,
        isAddress(value)
          ? withPostalCode({ ...emptyAddress, ...(value as object) }, toText)
          : Array.isArray(value)
            ? identified(value)
            : value,
      ]),
  );
  // a report is sent with one save only
  delete answers['submitToLicensing'];
  return withPostalCode(answers, toText);
}

/**
 * What a save sends. The server keeps nothing but this, so all answers that were not edited here are those that are stored
 * now, exactly as they are stored.
 */
export function answersToSave(record: Answers, edited: Answers, stored: Answers | null): Answers {
  const answers = withPostalCode({ ...record }, toNumber);
  for (const [key, value] of Object.entries(answers))
    if (isAddress(value)) answers[key] = withPostalCode(value, toNumber);
  for (const [key, value] of Object.entries(stored ?? {})) {
    const isFilledIn = isEmpty(value) && !isEmpty(answers[key]);
    if (!(key in edited) && !isFilledIn) answers[key] = value;
  }
  if ('submitToLicensing' in answers) answers['submitToLicensing'] = false;
  return answers;
}
