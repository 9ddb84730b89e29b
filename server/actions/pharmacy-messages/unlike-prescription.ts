import type { Prescribed } from '../../../src/core/doses/prescribed.ts';
import { isSameDrug } from '../../../src/core/doses/same-drug.ts';
import { formatNumber, formatOwnStrength, medicationName, medicationStrength } from '../../../src/core/doses/texts.ts';
import { oddTablets } from '../../../src/core/doses/odd-tablets.ts';
import { isSameStrength } from '../../../src/core/doses/with-units.ts';
import type { Medication, MedicationInventoryItem, PharmacyApiMessage } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { askFirst } from '../../records/confirmations.ts';
import { prescribedNow, versionsOf } from '../medications/in-force.ts';

const versionsAhead = ({ version, planned }: Prescribed<Medication>) => [version, ...planned.map((one) => one.version)];

/** The same text can come with other spaces and capitals. */
const plain = (value: unknown) => `${value ?? ''}`.trim().replace(/\s+/g, ' ').toLowerCase();

/**
 * Asks whether a package is meant for the prescription that its message was linked to: it may be another drug, or the dose may
 * have changed. Pharmacies abbreviate, so what somebody has accepted for this prescription before is not asked about again, nor
 * what they have reviewed in its form.
 */
export function askIfUnlike(
  call: Call,
  { id: pharmacyApiMessageId, medicationBatchId, payload }: PharmacyApiMessage,
  { strength }: { strength?: string | null },
) {
  const batchId = medicationBatchId!;
  const prescribed = prescribedNow(call, batchId)!;
  const { version } = prescribed;
  const proposals = call.list('proposedChanges', { pharmacyApiMessageId, recordType: 'medications' });
  const ids = versionsOf(call, batchId).map(({ id }) => id);
  if (proposals.some((one) => one.status === 'accepted' && ids.includes(one.medicationId!))) return;

  const name: string = payload['DrugName'];
  const isOtherDrug =
    !!name &&
    ![version, { ...version, brandName: version.displayName }].some((one) => isSameDrug({ genericName: name }, one));
  const isOtherStrength = !versionsAhead(prescribed).some((one) =>
    isSameStrength(strength, one.strength, one.measurementId),
  );
  // whoever selects the prescription gives up what the pharmacy has proposed as a new one
  const instructions = proposals.findLast(({ action }) => action === 'create')?.changes['instructions'];
  const isOtherDose = !!instructions && plain(instructions) !== plain(version.instructions);
  const accepted = call
    .list('pharmacyApiMessages', { medicationBatchId, status: 'accepted', id: { $ne: pharmacyApiMessageId } })
    .filter((one) => name && plain(one.payload['DrugName']) === plain(name));
  const isKnownDose = accepted.some(
    (one) =>
      (one.updatedAt ?? one.createdAt) >= version.createdAt &&
      plain(one.payload['Instructions']) === plain(payload['Instructions']),
  );
  const asksAboutDrug = isOtherDrug && !accepted.length;
  if (!asksAboutDrug && (isKnownDose || !(isOtherStrength || isOtherDose))) return;

  const said = (text: unknown) => (isOtherDose && text ? `: “${`${text}`.trim().replace(/\.$/, '')}”` : '');
  const sent = (name || formatOwnStrength(strength, version.measurementId, version.formId)) + said(instructions);
  const chosen = `${medicationName(version)} ${medicationStrength(version)}${said(version.instructions)}`;
  askFirst(
    call,
    `The pharmacy sent ${sent}. Add it to ${chosen}?`,
    isOtherDrug
      ? 'If it is another medication, go back, and select it under "Medication".'
      : 'If the dose has changed, go back, and change the prescription first.',
  );
}

/** "0.075" typed beside "mcg" would make a dose of a thousand tablets. */
export function askAboutStrength(call: Call, { medicationBatchId, strength }: MedicationInventoryItem) {
  const prescribed = prescribedNow(call, medicationBatchId);
  for (const medication of prescribed ? versionsAhead(prescribed) : []) {
    const schedules = call.list('medicationSchedules', { medicationId: medication.id, isActive: true });
    const doses = medication.isPrn ? [medication] : schedules;
    const [number] = doses.flatMap((one) => oddTablets(one, medication, strength) ?? []);
    if (!number) continue;
    const packaged = formatOwnStrength(strength, medication.measurementId, medication.formId);
    return askFirst(
      call,
      `A dose of ${medicationName(medication)} would be ${formatNumber(number)} x ${packaged}. Is this strength right?`,
      'Compare the number and its unit with the label.',
    );
  }
}
