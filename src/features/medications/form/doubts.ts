import { commonNarcoticIn } from '../../../core/doses/common-narcotics';
import { isLogDependencyDose } from '../../../core/doses/dose';
import { amountsIn } from '../../../core/doses/max-dose';
import { reinterpreted, type Reinterpreted } from '../../../core/doses/new-strength';
import { type RuleProblems, ruleProblems } from '../../../core/doses/rule-problems';
import { formatNumber, medicationDose, medicationStrength } from '../../../core/doses/texts';
import { oddTablets } from '../../../core/doses/odd-tablets';
import { isSame } from '../../../core/helpers/merged';
import { lookupValue } from '../../../core/lookups/lookups';
import { logDetails } from '../../../core/logs/log-types';
import type { LogDependencyDose } from '../../../core/schemas/dose.schema';
import { html } from '../../../ui/components/html';
import type { SafeQuestion } from '../../../ui/overlay/options';
import { instructionsStay } from './medication-form.texts';
import type { ScheduleDraft } from './medication-schedule.fields';
import type { Prescription } from './prescription';

/** A question about what a prescription says. */
export interface Doubt extends SafeQuestion {
  message: string;
  /** Where the button that goes back leads to: field, row, and so on. */
  field: readonly (string | number)[];
  /** What the answer was about: only when that changes, it is asked again. */
  about: unknown;
}

export interface Earlier {
  /** The prescription as it is stored. */
  before?: Prescription;
  /** Then most of it was entered anew. */
  isResumed?: boolean;
  countsNarcotics?: boolean;
}

type Holder = Pick<ScheduleDraft, 'dose' | 'doseMeasurementId'>;
interface Compared {
  holder: Holder;
  before?: Holder;
  field: Doubt['field'];
}

/** "is" for half a tablet, "are" for 5 mL. */
const are = (amount: string) => (/^(1|0\.\d+)\s\D*$/.test(amount) ? 'is' : 'are');
const paragraphs = (...texts: (string | false | undefined)[]) =>
  texts.flatMap((text) => (text ? html`<p>${text}</p>` : [])).join(' ');

/** The doses that will be given, each with what it was before. */
const dosesOf = (record: Prescription, before?: Prescription): Compared[] =>
  record.isPrn
    ? [{ holder: record, before: before?.isPrn ? before : undefined, field: ['dose'] }]
    : record.schedules.map((holder, at) => ({
        holder,
        before: before?.schedules.find(({ id }) => id && id === holder.id),
        field: ['schedules', at, 'dose'],
      }));

function narcoticDoubt({ genericName, isNarcotic }: Prescription, { before, countsNarcotics }: Earlier): Doubt[] {
  const name = !before && countsNarcotics && !isNarcotic && commonNarcoticIn(genericName);
  if (!name) return [];
  const message = `${name} is usually counted. Is it a narcotic?`;
  const texts = { title: 'Narcotic?', goOn: 'Not a Narcotic', goBack: 'Check "Narcotic"' };
  return [{ ...texts, message, field: ['isNarcotic'], about: name }];
}

/** "5 mL are 100 mg, not 10 mg" */
const differs = ({ dose, now, was }: Reinterpreted) =>
  now ? `${dose} ${are(dose)} ${now}, not ${was}` : `${dose} can't be made of it`;

/** Whoever enters a new strength may not think of the doses, which then mean something else. */
function strengthDoubts(record: Prescription, { before }: Earlier): Doubt[] {
  if (!before) return [];
  const strength = medicationStrength(record);
  const doses = dosesOf(record, before).flatMap(({ holder, before: earlier, field }) => {
    if (holder.doseMeasurementId !== earlier?.doseMeasurementId) return [];
    const known = amountsIn(earlier?.dose);
    const same = amountsIn(holder.dose).filter((text) => known.includes(text));
    return same.flatMap((text) => {
      const found = reinterpreted(text, holder.doseMeasurementId, before, record);
      return found ? { ...found, field } : [];
    });
  });
  const doubts = [true, false].flatMap((isByDrug): Doubt[] => {
    const changed = doses.filter((one) => one.isByDrug === isByDrug);
    const [first] = changed;
    if (!first) return [];
    const all = [...new Set(changed.map(differs))];
    const unchanged = all.length > 1 ? "the doses haven't changed" : "the dose hasn't changed";
    const isInHand = isByDrug && first.now && all.length === 1;
    const message = isInHand
      ? `The strength is now ${strength}. The dose is still ${first.dose}: ${first.now}, not ${first.was}.`
      : `The strength is now ${strength}, but ${unchanged}: ${all.join('; ')}.`;
    const texts = { title: 'Check the Dose', goOn: 'Keep Dose', goBack: 'Check Dose' };
    return [{ ...texts, message: paragraphs(message), field: first.field, about: message }];
  });
  const { isPrn, maxDose, doseMeasurementId } = record;
  const isKept = isPrn && maxDose && maxDose === before.maxDose && doseMeasurementId === before.doseMeasurementId;
  const limit = isKept ? reinterpreted(maxDose, doseMeasurementId, before, record) : undefined;
  // a maximum of the drug stays right, however it is taken
  if (!limit || limit.isByDrug) return doubts;
  const message = `The strength is now ${strength}, but the maximum hasn't changed: ${differs(limit)}.`;
  const texts = { title: 'Check the Maximum', goOn: 'Keep Maximum', goBack: 'Check Maximum' };
  return [...doubts, { ...texts, message: paragraphs(message), field: ['maxDose'], about: message }];
}

/** A new dose or strength may have the wrong unit: "0.075" beside "mcg". An unchanged dose is asked about above. */
function tabletsDoubt(record: Prescription, { before }: Earlier): Doubt[] {
  const doses = dosesOf(record, before).filter(
    ({ holder, before: earlier }) =>
      !isSame([holder.dose, holder.doseMeasurementId], [earlier?.dose, earlier?.doseMeasurementId]),
  );
  const [found] = doses.flatMap(({ holder, field }) => {
    const number = oddTablets(holder, record);
    return number ? { number: formatNumber(number), field } : [];
  });
  if (!found) return [];
  const message = `A dose would be ${found.number} x ${medicationStrength(record)}. Compare the strength and the dose, with their units.`;
  const texts = { title: 'Check the Dose', goOn: 'Keep Dose', goBack: 'Check Dose' };
  return [{ ...texts, message: paragraphs(message), field: found.field, about: message }];
}

/** "320", "Systolic 110 and Pulse 50" */
function readingText(reading: object, type: LogDependencyDose['type']) {
  const { comparisonFields = [] } = logDetails[type];
  const parts = Object.entries(reading).map(([name, value]) => {
    const { label, ...field } = comparisonFields.find((one) => one.field === name)!;
    const text = field.valueType === 'select' ? lookupValue(field.options, value as never) : value;
    return comparisonFields.length > 1 || field.valueType === 'select' ? `${label} ${text}` : `${text}`;
  });
  return parts.join(' and ');
}

/** What the rules of a dose do that isn't on the paper: most of them are written the other way round. */
function rulesText(
  dose: LogDependencyDose,
  found: RuleProblems,
  doseOf: (dose: LogDependencyDose['rules'][number]) => string,
) {
  const { never, neverExample, notHeld, uncovered } = found;
  const example = ({ reading, applied, rule }: NonNullable<RuleProblems['notHeld']>) => {
    const [given, meant] = [dose.rules[applied]!, dose.rules[rule]!].map((one) =>
      one.action.type === 'hold' ? '' : doseOf(one),
    );
    const when = readingText(reading, dose.type);
    const what = given
      ? `${given} ${are(given)} given, not ${meant || 'held'}`
      : `the dose is held, and ${meant} ${are(meant!)} not given`;
    return when ? `At ${when}, ${what}.` : `${what[0]!.toUpperCase()}${what.slice(1)}.`;
  };
  const numbers = never.map((rule) => `${rule + 1}`);
  const list = [numbers.slice(0, -1).join(', '), ...numbers.slice(-1)].filter(Boolean).join(' and ');
  const isOrder = neverExample ?? notHeld;
  return paragraphs(
    never.length > 0 &&
      `${never.length > 1 ? `Rules ${list} never apply` : `Rule ${list} never applies`}. ${neverExample ? example(neverExample) : 'No reading meets all its conditions.'}`,
    notHeld && `Rule ${notHeld.rule + 1} doesn't always apply. ${example(notHeld)}`,
    isOrder && 'The first rule that applies counts. Move a rule up if it should count before another one.',
    uncovered &&
      `${dose.rules.length ? `No rule applies at ${readingText(uncovered, dose.type)}` : 'There are no rules'}. The dose can't be given then.`,
  );
}

function ruleDoubts(record: Prescription, { before }: Earlier): Doubt[] {
  return dosesOf(record, before).flatMap(({ holder, before: earlier, field }): Doubt[] => {
    const { dose } = holder;
    if (!isLogDependencyDose(dose) || isSame(earlier?.dose, dose)) return [];
    const found = ruleProblems(dose);
    const message = rulesText(dose, found, ({ action }) => medicationDose({ ...holder, dose: action.dose }, record));
    if (!message) return [];
    const rule = found.never.at(-1) ?? found.notHeld?.rule ?? dose.rules.length - 1;
    const texts = { title: 'Check the Rules', goOn: 'Keep Rules', goBack: 'Check Rules' };
    return [{ ...texts, message, field: rule < 0 ? field : [...field, 'rules', rule], about: dose }];
  });
}

/** Every dose that a prescription names, with its unit. */
const namedIn = ({ isPrn, schedules, ...own }: Prescription) =>
  [...schedules, ...(isPrn ? [own] : [])].map(({ dose, doseMeasurementId }) => ({ dose, doseMeasurementId }));

/** "One tablet", "5 mL", "half a pill", but not "With food" */
const NAMES_AMOUNT =
  /\d|\b(one|two|three|four|five|six|half|quarter|double|both)\b|tablet|capsule|pill|drop|puff|spray|patch|unit|spoon|dose/i;

/** Caregivers read the instructions beside the dose: "One tablet" may have been right for the old one only. */
function instructionsDoubt(record: Prescription, { before, isResumed }: Earlier): Doubt[] {
  const instructions = record.instructions?.trim();
  if (!before || isResumed || !instructions || instructions !== before.instructions?.trim()) return [];
  if (!NAMES_AMOUNT.test(instructions)) return [];
  const [doses, known] = [namedIn(record), namedIn(before)];
  if (doses.every((dose) => known.some((one) => isSame(one, dose)))) return [];
  const texts = { title: 'Check the Instructions', goOn: 'Keep Them', goBack: 'Change Them' };
  return [{ ...texts, message: instructionsStay(instructions), field: ['instructions'], about: doses }];
}

const isUnlimited = ({ isPrn, doseIntervalHours, maxDose }: Prescription) => isPrn && !doseIntervalHours && !maxDose;

/** "Every" and "Max Dose" are further down, and optional. */
function limitsDoubt(record: Prescription, { before, isResumed }: Earlier): Doubt[] {
  if (!isUnlimited(record) || (before && !isResumed && isUnlimited(before))) return [];
  const message = paragraphs(
    "Caregivers aren't stopped from giving this again at once.",
    `The instructions: ${record.instructions?.trim()}`,
  );
  const texts = { title: 'No Dose Restrictions', goOn: 'No Limits', goBack: 'Enter Limits' };
  return [{ ...texts, message, field: ['doseIntervalHours'], about: record.instructions }];
}

/**
 * All that may not be meant in a prescription. The dose comes first, because the instructions have to fit it, and the limits
 * have to fit both.
 */
export const doubtsAbout = (record: Prescription, earlier: Earlier): Doubt[] =>
  [narcoticDoubt, strengthDoubts, tabletsDoubt, ruleDoubts, instructionsDoubt, limitsDoubt].flatMap((ask) =>
    ask(record, earlier),
  );
