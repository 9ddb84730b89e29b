import { inject, Pipe, PipeTransform } from '@angular/core';
import { DateTime } from 'luxon';
import { DateInput, parseDateTime } from '../../core/time/facility-time';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { DateFormat, formatDateTime } from '../../core/time/formats';
import { formatRelativeTime, RelativeTimeOptions } from '../../core/time/relative-time';

type MaybeDate = DateInput | null | undefined;

/**
 * A moment on the facility's clock: `{{ task.scheduledFor | facilityDateTime: 'TIME_12' }}`. With `keepLocalTime` the
 * day and time stay as they are written, and only the zone becomes the facility's.
 */
@Pipe({ name: 'facilityDateTime' })
export class FacilityDateTimePipe implements PipeTransform {
  private readonly ft = inject(FacilityTimeService);

  transform(value: MaybeDate, format: DateFormat | { format: DateFormat; keepLocalTime?: boolean }): string;
  /** Without a format, the date itself, for whoever goes on with it. */
  transform(value: DateInput, options?: { keepLocalTime?: boolean }): DateTime;
  transform(value: MaybeDate, options: DateFormat | { format?: DateFormat; keepLocalTime?: boolean } = {}) {
    if (!value) return '';
    const { format, keepLocalTime } = typeof options === 'string' ? { format: options } : options;
    const here = this.ft.convertDateTime(value, { zoneOptions: { keepLocalTime } });
    return format ? formatDateTime(here, format) : here;
  }
}

/** "5 minutes ago"; what is a week old or older has its date: `{{ reply.createdAt | relativeTime }}`. */
@Pipe({ name: 'relativeTime' })
export class RelativeTimePipe implements PipeTransform {
  private readonly ft = inject(FacilityTimeService);

  transform(value: MaybeDate, options?: Partial<RelativeTimeOptions>) {
    return value ? formatRelativeTime(value, { days: 7 }, { ft: this.ft, ...options }) : '';
  }
}

/** For days that are stored as midnight in UTC: they are the same everywhere. */
@Pipe({ name: 'utcDate' })
export class UtcDatePipe implements PipeTransform {
  transform(value: MaybeDate, format: DateFormat = 'DATE') {
    return value ? formatDateTime(parseDateTime(value).toUTC(), format) : '';
  }
}

/** 13:05 becomes 1:05 PM. */
export const time12Hour = (time: string | null | undefined) =>
  time ? formatDateTime(DateTime.fromFormat(time, 'H:mm'), 'TIME_12') : '';

@Pipe({ name: 'convertFrom24To12Format' })
export class ConvertFrom24To12FormatPipe implements PipeTransform {
  transform = time12Hour;
}
