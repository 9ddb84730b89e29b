/**
 * Fixed options for documents: their status, whom they belong to, when they are created, renewed
 * and due, and who takes part, followed by the stages of a resident and the PDF reports. The scope
 * ids tie several tables together: `documentScopes` gives each scope its record field, and the
 * `scopes` of requirements, packet rules and schedule anchors list where an option applies.
 * Options that apply in all four scopes share this one array, so `as const` matters: it stops
 * typed code from changing the list for all of them through one entry.
 */
const everyScope = ['res', 'emp', 'fac', 'org'] as const;

/**
 * The entries follow a document from not started to complete. The three pending ones share the
 * class `pill-warning`, so only the icon and the name tell them apart.
 */
export const documentStatuses = {
  new: {
    name: 'Not Started',
    description: 'The document has not been started',
    icon: 'file-document-outline',
    class: 'pill-area',
  },
  data: {
    name: 'Pending Data',
    description: 'The document still needs to be filled out',
    icon: 'file-document-edit',
    class: 'pill-warning',
  },
  review: {
    name: 'Pending Review',
    description: 'The document has been filled out, but needs to be reviewed',
    icon: 'file-eye',
    class: 'pill-warning',
  },
  signature: {
    name: 'Pending Signature',
    description: 'The document has been reviewed, but needs to be signed',
    icon: 'file-sign',
    class: 'pill-warning',
  },
  complete: {
    name: 'Complete',
    description: 'The document is considered complete',
    icon: 'file-document-check',
    class: 'pill-given',
  },
} as const;

/**
 * `field` is the id property that goes with the scope. Note that `emp` goes with `facilityUserId`,
 * as employees are users of a facility. Thanks to `as const` the field names stay literal types,
 * so typed code can use them as property keys.
 */
export const documentScopes = {
  org: { name: 'Organization', description: 'A document intended for the organization', field: 'orgId' },
  fac: { name: 'Facility', description: 'A document intended for a facility', field: 'facilityId' },
  res: { name: 'Resident', description: 'A document intended for a resident', field: 'residentId' },
  emp: { name: 'Employee', description: 'A document intended for an employee', field: 'facilityUserId' },
} as const;

/**
 * The same ids and names as in `documentScopes`, as plain labels. A new scope has to be added
 * here, there and in `everyScope` to keep the three in step.
 */
export const documentLevels = {
  org: 'Organization',
  fac: 'Facility',
  res: 'Resident',
  emp: 'Employee',
};

export const documentTypes = {
  gen: 'General',
  company: 'Company',
  lic: 'Licensing',
  gov: 'Government',
  train: 'Training',
};

/**
 * `scopes` limits which requirements make sense for a document. The conditions on a resident's
 * state list `res` alone, so filtering for `emp` leaves just `always` and `optional`. In those
 * two, "everyone" and "nobody" refer to whichever scope the document has.
 */
export const documentRequirements = {
  always: {
    name: 'Everyone',
    description: 'The document will be created automatically for everyone.',
    scopes: everyScope,
  },
  optional: {
    name: 'Nobody (Optional)',
    description: 'The document will be created manually, as needed (ad hoc).',
    scopes: everyScope,
  },
  residentPrn: {
    name: 'Residents with PRNs',
    description: 'The document will be created automatically for residents with PRN medications.',
    scopes: ['res'],
  },
  residentHospice: {
    name: 'Residents on Hospice',
    description: 'The document will be created automatically for residents who are on hospice.',
    scopes: ['res'],
  },
  residentBedridden: {
    name: 'Residents who are bedridden',
    description: 'The document will be created automatically for residents who are bedridden.',
    scopes: ['res'],
  },
  residentIncontinent: {
    name: 'Residents who are incontinent',
    description: 'The document will be created automatically for residents who are incontinent.',
    scopes: ['res'],
  },
  residentDeceased: {
    name: 'Residents who are Deceased',
    description: 'The document will be created automatically for residents who are deceased.',
    scopes: ['res'],
  },
} as const;

/**
 * Much like `documentRequirements`, but for packets and with its own set of ids. Hospice is in
 * both tables, home health only in this one, and the conditions on PRN, bedridden, incontinent and
 * deceased residents only in the other. An id from there may therefore be unknown here.
 */
export const documentTemplatePacketCreationRules = {
  always: {
    name: 'Everyone',
    description: 'The packet will be created automatically for everyone',
    scopes: everyScope,
  },
  optional: {
    name: 'Nobody (Optional)',
    description: 'The packet will be created manually, as needed (ad hoc).',
    scopes: everyScope,
  },
  residentHospice: {
    name: 'Residents on Hospice',
    description: 'The packet will be created automatically for residents who are on hospice.',
    scopes: ['res'],
  },
  residentHomeHealth: {
    name: 'Residents on Home Health',
    description: 'The packet will be created automatically for residents on home health.',
    scopes: ['res'],
  },
} as const;

/**
 * The date from which renewals are counted. An anchor is listed only for scopes that have such a
 * date: a hire date needs an employee, an admission or birth date a resident. Creation and
 * completion dates are listed for `res` and `emp` as well, so filtering for `fac` or `org` leaves
 * `customDate` alone.
 */
export const documentScheduleAnchors = {
  documentCreation: {
    name: 'Document Creation Date',
    description: 'How often a document is renewed will be based on the date the document was created.',
    scopes: ['res', 'emp'],
  },
  documentCompletion: {
    name: 'Document Completion Date',
    description: 'How often a document is renewed will be based on the date the document was completed.',
    scopes: ['res', 'emp'],
  },
  residentAnniversary: {
    name: 'Admission Date',
    description: 'How often a document is renewed will be based on the date the resident was admitted',
    scopes: ['res'],
  },
  employeeAnniversary: {
    name: 'Hire Date',
    description: 'How often a document is renewed will be based on the date the employee was hired',
    scopes: ['emp'],
  },
  residentBirthDate: {
    name: 'Birth Date',
    description: "How often a document is renewed will be based on the resident's date of birth",
    scopes: ['res'],
  },
  customDate: {
    name: 'Custom Date',
    description: 'How often a document is renewed will be based on a custom date that you specify',
    scopes: everyScope,
  },
} as const;

/** `months` between two renewals, counted from the anchor date; `null` where that is not known. */
export const documentRenewalIntervals = {
  never: {
    name: 'Never',
    description: 'The document should not be renewed',
    frequency: 'never',
    period: 'never',
    months: null,
  },
  annually: {
    name: 'Annually',
    description: 'The document should be renewed annually (every year)',
    frequency: 'Every Year',
    period: '1 Year',
    months: 12,
  },
  semiannually: {
    name: 'Semi-annually (Every 6 Months)',
    description: 'The document should be renewed semi-annually (every 6 months)',
    frequency: 'Every 6 Months',
    period: '6 Months',
    months: 6,
  },
  quarterly: {
    name: 'Quarterly (Every 3 Months)',
    description: 'The document should be renewed quarterly (every 3 months)',
    frequency: 'Every 3 Months',
    period: '3 Months',
    months: 3,
  },
  monthly: {
    name: 'Monthly (Every Month)',
    description: 'The document should be renewed monthly (every month)',
    frequency: 'Every Month',
    period: '1 Month',
    months: 1,
  },
  numDays: {
    name: 'A specific number of days',
    description: 'The document should be renewed in a specific number of days',
    frequency: null,
    period: null,
    months: null,
  },
} as const;

/**
 * Unlike `documentRenewalIntervals`, these entries carry no length as a number: the 14 days of
 * `twoWeeks` appear only in the text, so code that computes a due date has to go by the id. The
 * description of `numDays` is null because the number of days isn't fixed here, and whatever shows
 * descriptions must allow for that.
 */
export const documentDeadlineIntervals = {
  noDeadline: { name: 'No Deadline', description: 'The document will not have a specific due date' },
  week: { name: 'One Week', description: "The document is due one week after the 'based on' date" },
  twoWeeks: { name: 'Two Weeks', description: "The document is due two weeks (14 days) after the 'based on' date" },
  numDays: { name: 'A specific number of days', description: null },
};

/**
 * `editor` is the one role whose description rules out signing, so being a participant doesn't by
 * itself mean that a signature is expected.
 */
export const documentParticipantRoles = {
  resident: { name: 'Client or Resident', description: 'The individual that will receive care services.' },
  residentRep: { name: "Resident's Representative", description: 'Someone authorized to represent the resident.' },
  facilityRep: { name: "Facility's Representative", description: 'Someone authorized to represent the facility.' },
  physician: { name: 'Physician', description: "The resident's physician" },
  editor: { name: 'Editor', description: 'Someone authorized to edit the document but not sign it.' },
};

/** Where a participant's name comes from. No record stores it yet: participants are staff or sign by a link. */
export const documentParticipantTypes = {
  facilityUsers: 'Facility Users Table',
  residentContacts: 'Resident Contacts Table',
  medicalProfessionals: 'Medical Professionals Table',
};

/**
 * The order is not a strict sequence. `residentLost` stands last, but it is the outcome for a
 * prospect who was never placed, not a step after `residentResident`.
 */
export const residentStages = {
  residentProspect: { name: 'Prospect', description: 'A potential resident (pre assessment)', entityType: 'resident' },
  residentPrePlacement: {
    name: 'Pre-placement',
    description: 'A potential resident currently being assessed for fit',
    entityType: 'resident',
  },
  residentAdmission: {
    name: 'Admission',
    description: 'A new resident currently in the admission phase',
    entityType: 'resident',
  },
  residentResident: {
    name: 'Resident',
    description: 'A current active resident. (Post admission)',
    entityType: 'resident',
  },
  residentLost: {
    name: 'Lost',
    description: 'A prospective client that was not placed for whatever reason.',
    entityType: 'resident',
  },
};

/**
 * The keys form a closed union through `keyof typeof pdfReports` even without `as const`; only the
 * labels widen to plain strings.
 */
export const pdfReports = {
  'resident-facesheet': 'Resident Facesheet',
  'manual-med-sheet': 'Manual Med Sheet',
  'simplified-medication-list': 'Simplified Medication List',
  'mar-report': 'MAR Report',
  'simplified-mar-report': 'Simplified MAR Report',
  'centrally-stored-report': 'Centrally Stored Report',
  'prn-report': 'PRN Report',
  'care-task-report': 'Care Task Report',
  'resident-logs': 'Resident Logs',
  'resident-events': 'Resident Events',
};
