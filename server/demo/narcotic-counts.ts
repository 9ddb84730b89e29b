/*
 * Counts the packages of three narcotics, so that each way a count can end is present. For each
 * package, `count` works out how much should be left at a given time from the amount and the
 * recorded movements, and stores that as the counted quantity. The callback `more` gets this
 * quantity and adds what a witness saw or how a difference was resolved. History, as-needed doses
 * and destructions must exist before, as the counts are derived from movements.
 */
import { movements } from '../actions/medications/package-history.ts';
import { movedBetween } from '../../src/core/doses/package-ledger.ts';
import type { DemoFacility } from './demo-facility.ts';

export const after = ['medication-history', 'prns', 'destructions'];

const names = ['1 Oxycodone', '2 Lorazepam', '3 Hydrocodone and Acetaminophen'];

/** Each was counted two nights ago. The latest counts: one without a witness, one unresolved, one resolved. */
export default (facility: DemoFacility) => {
  if (!facility.isMain) return;
  const { call } = facility;
  const [caregiver, alex, jonas] = ['caregiver', 'alex', 'jonas'].map((one) => facility.idOf(`staff ${one}`));
  const hourAgo = new Date(Date.now() - 3_600_000).toISOString();
  names.forEach((name, index) => {
    const medicationInventoryItemId = facility.idOf(`item of medication ${name}`);
    const item = call.get('medicationInventoryItems', medicationInventoryItemId);
    const { medicationId, medicationBatchId, amount } = item;
    const { residentId } = call.get('medications', medicationId);
    const count = (countedAt: string, countedBy: string | undefined, more: (left: number) => object) => {
      const moved = movedBetween(movements(call, medicationInventoryItemId), '', countedAt);
      // `amount` is stored as text, so without `Number` the plus sign would join strings instead
      // of adding.
      const countedQuantity = Number(amount) + moved;
      call.create('medicationInventoryItemCounts', {
        residentId,
        medicationId,
        medicationBatchId,
        medicationInventoryItemId,
        countedAt,
        countedBy,
        countedQuantity,
        createdAt: countedAt,
        createdBy: countedBy,
        ...more(countedQuantity),
      });
    };
    const witnessed = (witnessedQuantity: number, days: number) => ({
      witnessedAt: facility.at(-days, '22:10'),
      witnessedBy: alex,
      witnessedQuantity,
    });
    // Here the witness agrees with the count.
    count(facility.at(-2, '22:00'), jonas, (left) => witnessed(left, 2));
    // The position in `names` picks the latest count. If 50 are left, the first has no witness,
    // the second a witness who saw 49, and the third one who saw 48, resolved to 50 half an hour
    // after the count.
    if (!index) count(hourAgo, caregiver, () => ({}));
    else if (index === 1) count(facility.at(-1, '22:00'), jonas, (left) => witnessed(left - 1, 1));
    else
      count(facility.at(-1, '22:00'), jonas, (left) => ({
        ...witnessed(left - 2, 1),
        resolvedAt: facility.at(-1, '22:30'),
        resolvedBy: jonas,
        resolvedQuantity: left,
        notes: 'Two tablets had slipped under the lining of the box.',
      }));
  });
};
