/*
 * Prints the packages whose time in stock overlaps the date range, in one table for each
 * prescription that has such packages. Prescriptions are loaded and filtered first; the names of
 * prescribers and pharmacies are then fetched once for all remaining packages, because the cells
 * of a table can't wait for a request. The start of a package decides both whether it is listed
 * and where.
 */
import { formatDose } from '../../../core/doses/texts';
import type { MedicationInventoryItem } from '../../../data/entities/records';
import { Column, none, table } from './blocks';
import { loadPrescriptions, namesIn, packageStrength, PrescriptionDetails, rxOf, titleOf } from './medication-details';
import { Report, reportHead } from './report-context';

const startOf = ({ startDate, fillDate, createdAt }: MedicationInventoryItem) => startDate ?? fillDate ?? createdAt;
/**
 * Without any of these dates the package counts as still in stock.
 */
const endOf = ({ emptyOn, endDate, expireDate }: MedicationInventoryItem) => emptyOn ?? endDate ?? expireDate;

/** "30", or "250 mL": a number of pieces, or a total in the measurement of the package. */
const amountOf = ({ amount, amountTypeId, amountMeasurementId }: MedicationInventoryItem) =>
  amountTypeId === 'total' ? formatDose(amount, amountMeasurementId) : amount;

/** Which packages were in stock, by medication. */
export const centrallyStored: Report = async (context, config) => {
  const { startDate, endDate } = config.dateRange!;
  const prescriptions = await loadPrescriptions(context);
  // Both ends count. For a range from day 10 to day 20, a package started on day 3 and emptied on
  // day 12 is listed, and one emptied on day 8 is not.
  const wasInStock = (item: MedicationInventoryItem) => {
    const end = endOf(item);
    return Date.parse(startOf(item)) <= +endDate && (!end || Date.parse(end) >= +startDate);
  };
  // `toSorted` works on a copy, so the loaded prescription keeps its own order of packages.
  const stocked = prescriptions
    .map((one) => ({ prescription: one, packages: one.version.packages.filter(wasInStock).toSorted(inOrder) }))
    .filter(({ packages }) => packages.length);
  const names = await namesIn(
    context,
    stocked.flatMap(({ packages }) => packages),
  );
  const columnsOf = (prescription: PrescriptionDetails): Column<MedicationInventoryItem>[] => [
    ['Rx', rxOf],
    ['Strength', (item) => packageStrength(item, prescription), 46],
    ['Refills', ({ refills }) => refills, 36],
    ['Amount', amountOf, 40],
    ['Fill Date', ({ fillDate }) => context.day(fillDate), 53],
    ['Exp Date', ({ expireDate }) => context.day(expireDate), 53],
    ['Start Date', ({ startDate: day }) => context.day(day), 53],
    ['End Date', ({ endDate: day }) => context.day(day), 53],
    ['Prescriber', ({ medicalProfessionalId }) => names.prescriber(medicalProfessionalId), 58],
    ['Pharmacy', ({ pharmacyId }) => names.pharmacy(pharmacyId), 56],
  ];
  return [
    ...reportHead(context, 'CENTRALLY STORED MEDICATIONS', config),
    ...(stocked.length ? [] : [none('No Inventory Items')]),
    ...stocked.map(({ prescription, packages }) => table(captionOf(prescription), columnsOf(prescription), packages)),
  ];
};

/**
 * Empty parts are dropped before joining, so they leave no blank line in the caption.
 */
const captionOf = ({ version, doses }: PrescriptionDetails) =>
  [titleOf(version), doses, version.instructions].filter(Boolean).join('\n');

/**
 * Cuts off the time of day, so that packages started on the same day tie and the Rx number
 * decides.
 */
const dayOfStart = (item: MedicationInventoryItem) => startOf(item).slice(0, 10);
/**
 * By day, then Rx number, then refills: with equal day and number, 1 refill comes before 2. A
 * missing number sorts as an empty text, missing refills as 0.
 */
const inOrder = (a: MedicationInventoryItem, b: MedicationInventoryItem) =>
  dayOfStart(a).localeCompare(dayOfStart(b)) ||
  (a.rxNumber ?? '').localeCompare(b.rxNumber ?? '') ||
  (a.refills ?? 0) - (b.refills ?? 0);
