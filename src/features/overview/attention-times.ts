import { computed, inject } from '@angular/core';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { AttentionRules } from '../../store/overview/attention';
import { DateRangePickerService } from '../../ui/filters/date-range-picker.service';

const QUARTER = 900_000;

/** What needs attention now, and what lists load for it: also what will need it within a quarter of an hour. */
export function attentionTimes() {
  const ft = inject(FacilityTimeService);
  const picker = inject(DateRangePickerService);
  const rules = inject(AttentionRules);
  const range = computed(() => picker.dateRange());
  const quarter = computed(() => (Math.floor(ft.minute() / QUARTER) + 1) * QUARTER);
  return {
    now: computed(() => rules.at(ft.minute(), range())),
    loaded: computed(() => rules.at(quarter(), range())),
  };
}
