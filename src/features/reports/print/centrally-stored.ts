import { formatDose, medicationStrength } from '../../../core/doses/texts';
import type { MedicationInventoryItem } from '../../../data/entities/records';
import { Column, note, table } from './blocks';
import { loadMedications, MedicationDetails, namesIn, titleOf, rxOf } from './medication-details';
import { Report, reportHead } from './report-context';

const startOf = ({ startDate, fillDate, createdAt }: MedicationInventoryItem) => startDate ?? fillDate ?? createdAt;
const endOf = ({ emptyOn, endDate, expireDate }: MedicationInventoryItem) => emptyOn ?? endDate ?? expireDate;

/** "30", or "250 mL": a number of pieces, or a total in the measurement of the package. */
const amountOf = ({ amount, amountTypeId, amountMeasurementId }: MedicationInventoryItem) =>
  amountTypeId === 'total' ? formatDose(amount, amountMeasurementId) : amount;

/** Which packages were in stock, by medication. */
export const centrallyStored: Report = async (context, config) => {
  const { startDate, endDate } = config.dateRange!;
  // the current version of each medication speaks for all of them
  const medications = await loadMedications(context, { active: true });
  const wasInStock = (item: MedicationInventoryItem) => {
    const end = endOf(item);
    return Date.parse(startOf(item)) <= +endDate && (!end || Date.parse(end) >= +startDate);
  };
  const stocked = medications
    .map((medication) => ({ medication, packages: medication.packages.filter(wasInStock).toSorted(inOrder) }))
    .filter(({ packages }) => packages.length);
  const names = await namesIn(
    context,
    stocked.flatMap(({ packages }) => packages),
  );
  const columns: Column<MedicationInventoryItem>[] = [
    ['Rx', rxOf],
    ['Refills', ({ refills }) => refills, 38],
    ['Amount', amountOf, 45],
    ['Fill Date', ({ fillDate }) => context.day(fillDate), 55],
    ['Exp Date', ({ expireDate }) => context.day(expireDate), 55],
    ['Start Date', ({ startDate: day }) => context.day(day), 55],
    ['End Date', ({ endDate: day }) => context.day(day), 55],
    ['Prescriber', ({ medicalProfessionalId }) => names.prescriber(medicalProfessionalId), 80],
    ['Pharmacy', ({ pharmacyId }) => names.pharmacy(pharmacyId), 80],
  ];
  return [
    ...reportHead(context, 'CENTRALLY STORED MEDICATIONS', config),
    ...(stocked.length ? [] : [note('No Inventory Items')]),
    ...stocked.map(({ medication, packages }) => table(captionOf(medication), columns, packages)),
  ];
};

const captionOf = (medication: MedicationDetails) =>
  [`${titleOf(medication)}  ${medicationStrength(medication)}`, medication.instructions].filter(Boolean).join('\n');

const dayOfStart = (item: MedicationInventoryItem) => startOf(item).slice(0, 10);
const inOrder = (a: MedicationInventoryItem, b: MedicationInventoryItem) =>
  dayOfStart(a).localeCompare(dayOfStart(b)) ||
  (a.rxNumber ?? '').localeCompare(b.rxNumber ?? '') ||
  (a.refills ?? 0) - (b.refills ?? 0);
