/*
 * Defines the fields of the whole medication form, from the drug through PRN dose and schedules to
 * the prescriber, and the rules by which one field changes others. A change handler gets the form
 * after and before an edit and returns just the values to overwrite. When the measurement or
 * dosage form changes, `measuredAnew` decides which doses are affected, and `dosesIn` builds their
 * replacements. What the form can't know by itself, such as contacts or the stored strength, comes
 * in through `Surroundings` as functions, so it is read when it is needed and not when the fields
 * are built.
 */
import { checkMaxDose } from '../../../core/doses/checks';
import { impossibleMaximum } from '../../../core/doses/max-dose';
import { dosedIn } from '../../../core/doses/pieces';
import { wholeDose } from '../../../core/doses/dose-lines';
import { concentrationOf } from '../../../core/doses/units';
import { lookups, lookupValue } from '../../../core/lookups/lookups';
import { Option } from '../../../ui/controls/option';
import {
  textarea,
  checkbox,
  facilityDate,
  fields,
  hidden,
  number,
  custom,
  slot,
  note,
  section,
  select,
  strength,
} from '../../../ui/forms/fields';
import { emptied } from '../../../ui/forms/emptied';
import { medicationStrength } from '../../../ui/forms/rules';
import { checkDose, emptyDose } from '../dose/dose-validation';
import { drugOf, type Holder, otherDoseType } from '../dose/other-dose';
import { measurementOptions } from '../dose/measurements';
import { instructionsNote } from './instructions-note';
import { newPrnDose, Prescription, prnDoseOf } from './prescription';
import { scheduleRows, ScheduleSurroundings } from './medication-schedule.fields';

/** What the form needs to know about the facility. */
export interface Surroundings extends ScheduleSurroundings {
  /**
   * A function rather than a list, so that a select can ask again and find a contact that was
   * added while the form is open.
   */
  prescribers(): Option<string>[];
  pharmacies(): Option<string>[];
  /**
   * The result may be `undefined`, so whoever opens this from a select can't count on a new
   * contact.
   */
  newPrescriber(): Promise<string | undefined>;
  newPharmacy(): Promise<string | undefined>;
  /** Then narcotics without a package can't be given. */
  countsNarcotics(): boolean;
  /**
   * Narrows the `medication` of `ScheduleSurroundings` to the whole prescription. `Prescription`
   * therefore has to stay assignable to the type declared there.
   */
  medication(): Prescription | undefined;
  /** The stored strength of a medication without a measurement. */
  storedUnit(): string | undefined;
}

/**
 * Copied first, because `sort` works in place and the lookups are shared. Common forms count as 1
 * and others as 0, so the common ones come first; as the sort is stable, the order of the lookup
 * remains within both groups.
 */
const forms = [...lookups.medicationForms]
  .sort((a, b) => Number(b.isCommon) - Number(a.isCommon))
  .map(({ id, name, icon, isCommon }) => ({ id, name, icon, group: isCommon ? 'Common' : 'Other' }));

const isUnit = ({ measurementId }: Prescription) => measurementId === 'unit';
/**
 * Shared by the PRN dose and its restrictions, so that both sections appear and disappear
 * together.
 */
const isPrn = (medication: Prescription) => medication.isPrn;
/**
 * Spread into both name fields, so that the same message appears whichever is empty. Each field
 * then narrows `required` to the case that the other name is missing.
 */
const namesNeeded = { required: true, requiredMessage: 'Brand or Generic Name Required' };

/**
 * Another measurement or dosage form: doses in the unit that followed from the old one follow the new one, without their
 * amounts. 50 mcg must not become 50 mg. Of a concentration, the strength is cleared, too: "500" means something else for
 * mg than for mg/mL.
 */
function measuredAnew(now: Prescription, before: Prescription): Partial<Prescription> {
  // A missing unit becomes `null`, which is also what a dose without a unit holds. With
  // `undefined`, the comparison in `follows` would miss such doses.
  const unit = dosedIn(now.measurementId, now.formId) ?? null;
  const usual = dosedIn(before.measurementId, before.formId) ?? null;
  // Looks at both sides, because the strength changes its meaning in either direction, from mg to
  // mg/mL and back. If only the dosage form changes, `isOther` is false, and a concentration keeps
  // its strength.
  const isConcentration = !!(concentrationOf(now.measurementId) ?? concentrationOf(before.measurementId));
  const isOther = isConcentration && now.measurementId !== before.measurementId;
  // A dose whose unit differs from the usual one was set on purpose and stays. When a
  // concentration is involved, even those doses are replaced.
  const follows = (holder: Pick<Prescription, 'doseMeasurementId'>) => isOther || holder.doseMeasurementId === usual;
  // The strength is left out because it is the value to be emptied here. The two names should
  // differ by the rest of the drug.
  const named = (one: Prescription) => drugOf({ ...one, strength: undefined });
  // The fixed "1" of a base unit says nothing about mg, nor does "500" mg about base units. So
  // crossing that border empties the strength as well.
  const isOwn = isOther || isUnit(now) !== isUnit(before);
  const strength = isOwn ? emptied(before, [named(before), named(now)], { strength: '' }) : {};
  // Includes the emptied strength, so that the doses below are replaced for the drug as the form
  // will show it, not as it was a moment before.
  const after = { ...now, ...strength };
  const replace = <Empty extends object>(holder: object, empty: Empty) =>
    emptied(holder, [drugOf(before), drugOf(after)], empty);
  // If the unit stays the same and no concentration changes, `false` is spread, which adds
  // nothing. Going from tablet to capsule with the same unit and measurement thus returns an empty
  // object and leaves the form alone.
  return { ...strength, ...((isOther || unit !== usual) && dosesIn(unit, after, follows, replace)) };
}

/** The doses of a medication in another unit, without their amounts. */
export function dosesIn(
  doseMeasurementId: Prescription['doseMeasurementId'],
  { isPrn, schedules = [], ...own }: Prescription,
  isMeant: (holder: Holder) => boolean = () => true,
  replace: <Empty extends object>(holder: Holder, empty: Empty) => Empty = (_, empty) => empty,
): Partial<Prescription> {
  // The type of the dose is kept and only its amount emptied. `emptyDose` gets the same type,
  // since the shape of a dose depends on it.
  const anew = <Type extends Holder['doseTypeId']>({ doseTypeId }: { doseTypeId: Type }) => ({
    doseTypeId,
    doseMeasurementId,
    dose: emptyDose(doseTypeId),
  });
  // `own` is the medication itself as the holder of the PRN dose. Its maximum is cleared along
  // with the dose, because it is checked in the same unit. Schedules that aren't meant are passed
  // on as the same objects, and missing schedules become an empty list.
  return {
    ...(isPrn && isMeant(own) && replace(own, { ...anew(own), maxDose: null })),
    schedules: schedules.map((one) => (isMeant(one) ? { ...one, ...replace(one, anew(one)) } : one)),
  };
}

/**
 * `surroundings.medication` is handed on as a bare function, here and for the schedules. An
 * implementation must therefore not rely on `this`; an arrow function or a closure works.
 */
export const medicationFields = (surroundings: Surroundings) =>
  fields<Prescription>(
    slot('intro'),
    section('Drug Information'),
    slot('drug'),
    {
      rxcui: hidden(),
      ndc11: hidden(),
      rxNormName: hidden(),
      displayName: textarea('Display Name', {
        defaultValue: null,
        lines: 1,
        hint: 'The default is: Brand Name (generic name)',
      }),
      brandName: textarea('Brand Name', {
        defaultValue: null,
        lines: 1,
        maxLength: 100,
        ...namesNeeded,
        // Has to come after the spread of `namesNeeded`, whose `required: true` would win
        // otherwise and demand both names. A name of mere spaces counts as missing.
        required: ({ genericName }) => !genericName?.trim(),
      }),
      genericName: textarea('Generic Name', {
        defaultValue: null,
        lines: 1,
        maxLength: 100,
        ...namesNeeded,
        required: ({ brandName }) => !brandName?.trim(),
      }),
      typeId: select('Type', lookups.medicationTypes, { half: true }),
      formId: select('Dosage Form', forms, { required: true, detailed: true, half: true, onChange: measuredAnew }),
      measurementId: select('Strength Measurement', measurementOptions, {
        required: true,
        half: true,
        detailed: true,
        onChange: measuredAnew,
      }),
      strength: strength((medication) => (isUnit(medication) ? 'Base Unit' : 'Strength'), {
        required: true,
        half: true,
        // The stored strength goes before "1", so that the fixed value agrees with the record.
        // `undefined` leaves the field free for typing.
        fixedValue: (medication) => (isUnit(medication) ? (surroundings.storedUnit() ?? '1') : undefined),
        placeholder: ({ measurementId }) => (concentrationOf(measurementId) ? 'e.g. 100/1' : 'e.g. 25, 5/325, 5-325'),
        // A base unit is counted in its dosage form, so the name of the form stands beside the
        // field; elsewhere it is the abbreviation of the measurement. Until a choice gives a name,
        // the text is empty.
        unit: ({ measurementId, formId }) =>
          (measurementId === 'unit'
            ? lookupValue('medicationForms', formId)
            : lookupValue('measurements', measurementId, 'abbreviation')) ?? '',
        hint: (medication) => {
          const { formId } = medication;
          // Checked before the dosage form: a tablet that is counted in base units would otherwise
          // get the hint for an amount per tablet.
          if (isUnit(medication)) return 'Base unit can only be 1';
          return formId === 'tablet' || formId === 'capsule'
            ? `Amount of medication per ${formId}`
            : 'Amount of medication in 1 pill/unit';
        },
      }),
    },
    slot('strength'),
    {
      routeId: select('Route', lookups.medicationRoutes, { required: true, half: true }),
      foodRequirementId: select('Food Requirement', lookups.foodRequirements, {
        required: true,
        defaultValue: 'none',
        half: true,
      }),
      sideEffects: textarea('Side Effects', { defaultValue: null }),
      hasBlackBoxWarning: checkbox('Black Box Warning'),
      isNarcotic: checkbox('Narcotic'),
    },
    note('Each dose has to come from a package. Add one to the inventory before the first dose is due.', {
      tone: 'info',
      visibleWhen: ({ isNarcotic }: Prescription) => isNarcotic && surroundings.countsNarcotics(),
    }),
    section('Administration Information'),
    {
      instructions: textarea('Instructions', { defaultValue: null, required: true }),
      isCrush: checkbox('Crush'),
      isPrn: checkbox('PRN', {
        onChange: (now, before) => {
          // Adding a boolean to a text gives one that starts with "true" or "false". The two
          // choices therefore differ whenever the box is toggled, even though the drug is the
          // same.
          const choices = [before.isPrn + drugOf(before), now.isPrn + drugOf(now)] as const;
          return emptied(before, choices, now.isPrn ? newPrnDose(now) : prnDoseOf(before));
        },
      }),
    },
    section('PRN Dose Information', { visibleWhen: isPrn }),
    {
      doseMeasurementId: select('Dose Measurement', measurementOptions, { required: true, half: true, detailed: true }),
      doseTypeId: select('Dose Type', lookups.doseTypes, {
        required: true,
        half: true,
        detailed: true,
        // The PRN dose belongs to the form itself, so the form is both holder and medication. A
        // schedule has to fetch its medication from the surroundings instead.
        onChange: (now, before) => otherDoseType(now, before, now),
      }),
      dose: custom('Dose', {
        format: (_, medication) => wholeDose(medication, medication),
        schema: checkDose(surroundings.medication),
      }),
    },
    instructionsNote(surroundings.medication),
    section('Dose Restrictions', { visibleWhen: isPrn }),
    {
      doseIntervalHours: number('Every', { unit: 'hours', min: 0 }),
      maxDose: custom('Max Dose', {
        rule: [
          medicationStrength,
          (text, medication) =>
            checkMaxDose(text, { medication, doseMeasurementId: medication.doseMeasurementId })?.message ??
            impossibleMaximum({ ...medication, maxDose: text }),
        ],
      }),
      maxDosePeriodHours: number('Max Dose Period', { unit: 'hours', min: 0 }),
    },
    section('Routine Schedule Information'),
    { schedules: scheduleRows(surroundings) },
    section('Ordering Information'),
    {
      pharmacyId: select('Ordering Pharmacy', () => surroundings.pharmacies(), {
        noOptionsText: 'No pharmacies found',
        addOption: {
          label: 'New Pharmacy',
          permission: 'facility.contacts.create',
          open: () => surroundings.newPharmacy(),
        },
      }),
      isCycle: checkbox('Cycle Medication'),
    },
    section('Script Information'),
    {
      medicalProfessionalId: select('Prescriber', () => surroundings.prescribers(), {
        required: true,
        addOption: {
          label: 'New Physician',
          permission: 'facility.contacts.create',
          open: () => surroundings.newPrescriber(),
        },
      }),
      startDate: facilityDate('Prescribed On'),
      script: custom('Script Image'),
    },
  );
