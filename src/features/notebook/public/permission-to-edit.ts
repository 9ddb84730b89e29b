import type { IncidentReport } from '../../../data/entities/records';
import type { PermissionIds } from '../../../store/session/permission.service';

/** The permissions to change an incident report. Its author completes it with the one to create it. */
export const permissionToEdit = ({ recordedBy }: Partial<IncidentReport>, me: string): PermissionIds => [
  'document.incidentReports.update',
  ...(recordedBy === me ? (['document.incidentReports.create'] as const) : []),
];
