import { computed, DestroyRef, DOCUMENT, inject, Injectable, signal, untracked } from '@angular/core';
import { DateTime, IANAZone } from 'luxon';
import { logger } from '../logging/logger';
import { buildDateRangePresets, generateDateRangePresets, OfferedPresets } from './date-ranges';
import { now, onTimeTold } from './clock';
import { ConversionOptions, DateInput, FacilityTime } from './facility-time';

const MINUTE = 60_000;
const TICK = 10_000;
const HALF_MINUTE = 30_000;

/**
 * The clock of the current facility. Signals and templates that use it follow its time zone when the facility changes,
 * and its date when midnight passes there.
 */
@Injectable({ providedIn: 'root' })
export class FacilityTimeService extends FacilityTime {
  private readonly current = signal('UTC');
  private readonly day = signal('');
  private readonly latest = signal(0);
  private readonly tick = signal(0);
  private timer?: ReturnType<typeof setTimeout>;

  /** The facility's calendar day: `2024-03-10`. */
  readonly today = this.day.asReadonly();
  /** The current time without its seconds, for what has to follow the clock. */
  readonly minute = this.latest.asReadonly();

  /** The same every ten seconds, for "20 seconds ago". */
  readonly moment = this.tick.asReadonly();

  /** The same twice a minute, for what the server counts again and again. */
  readonly halfMinute = computed(() => this.tick() - (this.tick() % HALF_MINUTE));

  constructor() {
    super('UTC');
    const document = inject(DOCUMENT);
    const look = () => this.lookAtClock();
    // Browsers delay timers in the background.
    document.addEventListener('visibilitychange', look);
    const forget = onTimeTold(look);
    inject(DestroyRef).onDestroy(() => {
      forget();
      document.removeEventListener('visibilitychange', look);
      clearTimeout(this.timer);
    });
    look();
  }

  override get timezone() {
    return this.current();
  }

  setTimezone(zone: string) {
    const isKnown = IANAZone.isValidZone(zone);
    if (!isKnown) logger.error('Unknown time zone', { zone });
    // Without a time zone no date could be shown, and the device is most likely in the facility.
    this.current.set(isKnown ? zone : DateTime.local().zoneName);
    this.lookAtClock();
  }

  override createDate(value?: DateInput | null, options?: ConversionOptions) {
    if (!value) this.today(); // so that users of `today` are updated at midnight
    return super.createDate(value, options);
  }

  getPresetDictionary(year?: number) {
    return buildDateRangePresets(year, this);
  }

  generateDateRangePresets(options?: OfferedPresets) {
    return generateDateRangePresets(this, options);
  }

  private lookAtClock() {
    const time = now();
    this.tick.set(time - (time % TICK));
    this.latest.set(time - (time % MINUTE));
    this.day.set(DateTime.fromMillis(time, { zone: untracked(this.current) }).toISODate());
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.lookAtClock(), TICK - (time % TICK));
  }
}
