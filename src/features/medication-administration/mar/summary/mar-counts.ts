import type { Medication } from '../../../../data/entities/records';
import type { RecordCount } from '../../../../ui/record/record-counts';

/** Calculated by the server for the date range, from the doses of all versions. It may send them as texts. */
type Figure = 'passedCount' | 'omittedCount' | 'missedCount' | 'givenPrnsCount' | 'prnResponsesCount';
export type CountedMedication = Medication & Partial<Record<Figure, string | number | null>>;

/** Scheduled doses, or those given as needed. */
export type RecordKind = 'tasks' | 'prns';
const GIVEN = { tasks: 'passedCount', prns: 'givenPrnsCount' } as const;

const numberOf = (medication: CountedMedication, figure: Figure) => parseInt(String(medication[figure]), 10) || 0;

/** Whether doses of this kind were given or omitted, even if the prescription is of the other kind by now. */
export const isRecorded = (medication: CountedMedication, kind: RecordKind) =>
  numberOf(medication, GIVEN[kind]) > 0 || (kind === 'tasks' && numberOf(medication, 'omittedCount') > 0);

type Line = readonly [label: string, icon: RecordCount['icon'], count: number];

/**
 * The numbers for a medication: of its scheduled doses, or of those given as needed. Without the permission to view these,
 * the server sends none, and 0 would be wrong.
 */
export function countsOf(medication: CountedMedication, kind: RecordKind): RecordCount[] {
  if (medication[GIVEN[kind]] === undefined) return [];
  const count = (figure: Figure) => numberOf(medication, figure);
  const unanswered = count('givenPrnsCount') - count('prnResponsesCount');
  const lines: readonly Line[] =
    kind === 'prns'
      ? [
          ['PRNs Given', 'check-circle', count('givenPrnsCount')],
          ['PRNs with response', 'message-reply-text', count('prnResponsesCount')],
          ['PRNs with missed response', 'alert', unanswered],
        ]
      : [
          ['Given', 'check-circle', count('passedCount')],
          ['Omitted', 'minus-circle', count('omittedCount')],
          // the server counts what was missed for the kind of this version only
          ...(medication.isPrn ? [] : [['Missed', 'alert', count('missedCount')] as const]),
        ];
  return lines.map(([label, icon, number]) => ({ label, icon, count: number, isBad: icon === 'alert' }));
}
