import { amountOf, moveToItem } from '../../../core/doses/amount-rows';
import { toTotalString, type Amount, type AmountContext } from '../../../core/doses/amounts';
import { checkTaken, satisfyDose } from '../../../core/doses/checks';
import { isOptionsDose, isRangeDose, MeasuredMedication } from '../../../core/doses/dose';
import type { DoseInForce } from '../../../core/doses/dose-in-force';
import { hasPrescribedStrength } from '../../../core/doses/package-strength';
import { hasOwnUnit, withUnits } from '../../../core/doses/with-units';
import { isEqual } from '../../../core/helpers/is-equal';
import { LookupId, lookups, lookupValue } from '../../../core/lookups/lookups';
import type { ConcreteDose } from '../../../core/schemas/dose.schema';
import type { Medication, MedicationInventoryItem, MedicationTaskAmount } from '../../../data/entities/records';
import { emptied } from '../../../ui/forms/emptied';
import {
  textarea,
  checkbox,
  choice,
  fields,
  note,
  custom,
  slot,
  rows,
  select,
  ownStrength,
} from '../../../ui/forms/fields';
import type { LayoutItem, Field, FieldsOf } from '../../../ui/forms/fields';
import { DosePlaceholderPipe } from '../../../ui/pipes/medication-pipes';
import { packageLabelOf } from '../../medications/public/package-label';

/** The dose that amounts are recorded for, scheduled or as needed. */
export interface AmountSource {
  inForce: Pick<DoseInForce, 'dose'>;
  /** Units of its amounts. */
  context: AmountContext;
  /** The current one first. */
  availableInventoryItems: readonly MedicationInventoryItem[];
  /** The packages that the recorded amounts were taken from. They may be empty now. */
  inventoryUsedForAmount?: readonly MedicationInventoryItem[];
  /** The amounts recorded so far. */
  amounts?: readonly (Amount & Pick<MedicationTaskAmount, 'id'>)[];
  amountNotes?: string | null;
}

/** The amount taken from one package, as a form field. */
export interface AmountRow extends Amount {
  /** `null` for a new amount. */
  id: string | null;
  amountTypeId: LookupId<'amountTypes'>;
  amount: string;
}
export interface Amounts {
  amounts: AmountRow[];
  override: boolean;
  amountNotes: string | null;
}

/**
 * The amount of the dose that is taken from the current package. Without a package if the units don't convert, such as
 * eye drops whose package is measured in percent. If only the strength differs, the user has to enter the amount.
 */
export function prescribedAmount(
  { availableInventoryItems: [item], context }: AmountSource,
  dose: ConcreteDose,
  type: LookupId<'amountTypes'>,
) {
  const { isNarcotic } = context.medication as Partial<Medication>;
  const needsPackage = isNarcotic || !hasPrescribedStrength(item, context.medication);
  // one end of a range is enough to check whether it converts
  const sample = isRangeDose(dose) ? { value: dose.min } : dose;
  const convertsOnlyWithoutPackage =
    !amountOf(sample, type, item, context).amount && !!amountOf(sample, 'total', undefined, context).amount;
  return convertsOnlyWithoutPackage && !needsPackage
    ? amountOf(dose, 'total', undefined, context)
    : amountOf(dose, type, item, context);
}

/** If the prescription leaves a choice, the row starts empty and the user decides. */
function firstRow(source: AmountSource): Partial<AmountRow> {
  const { inForce, availableInventoryItems, context } = source;
  const { dose } = inForce;
  const [item] = availableInventoryItems;
  const usual = item?.amountTypeId ?? lookupValue('medicationForms', context.medication.formId, 'amountTypeId');
  const type = dose && isOptionsDose(dose) ? 'total' : (usual ?? 'total');
  return dose ? prescribedAmount(source, dose, type) : { amountTypeId: type, medicationInventoryItemId: item?.id };
}

const withoutUnit = (amount: string | null | undefined) => amount?.replace(/\s*[^\d.,]*$/, '');

const FIELDS = ['id', 'amountTypeId', 'amount', 'strength', 'medicationInventoryItemId'] as const;
/** The recorded amounts as form values. */
export const recordedRows = ({ amounts = [] }: Pick<AmountSource, 'amounts'>) =>
  amounts.map((amount) =>
    Object.fromEntries(FIELDS.map((field) => [field, amount[field] ?? null])),
  ) as object[] as AmountRow[];

/** The initial amounts of a form: those already recorded, or else the dose. */
export const amountsOf = (source: AmountSource) => ({
  amounts: (source.amounts?.length ? recordedRows(source) : [firstRow(source)]) as AmountRow[],
  amountNotes: source.amountNotes ?? null,
});

const NO_CONTEXT: AmountContext = { medication: {}, doseMeasurementId: null };
const examples = new DosePlaceholderPipe();
/** The strength of one tablet, or the number of pieces if the medication is measured in pieces. */
const unitOf = ({ measurementId, formId }: MeasuredMedication) =>
  (measurementId === 'unit'
    ? lookupValue('medicationForms', formId)
    : lookupValue('measurements', measurementId, 'abbreviation')) ?? '';

interface RowsMore<R> extends Pick<Field<AmountRow[], R>, 'minLength' | 'onChange' | 'visibleWhen'> {
  rule?(rows: AmountRow[], record: R): string | undefined;
  /** Additional fields of a row, such as the dose that it belongs to. */
  row?: object;
}

/**
 * The fields for a list of amounts. Choosing another package keeps the total and converts the quantity. The source can
 * change while the form is open, when another medication is chosen.
 */
export function amountRows<R>(source: () => AmountSource | undefined, { row, ...more }: RowsMore<R>) {
  const items = () => {
    const { availableInventoryItems = [], inventoryUsedForAmount = [] } = source() ?? {};
    return [...new Set([...availableInventoryItems, ...inventoryUsedForAmount])];
  };
  const context = () => source()?.context ?? NO_CONTEXT;
  const isPiece = () => context().medication.measurementId === 'unit';
  return rows<AmountRow, R>(
    'Amount',
    fields<AmountRow>({
      ...row,
      medicationInventoryItemId: select(
        'Inventory Item',
        () => items().map((item) => ({ id: item.id, name: packageLabelOf(item, context().medication) })),
        {
          noneLabel: 'No Inventory Item',
          onChange: (now, before) =>
            moveToItem(
              { ...now, strength: before.strength, medicationInventoryItemId: before.medicationInventoryItemId },
              items().find(({ id }) => id === now.medicationInventoryItemId),
              context(),
            ),
        },
      ),
      amountTypeId: choice('Amount Type', lookups.amountTypes, {
        required: true,
        defaultValue: 'qty',
        onChange: ({ id, amountTypeId, amount }) => {
          // a recorded total has a unit, a quantity has none
          const plain = withoutUnit(amount);
          const recorded = source()?.amounts?.find((one) => one.id === id && one.amountTypeId === amountTypeId);
          return { amount: recorded && withoutUnit(recorded.amount) === plain ? recorded.amount! : plain! };
        },
      }),
      amount: custom('Amount', {
        required: true,
        rule: (_, row) => checkTaken(row, context()),
      }),
      strength: ownStrength(() => (isPiece() ? 'Base Unit' : 'Unit Strength'), {
        required: true,
        placeholder: () => `e.g. ${examples.transform(context().medication.measurementId).replace(/,\s*$/, '')}`,
        unit: ({ strength }) => (hasOwnUnit(strength) ? '' : unitOf(context().medication)),
        visibleWhen: ({ medicationInventoryItemId }) => !medicationInventoryItemId,
      }),
    }),
    {
      ...more,
      isWhole: true,
      format: (amounts) => toTotalString(amounts, context()),
      newRow: () => ({ strength: context().medication.strength ?? '' }),
    },
  );
}

/** Checks for amounts that are given. The user can override them with a note. */
interface GivenMore<R> {
  visibleWhen?(record: R): unknown;
  mayOverride(): boolean;
  /** An additional rule, such as the maximum per day. */
  rule?(rows: AmountRow[], record: R): string | undefined;
}

/**
 * Fields for the amounts given. They are checked against the dose unless the user overrides it with a note. Amounts
 * that are already recorded stay valid. Draw the templates `amount header`, `amount` and `total` as the amount prompt
 * does.
 */
export function amountFields<R extends Amounts>(source: () => AmountSource | undefined, more: GivenMore<R>) {
  const { visibleWhen = () => true, mayOverride, rule } = more;
  const isShown = (record: R) => !!source() && visibleWhen(record);
  const complaint = (rows: AmountRow[], record: R) => {
    const { inForce, context, ...recorded } = source()!;
    if (record.override || isEqual(rows, recordedRows(recorded))) return undefined;
    return (inForce.dose && satisfyDose(rows, inForce.dose, context)?.message) || rule?.(rows, record);
  };
  /** The note explains an amount that was overridden. Without the override, only recorded amounts keep theirs. */
  const onChange = ({ amounts, override }: R): Partial<R> | undefined => {
    const recorded = source();
    if (override || !recorded) return undefined;
    const isRecorded = isEqual(amounts, recordedRows(recorded));
    return { amountNotes: (isRecorded && recorded.amountNotes) || null } as Partial<R>;
  };
  return [
    slot('amount header', { visibleWhen: isShown }),
    {
      amounts: amountRows<R>(source, { minLength: 1, visibleWhen: isShown, rule: complaint, onChange }),
    } as FieldsOf<R>,
    slot('total', { visibleWhen: isShown }),
    {
      override: checkbox('Override Amount', {
        visibleWhen: (record) => isShown(record) && mayOverride(),
        onChange: (now, before) => {
          // what was written about one medication says nothing about the next
          const { batchId } = (source()?.context.medication ?? {}) as Partial<Medication>;
          const choices = [`${before.override} ${batchId}`, `${now.override} ${batchId}`] as const;
          const { amountNotes } = now;
          return { ...emptied<R, Partial<R>>(before, choices, { amountNotes } as Partial<R>), ...onChange(now) };
        },
      }),
      amountNotes: textarea('Amount Notes', {
        defaultValue: null,
        placeholder: 'e.g. Instructed by physician',
        hint: 'Why are you overriding the amount?',
        requiredMessage: 'Notes are required when overriding amount',
        visibleWhen: (record) => isShown(record) && record.override,
        required: true,
      }),
    } as FieldsOf<R>,
    note(({ amountNotes }) => `Amount Notes: ${amountNotes}`, {
      visibleWhen: (record) => isShown(record) && !record.override && record.amountNotes,
    }),
  ] satisfies (FieldsOf<R> | LayoutItem<R>)[];
}

/** The amount as the server expects it: with its units, and a new one without an id. */
export const toAmount = ({ id, ...row }: AmountRow, { context }: Pick<AmountSource, 'context'>) => ({
  ...withUnits(row, context),
  ...(id && { id }),
});
