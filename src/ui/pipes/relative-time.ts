import { inject, Pipe, PipeTransform } from '@angular/core';
import { DateInput } from '../../core/time/facility-time';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { formatRelativeTime, RelativeTimeOptions } from '../../core/time/relative-time';

/** "5 minutes ago"; what is a week old or older has its date: `{{ reply.createdAt | relativeTime }}`. */
@Pipe({ name: 'relativeTime' })
export class RelativeTimePipe implements PipeTransform {
  private readonly ft = inject(FacilityTimeService);

  transform(value: DateInput | null | undefined, options?: Partial<RelativeTimeOptions>) {
    return value ? formatRelativeTime(value, { days: 7 }, { ft: this.ft, ...options }) : '';
  }
}
