import { amountOf, moveToItem } from '../../../core/doses/amount-rows';
import { Amount } from '../../../core/doses/amounts';
import { isAmount, satisfyDose } from '../../../core/doses/checks';
import { isOptionsDose } from '../../../core/doses/dose';
import { LookupId, lookups, lookupValue } from '../../../core/lookups/lookups';
import type { ConcreteDose } from '../../../core/schemas/dose.schema';
import type { Medication, MedicationTaskAmount } from '../../../data/entities/records';
import { area, check, choice, fields, FieldsOf, kept, own, place, rows, select, text } from '../../../ui/forms/fields';
import { medicationStrength } from '../../../ui/forms/rules';
import { supplyOf } from './supply';
import type { MedicationTaskGraph } from './task';

/** What is taken out of one package, as a form holds it. */
export interface AmountRow extends Amount {
  id: string | null;
  amountTypeId: LookupId<'amountTypes'>;
  amount: string;
  medicationTaskId: string;
}
export interface Amounts {
  amounts: AmountRow[];
  override: boolean;
  amountNotes: string | null;
}

/**
 * What the dose takes from the package in use. Drops of eye drops can't be told in the percentage in which the package
 * is measured: they are taken from none. That a package holds another strength is no such case; there somebody is asked.
 */
export function prescribedAmount(
  { availableInventoryItems: [item], context }: MedicationTaskGraph,
  dose: ConcreteDose,
  type: LookupId<'amountTypes'>,
) {
  const amount = amountOf(dose, type, item, context);
  const { strength, isNarcotic } = context.medication as Partial<Medication>;
  if (amount.amount || isNarcotic || (item?.strength && item.strength !== strength)) return amount;
  const fromNone = amountOf(dose, 'total', undefined, context);
  return fromNone.amount ? fromNone : amount;
}

/** Where the prescription leaves a choice, somebody has to make it. */
function firstRow(task: MedicationTaskGraph): Partial<AmountRow> {
  const { inForce, availableInventoryItems, context } = task;
  const { dose } = inForce;
  const [item] = availableInventoryItems;
  const usual = item?.amountTypeId ?? lookupValue('medicationForms', context.medication.formId, 'amountTypeId');
  const type = dose && isOptionsDose(dose) ? 'total' : (usual ?? 'total');
  return dose ? prescribedAmount(task, dose, type) : { amountTypeId: type, medicationInventoryItemId: item?.id };
}

const FIELDS = ['id', 'amountTypeId', 'amount', 'strength', 'medicationInventoryItemId', 'medicationTaskId'] as const;
const rowOf = (amount: MedicationTaskAmount) =>
  Object.fromEntries(FIELDS.map((field) => [field, amount[field]])) as unknown as AmountRow;

/** What the form starts with: the recorded amounts, else the dose. */
export const amountsOf = (task: MedicationTaskGraph) => ({
  amounts: (task.amounts.length ? task.amounts.map(rowOf) : [firstRow(task)]) as AmountRow[],
  amountNotes: task.amountNotes,
});

/** The rows themselves. What was typed stays: another package keeps the total and converts the quantity. */
export function amountRows<R>(
  task: MedicationTaskGraph,
  more: { least?: number; rule?: (rows: AmountRow[], record: R) => string | undefined },
) {
  const { availableInventoryItems, inventoryUsedForAmount, context } = task;
  const items = [...new Set([...availableInventoryItems, ...inventoryUsedForAmount])];
  const itemOf = (id: string | null | undefined) => items.find((item) => item.id === id);
  const options = items.map((item) => ({ id: item.id, name: supplyOf(item, context.medication).join(' · ') }));
  return rows<AmountRow, R>(
    'Amount',
    fields<AmountRow>({
      id: kept(),
      medicationTaskId: kept(task.id),
      medicationInventoryItemId: select('Inventory Item', options, {
        blank: 'No Inventory Item',
        then: (now, before) =>
          moveToItem(
            { ...now, strength: before.strength, medicationInventoryItemId: before.medicationInventoryItemId },
            itemOf(now.medicationInventoryItemId),
            context,
          ),
      }),
      amountTypeId: choice('Amount Type', lookups.amountTypes, { needed: true, start: 'qty' }),
      amount: own('Amount', {
        needed: true,
        rule: (amount) => !isAmount(amount) && 'Enter an amount above 0',
      }),
      strength: text('Unit Strength', {
        needed: true,
        start: context.medication.strength ?? '',
        when: ({ medicationInventoryItemId }) => !medicationInventoryItemId,
        rule: medicationStrength,
      }),
    }),
    { ...more, fresh: () => ({ strength: context.medication.strength ?? null }) },
  );
}

/** How much is given, checked against the dose unless somebody says why it differs. */
export function amountFields<R extends Amounts>(task: MedicationTaskGraph, mayOverride: boolean) {
  const { dose } = task.inForce;
  const isEnough = (rows: AmountRow[], { override }: R) =>
    override || !dose ? undefined : satisfyDose(rows, dose, task.context)?.message;
  return [
    { amounts: amountRows<R>(task, { least: 1, rule: isEnough }) } as FieldsOf<R>,
    place<R>('total'),
    {
      override: check('Override Amount', { when: () => mayOverride }),
      amountNotes: area('Amount Notes', {
        start: null,
        example: 'e.g. Instructed by physician',
        hint: 'Why are you overriding the amount?',
        missing: 'Notes are required when overriding amount',
        when: ({ override }) => override,
        needed: true,
      }),
    } as FieldsOf<R>,
  ];
}

/** As the server takes it: without an id it is new. */
export const toAmount = ({ id, ...row }: AmountRow) => ({ ...row, ...(id && { id }) });
