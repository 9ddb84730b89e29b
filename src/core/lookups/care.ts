/* `pdfFieldName` is the field's name in California's PDF form for incident reports, including its misspellings. */
const recipient = (name: string, pdfFieldName: string) => ({ name, stateId: 'US-CA', pdfFieldName });
/**
 * Adds a group to what `recipient` returns: `incident('Theft', 'Client Abuse18')` gives that name
 * and field name, the state `US-CA` and the group General.
 */
const incident = (name: string, pdfFieldName: string) => ({ ...recipient(name, pdfFieldName), group: 'General' });
/**
 * Same shape as `incident`, with another group. Names such as Sexual or Financial are short
 * because the group supplies the rest of their meaning.
 */
const abuse = (name: string, pdfFieldName: string) => ({
  ...recipient(name, pdfFieldName),
  group: 'Alleged Client Abuse',
});

export const carePlanIssuers = {
  mp: 'Medical Professional',
  fam: 'Family',
  fac: 'Facility',
  lic: 'Licensing',
};

export const careTaskFrequencyTypes = {
  daily: 'Daily',
  weekdays: 'Weekdays',
  monthly: 'Monthly',
};

export const careTaskTypes = {
  specific: 'Specific Times',
  allday: 'All Day',
};

export const careTaskStates = {
  scheduled: 'Scheduled',
  completed: 'Completed',
  omitted: 'Omitted',
};

/**
 * These ids differ from those in `omittedMedicationReasons` even where the label is the same:
 * Refused is `ref` here and `refused` there, Out of Facility is `oof` here and `out` there. Only
 * `homeVisit` is the same in both.
 */
export const careTaskOmittedReasons = {
  ref: 'Refused',
  oof: 'Out of Facility',
  homeVisit: 'Home Visit',
  hol: 'Hold',
  oth: 'Other',
};

/**
 * The filter label repeats the name in each entry, so renaming a type means changing both.
 */
export const medicalEventTypes = {
  hospital: { name: 'Hospital Visit', filterOptions: { label: 'Hospital Visit', isVisible: true } },
  emergency: { name: 'Emergency Call', filterOptions: { label: 'Emergency Call', isVisible: true } },
  procedure: { name: 'Medical Procedure', filterOptions: { label: 'Medical Procedure', isVisible: true } },
  accident: { name: 'Accident', filterOptions: { label: 'Accident', isVisible: true } },
  visit: { name: 'Medical Visit', filterOptions: { label: 'Medical Visit', isVisible: true } },
};

/**
 * The field names have to match the form letter for letter, so their uneven numbering and capitals
 * must stay. The group comes from the helper and not from the field name: Theft is filed under
 * `Client Abuse18` in the form, yet its group is General.
 */
export const incidentTypes = {
  'unauthorized-absence': incident('Unauthorized Absence', 'Type of Incident'),
  'aggressive-act-self': incident('Aggressive Act to Self', 'Incident2'),
  'aggressive-act-client': incident('Aggressive Act to Another Client', 'Incident3'),
  'aggressive-act-staff': incident('Aggressive Act to Staff', 'Incident4'),
  'aggressive-act-visitors': incident('Aggressive Act to Family/Visitors', 'Incident5'),
  'rights-violation': incident('Alleged Violation of Rights', 'Incident6'),
  'client-abuse-sexual': abuse('Sexual', 'alleged client abuse'),
  'client-abuse-physical': abuse('Physical', 'Alleged Client Abuse2'),
  'client-abuse-psychological': abuse('Psychological', 'Alleged Client Abuse3'),
  'client-abuse-financial': abuse('Financial', 'Alleged Client Abuse4'),
  'client-abuse-neglect': abuse('Neglect', 'Alleged Client Abuse5'),
  'client-abuse-rape': abuse('Rape', 'Alleged Client Abuse6'),
  'client-abuse-pregnancy': abuse('Pregnancy', 'Alleged Client Abuse7'),
  'client-abuse-suicide-attempt': abuse('Suicide Attempt', 'Alleged Client Abuse8'),
  'client-abuse-other': abuse('Other Abuse', 'Alleged Client Abuse9'),
  'injury-accident': incident('Injury from Accident', 'Client Abuse10'),
  'injury-unknown-origin': incident('Injury from Unknown Origin', 'Client Abuse11'),
  'injury-from-other-client': incident('Injury from Other Client', 'Client Abuse12'),
  'injury-from-behavior': incident('Injury from Behavior Episode', 'Client Abuse13'),
  'epidemic-outbreak': incident('Epidemic Outbreak', 'Client Abuse14'),
  hospitalization: incident('Hospitalization', 'Client Abuse15'),
  'medical-emergency': incident('Medical Emergency', 'Client Abuse16'),
  'other-sexual-incident': incident('Other Sexual Incident', 'Client Abuse17'),
  theft: incident('Theft', 'Client Abuse18'),
  fire: incident('Fire', 'Client Abuse19'),
  'property-damage': incident('Property Damage', 'Client Abuse20'),
  other: incident('Other', 'Client Abuse21'),
};

/**
 * Built with `recipient` directly, so these entries have no `group`. Correcting the spelling of
 * `Agency icensing Name` would leave it naming no field of the form.
 */
export const incidentReportNotificationRecipientTypes = {
  licensing: recipient('Licensing', 'Agency icensing Name'),
  ombudsman: recipient('Long Term Care Ombudsman', 'Agency Leasing2'),
  'law-enforcement': recipient('Law Enforcement', 'Agency Leasing3'),
  'protective-services': recipient('Adult/Child Protective Services', 'Adult/Child'),
  guardian: recipient('Parent/Guardian/Conservator', 'Adult/Child2'),
  'placement-agency': recipient('Placement Agency', 'Adult/Child3'),
};

/**
 * The pill classes are the ones that `documentStatuses` uses for its first, pending and complete
 * states, so restyling one of them affects both.
 */
export const incidentReportStatuses = {
  new: { name: 'New', icon: 'clipboard-alert-outline', class: 'pill-area' },
  investigating: { name: 'Investigating', icon: 'magnify', class: 'pill-warning' },
  complete: { name: 'Complete', icon: 'check-circle-outline', class: 'pill-given' },
} as const;
