import { capitalized } from '../../../core/helpers/capitalized';
import { counted } from '../../../core/helpers/plural';
import { medicationDose } from '../../../core/doses/texts';
import type { Prn, PrnAmount } from '../../../data/entities/records';
import { amountContext, amountText, MedicationDetails } from './medication-details';
import { ifPermitted, NOT_PERMITTED, ReportContext } from './report-context';

type Given = Prn & { amounts: readonly PrnAmount[] };

/** "At least 6 hours apart, at most 3,000 mg in 24 hours" */
export function limitsOf(medication: MedicationDetails) {
  const { doseIntervalHours: hours, maxDose, maxDosePeriodHours } = medication;
  const most = maxDose && medicationDose({ ...medication, dose: { value: maxDose } }, medication);
  const limits = [
    hours && `at least ${counted(hours, 'hour')} apart`,
    most && `at most ${most} in ${counted(maxDosePeriodHours || 24, 'hour')}`,
  ];
  return capitalized(limits.filter(Boolean).join(', ')).replaceAll(' hour', '\u00a0hour');
}

/** When a prescription was last given as needed, and how much: the next dose depends on it. */
export async function lastGiven(context: ReportContext, versions: readonly MedicationDetails[]) {
  const { batchId, givenElsewhere } = versions[0]!;
  const query = { medicationBatchId: batchId, $eager: { amounts: true }, $sort: { givenAt: -1 }, $limit: 1 };
  const found = await ifPermitted(context.own<Given>('prns', query));
  if (!found) return NOT_PERMITTED;
  const here = found.map(({ givenAt, medicationId, amounts }) => {
    const medication = versions.find(({ id }) => id === medicationId);
    return { givenAt, amounts, context: medication && amountContext(medication) };
  });
  const [last] = [...here, ...(givenElsewhere ?? [])].sort((a, b) => Date.parse(b.givenAt) - Date.parse(a.givenAt));
  if (!last) return 'Never';
  const amount = last.context && amountText(last.amounts, last.context);
  return [context.at(last.givenAt), amount].filter(Boolean).join(': ');
}
