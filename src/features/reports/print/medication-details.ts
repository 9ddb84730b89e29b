import type { DateTime } from 'luxon';
import type { AmountContext, Amount } from '../../../core/doses/amounts';
import { toQuantityString, toTotalString } from '../../../core/doses/amounts';
import { doseLines, holdText } from '../../../core/doses/dose-lines';
import { packagedStrength } from '../../../core/doses/package-strength';
import { isHeldAt } from '../../../core/doses/pauses';
import { type Prescribed, prescribedAt } from '../../../core/doses/prescribed';
import { firstDoseOf, versionAt } from '../../../core/doses/versions-in-force';
import { formatOwnStrength, medicationName, medicationStrength } from '../../../core/doses/texts';
import { warningsOf } from '../../../core/doses/warnings';
import { capitalized } from '../../../core/helpers/capitalized';
import { sortByFields } from '../../../core/helpers/sorting';
import type {
  Id,
  MedicalProfessional,
  Medication,
  MedicationInventoryItem,
  MedicationSchedule,
  Pharmacy,
} from '../../../data/entities/records';
import { fullName } from '../../../core/helpers/person-names';
import type { ReportContext } from './report-context';
import { ifPermitted, NOT_PERMITTED } from './report-context';

export interface MedicationDetails extends Medication {
  schedules: readonly MedicationSchedule[];
  /** All packages of all versions. */
  packages: readonly MedicationInventoryItem[];
  /** The one in use, or else the next. Without any that isn't empty, the last one. */
  current?: MedicationInventoryItem;
  /** What its doses are made of: the package in use, or the strength of a version that isn't in force today. */
  strengthAtHand: string;
  prescriberName: string;
  pharmacyName: string;
}

const byId = <Type extends { id: Id }>(all: readonly Type[]): Readonly<Partial<Record<Id, Type>>> =>
  Object.fromEntries(all.map((one) => [one.id, one]));
const unique = <Type>(all: readonly (Type | null | undefined)[]) => [...new Set(all.filter((one) => one != null))];
export const titleOf = (medication: Medication) => medicationName(medication, 'Unknown Medication');
export const byMedicationName = sortByFields('brandName', 'genericName');
const newestFirst = (a: { createdAt: string }, b: { createdAt: string }) => b.createdAt.localeCompare(a.createdAt);

/** The people and pharmacies that medications and packages name. */
export async function namesIn(
  context: ReportContext,
  records: readonly { medicalProfessionalId: Id | null; pharmacyId: Id | null }[],
) {
  const professionalIds = unique(records.map((one) => one.medicalProfessionalId));
  const pharmacyIds = unique(records.map((one) => one.pharmacyId));
  const names = async <Type extends { id: Id }>(
    key: 'medicalProfessionals' | 'pharmacies',
    ids: readonly Id[],
    nameOf: (one: Type | undefined) => string | undefined,
  ) => {
    const found = ids.length ? await ifPermitted(context.find<Type>(key, { id: { $in: ids } })) : [];
    const known = byId(found ?? []);
    return (id: Id | null | undefined) => (id && !found ? NOT_PERMITTED : (nameOf(known[id ?? '']) ?? ''));
  };
  return {
    prescriber: await names<MedicalProfessional>('medicalProfessionals', professionalIds, fullName),
    pharmacy: await names<Pharmacy>('pharmacies', pharmacyIds, (one) => one?.name),
  };
}

/**
 * The resident's medications that match, by name. Of two with one name the newer comes first. The query must not leave out
 * single versions: the newest may be planned for later.
 */
export async function loadMedications(context: ReportContext, query: object): Promise<MedicationDetails[]> {
  const found = await context.own<Medication>('medications', query);
  if (!found.length) return [];
  const [schedules, packages] = await Promise.all([
    context.find<MedicationSchedule>('medicationSchedules', { medicationId: { $in: found.map(({ id }) => id) } }),
    loadPackages(context, found),
  ]);
  const names = await namesIn(context, [...found, ...packages]);
  const all = found
    .sort((a, b) => byMedicationName(a, b) || newestFirst(a, b))
    .map((one) => ({ ...one, schedules: schedules.filter(({ medicationId }) => medicationId === one.id) }));
  const inForce = new Set([...versionsOf(all).values()].map((versions) => versionAt(versions, +context.now)));
  return all.map((medication) => {
    const own = packages.filter((item) => item.medicationBatchId === medication.batchId);
    const current = currentOf(own);
    return {
      ...medication,
      packages: own,
      current,
      strengthAtHand: packagedStrength(inForce.has(medication) && !current?.emptyOn ? current : undefined, medication)!,
      // a refill may name another prescriber than the first script
      prescriberName: names.prescriber(current?.medicalProfessionalId ?? medication.medicalProfessionalId),
      pharmacyName: names.pharmacy(medication.pharmacyId),
    };
  });
}

/** The versions of each prescription. */
export function versionsOf<Version extends Medication>(medications: readonly Version[]) {
  const byBatch = new Map<string, Version[]>();
  for (const one of medications) byBatch.set(one.batchId, [...(byBatch.get(one.batchId) ?? []), one]);
  return byBatch;
}

/** A prescription as it is today, with what to say about its dose. */
export interface PrescriptionDetails extends Prescribed<MedicationDetails> {
  versions: readonly MedicationDetails[];
  /** Whether the resident is on it, even if the first dose here is due tomorrow or, after a move, some days later. */
  isTaken: boolean;
  /** "5 mg daily at 8:00 AM until Jan 7", and below it what is planned. */
  doses: string;
}

/** All prescriptions that match, by name. */
export async function loadPrescriptions(context: ReportContext, query: object = {}): Promise<PrescriptionDetails[]> {
  const { now } = context;
  const all = [...versionsOf(await loadMedications(context, query)).values()].flatMap((versions) => {
    const prescribed = prescribedAt(versions, +now);
    if (!prescribed) return [];
    const isTaken = prescribed.isInForce || goesOn(prescribed, versions, now);
    return { ...prescribed, versions, isTaken, doses: dosesOf(prescribed.version, versions, isTaken, now) };
  });
  return all.sort((a, b) => byMedicationName(a.version, b.version));
}

/** On the day of an admission or a move, doses are first due on another one, but the resident takes them already. */
function goesOn(
  { planned: [next] }: Prescribed<MedicationDetails>,
  versions: readonly MedicationDetails[],
  now: DateTime,
) {
  if (!next) return false;
  const hasMoved = !!next.version.givenElsewhere && versions.every((version) => firstDoseOf(version)! > +now);
  return hasMoved || next.from <= +now.plus({ days: 1 }).endOf('day');
}

function dosesOf(version: MedicationDetails, versions: readonly MedicationDetails[], isTaken: boolean, now: DateTime) {
  const { today, later } = doseLines(versions, now);
  const none = isTaken ? 'No dose due today' : 'Not taken today';
  const state = today.length ? isHeldAt(version, +now) && capitalized(holdText(version, now)) : none;
  return [state, ...today, ...later].filter(Boolean).join('\n');
}

/** The version that a package was bought for. */
export const boughtFor = ({ medicationId }: MedicationInventoryItem, { version, versions }: PrescriptionDetails) =>
  versions.find(({ id }) => id === medicationId) ?? version;

export function packageStrength(item: MedicationInventoryItem, prescription: PrescriptionDetails) {
  const { strength, measurementId, formId } = boughtFor(item, prescription);
  return formatOwnStrength(item.strength || strength, measurementId, formId);
}

const loadPackages = (context: ReportContext, medications: readonly Medication[]) =>
  context.find<MedicationInventoryItem>('medicationInventoryItems', {
    medicationBatchId: { $in: unique(medications.map(({ batchId }) => batchId)) },
  });

function currentOf(packages: readonly MedicationInventoryItem[]) {
  const inOrder = packages.toSorted((a, b) => a.itemNumber - b.itemNumber);
  const available = inOrder.filter(({ emptyOn }) => !emptyOn);
  const inUse = (all: typeof packages) => all.find(({ isCurrent }) => isCurrent);
  return inUse(available) ?? available[0] ?? inUse(inOrder) ?? inOrder.at(-1);
}

export const rxOf = (item: MedicationInventoryItem | undefined) => (item?.isOTC ? 'OTC' : (item?.rxNumber ?? ''));

/** "Carvedilol 25 mg [Crush] [With Meal]", with the name in bold. */
export const medicationTitle = (medication: Medication) => ({
  text: [
    { text: titleOf(medication), bold: true, fontSize: 10 },
    `  ${medicationStrength(medication)}`,
    {
      text: warningsOf(medication)
        .map((warning) => ` [${warning}]`)
        .join(''),
      bold: true,
    },
  ],
  margin: [0, 4, 0, 2],
  headlineLevel: 3,
});

export const amountContext = (
  medication: Pick<MedicationDetails, 'packages'> & Medication,
  doseMeasurementId = medication.doseMeasurementId,
): AmountContext => ({
  medication,
  doseMeasurementId,
  inventoryItemsById: byId(medication.packages),
});

/** "10 mg", or "2 x 5 mg" for each package if they don't add up. */
export const amountText = (amounts: readonly Amount[], context: AmountContext) =>
  toTotalString(amounts, context) || amounts.map((amount) => toQuantityString(amount, context)).join('\n');
