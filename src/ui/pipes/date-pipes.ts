import { inject, Pipe, PipeTransform } from '@angular/core';
import { DateTime } from 'luxon';
import { DateInput, parseDateTime } from '../../core/time/facility-time';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { DateFormat, formatDateTime, time12Hour } from '../../core/time/formats';
import { isMoment } from '../../core/time/occurrences';
import { formatRelativeTime, RelativeTimeOptions } from '../../core/time/relative-time';

type MaybeDate = DateInput | null | undefined;

/**
 * Formats a date in the facility's time zone: `{{ task.scheduledFor | facilityDateTime: 'TIME_12' }}`. With
 * `keepLocalTime`, day and time stay the same and only the zone changes.
 */
@Pipe({ name: 'facilityDateTime' })
export class FacilityDateTimePipe implements PipeTransform {
  private readonly ft = inject(FacilityTimeService);

  transform(value: MaybeDate, format: DateFormat | { format: DateFormat; keepLocalTime?: boolean }): string;
  /** Without a format it returns the date itself, for other pipes. */
  transform(value: DateInput, options?: { keepLocalTime?: boolean }): DateTime;
  transform(value: MaybeDate, options: DateFormat | { format?: DateFormat; keepLocalTime?: boolean } = {}) {
    if (!value) return '';
    const { format, keepLocalTime } = typeof options === 'string' ? { format: options } : options;
    // imported dates are shown as they were written: an error would hide the rest of the page
    if (format && typeof value === 'string' && !isMoment(value)) return value;
    const here = this.ft.convertDateTime(value, { zoneOptions: { keepLocalTime } });
    return format ? formatDateTime(here, format) : here;
  }
}

/**
 * "5 minutes ago", or the date if it is a week ago or more: `{{ reply.createdAt | relativeTime }}`. It follows the clock,
 * so it is not pure.
 */
@Pipe({ name: 'relativeTime', pure: false })
export class RelativeTimePipe implements PipeTransform {
  private readonly ft = inject(FacilityTimeService);

  transform(value: MaybeDate, options?: Partial<RelativeTimeOptions>) {
    this.ft.moment();
    return value ? formatRelativeTime(value, { days: 7 }, { ft: this.ft, ...options }) : '';
  }
}

/** For days that are stored as midnight in UTC, and are the same in every time zone. */
@Pipe({ name: 'utcDate' })
export class UtcDatePipe implements PipeTransform {
  transform(value: MaybeDate, format: DateFormat = 'DATE') {
    return value ? formatDateTime(parseDateTime(value).toUTC(), format) : '';
  }
}

@Pipe({ name: 'convertFrom24To12Format' })
export class ConvertFrom24To12FormatPipe implements PipeTransform {
  transform = time12Hour;
}
