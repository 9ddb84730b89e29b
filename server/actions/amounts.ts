import { BadRequest } from '@feathersjs/errors';
import type { Area, Special } from '../records/areas.ts';
import { isChanged } from '../records/relations.ts';

const measures = ['amount', 'strength', 'amountTypeId', 'medicationInventoryItemId'] as const;

const amounts = ({ isRequired = false } = {}): Special => ({
  rule(_, before, after) {
    if (!isChanged(before, after, ...measures)) return;
    // amounts are texts: "0.5", "5/325", "500 mcg"
    if (after.amount === null ? isRequired : !/^[^-]*[1-9]/.test(after.amount))
      throw new BadRequest('The amount must be above 0');
  },
});

export default {
  records: {
    medicationTaskAmounts: amounts({ isRequired: true }),
    prnAmounts: amounts({ isRequired: true }),
    omittedAmounts: amounts(),
    medicationDestructionItems: amounts(),
    medicationInventoryItems: amounts(),
  },
} satisfies Area;
