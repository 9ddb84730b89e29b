/*
 * Decides what may be written to the counts of a medication package and fills in what people can't
 * enter themselves. A count moves from counted to witnessed to resolved, and the rule for counts
 * works on `after` in place: it copies the package's data and stamps dates first, then checks
 * permissions, steps, witness and ownership, and last stores the derived quantities. Later checks
 * read what earlier ones have filled in, so their order matters. The rules for the other records
 * pass the packages or tasks they touch to the shared history helpers.
 */
import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import { fullName } from '../../src/core/helpers/person-names.ts';
import { countStatus, isAgreed, isOpenDifference, movedBetween, total } from '../../src/core/doses/package-ledger.ts';
import type { MedicationInventoryItemCount } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { sentence } from '../records/outdated.ts';
import { isChanged } from '../records/relations.ts';
import { keepHistory, keepHistoryOfTask, keepRecorded, movements, recordedAt } from './medications/package-history.ts';
import { checkWitness } from './medications/witness.ts';

type Count = MedicationInventoryItemCount;

/**
 * Still waiting for somebody to act. Every other status that `countStatus` gives is treated as
 * complete here.
 */
const isOpen = (count: Count) => ['counted', 'discrepancy'].includes(countStatus(count));

/** "Dana Ortiz witnessed this count at 8:05 PM." */
function lastChange(call: Call, count: Count) {
  // The latest step comes first, so `find` stops at the furthest one that has a date. A count with
  // both `countedAt` and `witnessedAt` is described by its witness. The `!` needs at least one
  // date to be set.
  const steps = [
    [count.resolvedBy, 'resolved this count', count.resolvedAt],
    [count.witnessedBy, 'witnessed this count', count.witnessedAt],
    [count.countedBy, 'counted this package', count.countedAt],
  ] as const;
  const [who, did, at] = steps.find(([, , at]) => at)!;
  return sentence(call, who, did, at);
}

/**
 * The order is the order of work: `checkSteps` finds the step before by its index. The places
 * inside a step matter too, as they are read as date, number and person.
 */
const steps = [
  ['countedAt', 'countedQuantity', 'countedBy'],
  ['witnessedAt', 'witnessedQuantity', 'witnessedBy'],
  ['resolvedAt', 'resolvedQuantity', 'resolvedBy'],
] as const;

/** Each step has a number and a person, and needs the one before it. */
function checkSteps(call: Call, count: Count) {
  steps.forEach(([, quantity, by], index) => {
    const value = count[quantity];
    // A later step without a number loses its name as well. The first step doesn't leave here: its
    // null goes on to the next line and is refused.
    if (value === null && index) return void Object.assign(count, { [by]: null });
    // 0 passes, as an empty package is a valid finding. The type is checked as well because
    // `Number('5')` would let text through.
    if (!(Number(value) >= 0) || typeof value !== 'number') throw new BadRequest('The count has to be 0 or more');
    // A name that was sent stays, so a number can be entered for somebody else. Only a missing one
    // becomes the author.
    count[by] ??= call.author;
    // This can only stop a resolution: without a first number, index 0 has already thrown.
    if (index && count[steps[index - 1]![1]] === null) throw new Conflict('Nobody has witnessed this count yet.');
  });
}

/**
 * A number belongs to the person who is named for it. Until the count is complete, nobody else changes it: one person
 * could settle what is missing in the names of two. Whoever does so later is named, too.
 */
function checkOwnNumbers(call: Call, before: Count, count: Count) {
  // Finds a step that already had a number under somebody else's name and whose number or name now
  // changes. The notes count as part of the resolution.
  const other = steps.find(
    ([, quantity, by]) =>
      before[quantity] !== null &&
      before[by] !== call.author &&
      isChanged(before, count, quantity, by, ...(by === 'resolvedBy' ? (['notes'] as const) : [])),
  );
  if (!other) return;
  if (isOpen(before)) {
    // `list` gives an empty array if no such user is found, and the message then falls back to a
    // general wording.
    const [member] = call.list('facilityUsers', { id: before[other[2]] });
    throw new Forbidden(`Only ${fullName(member) || 'the person who counted'} can change this number.`);
  }
  count.editedBy = call.author;
}

/** What is missing from an emptied package can only be explained: no later count would find it. */
function checkEmptied(call: Call, count: Count) {
  const emptied = { id: count.medicationInventoryItemId, emptyOn: { $null: false } } as const;
  // The package is only looked up for an open difference, and the server is exempt.
  if (isOpenDifference(count) && !call.session.isServer && call.count('medicationInventoryItems', emptied))
    throw new Conflict('This package is empty. Its count can only be witnessed and resolved.');
}

/** Whoever resolves a count says what is there now. Later counts would be compared with that. */
function checkLast(call: Call, { medicationInventoryItemId, countedAt }: Count) {
  // `$gt` is strict, so the count doesn't find itself.
  const later = { medicationInventoryItemId, countedAt: { $gt: countedAt } };
  if (call.count('medicationInventoryItemCounts', later))
    throw new BadRequest('Both people found the same, and the next count goes on from that. Correct both numbers.', {
      key: 'witnessedQuantity',
    });
}

/** What only the server writes. A count that is dated back would hide what was missing since. */
const setHere = ['countedAt', 'witnessedAt', 'resolvedAt', 'expectedQuantity', 'recordedQuantity', 'editedBy'] as const;

export default {
  records: {
    medicationInventoryItemCounts: {
      fixed: ['medicationId', 'medicationBatchId', 'medicationInventoryItemId', ...setHere],
      lastChange,
      rule(call, before, after) {
        const { medicationInventoryItemId } = after;
        if (!before && !call.session.isServer) {
          if (!medicationInventoryItemId) throw new BadRequest('Choose a package');
          const item = call.get('medicationInventoryItems', medicationInventoryItemId, {
            $eager: { medication: true },
          });
          if (item.emptyOn) throw new Conflict('This package is empty.');
          // One open count at a time for a package: the next one has to wait until the difference
          // is settled.
          const [pending] = call.list('medicationInventoryItemCounts', { medicationInventoryItemId }).filter(isOpen);
          if (pending) throw new Conflict(`${lastChange(call, pending)} Complete that count first.`);
          const { medicationId, medicationBatchId, medication } = item;
          // Taken from the package, whatever the request said, so a count can't name another
          // medication or resident than its package does.
          Object.assign(after, { medicationId, medicationBatchId, residentId: medication?.residentId });
          // Drops dates and quantities that a user sent along. The loop below then stamps the
          // dates anew.
          for (const field of setHere) Object.assign(after, { [field]: null });
        }
        const now = new Date().toISOString();
        // Correcting a number keeps its first date, and removing the number removes the date.
        // Steps that are entered together share the same `now`.
        for (const [at, quantity] of steps)
          Object.assign(after, { [at]: after[quantity] === null ? null : (after[at] ?? now) });
        const isFinished = before && !isOpen(before);
        if (isFinished && !call.may('medication.narcotic.resolve'))
          throw new Forbidden("You don't have permission to change a completed count");
        // or one person could count and settle what is missing alone
        const isResolved = after.resolvedQuantity !== null && isChanged(before, after, 'resolvedQuantity');
        if (isResolved && !call.may('medication.narcotic.resolve'))
          throw new Forbidden("You don't have permission to resolve a count");
        if (isResolved && !after.notes?.trim() && !call.session.isServer)
          throw new BadRequest('Enter notes about the discrepancy');
        // Has to come before `countedBy` is read for the witness check and before
        // `checkOwnNumbers` compares names, since it fills in the missing ones.
        if (!call.session.isServer) checkSteps(call, after);
        // the witness finds less if a dose was taken since
        if (after.witnessedAt && isChanged(before, after, 'countedAt', 'countedQuantity', 'witnessedAt')) {
          // Movements are signed: 30 counted and -2 moved until the witness came make 28 expected.
          const moved = movedBetween(movements(call, medicationInventoryItemId), after.countedAt, after.witnessedAt);
          after.expectedQuantity = total([after.countedQuantity, moved]);
        }
        // or one person could lower by a note what two have counted
        const { resolvedQuantity, witnessedQuantity } = after;
        // If both have agreed on 28, the resolved number can be 28 or empty, but not 27.
        if (isAgreed(after) && resolvedQuantity !== null && resolvedQuantity !== witnessedQuantity)
          throw new BadRequest(`Two people have counted ${witnessedQuantity}. If that was wrong, count again.`);
        // A corrected number can open a completed count again. That is refused once a later count
        // exists.
        if (isFinished && isOpen(after) && !call.session.isServer) checkLast(call, after);
        const by = [after.countedBy, after.createdBy];
        checkWitness(call, before, after, { by, permission: 'medication.narcotic.update' });
        if (before && !call.session.isServer) checkOwnNumbers(call, before, after);
        // Looks at the count as it was before: on an emptied package with an open difference, a
        // number that was already given stays, while a first witness or resolution can still be
        // added.
        if (before && steps.some(([at, quantity]) => before[at] !== null && isChanged(before, after, quantity)))
          checkEmptied(call, before);
        // Taken anew only when the witness date changes, and cleared when the witness number is
        // removed.
        if (isChanged(before, after, 'witnessedAt'))
          after.recordedQuantity = after.witnessedAt ? recordedAt(call, after) : null;
        keepRecorded(call, medicationInventoryItemId);
      },
      removal(call, count) {
        checkEmptied(call, count);
        const { countedAt, medicationInventoryItemId, recordedQuantity, witnessedAt } = count;
        if (recordedQuantity !== null && !witnessedAt) return; // it was emptied by mistake, and nobody has counted it
        // the package was counted all the same: see `checkCounted`
        const trace = { medicationInventoryItemId, movedAt: countedAt, quantity: 0 };
        // A quantity of 0 leaves the sums alone but keeps the moment of the count among the
        // movements.
        call.asServer().create('medicationInventoryMovements', trace);
        keepRecorded(call, medicationInventoryItemId);
      },
    },
    medicationTaskAmounts: {
      // Both packages are passed, since a change can move the amount from one to another. For a
      // new amount the first is undefined.
      rule: (call, before, after) =>
        keepHistory(call, before?.medicationInventoryItemId, after.medicationInventoryItemId),
      removal: (call, amount) => keepHistory(call, amount.medicationInventoryItemId),
    },
    medicationMars: {
      rule: (call, _, after) => keepHistoryOfTask(call, after.medicationTaskId),
      removal: (call, entry) => keepHistoryOfTask(call, entry.medicationTaskId),
    },
    prnAmounts: {
      rule: (call, before, after) =>
        keepHistory(call, before?.medicationInventoryItemId, after.medicationInventoryItemId),
      removal: (call, amount) => keepHistory(call, amount.medicationInventoryItemId),
    },
    prns: {
      rule(call, before, after) {
        // A new entry has no amounts to catch up with here: they have their own rule.
        if (!before || !isChanged(before, after, 'givenAt')) return;
        // The time is on the entry and the packages are on its amounts, so a new time concerns the
        // package of each amount.
        const amounts = call.list('prnAmounts', { prnId: after.id });
        keepHistory(call, ...amounts.map((amount) => amount.medicationInventoryItemId));
      },
    },
    medicationDestructionItems: {
      rule: (call, before, after) =>
        keepHistory(call, before?.medicationInventoryItemId, after.medicationInventoryItemId),
      removal: (call, item) => keepHistory(call, item.medicationInventoryItemId),
    },
  },
} satisfies Area;
