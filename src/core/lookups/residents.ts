/**
 * Holds the tables for describing a resident: status, appearance, abilities, allergies, diagnoses,
 * contacts and the professionals and centers around them. They are plain data, which lookups.ts
 * turns into lists and into maps by id. Since it merges the exports of several modules into one
 * object, the name of a table here must not occur in another of them, or the module spread later
 * would replace it. Keys are the ids by which rows are found and names are only shown, so a label
 * can change freely while a key can't.
 */
export const residentStatuses = {
  active: 'Active',
  deceased: 'Deceased',
  discharged: 'Discharged',
};

export const eyeColors = {
  brown: 'Brown',
  amber: 'Amber',
  green: 'Green',
  hazel: 'Hazel',
  blue: 'Blue',
  gray: 'Gray',
  other: 'Other',
};

/**
 * The plural is called namePlural here, but plural in the measurements of medications. The key in
 * is a reserved word: it works as a property, but destructuring it needs another variable name.
 */
export const heightUnits = {
  in: { name: 'Inch', abbreviation: 'in', namePlural: 'Inches', system: 'Imperial' },
  cm: { name: 'Centimeter', abbreviation: 'cm', namePlural: 'Centimeters', system: 'Metric' },
};

/**
 * A row has two labels that can differ: none is named "No DNR/POLST" but has the status "NO DNR".
 * lookupValue returns the name unless the status field is asked for. Having no order and being
 * fullCode are separate choices.
 */
export const dnrStatuses = {
  none: { name: 'No DNR/POLST', status: 'NO DNR' },
  dnr: { name: 'DNR', status: 'DNR' },
  polst: { name: 'POLST', status: 'POLST' },
  fullCode: { name: 'Full Code', status: 'Full Code' },
};

/**
 * The constant assertion keeps each icon as a literal type, so an entry's icon is typed as one of
 * the seven below. The rows run from walking unassisted to being fully bedridden, and that is also
 * their order on screen.
 */
export const mobilityStatuses = {
  ambulatory: { name: 'Walks unassisted', description: 'Walks without assistance or mechanical device', icon: 'walk' },
  nonAmbulatoryAssistance: {
    name: 'Requires assistance to walk',
    description: 'Walks with the assistance of a person',
    icon: 'human-male-male',
  },
  nonAmbulatoryCane: {
    name: 'Requires cane to walk',
    description: 'Walks with the assistance of a cane',
    icon: 'human-cane',
  },
  nonAmbulatoryWalker: {
    name: 'Requires walker to walk',
    description: 'Walks with the assistance of a walker',
    icon: 'human-walker',
  },
  nonAmbulatoryWheelchair: {
    name: 'Requires wheelchair',
    description: 'Cannot walk unassisted. Must use a wheelchair',
    icon: 'wheelchair-accessibility',
  },
  nonAmbulatoryBedriddenPartial: {
    name: 'Bedridden (can turn self)',
    description: 'Bedridden, but can turn self.',
    icon: 'seat-flat-angled',
  },
  nonAmbulatoryBedriddenFull: {
    name: 'Bedridden (cannot turn self)',
    description: 'Bedridden and cannot turn self.',
    icon: 'bed',
  },
} as const;

/**
 * One id describes the whole condition, so urine and bowels together have a row of their own. Code
 * that asks about urine alone has to accept both incontinentUrine and incontinentBoth.
 */
export const continenceStatuses = {
  continent: { name: 'Continent', description: 'Has full voluntary control over urination and defecation.' },
  incontinentUrine: {
    name: 'Incontinent of Urine',
    description: 'Has no or insufficient voluntary control over urination.',
  },
  incontinentBowels: {
    name: 'Incontinent of Bowels',
    description: 'Has no or insufficient voluntary control over defecation.',
  },
  incontinentBoth: {
    name: 'Incontinent of Urine & Bowels',
    description: 'Has no or insufficient voluntary control over urination and defecation.',
  },
};

/**
 * The key legal stands for "Legal Guardian". The broader choices family and other are rows like
 * the rest, with no special handling.
 */
export const residentContactRelationships = {
  son: 'Son',
  daughter: 'Daughter',
  brother: 'Brother',
  sister: 'Sister',
  mother: 'Mother',
  father: 'Father',
  grandson: 'Grandson',
  granddaughter: 'Granddaughter',
  nephew: 'Nephew',
  niece: 'Niece',
  friend: 'Friend',
  family: 'Family',
  spouse: 'Spouse',
  legal: 'Legal Guardian',
  other: 'Other',
};

/**
 * These ids equal those of diagnosisLevels, so the two id types are interchangeable and the
 * compiler won't notice if one table is used for the other.
 */
export const allergyLevels = {
  mild: 'Mild',
  moderate: 'Moderate',
  severe: 'Severe',
};

/**
 * As constants, the icons keep their literal types and can be passed where only known icon names
 * are accepted.
 */
export const allergyTypes = {
  general: { name: 'General', icon: 'flower' },
  medication: { name: 'Medication', icon: 'medication' },
  food: { name: 'Food', icon: 'silverware-fork-knife' },
} as const;

export const diagnosisLevels = {
  mild: 'Mild',
  moderate: 'Moderate',
  severe: 'Severe',
};

/**
 * Several ids are narrower than what they cover: head includes the neck, nose the throat, and
 * genital is shown as "Genitourinary".
 */
export const medicalHistoryCategories = {
  general: 'General',
  cardiovascular: 'Cardiovascular',
  respiratory: 'Respiratory',
  musculoskeletal: 'Musculoskeletal',
  skin: 'Skin',
  neurological: 'Neurological',
  gastrointestinal: 'Gastrointestinal',
  head: 'Head & Neck',
  salivary: 'Salivary',
  eyes: 'Eyes',
  ears: 'Ears',
  nose: 'Nose/Throat',
  pain: 'Pain',
  behavioral: 'Behavioral',
  dental: 'Dental',
  genital: 'Genitourinary',
};

/**
 * Ids are short codes and names are written out, so a code that reaches the screen without a
 * lookup would tell the reader little.
 */
export const medicalProfessionalTypes = {
  md: 'Physician',
  pa: "Physician's Assistant",
  np: 'Nurse Practitioner',
  rn: 'Registered Nurse',
  lvn: 'Licensed Vocational Nurse',
  ot: 'Occupational Therapist',
  pt: 'Physical Therapist',
  slp: 'Speech Therapist',
  rt: 'Respiratory Therapist',
  dds: 'Dentist',
  od: 'Optometrist',
  bt: 'Behaviorist',
  psych: 'Psychiatrist',
  csc: 'CSC (Consumer Service Coordinator)',
  rc: 'Regional Center',
  other: 'Other',
};

/**
 * The rows are in alphabetical order by name. Nothing sorts them later, so a new center has to be
 * inserted at its place. One id contains a slash, so it needs quotes here and must be encoded
 * before it becomes a segment of a URL path.
 */
export const californiaRegionalCenters = {
  altaCaliforniaRegionalCenter: 'Alta California Regional Center',
  centralValleyRegionalCenter: 'Central Valley Regional Center',
  easternLosAngelesRegionalCenter: 'Eastern Los Angeles Regional Center',
  farNorthernRegionalCenter: 'Far Northern Regional Center',
  frankDLanternmanRegionalCenter: 'Frank D. Lanterman Regional Center',
  goldenGateRegionalCenter: 'Golden Gate Regional Center',
  harborRegionalCenter: 'Harbor Regional Center',
  inlandRegionalCenter: 'Inland Regional Center',
  kernRegionalCenter: 'Kern Regional Center',
  northBayRegionalCenter: 'North Bay Regional Center',
  northLosAngelesCountyRegionalCenter: 'North Los Angeles County Regional Center',
  redwoodCoastRegionalCenter: 'Redwood Coast Regional Center',
  regionalCenterOfEastBay: 'Regional Center of East Bay',
  regionalCenterOfOrangeCounty: 'Regional Center of Orange County',
  sanAndreasRegionalCenter: 'San Andreas Regional Center',
  sanDiegoRegionalCenter: 'San Diego Regional Center',
  'sanGabriel/PomonaRegionalCenter': 'San Gabriel/Pomona Regional Center',
  southCentralLosAngelesRegionalCenter: 'South Central Los Angeles Regional Center',
  triCountiesRegionalCenter: 'Tri Counties Regional Center',
  valleyMountainRegionalCenter: 'Valley Mountain Regional Center',
  westsideRegionalCenter: 'Westside Regional Center',
};
