/*
 * Holds the rules for doses given as needed when they are saved, removed or linked to a log. A
 * save first fills in time, giver and batch, then checks the packages. For users, but not for the
 * server, it goes on to the prescription, the form, the right to correct amounts and the limits.
 * Work handed to atEnd is keyed by dose or medication.
 */
import { isDeepStrictEqual } from 'node:util';
import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import { medicationName } from '../../src/core/doses/texts.ts';
import { asNeededAt } from '../../src/core/doses/versions-in-force.ts';
import { prnResponses } from '../../src/core/lookups/administration.ts';
import { logDetails, type LogTypeId } from '../../src/core/logs/log-types.ts';
import type { Medication, Prn, PrnAmount } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { sentence } from '../records/outdated.ts';
import { isChanged, only } from '../records/relations.ts';
import type { Key } from '../records/record-types.ts';
import { tellNextFacility } from './medications/as-needed.ts';
import { checkAsNeeded, checkPackages, versionsOf } from './medications/in-force.ts';
import { askIfBefore, checkLimits } from './medications/limits.ts';
import { checkAsNeededDose } from './medications/prescribed-dose.ts';

/** All types of log except activities, which have several residents. */
const logs: Key[] = Object.values(logDetails)
  .map(({ table }) => table)
  .filter((table) => table !== 'activityLogs');

/** The medication and the log must belong to the resident. */
function checkPerson(call: Call, { id, residentId, medicationId }: Prn): Medication {
  const medication = call.get('medications', medicationId);
  if (medication.residentId !== residentId) throw new BadRequest('This medication belongs to another resident.');
  // Looks in the table of every log type but activities for a log that points to this dose under
  // another resident; one hit is enough to refuse.
  if (logs.some((key) => call.count(key, { prnId: id, residentId: { $ne: residentId } })))
    throw new BadRequest('The log that was recorded for this dose belongs to another resident.');
  return medication;
}

const measures = ['id', 'amount', 'strength', 'amountTypeId', 'medicationInventoryItemId'];

/** What a colleague gave can be corrected only with the permission to override amounts. */
function checkCorrection(call: Call, { id: prnId, createdBy }: Prn, amounts: readonly PrnAmount[]) {
  // It is the author of the stored record who counts here, not givenBy, which a user might have
  // set to someone else.
  if (createdBy === call.author || call.may('medication.prn.overrideAmounts')) return;
  const stored = call.list('prnAmounts', { prnId });
  // Amounts are compared by position. What the sent one leaves out is taken from the stored one,
  // so sending only an unchanged amount is no correction, but 2 instead of 1 is.
  const isSame = (one: PrnAmount, index: number) =>
    isDeepStrictEqual(only({ ...stored[index], ...one }, measures), only(stored[index] ?? {}, measures));
  // The lengths must be compared too, because every() would accept a list from which the last
  // amount was removed.
  if (amounts.length !== stored.length || !amounts.every(isSame))
    throw new Forbidden("You don't have permission to change an amount that was given");
}

/** What the form requires of a dose. */
function checkGiven(medication: Medication, { reason }: Prn, amounts: readonly PrnAmount[] = []) {
  if (!medication.isPrn) throw new Conflict(`${medicationName(medication)} is not given as needed.`);
  // A reason of nothing but spaces counts as none.
  if (!reason?.trim()) throw new BadRequest('Enter a reason');
  if (!amounts.length) throw new BadRequest('Enter the amount');
}

export default {
  records: {
    prns: {
      refusesRivals: true,
      wholeLists: ['amounts'],
      lastChange(call, { response, responseBy, responseAt, updatedBy, updatedAt }) {
        const answer = response && prnResponses[response].name;
        return answer
          ? sentence(call, responseBy, `recorded the response "${answer}"`, responseAt)
          : sentence(call, updatedBy, 'changed this dose', updatedAt);
      },
      past: ['givenAt', 'responseAt'],
      // Without a record before, the dose is new. The defaults are written into after first,
      // because the checks below read givenAt and the batch from it.
      rule(call, before, after, changes) {
        after.givenAt ??= new Date().toISOString();
        after.givenBy ??= call.author;
        const isOther = isChanged(before, after, 'residentId', 'medicationId');
        const medication = isOther ? checkPerson(call, after) : call.get('medications', after.medicationId);
        after.medicationBatchId = medication.batchId;
        const sent = changes.amounts as PrnAmount[] | undefined;
        // The stored amounts stand in wherever the change brings none, as when only the reason or
        // the time is edited.
        const taken = call.list('prnAmounts', { prnId: after.id });
        // of another medication, the packages have to change, too
        const amounts = sent ?? (isOther ? taken : []);
        checkPackages(call, after.medicationBatchId, amounts, { at: after.givenAt, before: taken });
        if (!call.session.isServer) {
          // a correction says what was given, whatever happened to its prescription since
          if (!before) checkAsNeeded(call, medication, after.givenAt);
          if (!before || isChanged(before, after, 'medicationId', 'reason'))
            checkGiven(medication, after, sent ?? taken);
          if (before && sent) checkCorrection(call, before, sent);
          const isMoved = isChanged(before, after, 'medicationId', 'givenAt');
          if (sent || isMoved) {
            // first, because a question is in vain if the dose is refused after it. A new time alone changes no dose, and its
            // reading may have been corrected since
            if (sent || isOther) call.atEnd(`dose ${after.id}`, () => checkAsNeededDose(call, after, medication));
            checkLimits(call, medication, after, sent ?? taken, { isNew: !before, isMoved });
          }
          // Only a new time or medication is compared with the prescription. If no version was in
          // force at that time, all versions are handed over instead of one.
          if (isMoved) {
            const versions = versionsOf(call, medication.batchId);
            const version = asNeededAt(versions, after.givenAt);
            askIfBefore(call, medicationName(medication), version ? [version] : versions, after.givenAt);
          }
        }
        call.atEnd(`next facility ${medication.id}`, () => tellNextFacility(call, medication));
        if (after.response) {
          // Notes are required only when the response becomes "worse", so that an older dose
          // without them can still be edited.
          if (after.response === 'worse' && isChanged(before, after, 'response') && !after.responseNotes?.trim())
            throw new BadRequest('Describe the negative effect');
          after.responseAt ??= new Date().toISOString();
          after.responseBy ??= call.author;
        } else Object.assign(after, { response: null, responseNotes: null, responseAt: null, responseBy: null });
      },
      removal(call, { medicationId }) {
        for (const medication of call.list('medications', { id: medicationId }))
          call.atEnd(`next facility ${medicationId}`, () => tellNextFacility(call, medication));
      },
      actions: {
        linkLog(call, prn, { logType, logId }: { logType: LogTypeId; logId: string }) {
          const key = logDetails[logType]?.table;
          // An unknown type gives an undefined key, which is not in the list, so it is refused
          // just like activities.
          if (!logs.includes(key)) throw new BadRequest(`Invalid log type "${logType}" for a dose`);
          call.patch(key, logId, { prnId: prn.id });
          // Must follow the patch: checkPerson finds logs by their prnId and would miss this one
          // before it is linked.
          checkPerson(call, prn);
        },
      },
    },
  },
} satisfies Area;
