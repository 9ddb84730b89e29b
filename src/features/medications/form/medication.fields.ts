import { checkMaxDose } from '../../../core/doses/checks';
import { dosedIn } from '../../../core/doses/pieces';
import { concentrationOf } from '../../../core/doses/units';
import { lookups, lookupValue } from '../../../core/lookups/lookups';
import { Option } from '../../../ui/controls/option';
import { area, check, date, fields, kept, number, own, place, section, select, text } from '../../../ui/forms/fields';
import { medicationStrength } from '../../../ui/forms/rules';
import { checkDose, emptyDose } from '../dose/checks';
import { measurementOptions } from '../dose/measurements';
import { newPrnDose, Prescription } from './prescription';
import { ScheduleDraft, scheduleRows } from './schedules';

/** What the form needs to know of the house in which it is filled in. */
export interface Surroundings {
  prescribers(): Option<string>[];
  pharmacies(): Option<string>[];
  newPrescriber(): Promise<string | undefined>;
  newPharmacy(): Promise<string | undefined>;
  newSchedule(): ScheduleDraft;
  /** The strength that is stored of a medication without a measurement. */
  storedUnit(): string | undefined;
}

const forms = [...lookups.medicationForms]
  .sort((a, b) => Number(b.isCommon) - Number(a.isCommon))
  .map(({ id, name, icon, isCommon }) => ({ id, name, icon, group: isCommon ? 'Common' : 'Other' }));

const isUnit = ({ measurementId }: Prescription) => measurementId === 'unit';
const isPrn = (medication: Prescription) => medication.isPrn;
const namesNeeded = { needed: true, missing: 'Brand or Generic Name Required' };

/** "500" becomes something else when it is no longer 500 mg but 500 mg in 1 mL. */
function measuredAnew(now: Prescription, before: Prescription): Partial<Prescription> {
  if (!concentrationOf(now.measurementId) && !concentrationOf(before.measurementId)) return {};
  const dose = { dose: emptyDose(now.doseTypeId), doseMeasurementId: dosedIn(now.measurementId, now.formId) ?? null };
  return { strength: '', ...(now.isPrn && dose) };
}

export const medicationFields = (house: Surroundings) =>
  fields<Prescription>(
    place('intro'),
    section('Drug Information'),
    place('drug'),
    {
      rxcui: kept(),
      ndc11: kept(),
      rxNormName: kept(),
      displayName: area('Display Name', { start: null, lines: 1, hint: 'The default is: Brand Name (generic name)' }),
      brandName: area('Brand Name', {
        start: null,
        lines: 1,
        most: 100,
        ...namesNeeded,
        needed: ({ genericName }) => !genericName?.trim(),
      }),
      genericName: area('Generic Name', {
        start: null,
        lines: 1,
        most: 100,
        ...namesNeeded,
        needed: ({ brandName }) => !brandName?.trim(),
      }),
      typeId: select('Type', lookups.medicationTypes, { half: true }),
      formId: select('Dosage Form', forms, { needed: true, detailed: true, half: true }),
      measurementId: select('Strength Measurement', measurementOptions, {
        needed: true,
        half: true,
        detailed: true,
        then: measuredAnew,
      }),
      strength: text((medication) => (isUnit(medication) ? 'Base Unit' : 'Strength'), {
        needed: true,
        half: true,
        rule: medicationStrength,
        fixed: (medication) => (isUnit(medication) ? (house.storedUnit() ?? '1') : undefined),
        example: ({ measurementId }) => (concentrationOf(measurementId) ? 'e.g. 100/1' : 'e.g. 25, 5/325, 5-325'),
        unit: ({ measurementId, formId }) =>
          (measurementId === 'unit'
            ? lookupValue('medicationForms', formId)
            : lookupValue('measurements', measurementId, 'abbreviation')) ?? '',
        hint: (medication) => {
          const { formId } = medication;
          if (isUnit(medication)) return 'Base unit can only be 1';
          return formId === 'tablet' || formId === 'capsule'
            ? `Amount of medication per ${formId}`
            : 'Amount of medication in 1 pill/unit';
        },
      }),
    },
    place('strength'),
    {
      routeId: select('Route', lookups.medicationRoutes, { needed: true, half: true }),
      foodRequirementId: select('Food Requirement', lookups.foodRequirements, {
        needed: true,
        start: 'none',
        half: true,
      }),
      sideEffects: area('Side Effects', { start: null }),
      hasBlackBoxWarning: check('Black Box Warning'),
      isNarcotic: check('Narcotic'),
    },
    section('Administration Information'),
    {
      instructions: area('Instructions', { start: null, needed: true }),
      isCrush: check('Crush'),
      isPrn: check('PRN', { then: (medication) => (medication.isPrn ? newPrnDose(medication) : {}) }),
    },
    section('PRN Dose Information', { when: isPrn }),
    {
      doseMeasurementId: select('Dose Measurement', measurementOptions, { needed: true, half: true, detailed: true }),
      doseTypeId: select('Dose Type', lookups.doseTypes, {
        needed: true,
        half: true,
        detailed: true,
        then: ({ doseTypeId }) => ({ dose: emptyDose(doseTypeId) }),
      }),
      dose: own('Dose', { parts: checkDose }),
    },
    section('Dose Restrictions', { when: isPrn }),
    {
      doseIntervalHours: number('Every', { unit: 'hours', min: 0 }),
      maxDose: own('Max Dose', {
        rule: [
          medicationStrength,
          (text, medication) =>
            checkMaxDose(text, { medication, doseMeasurementId: medication.doseMeasurementId })?.message,
        ],
      }),
      maxDosePeriodHours: number('Max Dose Period', { unit: 'hours', min: 0 }),
    },
    section('Routine Schedule Information'),
    { schedules: scheduleRows(() => house.newSchedule()) },
    section('Ordering Information'),
    {
      pharmacyId: select('Ordering Pharmacy', () => house.pharmacies(), {
        empty: 'No pharmacies found',
        more: { label: 'New Pharmacy', may: 'facility.contacts.create', open: () => house.newPharmacy() },
      }),
      isCycle: check('Cycle Medication'),
    },
    section('Script Information'),
    {
      medicalProfessionalId: select('Prescriber', () => house.prescribers(), {
        needed: true,
        more: { label: 'New Physician', may: 'facility.contacts.create', open: () => house.newPrescriber() },
      }),
      startDate: date('Prescribed On'),
      script: own('Script Image'),
    },
  );
