import { checkMaxDose } from '../../../core/doses/checks';
import { dosedIn } from '../../../core/doses/pieces';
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
  section,
  select,
  text,
} from '../../../ui/forms/fields';
import { medicationStrength } from '../../../ui/forms/rules';
import { checkDose, emptyDose } from '../dose/dose-validation';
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
const namesNeeded = { required: true, requiredMessage: 'Brand or Generic Name Required' };

/** "500" becomes something else when it is no longer 500 mg but 500 mg in 1 mL. */
function measuredAnew(now: Prescription, before: Prescription): Partial<Prescription> {
  if (!concentrationOf(now.measurementId) && !concentrationOf(before.measurementId)) return {};
  const dose = { dose: emptyDose(now.doseTypeId), doseMeasurementId: dosedIn(now.measurementId, now.formId) ?? null };
  return { strength: '', ...(now.isPrn && dose) };
}

export const medicationFields = (house: Surroundings) =>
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
      formId: select('Dosage Form', forms, { required: true, detailed: true, half: true }),
      measurementId: select('Strength Measurement', measurementOptions, {
        required: true,
        half: true,
        detailed: true,
        onChange: measuredAnew,
      }),
      strength: text((medication) => (isUnit(medication) ? 'Base Unit' : 'Strength'), {
        required: true,
        half: true,
        rule: medicationStrength,
        fixedValue: (medication) => (isUnit(medication) ? (house.storedUnit() ?? '1') : undefined),
        placeholder: ({ measurementId }) => (concentrationOf(measurementId) ? 'e.g. 100/1' : 'e.g. 25, 5/325, 5-325'),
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
    section('Administration Information'),
    {
      instructions: textarea('Instructions', { defaultValue: null, required: true }),
      isCrush: checkbox('Crush'),
      isPrn: checkbox('PRN', { onChange: (medication) => (medication.isPrn ? newPrnDose(medication) : {}) }),
    },
    section('PRN Dose Information', { visibleWhen: isPrn }),
    {
      doseMeasurementId: select('Dose Measurement', measurementOptions, { required: true, half: true, detailed: true }),
      doseTypeId: select('Dose Type', lookups.doseTypes, {
        required: true,
        half: true,
        detailed: true,
        onChange: ({ doseTypeId }) => ({ dose: emptyDose(doseTypeId) }),
      }),
      dose: custom('Dose', { schema: checkDose }),
    },
    section('Dose Restrictions', { visibleWhen: isPrn }),
    {
      doseIntervalHours: number('Every', { unit: 'hours', min: 0 }),
      maxDose: custom('Max Dose', {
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
        noOptionsText: 'No pharmacies found',
        addOption: { label: 'New Pharmacy', permission: 'facility.contacts.create', open: () => house.newPharmacy() },
      }),
      isCycle: checkbox('Cycle Medication'),
    },
    section('Script Information'),
    {
      medicalProfessionalId: select('Prescriber', () => house.prescribers(), {
        required: true,
        addOption: {
          label: 'New Physician',
          permission: 'facility.contacts.create',
          open: () => house.newPrescriber(),
        },
      }),
      startDate: facilityDate('Prescribed On'),
      script: custom('Script Image'),
    },
  );
