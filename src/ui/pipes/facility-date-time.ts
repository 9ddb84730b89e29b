import { inject, Pipe, PipeTransform } from '@angular/core';
import { DateTime } from 'luxon';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { DateInput } from '../../core/time/facility-time';
import { DateFormat, formatDateTime } from '../../core/time/formats';

/** A moment on the facility's clock: `{{ task.scheduledFor | facilityDateTime: 'TIME_12' }}`. */
@Pipe({ name: 'facilityDateTime' })
export class FacilityDateTimePipe implements PipeTransform {
  private readonly ft = inject(FacilityTimeService);

  transform(value: null | undefined | '', format?: DateFormat): null | undefined | '';
  transform(value: DateInput | null | undefined, format: DateFormat): string;
  /** Without a format, the date itself, for whoever goes on with it. */
  transform(value: DateInput | null | undefined): DateTime;
  transform(value: DateInput | null | undefined, format?: DateFormat) {
    if (!value) return value;
    const here = this.ft.convertDateTime(value);
    return format ? formatDateTime(here, format) : here;
  }
}
