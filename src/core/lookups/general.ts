/*
 * The tables of this folder hold fixed options whose ids are stored in records. Their order is the order on screen. An
 * entry is `id: name`, or `id: { name, ... }` with more fields. The tables import nothing, so that the local server can
 * read them too.
 */

const state = (abbreviation: string, name: string) => ({ name, abbreviation, country: 'US' });

/**
 * The key is the value that `state` puts into `country`, so the two have to stay the same.
 */
export const countries = {
  US: 'United States',
};

export const genders = {
  male: 'Male',
  female: 'Female',
};

/**
 * `as const` keeps the icon names as literal types, so typed code can check them against a known
 * set of icons.
 */
export const phoneTypes = {
  mobile: { name: 'Mobile', icon: 'cellphone' },
  home: { name: 'Home', icon: 'home' },
  work: { name: 'Work', icon: 'office-building' },
  fax: { name: 'Fax', icon: 'fax' },
  direct: { name: 'Direct', icon: 'phone' },
  office: { name: 'Office', icon: 'deskphone' },
} as const;

/**
 * The keys are ISO 3166-2 codes: the country, a hyphen and the abbreviation. The abbreviation is
 * passed again as an argument and has to agree with its key. Other code relies on the full key:
 * the rule for `incident-reports` compares a facility's state with `US-CA`, and the incident
 * tables use the same value as `stateId`, so a bare `CA` would match neither. The fifty states are
 * sorted by name, with Washington DC added at the end, and US territories are not included.
 */
export const states = {
  'US-AL': state('AL', 'Alabama'),
  'US-AK': state('AK', 'Alaska'),
  'US-AZ': state('AZ', 'Arizona'),
  'US-AR': state('AR', 'Arkansas'),
  'US-CA': state('CA', 'California'),
  'US-CO': state('CO', 'Colorado'),
  'US-CT': state('CT', 'Connecticut'),
  'US-DE': state('DE', 'Delaware'),
  'US-FL': state('FL', 'Florida'),
  'US-GA': state('GA', 'Georgia'),
  'US-HI': state('HI', 'Hawaii'),
  'US-ID': state('ID', 'Idaho'),
  'US-IL': state('IL', 'Illinois'),
  'US-IN': state('IN', 'Indiana'),
  'US-IA': state('IA', 'Iowa'),
  'US-KS': state('KS', 'Kansas'),
  'US-KY': state('KY', 'Kentucky'),
  'US-LA': state('LA', 'Louisiana'),
  'US-ME': state('ME', 'Maine'),
  'US-MD': state('MD', 'Maryland'),
  'US-MA': state('MA', 'Massachusetts'),
  'US-MI': state('MI', 'Michigan'),
  'US-MN': state('MN', 'Minnesota'),
  'US-MS': state('MS', 'Mississippi'),
  'US-MO': state('MO', 'Missouri'),
  'US-MT': state('MT', 'Montana'),
  'US-NE': state('NE', 'Nebraska'),
  'US-NV': state('NV', 'Nevada'),
  'US-NH': state('NH', 'New Hampshire'),
  'US-NJ': state('NJ', 'New Jersey'),
  'US-NM': state('NM', 'New Mexico'),
  'US-NY': state('NY', 'New York'),
  'US-NC': state('NC', 'North Carolina'),
  'US-ND': state('ND', 'North Dakota'),
  'US-OH': state('OH', 'Ohio'),
  'US-OK': state('OK', 'Oklahoma'),
  'US-OR': state('OR', 'Oregon'),
  'US-PA': state('PA', 'Pennsylvania'),
  'US-RI': state('RI', 'Rhode Island'),
  'US-SC': state('SC', 'South Carolina'),
  'US-SD': state('SD', 'South Dakota'),
  'US-TN': state('TN', 'Tennessee'),
  'US-TX': state('TX', 'Texas'),
  'US-UT': state('UT', 'Utah'),
  'US-VT': state('VT', 'Vermont'),
  'US-VA': state('VA', 'Virginia'),
  'US-WA': state('WA', 'Washington'),
  'US-WV': state('WV', 'West Virginia'),
  'US-WI': state('WI', 'Wisconsin'),
  'US-WY': state('WY', 'Wyoming'),
  'US-DC': state('DC', 'Washington DC'),
};
