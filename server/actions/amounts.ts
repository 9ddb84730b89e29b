/*
 * Checks amounts of medication in given, omitted and destroyed doses and in packages, and
 * completes them with units. Each type of record gets a rule that first refuses impossible amounts
 * and then runs the completion of its type. A given dose is also compared with its package, and a
 * changed package passes its correction on.
 */
import { BadRequest, Conflict } from '@feathersjs/errors';
import { Exact } from '../../src/core/doses/exact.ts';
import type { Area, Special } from '../records/areas.ts';
import type { MedicationAmount } from '../../src/data/entities/records.ts';
import type { Call } from '../records/call.ts';
import { isChanged } from '../records/relations.ts';
import { isOtherStrength } from '../../src/core/doses/corrections.ts';
import { isStrength } from '../../src/core/doses/package-strength.ts';
import { correctPackage } from './medications/corrections.ts';
import { addStrengthUnit, addUnits } from './medications/own-units.ts';

/**
 * A change of any of these completes the units again. Other changes leave the texts as they are.
 */
const measures = ['amount', 'strength', 'amountTypeId', 'medicationInventoryItemId'] as const;

/** A form may still show the strength that its package had before a correction, and so another dose than is taken. */
function checkStrength(call: Call, { medicationInventoryItemId, strength }: MedicationAmount) {
  // Writes of the server itself look up no package, so they are not compared.
  const [item] = call.session.isServer ? [] : call.list('medicationInventoryItems', { id: medicationInventoryItemId });
  if (strength && isStrength(item?.strength) && isOtherStrength(strength, item.strength))
    throw new Conflict(`Package #${item.itemNumber} has ${item.strength}, not ${strength}. Choose it again.`);
}

/** Amounts are texts: "0.5", "5/325", "500 mcg". Those that were imported stay, also when their strength is corrected. */
function checkAmount({ amount, amountTypeId }: Pick<MedicationAmount, 'amount' | 'amountTypeId'>, isRequired: boolean) {
  // Needs a digit above 0 with no minus before it: "0.05" passes, "0.0" and "-5" do not. Null
  // passes unless the amount is required.
  if (amount === null ? isRequired : !/^[^-]*[1-9]/.test(amount)) throw new BadRequest('The amount must be above 0');
  // "1/2" would count as one and two tablets, and as nothing taken from its package
  if (amount !== null && amountTypeId === 'qty' && !Exact.from(amount))
    throw new BadRequest('A quantity is one number, such as 0.5');
}

const amounts = (complete: (call: Call, after: any, before: any) => void, { isRequired = false } = {}): Special => ({
  rule(call, before, after) {
    if (isChanged(before, after, 'amount', 'amountTypeId')) checkAmount(after, isRequired);
    if (isChanged(before, after, ...measures)) complete(call, after, before);
  },
});

/**
 * Units come first, as the bare "2.5" of a client is compared as "2.5 mg".
 */
const taken = (key: 'medicationTaskAmounts' | 'prnAmounts') => (call: Call, one: any) => {
  addUnits(call, key, one);
  checkStrength(call, one);
};

export default {
  records: {
    medicationTaskAmounts: amounts(taken('medicationTaskAmounts'), { isRequired: true }),
    prnAmounts: amounts(taken('prnAmounts'), { isRequired: true }),
    omittedAmounts: amounts((call, one) => addUnits(call, 'omittedAmounts', one)),
    medicationDestructionItems: amounts(addStrengthUnit),
    medicationInventoryItems: amounts((call, after, before) => {
      // The unit must be there before old and new strength are compared. A new package has nothing
      // to correct.
      addStrengthUnit(call, after);
      if (before) correctPackage(call, before, after);
    }),
  },
} satisfies Area;
