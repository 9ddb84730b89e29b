/*
 * Defines which medications the residents take and translates each into the fields of a record.
 * The lists use a short notation for drug, dose and times. `prescriptionsOf` chooses and extends
 * the list for a facility, `recordName` gives each entry the name under which other files look it
 * up, and `fieldsOf` parses the notation and completes it from the catalog in `drugs`. Dates and
 * people are left to the caller, which also applies `since` and `first`.
 */
import { drugs } from '../actions/drugs.ts';
import type { Fields } from '../records/relations.ts';
import type { DemoFacility } from './demo-facility.ts';

/**
 * `times` decides where the dose ends up: with times it belongs to the schedule, without them to
 * the medication itself, which then has no schedules.
 */
export interface Prescription {
  /** Number of the resident. */
  of: number;
  /** What other files call it, if the name of the drug isn't enough. */
  name?: string;
  /** Name, strength and form, as in `actions/drugs.ts`. */
  drug: string;
  typeId: string;
  /**
   * Plain text for people. Neither dose nor times are derived from it, so a change to one needs
   * the same change in the other.
   */
  instructions: string;
  /** `10`, `5..10` for a range, `200 400` for a choice, or rules that depend on a log. */
  dose: string | Fields;
  /**
   * Needed where a dose isn't measured like the strength, as with Lactulose 10/15, which is given
   * in `ml`. Without it the measurement of the drug is used.
   */
  doseMeasurementId?: string;
  /** `undefined` for as-needed medications. */
  times?: string;
  /**
   * Spread over the default `daily`, so it can set another frequency with its weekdays or
   * interval. It has no effect without `times`.
   */
  schedule?: Fields;
  /** Days since the start, by default 30. */
  since?: number;
  /** A lower dose in the first days. */
  first?: { dose: string; days: number };
  /**
   * Spread after the defaults of the medication, so `foodRequirementId: 'with'` replaces `none`.
   * It can't replace `schedules`, which is set after it.
   */
  more?: Fields;
}

/**
 * Shortens the common entries; whatever is rarer is added around the call. For as-needed
 * medications `times` is left out of the result altogether, as the lists test for it.
 */
const rx = (of: number, drug: string, typeId: string, times: string, dose: string | Fields, instructions: string) => ({
  of,
  drug,
  typeId,
  dose,
  instructions,
  ...(times && { times }),
});
const narcotic = { isNarcotic: true };
/**
 * Entries can override a part by writing it after the spread: Loperamide has an interval of 4
 * hours instead of 6.
 */
const asNeeded = { isPrn: true, doseIntervalHours: 6, maxDosePeriodHours: 24 };
const toOrder = { needsOrdering: true };

/** On hold while the blood pressure is low. */
const byPressure = {
  type: 'bp',
  rules: [
    {
      conditions: [{ field: 'systolic', operator: '<', value: 100 }],
      action: { type: 'hold', doseTypeId: null, dose: null },
    },
    {
      conditions: [{ field: 'systolic', operator: '>=', value: 100 }],
      action: { type: 'give', doseTypeId: 'value', dose: { value: '25' } },
    },
  ],
};

/** Only given while the blood pressure is high. */
const atHighPressure = {
  type: 'bp',
  rules: [
    {
      conditions: [{ field: 'systolic', operator: '>=', value: 160 }],
      action: { type: 'give', doseTypeId: 'value', dose: { value: '25' } },
    },
    {
      conditions: [{ field: 'systolic', operator: '<', value: 160 }],
      action: { type: 'hold', doseTypeId: null, dose: null },
    },
  ],
};

/** On hold while the blood sugar is low, and a higher dose while it is high. */
const bySugar = {
  type: 'bs',
  rules: [
    {
      conditions: [{ field: 'level', operator: '<', value: 100 }],
      action: { type: 'hold', doseTypeId: null, dose: null },
    },
    {
      conditions: [{ field: 'level', operator: '>', value: 250 }],
      action: { type: 'give', doseTypeId: 'range', dose: { min: '12', max: '16' } },
    },
    { conditions: [], action: { type: 'give', doseTypeId: 'value', dose: { value: '10' } } },
  ],
};

/** Medications of the main facility. Together they cover every kind of schedule, dose, status and label. */
const prescriptions: Prescription[] = [
  { ...rx(0, 'Lisinopril 10 tablet', 'antihypertensive', '08:00', '10', 'One tablet every morning.'), more: toOrder },
  rx(0, 'Atorvastatin 20 tablet', 'antihyperlipidemic', '20:00', '20', 'One tablet every evening.'),
  {
    ...rx(0, 'Metformin 500 tablet', 'antidiabetic', '08:00 20:00', '500', 'One tablet with breakfast and supper.'),
    more: { foodRequirementId: 'with' },
  },
  rx(0, 'Metoprolol 25 tablet', 'bloodpressure', '08:00', byPressure, 'Measure the blood pressure before each dose.'),
  {
    ...rx(
      0,
      'Acetaminophen 500 tablet',
      'painkiller',
      '',
      '500..1000',
      'One or two tablets for pain, at most six a day.',
    ),
    more: { ...asNeeded, maxDose: '3000' },
  },

  {
    ...rx(1, 'Levothyroxine 50 tablet', 'other', '08:00', '50', 'One tablet half an hour before breakfast.'),
    more: { foodRequirementId: 'before', ...toOrder },
  },
  rx(1, 'Donepezil 5 tablet', 'memory', '20:00', '5', 'One tablet at bedtime.'),
  {
    ...rx(1, 'Alendronate 70 tablet', 'other', '08:00', '70', 'Once a week with a full glass of water. Stay upright.'),
    schedule: { frequencyTypeId: 'weekdays', mo: true, weekInterval: 1 },
  },
  { ...rx(1, 'Oxycodone 5 tablet', 'painkiller', '08:00 20:00', '5', 'One tablet twice a day.'), more: narcotic },

  {
    ...rx(2, 'Warfarin 2.5 tablet', 'bloodthinner', '20:00', '2.5', 'One tablet on Monday, Wednesday and Friday.'),
    schedule: { frequencyTypeId: 'weekdays', mo: true, we: true, fr: true, weekInterval: 1 },
    more: { hasBlackBoxWarning: true },
  },
  { ...rx(2, 'Furosemide 40 tablet', 'diuretic', '08:00 12:00', '40', 'One tablet morning and noon.'), more: toOrder },
  { ...rx(2, 'Lorazepam 0.5 tablet', 'anxiolytic', '20:00', '0.5', 'One tablet at bedtime.'), more: narcotic },

  {
    ...rx(3, 'Hydrocodone and Acetaminophen 5/325 tablet', 'painkiller', '08:00 12:00 20:00', '5/325', 'One tablet.'),
    more: { ...narcotic, isCrush: true },
  },
  rx(3, 'Sennosides 8.6 tablet', 'laxative', '20:00', '8.6..17.2', 'One or two tablets at bedtime.'),
  {
    ...rx(3, 'Lactulose 10/15 solution', 'laxative', '12:00', '15', 'One tablespoon (15 mL) at noon.'),
    doseMeasurementId: 'ml',
  },

  {
    ...rx(4, 'Metformin 850 tablet', 'antidiabetic', '08:00', '850', 'One tablet with breakfast.'),
    more: { foodRequirementId: 'with', isCycle: true },
  },
  rx(4, 'Amlodipine 5 tablet', 'bloodpressure', '08:00', '5', 'One tablet every morning.'),
  {
    ...rx(4, 'Latanoprost 0.005 eyedrops', 'other', '20:00', '1', 'One drop into each eye at bedtime.'),
    doseMeasurementId: 'unit',
  },
  {
    ...rx(4, 'Loperamide 2 capsule', 'antidiarrhoeal', '', '2', 'One capsule after each loose stool.'),
    more: { ...asNeeded, doseIntervalHours: 4, maxDose: '8' },
  },
  {
    ...rx(4, 'Atenolol 25 tablet', 'bloodpressure', '', atHighPressure, 'One tablet when the blood pressure is high.'),
    more: asNeeded,
  },

  { ...rx(5, 'Omeprazole 20 capsule', 'antacid', '08:00', '20', 'One capsule before breakfast.'), more: toOrder },
  rx(5, 'Gabapentin 300 capsule', 'antiepileptic', '08:00 12:00 20:00', '300', 'One capsule three times a day.'),
  {
    ...rx(5, 'Ibuprofen 200 tablet', 'antiinflammatory', '', '200 400', 'One or two tablets for back pain, with food.'),
    more: { ...asNeeded, maxDose: '1200', foodRequirementId: 'with' },
  },

  {
    ...rx(6, 'Sertraline 50 tablet', 'antidepressant', '08:00', '50', 'Half a tablet for two weeks, then one.'),
    first: { dose: '25', days: 14 },
  },
  rx(6, 'Memantine 10 tablet', 'memory', '08:00 20:00', '10', 'One tablet twice a day.'),
  {
    ...rx(6, 'Cholecalciferol 1000 softgel', 'vitamin', '12:00', '1000', 'One soft gel every other day.'),
    schedule: { frequencyTypeId: 'interval', dayInterval: 2 },
  },

  rx(7, 'Tamsulosin 0.4 capsule', 'other', '20:00', '0.4', 'One capsule after supper.'),
  {
    ...rx(7, 'Polyethylene Glycol 17 packet', 'laxative', '12:00', '17', 'One packet in water every third day.'),
    schedule: { frequencyTypeId: 'interval', dayInterval: 3 },
  },
  rx(7, 'Trazodone 50 tablet', 'antidepressant', '20:00', '50', 'One tablet at bedtime.'),

  rx(8, 'Cetirizine 10 tablet', 'antihistamine', '08:00', '10', 'One tablet every morning.'),
  {
    ...rx(8, 'Albuterol 90 inhaler', 'antiallergic', '', '2', 'Two puffs when short of breath.'),
    doseMeasurementId: 'unit',
    more: asNeeded,
  },
  {
    ...rx(8, 'Metoprolol 25 tablet', 'bloodpressure', '20:00', byPressure, 'Held when the blood pressure is low.'),
    since: 0,
  },
  {
    ...rx(8, 'Insulin Glargine 100/1 injection', 'antidiabetic', '20:00', bySugar, 'Under the skin of the abdomen.'),
    doseMeasurementId: 'unit',
    more: { foodRequirementId: 'before' },
    since: 0,
  },
  rx(8, 'Prednisone 10 tablet', 'antiinflammatory', '08:00', '10', 'One tablet every morning with food.'),
  { ...rx(9, 'Losartan 50 tablet', 'antihypertensive', '08:00', '50', 'One tablet every morning.'), since: 0 },
];

/** Medications of the second facility. */
const elsewhere: Prescription[] = [
  rx(0, 'Lisinopril 20 tablet', 'antihypertensive', '08:00', '20', 'One tablet every morning.'),
  rx(0, 'Simvastatin 20 tablet', 'antihyperlipidemic', '20:00', '20', 'One tablet every evening.'),
  rx(1, 'Metoprolol 50 tablet', 'bloodpressure', '08:00 20:00', '50', 'One tablet twice a day.'),
  rx(2, 'Escitalopram 10 tablet', 'antidepressant', '08:00', '10', 'One tablet every morning.'),
];

/** Medications of the other residents in the large facility: twelve three times a day, and one in the morning. */
const many = prescriptions
  .filter(({ of, times, schedule, dose }) => of !== 1 && of !== 4 && times && !schedule && typeof dose === 'string')
  .slice(0, 13)
  .map((one, index) => ({ ...one, times: index ? '08:00 12:00 20:00' : '08:00', more: {} }));

/** For measuring: one resident of the large facility has taken a drug daily for a year, and as needed for three. */
const forYears = {
  ...rx(0, 'Acetaminophen 325 tablet', 'painkiller', '08:00 20:00', '325', 'One tablet twice a day.'),
  name: 'Daily Acetaminophen',
  since: 360,
};

/**
 * Twelve is the number of handwritten residents in `people.ts`. From there on they are generated.
 */
export const isLarge = ({ place }: DemoFacility) => place.residents > 12;

/**
 * The order of the result matters too: the inventory derives `rxNumber` and refills from the
 * position. An entry added in the middle changes both for all packages after it, so the first has
 * 7000100 and the one that was second moves on to 7000102.
 */
export const prescriptionsOf = (facility: DemoFacility): Prescription[] => {
  const { isMain, place } = facility;
  // Each resident from number 12 on gets a copy of the 13 entries in `many`, with only `of`
  // replaced. With 15 residents these are numbers 12, 13 and 14, so 39 more medications. With
  // twelve or fewer the array is empty. `flat` then merges the list of each resident into one.
  return isMain
    ? [
        ...prescriptions,
        ...(isLarge(facility) ? [forYears] : []),
        ...Array.from({ length: place.residents - 12 }, (_, index) => many.map((one) => ({ ...one, of: 12 + index }))),
      ].flat()
    : elsewhere;
};

/**
 * Cuts the last two words, strength and form: `Hydrocodone and Acetaminophen 5/325 tablet` of
 * resident 3 becomes `medication 3 Hydrocodone and Acetaminophen`. The strength isn't part of the
 * name, so a resident with the same drug twice needs `name` on one of them, as `forYears` has
 * beside the Acetaminophen of resident 0.
 */
export const recordName = ({ of, drug, name }: Prescription) =>
  `medication ${of} ${name ?? drug.replace(/ \S+ \S+$/, '')}`;

/** `5..10` → a range, `200 400` → a choice */
function doseOf(dose: Prescription['dose']) {
  // An object holds rules and is passed on as it is. The checks below work on text only.
  if (typeof dose !== 'string') return { doseTypeId: 'log', dose };
  // Only two dots in a row separate, so decimals survive: `8.6..17.2` gives 8.6 and 17.2. For a
  // single dose `max` is undefined.
  const [min, max] = dose.split('..');
  if (max) return { doseTypeId: 'range', dose: { min, max } };
  const options = dose.split(' ');
  // `200 400` has a second part and becomes a choice of both. `5/325` has no space, so it stays
  // one value.
  return options[1] ? { doseTypeId: 'option', dose: options } : { doseTypeId: 'value', dose: { value: dose } };
}

/** Fields of the medication, without people and dates. */
export function fieldsOf({ drug: name, dose, doseMeasurementId, times, ...rest }: Prescription): Fields {
  // The last two words are strength and form, and everything before them is the name, which may
  // contain spaces: `Insulin Glargine 100/1 injection` gives `Insulin Glargine`, `100/1` and
  // `injection`. Text with fewer than three words doesn't match, and the destructuring throws.
  const [, genericName, strength, formId] = /^(.+) (\S+) (\S+)$/.exec(name)!;
  // All three must be equal, and the strength is compared as text, so `2.5` wouldn't find `2.50`.
  const isMeant = (one: Fields) =>
    one.genericName === genericName && one.strength === strength && one.form.id === formId;
  // A drug that isn't in the catalog makes `find` return undefined, and this line throws. So a new
  // prescription needs an entry there with the same name, strength and form.
  const { measurement: measurementId, route, rxcui, ndc11, rxNormName } = drugs.find(isMeant)!;
  // Computed once and used in one of two places below. Of `08:00 20:00`, one schedule with two
  // times is made, and both share this dose.
  const howMuch = { doseMeasurementId: doseMeasurementId ?? measurementId, ...doseOf(dose) };
  return {
    genericName,
    strength,
    formId,
    measurementId,
    routeId: route.id,
    rxcui,
    ndc11,
    rxNormName,
    typeId: rest.typeId,
    instructions: rest.instructions,
    foodRequirementId: 'none',
    ...(times ? {} : howMuch),
    ...rest.more,
    schedules: times
      ? [{ frequencyTypeId: 'daily', ...rest.schedule, ...howMuch, times: times.split(' ').map((time) => ({ time })) }]
      : [],
  };
}
