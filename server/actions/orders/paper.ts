/*
 * Writes the PDF that a pharmacy gets for an order, and a text by which a later resend can tell
 * whether that PDF still holds. Both start from the medications of the order and both ask
 * `plannedAfter` for later versions, so a newly planned change shows up in the paper and in the
 * comparison text. For the paper, `blockOf` adds what the last package from this pharmacy reveals.
 * The order code saves the text of `prescriptionOf` with every item it creates and compares it
 * character by character before it delivers the order again.
 */
import { formatDose, medicationName, medicationStrength } from '../../../src/core/doses/texts.ts';
import { isSameStrength } from '../../../src/core/doses/with-units.ts';
import { fullAddress } from '../../../src/core/helpers/full-address.ts';
import { fullName } from '../../../src/core/helpers/person-names.ts';
import { medicationForms } from '../../../src/core/lookups/medications.ts';
import { FacilityTime } from '../../../src/core/time/facility-time.ts';
import { formatDateTime } from '../../../src/core/time/formats.ts';
import type { Medication, MedicationOrder, Pharmacy } from '../../../src/data/entities/records.ts';
import { dayOf, textFormatters } from '../../../src/ui/pipes/formatters.ts';
import type { Call } from '../../records/call.ts';
import { pdf, type PdfBlock } from '../../records/pdf.ts';
import { aboutFacility } from '../forms/facts.ts';
import { prescribedNow } from '../medications/in-force.ts';

const nameAndStrength = (medication: Medication) => `${medicationName(medication)} ${medicationStrength(medication)}`;

/** What begins after the version that is ordered. */
const plannedAfter = (call: Call, { id, batchId, version: ordered }: Medication) =>
  prescribedNow(call, batchId)?.planned.filter(({ version }) => version.id !== id && version.version > ordered) ?? [];

/** The last package of what is ordered: another strength, or another pharmacy, has another prescription number. */
function lastPackage(call: Call, { batchId, strength, measurementId }: Medication, pharmacyId: string) {
  const packages = call.list('medicationInventoryItems', { medicationBatchId: batchId, pharmacyId });
  // Without a match the result is `undefined`, and the block does without a prescription number.
  return packages
    .filter((item) => isSameStrength(item.strength, strength, measurementId))
    .sort((a, b) => a.itemNumber - b.itemNumber)
    .at(-1);
}

function blockOf(call: Call, medication: Medication, pharmacyId: string): PdfBlock {
  const { residentId, formId, instructions, medicalProfessionalId } = medication;
  const resident = call.get('residents', residentId);
  const item = lastPackage(call, medication, pharmacyId);
  // An amount of type `qty` is a plain count, so it is written with `unit`; otherwise the
  // measurement of the package applies.
  const unit = item?.amountTypeId === 'qty' ? 'unit' : (item?.amountMeasurementId ?? null);
  // The prescriber on the medication wins; the one on the last package only fills a gap.
  const [prescriber] = call.list('medicalProfessionals', {
    id: medicalProfessionalId ?? item?.medicalProfessionalId ?? null,
  });
  const born = resident.birthDate && dayOf(resident.birthDate, new FacilityTime(call.now().zoneName!));
  // The order of these keys is the order on the paper. A fact without a value loses its whole
  // line, except the quantity, which falls back to "As prescribed".
  const facts = {
    Resident: fullName(resident),
    'Date of birth': born && formatDateTime(born, 'MMM d, yyyy'),
    Form: formId && medicationForms[formId].name,
    Quantity: (item && formatDose(item.dispensedAmount ?? item.amount, unit, formId)) || 'As prescribed',
    'Prescription number': item?.rxNumber,
    Prescriber: fullName(prescriber),
    Instructions: instructions,
  };
  // Each planned version gives two lines, its announcement and its instructions. Missing
  // instructions are dropped when the pairs are flattened below.
  const planned = plannedAfter(call, medication).map(({ from, version }) => {
    const day = call.inZone(new Date(from).toISOString()).toFormat('DD');
    return [`Planned from ${day}, not part of this order: ${nameAndStrength(version)}`, version.instructions];
  });
  return {
    together: [
      { heading: nameAndStrength(medication) },
      ...Object.entries(facts).flatMap(([name, answer]) => (answer ? { question: `${name}:`, answer } : [])),
      ...planned.flat().flatMap((line) => line || []),
    ],
  };
}

/** What the pharmacy reads. */
export function paper(call: Call, order: MedicationOrder, pharmacy: Pharmacy, ordered: readonly Medication[]) {
  const { facility_name: name, facility_address, facility_phone } = aboutFacility(call, call.session.facilityId!);
  // A phone number that the formatter returns nothing for is printed as it was entered.
  const phone = textFormatters.phoneNumber(facility_phone) || facility_phone;
  return pdf(`Order ${order.orderNumber}`, [
    ...[name, facility_address, phone && `Phone: ${phone}`].flatMap((line) => line || []),
    '',
    ...[`To: ${pharmacy.name}`, fullAddress(pharmacy), call.inZone(order.createdAt).toFormat('DD')].filter(Boolean),
    ...ordered.map((medication) => blockOf(call, medication, pharmacy.id)),
  ]);
}

/**
 * Names and order both end up in saved texts: adding, removing or moving one makes every open
 * order look changed, and it can't be resent. The pharmacy is missing here because a resend
 * compares it separately, with a message of its own.
 */
const PRESCRIBED = [
  'id',
  'brandName',
  'genericName',
  'strength',
  'measurementId',
  'formId',
  'medicalProfessionalId',
  'instructions',
] as const satisfies (keyof Medication)[];

/** What an order relies on, to tell later whether its paper is still right, however papers are written by then. */
export function prescriptionOf(call: Call, medication: Medication): string {
  // The resident's name and birth date are on the paper, so they count as well. One version gives
  // 3 + 8 = 11 entries, and a planned one adds 8 more. `JSON.stringify` writes `undefined` in an
  // array as `null`, so the two compare as equal.
  const { firstName, lastName, birthDate } = call.get('residents', medication.residentId);
  const versions = [medication, ...plannedAfter(call, medication).map(({ version }) => version)];
  return JSON.stringify([
    firstName,
    lastName,
    birthDate,
    ...versions.flatMap((version) => PRESCRIBED.map((name) => version[name])),
  ]);
}
