/*
 * Requests the destruction items once, without a date filter, and divides them here into three
 * tables. Items that are ready are placed in the range by their own creation, the others by the
 * destruction they belong to, so no single date in the query would fit both. The tables share
 * their first columns; the signatures of the one who destroyed and of the witness are added where
 * they apply.
 */
import { utcTexts } from '../../../core/time/date-range-filter';
import type {
  Medication,
  MedicationDestruction,
  MedicationDestructionItem,
  MedicationInventoryItem,
} from '../../../data/entities/records';
import { amountOf, itemName, reasonOf } from '../../medication-administration/public/destruction-texts';
import { dosageFormName } from '../../medications/public/dosage-form-name';
import { Column, table } from './blocks';
import { Report, reportHead } from './report-context';

/**
 * These are filled by the `$eager` of the request below. Each may be absent, so the cells read
 * them with `?.` and fall back.
 */
interface Item extends MedicationDestructionItem {
  medicationInventoryItem?: MedicationInventoryItem | null;
  medication?: Medication | null;
  medicationDestruction?: MedicationDestruction | null;
}

/** "30 Tablets", or "250 mL" */
function quantityOf(item: Item) {
  // The name of the dosage form follows only a count of pieces, and only if the medication is
  // known. Otherwise the amount stands alone.
  const { text } = amountOf(item);
  const isCounted = item.amountTypeId === 'qty' && item.medication;
  return isCounted ? `${text} ${dosageFormName(item.medication?.formId, text)}` : text;
}

/** Medications that wait to be destroyed, that wait for their witness, and that are gone. */
export const destructions: Report = async (context, config) => {
  const { day, signed } = context;
  const [start, end] = utcTexts(config.dateRange!);
  const all = await context.own<Item>('medicationDestructionItems', {
    $eager: { medicationInventoryItem: true, medication: true, medicationDestruction: true },
    $sort: { createdAt: 1 },
  });
  // Compares texts, not dates, which is right only while both sides are written in the same
  // format. Both ends belong to the range, and a missing moment never does.
  const isWithin = (moment: string | null | undefined) => !!moment && moment >= start && moment <= end;
  // The moment of destruction comes first; until there is one, the creation of its record counts.
  // An item without such a record has neither and drops out.
  const handled = all.filter(({ medicationDestruction: one }) => isWithin(one?.performedAt ?? one?.createdAt));
  // Whatever has another status, or none, goes to the table that waits for a witness.
  const isDestroyed = ({ medicationDestruction }: Item) => medicationDestruction?.status === 'destroyed';

  const columns: Column<Item>[] = [
    [
      'Medication',
      (item) => {
        const { medicationDetails, medicationInventoryItem } = item;
        const refills = medicationInventoryItem?.refills;
        // Refills of 0 are left out like missing ones: "Rx#: 123 R: 2", but "Rx#: 123".
        const rx = `Rx#: ${medicationDetails?.rxNumber || 'Unknown'}${refills ? ` R: ${refills}` : ''}`;
        return { text: [{ text: itemName(item), bold: true }, `\n${rx}`] };
      },
      120,
    ],
    ['Fill Date', ({ medicationDetails }) => day(medicationDetails?.fillDate)],
    ['Exp. Date', ({ medicationInventoryItem }) => day(medicationInventoryItem?.expireDate)],
    ['Quantity', quantityOf],
    ['Pharmacy', ({ medicationDetails }) => medicationDetails?.pharmacy || 'Unknown Pharmacy'],
    ['Reason', reasonOf],
  ];
  const performed: Column<Item> = [
    'Destroyed By',
    ({ medicationDestruction: one }) => signed(one?.performedBy, one?.performedAt),
    80,
  ];
  const witnessed: Column<Item> = [
    'Witnessed By',
    ({ medicationDestruction: one }) => signed(one?.witnessedBy, one?.witnessedAt),
    80,
  ];
  return [
    ...reportHead(context, 'DESTRUCTION REPORT', config),
    table(
      'Ready to Destroy',
      columns,
      all.filter(({ status, createdAt }) => status === 'ready-for-destruction' && isWithin(createdAt)),
    ),
    table(
      'Waiting for Witness',
      [...columns, performed],
      handled.filter((item) => !isDestroyed(item)),
    ),
    table('Destroyed Medications', [...columns, performed, witnessed], handled.filter(isDestroyed)),
  ];
};
