import { logger } from '../logging/logger';
import { DateInput, FacilityTime } from './facility-time';
import { DateFormat, formatDateTime } from './formats';

/** The limit up to which each unit is used: 59 minutes ago, then 1 hour ago. */
const THRESHOLDS = { seconds: 60, minutes: 60, hours: 24, days: 14, weeks: 4, months: 12, years: 4 };
type Unit = keyof typeof THRESHOLDS;
type Amounts = Partial<Record<Unit, number>>;

const finestFirst = Object.keys(THRESHOLDS) as Unit[];
const coarsestFirst: Unit[] = ['years', 'months', 'days', 'hours', 'minutes', 'seconds'];
const words = new Intl.RelativeTimeFormat('en-US', { numeric: 'always' });

export interface RelativeTimeOptions {
  ft: FacilityTime;
  format?: DateFormat;
  /** Returns an empty text past the limit, instead of the date. */
  noDatePastThreshold?: boolean;
  thresholds?: Amounts;
}

/** "5 minutes ago" within the limit, such as `{ days: 7 }`, and the date after it. */
export function formatRelativeTime(date: DateInput, limit: Amounts, options: RelativeTimeOptions): string {
  const { ft, format = 'TIMESTAMP', noDatePastThreshold, thresholds } = options;
  logger.assert(ft, 'FacilityTime is required');
  const dateTime = ft.convertDateTime(date);
  const count = (unit: Unit) => dateTime.diffNow(unit).as(unit);
  const size = (unit: Unit) => Math.abs(count(unit));

  const [limitUnit, most] = Object.entries(limit)[0] as [Unit, number];
  if (size(limitUnit) >= most) return noDatePastThreshold ? '' : formatDateTime(dateTime, format);

  const upTo = { ...THRESHOLDS, ...thresholds };
  const unit = finestFirst.find((each) => size(each) < upTo[each]) ?? coarsestFirst.find((each) => size(each) >= 1);
  const amount = Math.trunc(count(unit ?? 'seconds'));
  return amount ? words.format(amount, unit ?? 'seconds') : 'now';
}
