import { DateTime, type Zone } from 'luxon';
import { now } from '../time/clock';

type Values = Readonly<Record<string, any>>;
interface Order {
  /** The field that comes before this one, or is above it. */
  after: string;
  error: string;
  isWrong(record: Values, field: string, after: string, zone: string | Zone): boolean;
}

const minuteOf = (iso: string) => Math.floor(Date.parse(iso) / 60_000);
/** Fields show minutes, so seconds are ignored. */
const isEarlier: Order['isWrong'] = (record, end, start) => minuteOf(record[end]) < minuteOf(record[start]);

/** Days that are the same in every time zone. */
const ofCalendar = ['birthDate', 'admissionDate', 'hireDate', 'resident_admissionDate'];
/** For dates without a time: somebody can leave on the day on which they came. */
const isOnEarlierDay: Order['isWrong'] = (record, end, start, zone) => {
  const dayOf = (field: string) =>
    DateTime.fromISO(record[field], { zone: ofCalendar.includes(field) ? 'utc' : zone }).startOf('day');
  return dayOf(end).toISODate()! < dayOf(start).toISODate()!;
};

const TOO_EARLY = "The end can't be before the start";
const time = (after: string, error = TOO_EARLY): Order => ({ after, error, isWrong: isEarlier });
const day = (after: string, error = TOO_EARLY): Order => ({ after, error, isWrong: isOnEarlierDay });

/**
 * Pairs of fields of which one can't be before the other, or not as high. Forms and the server check them in every record
 * that has both, so a new type of record only has to use these names.
 */
const orders: Readonly<Record<string, Order>> = {
  admissionDate: day('birthDate', "The admission can't be before the date of birth"),
  approvedAt: time('occurredAt', "The approval can't be before the incident"),
  dateLeft: day('resident_admissionDate', "The discharge can't be before the admission"),
  dateReturned: day('occurredAt', "The return can't be before the event"),
  deceasedAt: day('admissionDate', "The death can't be before the admission"),
  diastolic: {
    after: 'systolic',
    error: 'Must be lower than the systolic value',
    isWrong: ({ systolic, diastolic }) => diastolic >= systolic,
  },
  dischargedAt: day('admissionDate', "The discharge can't be before the admission"),
  endAt: time('startAt'),
  endDate: day('startDate'),
  expirationDate: day('date'),
  expireDate: {
    ...day('fillDate', "The expiration can't be before the fill date"),
    isWrong: (item, ...rest) => !item['isOTC'] && isOnEarlierDay(item, ...rest),
  },
  hireDate: day('birthDate', "The hire date can't be before the date of birth"),
  holdTill: {
    ...time('heldAt', 'The hold has to end after it starts'),
    // one that has begun can be taken back within its minute, but one that is planned would never begin
    isWrong: (hold, end, start, zone) =>
      isEarlier(hold, end, start, zone) ||
      (minuteOf(hold[end]) === minuteOf(hold[start]) && Date.parse(hold[start]) > now()),
  },
  responseAt: time('givenAt', "The response can't be before the dose"),
  tbTestDateRead: day('tbTestDate', "The test can't be read before it was given"),
  until: time('dtstart', 'Invalid date range'),
};

export const orderedFields = Object.keys(orders);
/** The field that this one can't be before. */
export const fieldBefore = (field: string) => (Object.hasOwn(orders, field) ? orders[field]!.after : undefined);

const isFilled = (value: unknown) => value !== null && value !== undefined && value !== '';

/** What is wrong with a field beside the one that comes before it, in the facility's time zone. */
export function orderError(field: string, record: Values, zone: string | Zone) {
  const after = fieldBefore(field);
  if (!after || !isFilled(record[field]) || !isFilled(record[after])) return undefined;
  const { isWrong, error } = orders[field]!;
  return isWrong(record, field, after, zone) ? error : undefined;
}
