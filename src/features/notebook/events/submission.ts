import type { FacilityTime } from '../../../core/time/facility-time';
import { formatDateTime } from '../../../core/time/formats';
import type { IncidentReport } from '../../../data/entities/records';

/** When a report was sent to the licensing agency, and whether that has read another text. Empty if it was never sent. */
export function submissionOf({ submittedAt, correctedAt }: Partial<IncidentReport>, ft: FacilityTime) {
  if (!submittedAt) return '';
  const isChanged = !!correctedAt && Date.parse(correctedAt) > Date.parse(submittedAt);
  const time = formatDateTime(ft.convertDateTime(submittedAt), 'MED_MONTH_DAY_YEAR_TIME');
  return `Submitted on ${time}${isChanged ? ', changed since' : ''}`;
}
