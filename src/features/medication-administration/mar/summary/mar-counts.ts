import type { Medication } from '../../../../data/entities/records';
import type { RecordCount } from '../../../../ui/record/record-counts';

/** Calculated by the server for the date range. It may send them as texts. */
type Figure = 'passedCount' | 'omittedCount' | 'missedCount' | 'givenPrnsCount' | 'prnResponsesCount';
export type CountedMedication = Medication & Partial<Record<Figure, string | number | null>>;

type Line = readonly [label: string, figure: Figure, icon: RecordCount['icon']];
const LINES: Readonly<Record<'tasks' | 'prns', readonly Line[]>> = {
  tasks: [
    ['Given', 'passedCount', 'check-circle'],
    ['Omitted', 'omittedCount', 'minus-circle'],
    ['Missed', 'missedCount', 'alert'],
  ],
  prns: [
    ['PRNs Given', 'givenPrnsCount', 'check-circle'],
    ['PRNs with response', 'prnResponsesCount', 'message-reply-text'],
    ['PRNs with missed response', 'missedCount', 'alert'],
  ],
};

/**
 * The numbers for a medication: of its scheduled doses, or of those given as needed. Without the permission to view these,
 * the server sends none, and 0 would be wrong.
 */
export const countsOf = (medication: CountedMedication, kind: keyof typeof LINES): RecordCount[] =>
  LINES[kind]
    .filter(([, figure]) => medication[figure] !== undefined)
    .map(([label, figure, icon]) => ({
      label,
      icon,
      count: parseInt(String(medication[figure]), 10) || 0,
      isBad: figure === 'missedCount',
    }));
