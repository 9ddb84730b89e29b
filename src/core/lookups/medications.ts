/**
 * Holds the tables behind the choices for a medication: its form, unit, route, schedule, status
 * and kind. Each exported object is one table, keyed by id, and a row is either a plain name or an
 * object with further fields. The module lookups.ts spreads all exports of this module into its
 * tables, so an export's name becomes the table's name, and helpers such as the row builders have
 * to stay unexported. The order of the keys becomes the order of the entries. Forms refer to units
 * and amount types by id, so renaming one of those keys means changing the forms too.
 */
type Unit = 'weight' | 'volume' | 'mixed';

/** `alternatives` are other spellings of the unit, in lower case. A spelling may occur only once in the table. */
const measurement = (type: Unit, name: string, abbreviation: string, plural: string, alternatives: string[]) => ({
  name,
  abbreviation,
  plural,
  type,
  alternatives,
});

/** The measurement and the amount type are the defaults for a new medication of this form. */
const form = <const Icon extends string, const Measurement extends string | null, const Amount extends string>(
  name: string,
  icon: Icon,
  measurementId: Measurement,
  amountTypeId: Amount,
  { trackInventory = false, isCommon = false } = {},
) => ({ name, icon, measurementId, amountTypeId, trackInventory, isCommon });

/**
 * The two keys are the values that the forms below pass as their amountTypeId. That argument
 * accepts any string, so the compiler doesn't tie it to this table. For example, two tablets of 50
 * mg are a qty of 2 with a strength of 50 mg, while as a total the same dose is 100 mg.
 */
export const amountTypes = {
  qty: {
    name: 'Quantity',
    description:
      'Amount is expressed using the combination of qty (i.e. number of units) and strength. ' +
      'When giving medication, qty and strength makes up the dose. When managing inventory items, qty and strength ' +
      'makes up the total amount of medication in that inventory item.',
  },
  total: {
    name: 'Total',
    description:
      'Amount is expressed using the total unit of measurement (e.g. 100mg, 5ml, etc). When giving ' +
      'medication this is the same as the dose. When managing inventory items, this is the total amount of medication, in ' +
      'units of measurement (e.g. mg, ml, etc), in that inventory item.',
  },
};

/**
 * Every row has a description beside its name, so lookupValue('doseTypes', 'range', 'description')
 * is typed as a string. A row without one would add undefined to that type.
 */
export const doseTypes = {
  value: { name: 'Value', description: 'Used when a dose is a single value. This is the most common dose type.' },
  range: { name: 'Range', description: 'Used when a dose is within a range of possibilities.' },
  option: { name: 'Option', description: 'Used when a dose can be one of multiple options' },
  log: { name: 'Log Dependency', description: 'Used when a dose depends on a value from a log record.' },
};

/**
 * A row that is only a string becomes an entry with an id and a name: before turns into { id:
 * 'before', name: 'Before Meal' }. The none row is a real choice with a name, unlike a null id,
 * for which lookupValue gives undefined.
 */
export const foodRequirements = {
  none: 'None',
  before: 'Before Meal',
  with: 'With Meal',
};

/**
 * Each row lists its own id among its spellings, next to the longer and shorter forms: "gm" and
 * "grams" both belong to g. The abbreviation is for display and may contain capitals, as in mL,
 * but the spellings may not. Before adding one, search the whole table, since "u" already belongs
 * to unit and "iu" is a unit of its own. The type also sorts the ratios: mg/g counts as weight,
 * mg/mL as volume and mEq/mL as mixed.
 */
export const measurements = {
  ng: measurement('weight', 'Nanogram', 'ng', 'Nanograms', ['ng', 'nanogram', 'nanograms']),
  mcg: measurement('weight', 'Microgram', 'mcg', 'Micrograms', ['mcg', 'microgram', 'micrograms', 'ug']),
  mg: measurement('weight', 'Milligram', 'mg', 'Milligrams', ['mg', 'milligram', 'milligrams']),
  g: measurement('weight', 'Gram', 'g', 'Grams', ['g', 'gram', 'grams', 'gm']),
  kg: measurement('weight', 'Kilogram', 'kg', 'Kilograms', ['kg', 'kilogram', 'kilograms']),
  oz: measurement('weight', 'Ounce', 'oz', 'Ounces', ['oz', 'ounce', 'ounces']),
  lbs: measurement('weight', 'Pound', 'lbs', 'Pounds', ['lbs', 'pound', 'pounds']),
  unit: measurement('weight', 'Unit', 'units', 'Units', ['unit', 'units', 'u']),
  iu: measurement('weight', 'International Unit', 'international units', 'International Units', [
    'iu',
    'international unit',
    'international units',
  ]),
  mgg: measurement('weight', 'Milligram per Gram', 'mg/g', 'Milligrams per Grams', ['mgg']),
  unitgram: measurement('weight', 'Unit per Gram', 'units/g', 'Units per Grams', [
    'u/g',
    'unitgram',
    'unitgrams',
    'unitsgram',
    'unit gram',
    'unit grams',
    'units gram',
  ]),
  ml: measurement('volume', 'Milliliter', 'mL', 'Milliliters', ['ml', 'milliliter', 'milliliters']),
  l: measurement('volume', 'Liter', 'L', 'Liters', ['l', 'liter', 'liters']),
  mcgml: measurement('volume', 'Microgram to Milliliter', 'mcg/mL', 'Micrograms to Milliliters', ['mcgml']),
  mgml: measurement('volume', 'Milligram to Milliliter', 'mg/mL', 'Milligrams to Milliliters', ['mgml']),
  gml: measurement('volume', 'Gram to Milliliter', 'g/mL', 'Grams to Milliliters', ['gml']),
  unitml: measurement('volume', 'Unit to Milliliter', 'units/mL', 'Units to Milliliters', ['unitml', 'unitsml', 'uml']),
  tsp: measurement('volume', 'Teaspoon', 'tsp', 'Teaspoons', ['tsp', 'teaspoon', 'teaspoons']),
  tbsp: measurement('volume', 'Tablespoon', 'Tbsp', 'Tablespoons', [
    'tbsp',
    'table spoon',
    'table spoons',
    'tablespoon',
    'tablespoons',
  ]),
  floz: measurement('volume', 'Fluid Ounce', 'fl oz', 'Fluid Ounces', ['floz', 'fl oz', 'fluid ounce', 'fluid ounces']),
  lmin: measurement('volume', 'Liters per Minute', 'L/min', 'Liters per Minute', ['lmin']),
  pct: measurement('mixed', 'Percent', '%', 'Percent', ['pct', '%', 'percent']),
  meq: measurement('mixed', 'Milliequivalent', 'mEq', 'Milliequivalent', ['meq']),
  meql: measurement('mixed', 'Milliequivalent per Liter', 'mEq/L', 'Milliequivalent per Liter', ['meql']),
  meqml: measurement('mixed', 'Milliequivalent per Milliliter', 'mEq/mL', 'Milliequivalent per Milliliter', ['meqml']),
  mcgact: measurement('mixed', 'Micrograms per Actuation', 'mcg/act', 'Micrograms per Actuation', [
    'mcgact',
    'mcg/act',
  ]),
};

/**
 * The third argument must be a key of measurements, or null where no unit is a sensible default,
 * as for softgel and other; lookups.spec.ts checks this. Options that are left out become false,
 * so cream ends up with the unit pct, the amount type total, and false for both trackInventory and
 * isCommon. The builder keeps the literal types of its arguments, so the icon of an entry is typed
 * as one of the icons used here and not as any string.
 */
export const medicationForms = {
  capsule: form('Capsule', 'pill', 'mg', 'qty', { trackInventory: true, isCommon: true }),
  chewable: form('Chewable', 'pill-multiple', 'mg', 'qty', { trackInventory: true }),
  cream: form('Cream', 'hand-water', 'pct', 'total'),
  drops: form('Drops', 'eyedropper', 'ml', 'total'),
  elixir: form('Elixir', 'cup-outline', 'ml', 'total'),
  emulsion: form('Emulsion', 'water-opacity', 'ml', 'total'),
  enema: form('Enema', 'iv-bag', 'mg', 'qty'),
  eyedrops: form('Eye Drops', 'eye-outline', 'ml', 'total'),
  film: form('Film', 'mirror-rectangle', 'mg', 'qty', { trackInventory: true }),
  gel: form('Gel', 'liquid-spot', 'pct', 'total'),
  gummy: form('Gummy', 'teddy-bear', 'mg', 'qty', { trackInventory: true }),
  inhaler: form('Inhaler', 'lungs', 'mg', 'qty'),
  injection: form('Injection', 'needle', 'ml', 'total'),
  liquid: form('Liquid', 'water', 'ml', 'total', { isCommon: true }),
  lotion: form('Lotion', 'lotion', 'pct', 'total'),
  lozenge: form('Lozenge', 'rhombus-outline', 'unit', 'qty'),
  nebulizer: form('Nebulizer', 'air-humidifier', 'mg', 'total'),
  ointment: form('Ointment', 'lotion-plus', 'pct', 'total'),
  packet: form('Packet', 'square-circle', 'mg', 'qty', { trackInventory: true }),
  patch: form('Patch', 'bandage', 'mg', 'qty'),
  powder: form('Powder', 'grain', 'mg', 'total'),
  shampoo: form('Shampoo', 'lotion-outline', 'oz', 'total'),
  softgel: form('Soft Gel', 'ellipse', null, 'qty', { trackInventory: true }),
  solution: form('Solution', 'test-tube', 'ml', 'total'),
  spray: form('Spray', 'spray', 'ml', 'total'),
  suppository: form('Suppository', 'seed-outline', 'mg', 'qty', { trackInventory: true }),
  suspension: form('Suspension', 'test-tube', 'ml', 'total', { trackInventory: true }),
  syringe: form('Syringe', 'needle', 'ml', 'qty', { trackInventory: true }),
  tablet: form('Tablet', 'circle-half-full', 'mg', 'qty', { trackInventory: true, isCommon: true }),
  other: form('Other', 'pill', null, 'total', { trackInventory: true }),
};

/**
 * The everyday word is part of the name, so the default field of lookupValue already shows it:
 * otic gives "Otic (Ear)". Nothing links a form to a route; choosing eyedrops doesn't imply
 * ophthalmic.
 */
export const medicationRoutes = {
  oral: { name: 'Oral', description: 'Swallowed by mouth as a tablet, capsule, or liquid' },
  nasal: { name: 'Nasal', description: 'Given into the nose by spray or pump' },
  ophthalmic: { name: 'Ophthalmic (Eyes)', description: 'Given into the eye by drops, gel, or ointment' },
  inhalation: { name: 'Inhalation', description: 'Breathed in through a tube or mask' },
  rectal: { name: 'Rectal', description: 'Inserted into the rectum' },
  vaginal: { name: 'Vaginal', description: 'Inserted into the vagina' },
  sublingual: { name: 'Sublingual (Under Tongue)', description: 'Held under the tongue' },
  buccal: { name: 'Buccal (Inside Cheek)', description: 'Held inside the cheek' },
  topical: { name: 'Topical (Skin)', description: 'Applied to the skin' },
  transdermal: { name: 'Transdermal', description: 'Given through a patch placed on the skin' },
  otic: { name: 'Otic (Ear)', description: 'Given by drops into the ear' },
  intravenous: { name: 'Intravenous (Vein Injection)', description: 'Injected into a vein or into an IV line' },
  intramuscular: { name: 'Intramuscular (Muscle Injection)', description: 'Injected into muscle with a syringe' },
  subcutaneous: { name: 'Subcutaneous', description: 'Injected under the skin' },
  gastrointestinalTract: {
    name: 'Gastrointestinal Tract',
    description: 'Administered through the gastrointestinal tract',
  },
  other: { name: 'Other', description: 'Another route not specified above' },
};

/**
 * LookupId<'medicationScheduleTypes'> is the union of these keys, so a new kind of schedule widens
 * that type wherever it is used.
 */
export const medicationScheduleTypes = {
  daily: 'Daily',
  weekdays: 'Weekdays',
  interval: 'Interval',
};

/**
 * The positions run from 1 to 3 in the same order as the keys, but lookups.ts orders entries by
 * key and doesn't read the position. To move a status, change both. The filterOptions object is
 * not copied into the entry but shared with it, so changing it in one place would change it in the
 * other.
 */
export const medicationStatuses = {
  active: { name: 'Active', filterOptions: { isVisible: true, position: 1 } },
  hold: { name: 'Hold', filterOptions: { isVisible: true, position: 2 } },
  dc: { name: 'Discontinued', filterOptions: { isVisible: true, position: 3 } },
};

/**
 * Ids are matched exactly and can't be derived from the names: antidiarrhoeal is shown as
 * "Antidiarrheal" and birthcontrol as "Birth-control". The two ids with a hyphen need quotes here
 * and brackets when read as properties. Nothing sorts the rows, so diuretic comes before
 * decongestant on screen as well.
 */
export const medicationTypes = {
  antacid: 'Antacid',
  antiallergic: 'Antiallergic',
  antiarrhythmic: 'Antiarrhythmic',
  antihyperlipidemic: 'Antihyperlipidemic',
  antiinflammatory: 'Anti-inflammatory',
  antibiotic: 'Antibiotic',
  antidepressant: 'Antidepressant',
  antidiabetic: 'Antidiabetic',
  antidiarrhoeal: 'Antidiarrheal',
  antiemetic: 'Antiemetic',
  antiepileptic: 'Antiepileptic',
  antifungal: 'Antifungal',
  antihistamine: 'Antihistamine',
  antihypertensive: 'Antihypertensive',
  antiparkinson: 'Antiparkinson',
  antipsychotic: 'Antipsychotic',
  anxiolytic: 'Anxiolytic (Anti-anxiety)',
  birthcontrol: 'Birth-control',
  bloodpressure: 'Blood-pressure',
  bloodthinner: 'Blood Thinner',
  diuretic: 'Diuretic',
  decongestant: 'Decongestant',
  hypnotic: 'Hypnotic',
  laxative: 'Laxative',
  memory: 'Memory',
  multivitamin: 'Multivitamin',
  'muscle-relaxant': 'Muscle relaxant',
  other: 'Other',
  painkiller: 'Painkiller',
  probiotic: 'Probiotic',
  sedative: 'Sedative',
  'stool-softener': 'Stool Softener',
  vitamin: 'Vitamin',
};
