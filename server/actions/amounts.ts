import { BadRequest, Forbidden } from '@feathersjs/errors';
import type { PermissionId } from '../../src/core/permissions/permissions.ts';
import type { Area, Special } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { isChanged, type Entry } from '../records/relations.ts';

const measures = ['amount', 'strength', 'amountTypeId', 'medicationInventoryItemId'] as const;

/** `correction` is the permission to change the amount of a dose that `isGiven`. */
const amounts = (isGiven?: (call: Call, amount: Entry) => boolean, correction?: PermissionId): Special => ({
  rule(call, before, after) {
    if (!isChanged(before, after, ...measures)) return;
    // amounts are texts: "0.5", "5/325", "500 mcg"
    if (after.amount === null ? isGiven : !/^[^-]*[1-9]/.test(after.amount))
      throw new BadRequest('The amount must be above 0');
    if (before && correction && isGiven?.(call, before) && !call.may(correction))
      throw new Forbidden("You don't have permission to change an amount that was given");
  },
});

export default {
  records: {
    medicationTaskAmounts: amounts(
      (call, { medicationTaskId: id }) => call.count('medicationTasks', { id, currentState: 'pass' }) > 0,
      'medication.tasks.update',
    ),
    prnAmounts: amounts((call, { createdBy }) => createdBy !== call.author, 'medication.prn.overrideAmounts'),
    omittedAmounts: amounts(),
    medicationDestructionItems: amounts(),
    medicationInventoryItems: amounts(),
  },
} satisfies Area;
