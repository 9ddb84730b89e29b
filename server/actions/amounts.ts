import { BadRequest } from '@feathersjs/errors';
import { Exact } from '../../src/core/doses/exact.ts';
import type { Area, Special } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { isChanged } from '../records/relations.ts';
import { addStrengthUnit, addUnits } from './medications/own-units.ts';

const measures = ['amount', 'strength', 'amountTypeId', 'medicationInventoryItemId'] as const;

const amounts = (complete: (call: Call, after: any) => void, { isRequired = false } = {}): Special => ({
  rule(call, before, after) {
    if (!isChanged(before, after, ...measures)) return;
    // amounts are texts: "0.5", "5/325", "500 mcg"
    if (after.amount === null ? isRequired : !/^[^-]*[1-9]/.test(after.amount))
      throw new BadRequest('The amount must be above 0');
    // "1/2" would count as one and two tablets, and as nothing taken from its package
    if (after.amount !== null && after.amountTypeId === 'qty' && !Exact.from(after.amount))
      throw new BadRequest('A quantity is one number, such as 0.5');
    complete(call, after);
  },
});

export default {
  records: {
    medicationTaskAmounts: amounts((call, one) => addUnits(call, 'medicationTaskAmounts', one), { isRequired: true }),
    prnAmounts: amounts((call, one) => addUnits(call, 'prnAmounts', one), { isRequired: true }),
    omittedAmounts: amounts((call, one) => addUnits(call, 'omittedAmounts', one)),
    medicationDestructionItems: amounts(addStrengthUnit),
    medicationInventoryItems: amounts(addStrengthUnit),
  },
} satisfies Area;
