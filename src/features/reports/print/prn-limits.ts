/*
 * Puts into words how often and how much of a PRN medication may be given, and when it was given
 * lately. Both functions rest on maxDose: limitsOf prints it, and givenLately looks back over its
 * period.
 */
import { capitalized } from '../../../core/helpers/capitalized';
import { counted } from '../../../core/helpers/plural';
import { periodLength } from '../../../core/doses/max-dose-periods';
import { medicationDose } from '../../../core/doses/texts';
import type { Prn, PrnAmount } from '../../../data/entities/records';
import { amountContext, amountText, MedicationDetails } from './medication-details';
import { ifPermitted, NOT_PERMITTED, ReportContext } from './report-context';

type Given = Prn & { amounts: readonly PrnAmount[] };

/** "At least 6 hours apart, at most 3,000 mg in 24 hours" */
export function limitsOf(medication: MedicationDetails) {
  const { doseIntervalHours: hours, maxDose, maxDosePeriodHours } = medication;
  // The maximum takes the place of the dose, so it is written in the same units as one.
  const most = maxDose && medicationDose({ ...medication, dose: { value: maxDose } }, medication);
  const limits = [
    hours && `at least ${counted(hours, 'hour')} apart`,
    most && `at most ${most} in ${counted(maxDosePeriodHours || 24, 'hour')}`,
  ];
  // The non-breaking space keeps a number and its "hour" or "hours" on one line.
  return capitalized(limits.filter(Boolean).join(', ')).replaceAll(' hour', '\u00a0hour');
}

/**
 * When a prescription was given as needed, and how much: all doses that count towards the maximum of the next one, or else the
 * last one.
 */
export async function givenLately(
  context: ReportContext,
  medication: MedicationDetails,
  versions: readonly MedicationDetails[],
) {
  const { batchId: medicationBatchId, givenElsewhere } = versions[0]!;
  // Infinity stands for no maximum: the query by time is skipped, and no dose is later than it, so
  // just the newest is told.
  const since = medication.maxDose ? +context.now - periodLength(medication) : Infinity;
  const find = (query: object) =>
    context.own<Given>('prns', { medicationBatchId, $eager: { amounts: true }, $sort: { givenAt: -1 }, ...query });
  const load = async () => {
    const counting = since < Infinity ? await find({ givenAt: { $gt: new Date(since).toISOString() } }) : [];
    return counting.length ? counting : find({ $limit: 1 });
  };
  const found = await ifPermitted(load());
  if (!found) return NOT_PERMITTED;
  const here = found.map(({ givenAt, medicationId, amounts }) => {
    // A dose whose version isn't among those passed in gets no units, and only its time is
    // printed.
    const medication = versions.find(({ id }) => id === medicationId);
    return { givenAt, amounts, context: medication && amountContext(medication) };
  });
  const timeOf = ({ givenAt }: Pick<Given, 'givenAt'>) => Date.parse(givenAt);
  const all = [...here, ...(givenElsewhere ?? [])].sort((a, b) => timeOf(b) - timeOf(a));
  // The newest is kept however old it is, the others only within the period. With a 24-hour
  // maximum, doses 3, 20 and 30 hours ago give the first two; doses 30 and 50 hours ago give only
  // the first.
  const told = all
    .filter((dose, index) => !index || timeOf(dose) > since)
    .map(({ givenAt, amounts, context: units }) =>
      [context.at(givenAt), units && amountText(amounts, units)].filter(Boolean).join(': '),
    );
  return told.join('\n') || 'Never';
}
