/*
 * Turns a prescription into titled sections of label and text pairs, ready for display. factsOf is
 * the entry point and assembles the sections, taking the authorship line, the pharmacy's address
 * and the as-needed doses from helpers. Facility time, staff names and notes about withheld
 * records come in through Surroundings, so the functions inject nothing themselves. Moments are
 * converted with the facility's time before they are formatted.
 */
import { formatDoseByType } from '../../../core/doses/texts';
import { lookupValue } from '../../../core/lookups/lookups';
import { now } from '../../../core/time/clock';
import { FacilityTime } from '../../../core/time/facility-time';
import { formatDateTime } from '../../../core/time/formats';
import type { WithheldRecords } from '../../../data/loading/withheld';
import { MedicationVM } from '../../../store/medications/medication-views';
import { AddressPipe, PersonNamePipe } from '../../../ui/pipes/text-pipes';

export interface Fact {
  label: string;
  text: string | null | undefined;
  /** A dose or a strength, which is highlighted. */
  isDose?: true;
  /** Not translated. */
  isName?: boolean;
}
export interface FactSection {
  title?: string;
  facts: readonly Fact[];
  /** Shown if there are no facts. */
  none?: string;
}

/**
 * Created once and called as plain objects, outside a template. This works only as long as their
 * constructors inject nothing, because there is no injection context when the module loads.
 */
const addresses = new AddressPipe();
const names = new PersonNamePipe();
const yesOrNo = (is: boolean) => (is ? 'Yes' : 'No');
/**
 * Tests for falsy rather than null, so an empty text becomes 'N/A' too.
 */
const orNone = (text: string | null | undefined) => text || 'N/A';

interface Surroundings {
  ft: FacilityTime;
  staffName(facilityUserId: string | null): string | undefined;
  withheld: WithheldRecords;
}

/** Who created or changed the prescription, and when. */
function authorship(
  { createdAt, createdBy, changedAt, changedBy }: MedicationVM,
  { ft, staffName }: Surroundings,
): Fact {
  // Picks moment and person as a pair, so that the date of a change is never shown beside the name
  // of the creator.
  const [at, by] = changedAt ? [changedAt, changedBy] : [createdAt, createdBy];
  // An unknown staff member gives undefined, which the filter below removes, leaving the time
  // alone without an empty first line.
  const lines = [staffName(by), formatDateTime(ft.convertDateTime(at), 'TIMESTAMP')];
  return { label: changedAt ? 'Last Updated By' : 'Created By', text: lines.filter(Boolean).join('\n'), isName: true };
}

function pharmacyOf({ pharmacy }: MedicationVM) {
  // Undefined, not an empty text with a heading, lets factsOf fall back to the note about withheld
  // pharmacies.
  if (!pharmacy) return undefined;
  const lines = [
    pharmacy.name,
    addresses.transform(pharmacy, ['address1', 'address2']),
    addresses.transform(pharmacy, ['city', 'state', 'postalCode']),
  ];
  return lines.filter(Boolean).join('\n');
}

/**
 * The dose fields are taken out of the prescription and passed to formatDoseByType one by one, and
 * formId is put back into the rest because that function gets it there as well.
 */
function asNeeded({ formId, doseTypeId, dose, doseMeasurementId, ...medication }: MedicationVM): readonly Fact[] {
  const { doseIntervalHours, maxDose } = medication;
  // what the limit counts for if nobody has entered a period
  const period = medication.maxDosePeriodHours || (maxDose ? 24 : undefined);
  // With a limit but no period, the last fact reads '24 hours'; with neither, it reads 'N/A'. A
  // period that was entered wins over the default, so 12 gives '12 hours'.
  return [
    { label: 'Dose Type', text: orNone(lookupValue('doseTypes', doseTypeId)) },
    {
      label: 'Dose Amount',
      text: orNone(formatDoseByType(dose, doseMeasurementId, formId, { ...medication, formId })),
      isDose: true,
    },
    { label: 'Dose Interval', text: doseIntervalHours ? `Every ${doseIntervalHours} hours` : 'N/A' },
    {
      label: 'Max Dose',
      text: orNone(
        maxDose && formatDoseByType({ value: maxDose }, doseMeasurementId, formId, { ...medication, formId }),
      ),
      isDose: true,
    },
    { label: 'Max Dose Period', text: period ? `${period} hours` : 'N/A' },
  ];
}

/** All details of a prescription except its schedules. */
export function factsOf(medication: MedicationVM, surroundings: Surroundings): readonly FactSection[] {
  // Passes null through unformatted, which is what later drops the row of a moment that isn't set.
  const at = (moment: string | null) =>
    moment && formatDateTime(surroundings.ft.convertDateTime(moment), 'MED_MONTH_DAY_YEAR_TIME');
  // Strictly later than now, and false for null. An end set for tomorrow is therefore labelled
  // 'Ends On', and the same end reads 'Discontinued On' once it has passed.
  const isPlanned = (moment: string | null) => !!moment && Date.parse(moment) > now();
  const { startDate, changeReason, heldBy, holdReason } = medication;
  const { withheld } = surroundings;
  // Rows whose text is null, false or empty are dropped by the flatMap at the end, so the
  // conditions can simply yield a falsy value. A prescription that was never held gets no hold
  // rows, and a discontinued one gets no 'Resumes On' even if holdTill is still set.
  const whereSet = [
    {
      label: isPlanned(medication.discontinuedAt) ? 'Ends On' : 'Discontinued On',
      text: at(medication.discontinuedAt),
    },
    { label: isPlanned(medication.heldAt) ? 'On Hold From' : 'Held On', text: at(medication.heldAt) },
    { label: 'Held By', text: heldBy && surroundings.staffName(heldBy) },
    // a planned end has a reason of its own
    { label: 'Hold Reason', text: holdReason !== changeReason && holdReason },
    { label: 'Resumes On', text: medication.statusId !== 'dc' && at(medication.holdTill) },
    { label: 'Status Reason', text: changeReason },
  ].flatMap(({ label, text }) => (text ? { label, text } : []));
  // The sections keep this order, and the PRN section stays in place for other medications with a
  // sentence instead of facts. Prescriber and pharmacy set isName only when the record is there,
  // since otherwise the text is a note that should be translated.
  return [
    {
      facts: [
        ...whereSet,
        { label: 'Side Effects', text: medication.sideEffects || 'No side effects' },
        { label: 'Instructions', text: medication.instructions },
        authorship(medication, surroundings),
      ],
    },
    {
      title: 'Additional Information',
      facts: [
        {
          label: 'Prescriber',
          isName: !!medication.prescriber,
          text:
            names.transform(medication.prescriber) ||
            withheld.noteFor('medicalProfessionals', medication.medicalProfessionalId),
        },
        {
          label: 'Ordering Pharmacy',
          isName: !!medication.pharmacy,
          text: pharmacyOf(medication) || withheld.noteFor('pharmacies', medication.pharmacyId),
        },
        { label: 'Type', text: orNone(lookupValue('medicationTypes', medication.typeId)) },
        { label: 'Route', text: orNone(lookupValue('medicationRoutes', medication.routeId)) },
        { label: 'Form', text: orNone(lookupValue('medicationForms', medication.formId)) },
        { label: 'Black Box Warning', text: yesOrNo(medication.hasBlackBoxWarning) },
        { label: 'Narcotic', text: yesOrNo(medication.isNarcotic) },
        { label: 'Auto Order (Cycle)', text: yesOrNo(medication.isCycle) },
        { label: 'Crush', text: yesOrNo(medication.isCrush) },
        { label: 'Food Requirement', text: orNone(lookupValue('foodRequirements', medication.foodRequirementId)) },
      ],
    },
    medication.isPrn
      ? { title: 'PRN Dose Information', facts: asNeeded(medication) }
      : { title: 'PRN Dose Information', facts: [], none: 'This medication is not marked as a PRN' },
    {
      title: 'Script',
      facts: [
        {
          label: 'Originally Prescribed',
          text: startDate && formatDateTime(surroundings.ft.convertDateTime(startDate), 'DATE_MED'),
        },
      ],
    },
  ];
}
