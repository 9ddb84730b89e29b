import { isSame } from '../helpers/merged';

/** What the licensing agency reads of an incident report, and who approves it. The rest stays in the facility. */
const FIELDS = [
  ...['residents', 'recordedBy', 'occurredAt', 'incidentTypes', 'incidentTypeOther', 'description', 'witnesses'],
  ...['immediateAction', 'medicalTreatmentNeeded', 'medicalTreatmentDescription', 'medicalTreatmentLocation'],
  ...['medicalTreatmentGivenBy', 'medicalTreatmentFollowup', 'actionTaken', 'licenseeComments', 'attendingPhysician'],
  'notificationRecipients',
];

/** Whether the text of a report has changed. `residents` are the ids of those involved, in any order. */
export function isRewritten(before: object, after: object) {
  const plain = (value: unknown) => {
    if (!Array.isArray(value)) return value || null;
    return typeof value[0] === 'string' ? value.toSorted() : value.length ? value : null;
  };
  const [was, is] = [before, after] as Record<string, unknown>[];
  return FIELDS.some((name) => !isSame(plain(was![name]), plain(is![name])));
}
