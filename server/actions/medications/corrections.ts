import { isOtherStrength, ofCorrectedStrength } from '../../../src/core/doses/corrections.ts';
import { isStrength } from '../../../src/core/doses/package-strength.ts';
import { type Measurement, readStrength, type Written } from '../../../src/core/doses/reading.ts';
import { countedIn } from '../../../src/core/doses/units.ts';
import { strengthWithUnit } from '../../../src/core/doses/with-units.ts';
import type { Medication, MedicationInventoryItem } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { only, type Fields } from '../../records/relations.ts';
import { tellNextFacility } from './as-needed.ts';
import { askBeforeSaving } from './dose-questions.ts';
import { prescribedNow } from './in-force.ts';

/** What the amounts belong to. */
const uses = {
  medicationTaskAmounts: 'medicationTask',
  prnAmounts: 'prn',
  omittedAmounts: 'omittedMedication',
} as const;

interface Mistake {
  /** Amounts that may have it. */
  of: Fields;
  /** The mistaken strength with its unit. By default, all of them have it. */
  mistaken?: string | null;
  /** Whose they are. By default, anybody's. */
  owner?: { medicationId: string } | { medicationBatchId: string };
  strength: string;
  form: Medication['formId'] | undefined;
  /** The unit in which packages are counted, before and after. */
  counted: readonly [Measurement, Measurement];
}

/** Whether a strength is the mistaken one, however it was written: "20 mg/mL" and "20 mg/1 mL". */
const isMistaken = (strength: Written, mistaken: Written) => strengthWithUnit(strength, null) === mistaken;

/** Corrects the strength beside everything that was taken. */
function correctTaken(call: Call, batchId: string, { of, mistaken, owner, strength, form, counted }: Mistake) {
  const [from, to] = counted;
  const isAffected = (one: { strength: Written }) => mistaken === undefined || isMistaken(one.strength, mistaken);
  for (const key of Object.keys(uses) as (keyof typeof uses)[]) {
    const whose = Object.entries(owner ?? {}).map(([name, id]) => [`${uses[key]}.${name}`, id]);
    for (const one of call.list(key, { ...of, ...Object.fromEntries(whose) } as object).filter(isAffected))
      call.patch(key, one.id, only(ofCorrectedStrength(one, strength, form), ['amount', 'strength']) as object);
  }
  const waiting = { ...of, ...owner, medicationDestructionId: null };
  for (const one of call.list('medicationDestructionItems', waiting as object).filter(isAffected)) {
    // counted like its package, while what is left of an omitted dose was measured like the dose
    const isCounted = from !== to && !one.omittedMedicationId && one.measurementId === from;
    // a vial that goes as a whole had its milliliters
    const measured = !one.omittedMedicationId && form === 'injection' ? undefined : form;
    const corrected = isCounted ? { strength, measurementId: to } : ofCorrectedStrength(one, strength, measured);
    const changes = only(corrected, ['amount', 'strength', 'measurementId']);
    call.patch('medicationDestructionItems', one.id, changes as object);
  }
  for (const medication of call.list('medications', { batchId, active: true }))
    call.atEnd(`next facility ${medication.id}`, () => tellNextFacility(call, medication));
}

/** A package that doesn't say its strength has that of the version that it was bought for. */
function assumedStrength(call: Call, { strength, medicationId }: MedicationInventoryItem) {
  const [version] = isStrength(strength) ? [] : call.list('medications', { id: medicationId });
  return version ? strengthWithUnit(version.strength, version.measurementId) : strength;
}

/** Stores it, before the prescription gets another strength: an old bottle of 5 mg would count as one of 10 mg. */
export function keepStrengths(caller: Call, medicationBatchId: string) {
  const call = caller.asServer();
  for (const item of call.list('medicationInventoryItems', { medicationBatchId })) {
    const strength = assumedStrength(call, item);
    if (strength && strength !== item.strength)
      call.patch('medicationInventoryItems', item.id, { strength, hasPrescribedStrength: true });
  }
}

/** The strength of a package was corrected, and so that of all that was taken out of it. */
export function correctPackage(caller: Call, before: MedicationInventoryItem, after: MedicationInventoryItem) {
  const { id, medicationBatchId: batchId, strength } = after;
  if (!strength || !isOtherStrength(assumedStrength(caller, before), strength)) return;
  after.correctedAt = new Date().toISOString();
  const call = caller.asServer();
  const counted = [before.amountMeasurementId, after.amountMeasurementId] as const;
  const form = call.list('medications', { id: after.medicationId })[0]?.formId;
  correctTaken(call, batchId, { of: { medicationInventoryItemId: id }, strength, form, counted });
}

/** Whether only the unit of a strength differs: "50 mg" and "50 mcg", "20 mg" and "20 mg/1 mL". */
function hasSameNumbers(one: Written, other: Written) {
  const [numbers = [], others = []] = [one, other].map((text) => readStrength(text, null)?.quantities);
  return numbers.every(({ value }, at) => !others[at] || others[at].value.compare(value) === 0);
}

/**
 * The strength of a prescription was corrected. What was taken without a package has its strength from there, and so have
 * packages that were bought for it and didn't say theirs. If the unit was wrong, all packages that were entered with the
 * same mistake are corrected, also those from before an earlier change. Otherwise, a dose that was given before would count
 * a thousandfold, or as next to nothing.
 */
export function correctMedication(caller: Call, before: Medication, after: Medication) {
  const [mistaken, strength] = [before, after].map((one) => strengthWithUnit(one.strength, one.measurementId));
  if (!strength || !isOtherStrength(mistaken, strength)) return;
  const call = caller.asServer();
  const { id: medicationId, batchId: medicationBatchId } = after;
  const isUnit = before.measurementId !== after.measurementId && hasSameNumbers(mistaken, strength);
  const counted = [countedIn(before.measurementId), countedIn(after.measurementId)] as const;
  const [from, to] = counted;
  call.patchAll('medicationSchedules', { medicationId }, { correctedAt: new Date().toISOString() });
  correctTaken(call, medicationBatchId, {
    of: { medicationInventoryItemId: null },
    mistaken,
    owner: isUnit ? { medicationBatchId } : { medicationId },
    strength,
    form: after.formId,
    counted,
  });
  const isInForce = prescribedNow(call, medicationBatchId)?.version.id === medicationId;
  const alike = call
    .list('medicationInventoryItems', { medicationBatchId })
    .filter((one) => isMistaken(one.strength, mistaken));
  const [kept, corrected]: [string[], string[]] = [[], []];
  for (const { id, amountMeasurementId, itemNumber, emptyOn, ...item } of alike) {
    const follows = isUnit || (item.hasPrescribedStrength && item.medicationId === medicationId);
    if (follows)
      call.patch('medicationInventoryItems', id, {
        strength,
        ...(amountMeasurementId === from && { amountMeasurementId: to ?? null }),
      });
    // a mistaken unit was never on a label
    if (!isUnit && !emptyOn && isInForce) (follows ? corrected : kept).push(`#${itemNumber}`);
  }
  // their form may have suggested the mistaken one, and only their labels tell
  const stay = `Packages that stay at ${mistaken}: ${kept.join(', ')}. Correct them, too, if their labels say ${strength}.`;
  const follow = `Packages that become ${strength}, too: ${corrected.join(', ')}. Correct them if their labels say ${mistaken}.`;
  caller.atEnd(`strengths of packages of ${medicationBatchId}`, () => {
    if (kept.length) askBeforeSaving(caller, stay);
    if (corrected.length) askBeforeSaving(caller, follow);
  });
}
