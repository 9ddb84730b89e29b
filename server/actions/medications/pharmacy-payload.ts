import { BadRequest } from '@feathersjs/errors';
import type { Fields } from '../../records/relations.ts';

const named = (names: string) => names.trim().split(/\s+/);

/** What a pharmacy's system sends of a prescription. All of it has to be there, but most of it may be empty. */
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

/** A whole payload from the few fields that a story is about. */
export const payloadOf = ({ Doctor, Insurance, Patient, ...own }: Fields): Fields => ({
  ...emptyTexts([...texts, ...amounts]),
  ...own,
  Doctor: { ...emptyTexts(parts.Doctor!), ...Doctor },
  Insurance: { ...emptyTexts(parts.Insurance!), ...Insurance },
  Patient: { ...emptyTexts(parts.Patient!), ...Patient },
});

export function checkPayload(payload: Fields | null) {
  const odd = [
    ...texts.filter((name) => typeof payload?.[name] !== 'string'),
    ...amounts.filter((name) => !/^(\d+(\.\d+)?)?$/.test(payload?.[name] ?? '?')),
    ...Object.entries(parts).flatMap(([part, names]) =>
      names.filter((name) => typeof payload?.[part]?.[name] !== 'string').map((name) => `${part}.${name}`),
    ),
  ];
  if (odd.length) throw new BadRequest(`The pharmacy's message lacks or misstates ${odd.join(', ')}`);
}
