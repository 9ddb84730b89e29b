import { Exact } from '../../../core/doses/exact';
import { orderError } from '../../../core/helpers/ordered-fields';
import { ownStrengthAboveZero } from '../../../ui/forms/rules';

export type ColumnId =
  | 'instructions'
  | 'strength'
  | 'rxNumber'
  | 'refills'
  | 'fillDate'
  | 'expireDate'
  | 'startDate'
  | 'endDate'
  | 'amountTypeId'
  | 'amount'
  | 'pharmacyId'
  | 'medicalProfessionalId'
  | 'medicationId';

export interface ReceivingColumn {
  id: ColumnId;
  label: string;
  /** How it is corrected, in its row and for all rows. A "text" is only read, and a strength where its pharmacy has said it. */
  kind: 'text' | 'date' | 'amount' | 'select' | 'strength';
  /** A link of the message to one of the facility's records. The others are corrections of the package. */
  isLink?: true;
  /** On wide windows. */
  width: string;
}

/** What is accepted comes first, so that it is in view beside "Accept". */
export const COLUMNS: readonly ReceivingColumn[] = [
  { id: 'medicationId', label: 'Medication', kind: 'select', isLink: true, width: '180px' },
  { id: 'amount', label: 'Amount', kind: 'amount', width: '110px' },
  { id: 'strength', label: 'Strength', kind: 'strength', width: '140px' },
  { id: 'instructions', label: 'Instructions', kind: 'text', width: '170px' },
  { id: 'amountTypeId', label: 'Amount Type', kind: 'select', width: '150px' },
  { id: 'fillDate', label: 'Fill Date', kind: 'date', width: '170px' },
  { id: 'expireDate', label: 'Expiration', kind: 'date', width: '170px' },
  { id: 'medicalProfessionalId', label: 'Prescriber', kind: 'select', isLink: true, width: '200px' },
  { id: 'pharmacyId', label: 'Pharmacy', kind: 'select', isLink: true, width: '220px' },
  { id: 'startDate', label: 'Start Date', kind: 'date', width: '170px' },
  { id: 'endDate', label: 'End Date', kind: 'date', width: '170px' },
  { id: 'rxNumber', label: 'Rx', kind: 'text', width: '100px' },
  { id: 'refills', label: 'Refills', kind: 'text', width: '90px' },
];
const DATES = COLUMNS.filter(({ kind }) => kind === 'date');
export const columnOf = (id: ColumnId) => COLUMNS.find((column) => column.id === id)!;

export type ColumnValue = string | null;
export type ColumnValues = Readonly<Partial<Record<ColumnId, ColumnValue>>>;

export const isAmount = (text: ColumnValue | undefined) => Exact.from(text)?.isZero === false;

/** Whether a strength can be calculated with. Pharmacies also write "17 gram/dose". */
export const saysStrength = (text: ColumnValue | undefined) => !ownStrengthAboveZero(text ?? '', {});

/** Why the dates can't be accepted. One that was mistyped is ''. */
export function dateObstacle(valueOf: (column: ColumnId) => ColumnValue, zone: string) {
  const mistyped = DATES.find(({ id }) => valueOf(id) === '');
  if (mistyped) return `Correct the ${mistyped.label.toLowerCase()} first`;
  const dates = Object.fromEntries(DATES.map(({ id }) => [id, valueOf(id)]));
  return DATES.map(({ id }) => orderError(id, dates, zone)).find(Boolean);
}
