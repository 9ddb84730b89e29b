/*
 * Checks that a pharmacy's message has its expected fields in a usable form, and fills up a
 * partial message with empty texts. Both work from the same lists of names, so a name added to a
 * list is at once demanded by the check and supplied by the builder.
 */
import { BadRequest } from '@feathersjs/errors';
import type { Fields } from '../../records/relations.ts';

/**
 * Splits at whitespace of any length, so a list may wrap over several lines.
 */
const named = (names: string) => names.trim().split(/\s+/);

/** Fields of a pharmacy's message. All are required, but most can be empty. */
const texts =
  named(`DateWritten Daw DeliveryDate DeliveryType DrugNDC DrugName Instructions LastFilledDate LotNumber Notes
  PrintedDate RxDate RxNumber RxOrigcode RxStatus StoreID`);
const amounts = named('AwpCost DaysSupply InsPaid PatCopay Qty RefillNbr Refillremaining RxRetail aacCost');
const parts: Record<string, string[]> = {
  Doctor: named(`DoctorCity DoctorDea DoctorFax DoctorName DoctorNpi DoctorPhone DoctorState DoctorStreet DoctorZip`),
  Insurance: named('Bin InsuredName PCN'),
  Patient: named(`CustomID DOB DateOfInjury Email EmployerCity EmployerName EmployerPhone EmployerState EmployerStreet
    EmployerZip HomeName PatientMobile PatientName PatientPhone Patientcity Patientstate Patientstreet Patientzip Room
    Sex`),
};

const emptyTexts = (names: string[]): Fields => Object.fromEntries(names.map((name) => [name, '']));

/** A complete message from a few fields, for demo data. */
export const payloadOf = ({ Doctor, Insurance, Patient, ...own }: Fields): Fields => ({
  ...emptyTexts([...texts, ...amounts]),
  ...own,
  Doctor: { ...emptyTexts(parts.Doctor!), ...Doctor },
  Insurance: { ...emptyTexts(parts.Insurance!), ...Insurance },
  Patient: { ...emptyTexts(parts.Patient!), ...Patient },
});

export function checkPayload(payload: Fields | null) {
  // An amount may be empty or plain decimal digits: '' and '12.50' pass, '-1', '.5' and '1,000'
  // don't. A missing or null one turns into '?', which can't match. Without a payload, all names
  // end up here instead of a TypeError.
  const odd = [
    ...texts.filter((name) => typeof payload?.[name] !== 'string'),
    ...amounts.filter((name) => !/^(\d+(\.\d+)?)?$/.test(payload?.[name] ?? '?')),
    ...Object.entries(parts).flatMap(([part, names]) =>
      names.filter((name) => typeof payload?.[part]?.[name] !== 'string').map((name) => `${part}.${name}`),
    ),
  ];
  if (odd.length) throw new BadRequest(`Missing or invalid in the pharmacy's message: ${odd.join(', ')}`);
}
