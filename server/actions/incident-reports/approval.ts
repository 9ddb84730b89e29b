import { isRewritten } from '../../../src/core/documents/incident-report-text.ts';
import type { Call } from '../../records/call.ts';
import type { Records } from '../../records/record-types.ts';

type Report = Records['incidentReports'];

/**
 * An approval holds for the text that the approver has read. If somebody else changes that, it has to be approved again: a
 * complete report is open again, so that it is found.
 */
export function checkApproval(
  call: Call,
  [before, earlier]: readonly [Report, readonly string[]],
  [after, residents]: readonly [Report, readonly string[]],
) {
  const now = new Date().toISOString();
  if (isRewritten({ ...before, residents: earlier }, { ...after, residents })) {
    after.correctedAt = now;
    if (before.approvedBy === after.approvedBy && before.approvedBy !== call.author) after.approvedBy = null;
    if (before.approvedBy && !after.approvedBy && after.status === 'complete') after.status = 'investigating';
  }
  const isNew = before.approvedBy !== after.approvedBy;
  if (isNew && before.approvedAt === after.approvedAt) after.approvedAt = now;
}
