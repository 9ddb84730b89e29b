import { DateTime } from 'luxon';
import { renewalsAround } from '../../../src/core/documents/renewal.ts';
import { documentRenewalIntervals } from '../../../src/core/lookups/documents.ts';
import type { Call } from '../../records/call.ts';
import type { Records } from '../../records/record-types.ts';

const weeks = { week: 1, twoWeeks: 2, noDeadline: null, numDays: null };

/** The day that a template's dates are counted from, in the facility's time zone. */
function anchorDay(call: Call, { residentId, facilityUserId }: Person, anchor: string | null): DateTime | undefined {
  const today = call.now().startOf('day');
  const resident = residentId ? call.list('residents', { id: residentId })[0] : undefined;
  const member = facilityUserId ? call.asServer().get('facilityUsers', facilityUserId) : null;
  const days: Record<string, string | null | undefined> = {
    residentAnniversary: resident?.admissionDate,
    residentBirthDate: resident?.birthDate,
    employeeAnniversary: member?.hireDate,
  };
  if (anchor === 'documentCreation' || anchor === 'documentCompletion') return today;
  const day = days[anchor ?? ''];
  // calendar dates are the same day everywhere
  return day
    ? DateTime.fromISO(day, { zone: 'utc' }).startOf('day').setZone(today.zone, { keepLocalTime: true })
    : undefined;
}

type Person = Pick<Records['documents'], 'residentId' | 'facilityUserId'>;

/** When a new document of a template is due, and when it has to be renewed. */
export function datesOf(call: Call, person: Person, { schedule }: Pick<Records['documentTemplates'], 'schedule'>) {
  const { anchor = null, deadlineInterval = 'noDeadline', renewalInterval = 'never' } = schedule ?? {};
  const today = call.now().startOf('day');
  const start = anchorDay(call, person, anchor);
  const deadline = weeks[deadlineInterval];
  const months = documentRenewalIntervals[renewalInterval].months;
  const endOf = (day?: DateTime) => day?.endOf('day').toUTC().toISO() ?? null;
  return {
    // nothing is overdue from its first day, however long ago the resident was admitted
    dueAt: deadline ? endOf(DateTime.max(start ?? today, today).plus({ weeks: deadline })) : null,
    expiresAt: start && months ? endOf(renewalsAround(start, months, today).next) : null,
  };
}
