/*
 * Creates messages from a pharmacy, each with the changes it proposes to the facility's records.
 * `linked` ties a message to an existing medication and its people, `filled` proposes a new
 * package based on an existing medication, and `send` stores the message first and then its
 * changes, which need its id. Messages without links propose the missing people and the medication
 * as new records instead.
 */
import { payloadOf } from '../actions/medications/pharmacy-payload.ts';
import { without, type Fields } from '../records/relations.ts';
import type { ProposedChange } from '../../src/data/entities/records.ts';
import type { Key } from '../records/record-types.ts';
import type { DemoFacility } from './demo-facility.ts';
import { packageOf } from './medication-inventory.ts';

/**
 * `packageOf` only computes fields, but the medications, residents and pharmacies used here are
 * looked up by name and must exist.
 */
export const after = ['medication-inventory', 'contacts'];

/**
 * The changes of a message are kept in the order of its list.
 */
type Change = [recordType: Key, action: ProposedChange['action'], changes: Fields];

/** Refills, of which one can be accepted, prescriptions for unknown people, and a rejected message. */
export default (facility: DemoFacility) => {
  if (!facility.isMain) return;
  const { call } = facility;
  const medications = (name: string) => call.get('medications', facility.idOf(`medication ${name}`));
  const dates = { fillDate: facility.at(0), expireDate: facility.at(365), startDate: null, endDate: null };
  // Later parts win: the medication's own fields replace those of the package, and `more` replaces
  // both. So a refill with `strength: '100'` overrides the strength of the current medication.
  const filled = (name: string, more: Fields = {}): Change => {
    const medication = medications(name);
    // The package isn't assigned to a medication yet, so both ids that `packageOf` copies are
    // taken out.
    const item = without(packageOf(medication, 70), ['medicationId', 'medicationBatchId']);
    const { instructions, formId, rxcui, ndc11 } = medication;
    const changes = { ...item, ...dates, instructions, formId, rxcui, ndc11, ...more };
    return ['medicationInventoryItems', 'create', changes];
  };
  // `changes` is separated here, so it doesn't become part of the stored payload.
  const send = (links: Fields, { changes, ...payload }: Fields & { changes: Change[] }) => {
    // `links` is spread after the default status, so a message can replace `pending`. The status
    // is read back from the created record and handed on to its changes.
    const { id: pharmacyApiMessageId, status } = call.create('pharmacyApiMessages', {
      status: 'pending',
      pharmacyId: facility.idOf('pharmacy 0'),
      payload: payloadOf(payload),
      ...links,
    });
    const rejectionReason = status === 'rejected' ? 'Kept original values' : null;
    const { RxNumber: rxNumber, Qty: amount, DaysSupply: daysSupply } = payload;
    const common = { pharmacyApiMessageId, status, rejectionReason };
    for (const [recordType, action, fields] of changes) {
      // What the message says about the delivery overrides the computed package: `RxNumber`
      // 7000171 replaces the 7000170 that `packageOf` derives from 70. For other record types this
      // is `false`, which spreads to nothing.
      const delivered = recordType === 'medicationInventoryItems' && { rxNumber, amount, daysSupply };
      call.create('proposedChanges', { ...common, recordType, action, changes: { ...fields, ...delivered } });
    }
  };
  // Used for refills, where the medication already exists and leads to the resident and the
  // professional.
  const linked = (name: string) => {
    const { id: medicationId, residentId, medicalProfessionalId } = medications(name) as Fields;
    return { type: 'refill', medicationId, residentId, medicalProfessionalId };
  };

  send(linked('0 Atorvastatin'), {
    DrugName: 'ATORVASTATIN 20 MG TABLET',
    RxNumber: '7000171',
    Qty: '30',
    DaysSupply: '30',
    Patient: { PatientName: 'LINDQVIST, HAROLD' },
    changes: [filled('0 Atorvastatin')],
  });
  // the pharmacy has another date of birth, and the prescription has changed
  const { firstName, lastName, genderId } = call.get('residents', facility.idOf('resident 6'));
  // The same day as `DOB` in the payload below, which is written month first. Change both
  // together.
  const birthDate = facility.date('1938-11-23');
  send(linked('6 Sertraline'), {
    DrugName: 'SERTRALINE 100 MG TABLET',
    RxNumber: '7000174',
    Qty: '30',
    DaysSupply: '30',
    Patient: { PatientName: `${lastName}, ${firstName}`.toUpperCase(), DOB: '11/23/1938' },
    changes: [
      ['residents', 'update', { firstName, lastName, genderId, birthDate }],
      ['medications', 'update', { strength: '100', instructions: 'One tablet every morning.' }],
      filled('6 Sertraline', { strength: '100', instructions: 'One tablet every morning.' }),
    ],
  });
  // Only the professional is linked. The patient is given by a last name and an initial, and no
  // change proposes a new resident.
  send(
    { type: 'newRx', medicalProfessionalId: facility.idOf('professional 0') },
    {
      DrugName: 'AMLODIPINE 5 MG TABLET',
      RxNumber: '7000175',
      Qty: '90',
      DaysSupply: '90',
      RxStatus: 'FileOnly',
      Patient: { PatientName: 'OKONKWO, J', DOB: '' },
      changes: [filled('4 Amlodipine')],
    },
  );
  // An existing medication serves as the template for the new prescription, so its drug codes,
  // form and route belong together.
  const { genericName, strength, measurementId, formId, routeId, rxcui, ndc11, rxNormName } = medications('9 Losartan');
  const instructions = 'Take one tablet by mouth every morning.';
  // Nothing is linked, so the resident, the professional and the medication are all proposed with
  // `create`, followed by the package.
  send(
    { type: 'newRx' },
    {
      DrugName: 'LOSARTAN 50 MG TABLET',
      RxNumber: '7000172',
      Qty: '30',
      DaysSupply: '30',
      Patient: { PatientName: 'TREVISANI, ALMA', DOB: '05/12/1940' },
      Doctor: { DoctorName: 'MENON, RAVI' },
      changes: [
        [
          'residents',
          'create',
          { firstName: 'Alma', lastName: 'Trevisani', genderId: 'female', birthDate: facility.date('1940-05-12') },
        ],
        ['medicalProfessionals', 'create', { firstName: 'Ravi', lastName: 'Menon', typeId: 'md', npi: '1000000099' }],
        [
          'medications',
          'create',
          { genericName, strength, measurementId, formId, routeId, rxcui, ndc11, rxNormName, instructions },
        ],
        filled('9 Losartan', { instructions }),
      ],
    },
  );
  // The status in the links makes `send` mark the message and both of its changes as rejected,
  // with a reason.
  send(
    { ...linked('1 Donepezil'), status: 'rejected' },
    {
      DrugName: 'DONEPEZIL 5 MG TABLET',
      RxNumber: '7000173',
      Qty: '30',
      DaysSupply: '30',
      Patient: { PatientName: 'VOSS, ELEANOR' },
      changes: [filled('1 Donepezil'), ['medications', 'update', { instructions: 'Take one tablet every morning.' }]],
    },
  );
};
