import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { now } from '../../../core/time/clock';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';

interface Window {
  enabled?: boolean;
  minutesBefore?: number;
  minutesAfter?: number;
  startOfDay?: boolean;
}

/** The facility's settings for doses, and its current time. */
export interface FacilityRules {
  now: number;
  prep: Window;
  give: Window;
  /** Narcotics are counted, so each dose must come from a package. */
  countsNarcotics: boolean;
  /** How many days a prescription is marked as new. */
  daysNew: number;
  startOfDay(moment: string | number): number;
}

const TICK = 10_000;

@Injectable({ providedIn: 'root' })
export class FacilityRulesService {
  private readonly ft = inject(FacilityTimeService);
  private readonly permissions = inject(PermissionService);
  private readonly settings = inject(CurrentFacility).settings;
  private readonly now = signal(now());

  /** Updated with the clock, because a step may be allowed only during certain hours. */
  readonly current = computed(() => this.at(this.now()));

  constructor() {
    const timer = setInterval(() => this.now.set(now()), TICK);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }

  at(now: number): FacilityRules {
    const settings = this.settings();
    const isFree = this.permissions.hasPermission('medication.tasks.overrideTimeRestrictions');
    const windowOf = (code: string): Window =>
      (!isFree && settings[`general.medication.${code}TimeRestrictions`]) || {};
    return {
      now,
      prep: windowOf('prep'),
      give: windowOf('given'),
      countsNarcotics: !!settings['general.medication.inventoryCount']?.value,
      daysNew: settings['general.medication.daysNew']?.value ?? 0,
      startOfDay: (moment) => +this.ft.createDateTime(moment).startOf('day'),
    };
  }
}
