import { BadRequest } from '@feathersjs/errors';
import { logDetails, type LogTypeId } from '../../src/core/logs/log-types.ts';
import type { Medication, Prn, PrnAmount } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { isChanged } from '../records/relations.ts';
import type { Key } from '../records/record-types.ts';
import { checkAsNeeded, checkPackages } from './medications/in-force.ts';
import { checkLimits } from './medications/limits.ts';

/** All types of log except activities, which have several residents. */
const logs: Key[] = Object.values(logDetails)
  .map(({ table }) => table)
  .filter((table) => table !== 'activityLogs');

/** The medication and the log must belong to the resident. */
function checkPerson(call: Call, { id, residentId, medicationId }: Prn): Medication {
  const medication = call.get('medications', medicationId);
  if (medication.residentId !== residentId) throw new BadRequest('This medication belongs to another resident.');
  if (logs.some((key) => call.count(key, { prnId: id, residentId: { $ne: residentId } })))
    throw new BadRequest('The log that was recorded for this dose belongs to another resident.');
  return medication;
}

export default {
  records: {
    prns: {
      past: ['givenAt', 'responseAt'],
      rule(call, before, after, changes) {
        after.givenAt ??= new Date().toISOString();
        after.givenBy ??= call.author;
        if (isChanged(before, after, 'residentId', 'medicationId')) {
          const medication = checkPerson(call, after);
          after.medicationBatchId = medication.batchId;
          // a correction says what was given, whatever happened to its prescription since
          if (!before && !call.session.isServer) checkAsNeeded(call, medication, after.givenAt);
        }
        checkPackages(call, after.medicationBatchId, changes.amounts as PrnAmount[]);
        if (!call.session.isServer && (changes.amounts || isChanged(before, after, 'medicationId', 'givenAt'))) {
          const amounts = (changes.amounts as PrnAmount[]) ?? call.list('prnAmounts', { prnId: after.id });
          checkLimits(call, call.get('medications', after.medicationId), after, amounts, !before);
        }
        if (after.response) {
          after.responseAt ??= new Date().toISOString();
          after.responseBy ??= call.author;
        } else Object.assign(after, { response: null, responseNotes: null, responseAt: null, responseBy: null });
      },
      actions: {
        linkLog(call, prn, { logType, logId }: { logType: LogTypeId; logId: string }) {
          const key = logDetails[logType]?.table;
          if (!logs.includes(key)) throw new BadRequest(`Invalid log type "${logType}" for a dose`);
          call.patch(key, logId, { prnId: prn.id });
          checkPerson(call, prn);
        },
      },
    },
  },
} satisfies Area;
