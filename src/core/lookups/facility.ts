/**
 * Fixed options for facilities and the people who work in them, along with the ids of the lists
 * that a facility fills in itself.
 */
export const facilityTypes = {
  rcfe: 'RCFE',
  arf: 'ARF',
  groupHome: 'Group Home',
  adp: 'Adult Day Program',
  srf: 'Social Rehabilitation Facility',
  ffh: 'Foster Family Home',
  sfh: 'Small Family Home',
  rcfci: 'Residential Care Facility for the Chronically Ill',
};

export const facilityUserTypes = {
  staff: 'Staff',
  documentParticipant: 'Document Participant',
};

/**
 * How a user stands at the moment, kept apart from `employmentStatuses`, which is about the job
 * itself: `vacation` here and `leave` there are separate facts.
 */
export const facilityUserStatuses = {
  working: 'Working',
  meeting: 'In a meeting',
  break: 'On Break',
  sick: 'Out Sick',
  vacation: 'Vacationing',
  away: 'Away',
};

export const employmentStatuses = {
  active: 'Active',
  terminated: 'Terminated',
  quit: 'Quit',
  leave: 'On Leave',
  resigned: 'Resigned',
};

/** Lists that a facility keeps for itself. Their pages are in `features/facility/lists/`, each with its own title. */
export const listTypes = {
  'seizure-symptoms': 'Seizure Symptoms',
  'medication-destruction-methods': 'Medication Destruction Methods',
  'medication-destruction-reasons': 'Medication Destruction Reasons',
};
