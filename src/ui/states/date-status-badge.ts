/*
 * Turns a date into a colored pill, or into nothing if there is no date or it is too far ahead.
 * Everything is derived in one computed signal, in the time of the facility. Whether the date is
 * past depends on the exact moment, but the words count calendar days.
 */
import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import { DurationLikeObject } from 'luxon';
import { capitalized } from '../../core/helpers/capitalized';
import { DateInput } from '../../core/time/facility-time';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { VrmPillComponent } from './pill';

const inWords = new Intl.RelativeTimeFormat('en-US', { numeric: 'always' });

/** Marks a date that is past or near: "Expired 3 days ago", "Due tomorrow". Shows nothing for distant dates. */
@Component({
  selector: 'vrm-date-status-badge',
  imports: [VrmPillComponent],
  template: `
    @if (badge(); as badge) {
      <vrm-pill [color]="badge.color" [format]="false" [icon]="badge.icon" [text]="badge.text" />
    }
  `,
})
export class VrmDateStatusBadgeComponent {
  readonly date = input<DateInput | null>();
  readonly pastPrefix = input('');
  readonly showPastDate = input(false, { transform: booleanAttribute });
  readonly futurePrefix = input('');
  readonly showFutureDate = input(true);
  /**
   * The end is exclusive: a date exactly this far ahead has no badge yet.
   */
  readonly futureDuration = input<DurationLikeObject>({ weeks: 6 });

  private readonly ft = inject(FacilityTimeService);

  protected readonly badge = computed(() => {
    const value = this.date();
    const today = this.ft.createDate();
    if (!value) return undefined;
    const date = this.ft.convertDateTime(value);
    const now = this.ft.createDateTime();
    const isPast = date < now;
    if (date >= now.plus(this.futureDuration())) return undefined;
    // counts calendar days: at 3 PM, something that ends tomorrow at noon ends "tomorrow", not "today"
    const days = Math.round(date.startOf('day').diff(today, 'days').days);
    // Only 0 and 1 are found in the list. For -4 the lookup gives undefined, and the formatter
    // says "4 days ago"; 5 becomes "in 5 days".
    const when = ['today', 'tomorrow'][days] ?? inWords.format(days, 'day');
    const [prefix, isShown] = isPast
      ? [this.pastPrefix(), this.showPastDate()]
      : [this.futurePrefix(), this.showFutureDate()];
    // A hidden date leaves `false` here, which the filter drops together with an empty prefix:
    // "Due" stays without a trailing space.
    const text = [prefix, isShown && when].filter(Boolean).join(' ');
    return {
      text: capitalized(text),
      color: isPast ? ('danger' as const) : ('warning' as const),
      icon: isPast ? ('alert' as const) : ('clock-outline' as const),
    };
  });
}
