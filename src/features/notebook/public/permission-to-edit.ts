import type { IncidentReport } from '../../../data/entities/records';
import type { PermissionIds } from '../../../store/session/permission.service';

/**
 * The permissions to change an incident report. Its author completes it with the one to create it, until somebody else has
 * approved it: an approval never stands below words that the approver has not read.
 */
export const permissionToEdit = ({ recordedBy, approvedBy }: Partial<IncidentReport>, me: string): PermissionIds => [
  'document.incidentReports.update',
  ...(recordedBy === me && (!approvedBy || approvedBy === me) ? (['document.incidentReports.create'] as const) : []),
];
