/*
 * Turns logs into the cells of a report. Each type of log has a record whose keys are the column
 * headings and whose functions read one log and return its cell. Ids become text through the
 * lookups, and helpers add units or placeholders. The mapped type demands an entry for each log
 * type, so a new type does not compile until it has one, even an empty one as for notes.
 */
import { lookupValue } from '../../../core/lookups/lookups';
import type { LogTypeId } from '../../../core/logs/log-types';
import type { Symptom } from '../../../data/entities/records';
import type { LogVM } from '../../../store/logs/log-selectors';
import { severityText, words } from '../definitions/facts';
import { eachObservation } from '../definitions/observations';
import { urineText } from '../definitions/urine';

/**
 * Some cells hand a field on unchanged, such as the pulse, so whoever prints the table has to cope
 * with null and undefined.
 */
type Value = string | number | null | undefined | false;
type Cell<Type extends LogTypeId> = (log: LogVM<Type>) => Value;

/**
 * Only null and undefined leave the cell blank. Zero is a real figure: 0 with "%" gives "0%",
 * while null gives an empty text.
 */
const amount = (value: Value, unit: string) => (value === null || value === undefined ? '' : `${value}${unit}`);
/** A row of a body check has one observation, only general notes, or nothing. */
function observed(log: LogVM<'bodyCheck'>) {
  // Only the first observation is read. A log with several has to be split into rows before it
  // gets here, or the others do not show.
  const [one] = eachObservation(log);
  // No observation at all gives "No Issues", and one without a text gives "General notes". Neither
  // has a place or can be new, so both other columns say "N/A".
  if (!one?.found.text) return { text: one ? 'General notes' : 'No Issues', place: 'N/A', isNew: 'N/A' };
  return { text: one.found.text, place: one.place || 'N/A', isNew: one.found.tag ? 'Yes' : 'No' };
}

/**
 * The columns of each type of log in a report, between who recorded it and the notes. This file needs neither Angular nor
 * a browser, so that the server prints the same.
 */
export const printColumns: { readonly [Type in LogTypeId]: Readonly<Record<string, Cell<Type>>> } = {
  activity: { Name: ({ activity, otherValue }) => activity?.name ?? otherValue ?? 'Deleted activity' },
  behavior: {
    Behavior: ({ behavior }) => behavior?.name ?? 'Unknown',
    Occurrences: ({ occurrences }) => occurrences,
    Duration: ({ duration }) => amount(duration, ' min'),
    Antecedent: ({ antecedent }) => antecedent,
    Consequence: ({ consequence }) => consequence,
    Severity: severityText,
  },
  bp: { Systolic: ({ systolic }) => systolic, Diastolic: ({ diastolic }) => diastolic, Pulse: ({ pulse }) => pulse },
  bs: { Level: ({ level }) => `${level} mg/dL` },
  bodyCheck: {
    Observation: (log) => observed(log).text,
    Location: (log) => observed(log).place,
    'Is New': (log) => observed(log).isNew,
  },
  bm: {
    Size: ({ bmSizeId }) => lookupValue('bmSizes', bmSizeId),
    Texture: ({ bmTextureId }) => lookupValue('bmTextures', bmTextureId),
  },
  food: {
    'Meal Type': ({ mealTypeId }) => lookupValue('mealTypes', mealTypeId),
    // A refusal wins over any figure, so a refused meal with an amount of 0 prints "Refused" and
    // not "0%". The field is renamed because its own name would hide the helper.
    Amount: ({ refused, amount: eaten }) => (refused ? 'Refused' : amount(eaten, '%')),
  },
  mood: { Mood: ({ mood }) => lookupValue('moods', mood) },
  oxygen: { Level: ({ level }) => `${level}% SpO2`, Pulse: ({ pulse }) => pulse },
  position: {
    From: ({ fromPositionId, fromSideId }) =>
      words(lookupValue('positions', fromPositionId), lookupValue('positionSides', fromSideId)),
    To: ({ toPositionId, toSideId }) =>
      words(lookupValue('positions', toPositionId), lookupValue('positionSides', toSideId)),
  },
  seizure: {
    Duration: ({ duration }) => duration,
    // A link without its symptom still prints a placeholder, so the number of symptoms stays
    // right: two links, one of them without a symptom, give one name and "Deleted symptom".
    Symptoms: ({ symptoms }) =>
      symptoms.map((link) => (link as { symptom?: Symptom | null }).symptom?.name ?? 'Deleted symptom').join(', '),
  },
  shower: { 'Was Given': ({ wasGiven }) => (wasGiven ? 'Yes' : 'No') },
  sleep: {
    'Hours Asleep': ({ hoursAsleep }) => amount(hoursAsleep, ' hrs'),
    'Hours Awake': ({ hoursAwake }) => amount(hoursAwake, ' hrs'),
    'Times Up': ({ timesUp }) => timesUp,
    'Sleep Check': ({ sleepCheck }) => lookupValue('sleepChecks', sleepCheck),
  },
  note: {},
  temp: {
    // If the lookup finds no abbreviation, the unit is taken to be Fahrenheit, so 98.6 prints as
    // "98.6 °F".
    Temperature: (log) =>
      `${log.temperature} ${lookupValue('temperatureUnits', log.temperatureUnit, 'abbreviation') ?? '°F'}`,
  },
  urine: { Urine: urineText },
  water: { Amount: ({ refused, amount: drunk }) => (refused ? 'Refused' : amount(drunk, ' oz')) },
  weight: { Weight: (log) => `${log.weight} ${lookupValue('weightUnits', log.weightUnitId, 'abbreviation') ?? 'lbs'}` },
};
