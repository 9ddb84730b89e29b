import { Conflict } from '@feathersjs/errors';
import { toTotalString } from '../../../src/core/doses/amounts.ts';
import { isGivenNow, tooCloseTo, tooMuch } from '../../../src/core/doses/as-needed-limits.ts';
import { medicationName } from '../../../src/core/doses/texts.ts';
import { begunAt, type Version } from '../../../src/core/doses/versions-in-force.ts';
import type { Medication, Prn, PrnAmount } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { askFirst } from '../../records/confirmations.ts';
import { sentence, timeOf } from '../../records/outdated.ts';
import { mayView } from '../../session/rights.ts';
import { asNeededDoses } from './as-needed.ts';
import { ONLY_IF_TAKEN } from './in-force.ts';

type Dose = ReturnType<typeof asNeededDoses>[number];

const isWithinDay = (one: string, other: string) => Math.abs(Date.parse(one) - Date.parse(other)) < 24 * 3_600_000;

/** "Dana Ortiz gave 500 mg of Example at 8:05 PM." */
function told(call: Call, medication: Medication, { givenBy, givenAt, amounts, context }: Dose) {
  if (!mayView(call.session, 'prns')) return 'Another dose is recorded.';
  const did = `gave ${[toTotalString(amounts, context), medicationName(medication)].filter(Boolean).join(' of ')}`;
  return givenBy ? sentence(call, givenBy, did, givenAt) : `Another facility ${did} at ${timeOf(call, givenAt)}.`;
}

/**
 * Checks an as-needed dose against the others, before and after it. Two phones may give it at once, so no form can check this
 * alone. Doses of all versions of the medication count, and those from before its resident moved here. What would be given
 * now is refused. What was given before is a fact: the next dose depends on it, so it is recorded after a question.
 */
export function checkLimits(
  call: Call,
  medication: Medication,
  prn: Prn,
  amounts: readonly PrnAmount[],
  { isNew, isMoved }: { isNew: boolean; isMoved: boolean },
) {
  const { batchId, doseIntervalHours } = medication;
  const isNow = isNew && isGivenNow(prn.givenAt, Date.now());
  const others = asNeededDoses(call, medication).filter(({ id }) => id !== prn.id);
  const close = isMoved && tooCloseTo(others, medication, prn.givenAt);
  const reasons: string[] = [];
  if (close) {
    reasons.push(`${told(call, medication, close)} Doses must be at least ${doseIntervalHours} hours apart.`);
  }

  const packages = call.list('medicationInventoryItems', { medicationBatchId: batchId });
  const context = {
    medication,
    doseMeasurementId: medication.doseMeasurementId,
    inventoryItemsById: Object.fromEntries(packages.map((item) => [item.id, item])),
  };
  const error = tooMuch(amounts, others, medication, Date.parse(prn.givenAt), context);
  if (error) {
    const counted = error.doses.filter((dose) => dose !== close).map((dose) => told(call, medication, dose));
    reasons.push([error.message, ...new Set(counted)].join(' '));
  }
  if (isNow && reasons.length) throw new Conflict(reasons.join(' '));
  for (const reason of reasons) askFirst(call, reason, isNew ? ONLY_IF_TAKEN : undefined);

  const { $openedAt } = call.options;
  // a colleague may have recorded this very dose, but not with the time of another day
  const isNews = ({ createdAt, createdBy, givenAt }: Dose) =>
    !!createdBy && createdBy !== call.author && createdAt! > $openedAt && isWithinDay(givenAt, prn.givenAt);
  for (const dose of isNew && $openedAt ? others.filter(isNews) : [])
    if (dose !== close && !error?.doses.includes(dose))
      askFirst(call, `${told(call, medication, dose)} This was recorded after you had opened the form.`);
}

/** The year may be wrong. But the first dose is often given before somebody enters the prescription. */
export function askIfBefore(call: Call, name: string, versions: readonly Version[], givenAt: string) {
  const begun = begunAt(versions);
  if (Date.parse(givenAt) >= begun) return;
  const [given, start] = [givenAt, new Date(begun).toISOString()].map((time) =>
    call.inZone(time).toFormat("h:mm a 'on' MMM d, y"),
  );
  askFirst(call, `You entered ${given}. The prescription of ${name} began at ${start}.`);
}
