import { DateTime } from 'luxon';
import { dosedIn } from '../../../core/doses/pieces';
import { isSameDrug } from '../../../core/doses/same-drug';
import { isMoment, isReadable } from '../../../core/time/occurrences';
import { nextTimeOf } from '../../../core/time/restart';
import { Medication, MedicationSchedule, ProposedChange } from '../../../data/entities/records';
import { emptyDose } from '../dose/dose-validation';
import { isEmpty } from '../../../ui/forms/values';
import { ScheduleDraft, scheduleDraftOf } from './medication-schedule.fields';
import { COMPARED } from './medication-form.texts';

export interface MedicationFormInputs {
  residentId: string;
  /** The medication to change. */
  medication?: Medication;
  /**
   * "edit" corrects a mistake in place, "update" creates a new version, "resume" renews a discontinued prescription.
   */
  action?: 'create' | 'edit' | 'update' | 'resume' | null;
  /** The medication's schedules, by id. */
  existingSchedules?: Readonly<Record<string, MedicationSchedule>>;
  /** The change that a pharmacy's system proposes. */
  proposedChange?: Pick<ProposedChange, 'id' | 'action' | 'changes'>;
  /** Prescriptions of the same drug that the user wants to have beside this one, by `batchId`. */
  known?: Set<string>;
}

/** Fields that only as-needed medications have. */
export const PRN_FIELDS = [
  'doseTypeId',
  'doseMeasurementId',
  'dose',
  'doseIntervalHours',
  'maxDose',
  'maxDosePeriodHours',
] as const;
type PrnFields = (typeof PRN_FIELDS)[number];

/** The picture that replaces the stored script. */
export interface NewScript {
  /** A data URL, or `null` to remove the stored picture. */
  imageUrl: string | null;
}

/** The form values of a medication. */
export type Prescription = Pick<
  Medication,
  | PrnFields
  | 'rxcui'
  | 'ndc11'
  | 'rxNormName'
  | 'displayName'
  | 'brandName'
  | 'genericName'
  | 'typeId'
  | 'formId'
  | 'measurementId'
  | 'strength'
  | 'routeId'
  | 'foodRequirementId'
  | 'sideEffects'
  | 'hasBlackBoxWarning'
  | 'isNarcotic'
  | 'instructions'
  | 'isCrush'
  | 'isPrn'
  | 'pharmacyId'
  | 'isCycle'
  | 'medicalProfessionalId'
  | 'startDate'
> & { schedules: ScheduleDraft[]; script: NewScript | null };

/** Fields that a pharmacy may change: those that the review lists, and who prescribed and delivers it. */
const PROPOSED: readonly (keyof Medication)[] = [
  ...COMPARED.map(({ id }) => id),
  'medicalProfessionalId',
  'pharmacyId',
];

/** Fields that often change when a discontinued medication is prescribed again. They have to be entered anew. */
const ASKED_ANEW: Partial<Prescription> = {
  medicalProfessionalId: null,
  pharmacyId: null,
  strength: '',
  formId: null,
  instructions: null,
  foodRequirementId: 'none',
  isCrush: false,
  isCycle: false,
  isPrn: false,
};

/** Fields that are cleared when a medication is resumed. */
export const RESUMED = {
  statusId: 'active',
  heldAt: null,
  holdTill: null,
  discontinuedAt: null,
  changeReason: null,
} as const;

type Measured = Pick<Medication, 'measurementId' | 'formId'>;
/** Defaults when a medication becomes as-needed. */
export const newPrnDose = ({ measurementId, formId }: Measured): Pick<Prescription, PrnFields> => ({
  doseTypeId: 'value',
  doseMeasurementId: dosedIn(measurementId, formId) ?? null,
  dose: emptyDose('value'),
  doseIntervalHours: null,
  maxDose: null,
  maxDosePeriodHours: 24,
});

export const prnDoseOf = (medication: Prescription) =>
  Object.fromEntries(PRN_FIELDS.map((field) => [field, medication[field]])) as Pick<Prescription, PrnFields>;

/** A name that a pharmacy leaves empty is wrong for another drug, or another strength: "GLUCOPHAGE 500 MG TABLET". */
function formerNames(medication: Medication | undefined, proposal: Partial<Medication>) {
  const { rxcui, genericName } = proposal;
  const isOther =
    (!!rxcui && rxcui !== medication?.rxcui) ||
    (!!genericName &&
      !!medication?.genericName &&
      !isSameDrug({ genericName }, { genericName: medication.genericName }));
  return isOther ? (['brandName', 'displayName'] as const).filter((key) => isEmpty(proposal[key])) : [];
}

/**
 * The schedules of a new version. A pharmacy says nothing about them, so whatever it changes, each goes on with its own next
 * dose. Whoever changes a prescription enters the start.
 */
function schedulesFrom(all: readonly MedicationSchedule[], isProposed: boolean, now: DateTime) {
  const lasting = all.filter(({ until }) => !isMoment(until) || Date.parse(until) > +now);
  // of a dose that is lowered step by step, the steps that are over
  const schedules = lasting.length ? lasting : all;
  const drafts = schedules.map((schedule) => ({ schedule, draft: scheduleDraftOf(schedule) }));
  if (!isProposed) return drafts.map(({ draft }) => ({ ...draft, dtstart: null }));
  return drafts.flatMap(({ schedule, draft }) => {
    if (!isReadable(schedule)) return { ...draft, dtstart: null };
    if (Date.parse(schedule.dtstart) > +now) return draft;
    const dtstart = nextTimeOf(schedule, now);
    return dtstart ? { ...draft, dtstart } : [];
  });
}

/** The initial form values, in addition to the stored ones. */
export function startOf(
  { medication, action, proposedChange, existingSchedules = {} }: MedicationFormInputs,
  now: DateTime,
) {
  const proposal = (proposedChange?.changes ?? {}) as Partial<Medication>;
  const said = [
    ...PROPOSED.flatMap((key) => (isEmpty(proposal[key]) ? [] : [[key, proposal[key]]])),
    ...formerNames(medication, proposal).map((key) => [key, null]),
  ];
  const known: Partial<Prescription> = {
    ...medication,
    ...Object.fromEntries(said),
    ...(action === 'resume' && ASKED_ANEW),
  };
  const { isPrn, measurementId = 'mg', formId, routeId, doseTypeId, dose, doseMeasurementId } = known;
  const isNewVersion = action === 'update' || action === 'resume';
  const schedules = Object.values(existingSchedules);
  return {
    ...Object.fromEntries([...said, ...(action === 'resume' ? Object.entries(ASKED_ANEW) : [])]),
    measurementId,
    routeId: routeId ?? (formId === 'suppository' ? 'rectal' : 'oral'),
    ...(isPrn && {
      doseTypeId: doseTypeId ?? 'value',
      dose: structuredClone(dose) ?? emptyDose(doseTypeId),
      doseMeasurementId: doseMeasurementId ?? (dose ? undefined : dosedIn(measurementId, formId)),
    }),
    schedules: isNewVersion ? schedulesFrom(schedules, !!proposedChange, now) : schedules.map(scheduleDraftOf),
  } as Partial<Prescription>;
}

/** The fields to save. Schedules and script are sent separately, and only an as-needed medication has its own dose. */
export function medicationOf(fields: Partial<Prescription>, { isPrn }: Pick<Prescription, 'isPrn'>) {
  const others: readonly string[] = ['schedules', 'script', ...(isPrn ? [] : PRN_FIELDS)];
  return Object.fromEntries(Object.entries(fields).filter(([key]) => !others.includes(key))) as Partial<Medication>;
}
