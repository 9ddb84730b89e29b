import { computed, inject, Injectable } from '@angular/core';
import type { TimeRestriction } from '../../../core/doses/time-window';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';

/** The facility's settings for doses, and its current time. */
export interface FacilityRules {
  now: number;
  prep: TimeRestriction;
  give: TimeRestriction;
  /** Narcotics are counted, so each dose must come from a package. */
  countsNarcotics: boolean;
  /** Without one, a counted narcotic can't be given. */
  mayAddPackages: boolean;
  /** Otherwise the user can't tell whether the log that decides a dose is there. */
  seesLogs: boolean;
  /** How many days a prescription is marked as new. */
  daysNew: number;
  zone: string;
  startOfDay(moment: string | number): number;
}

/** What helps if a counted narcotic has no package. */
export const noPackageText = ({ mayAddPackages }: Pick<FacilityRules, 'mayAddPackages'>, where: string) =>
  `This narcotic has no package in the app. ${mayAddPackages ? `Add it ${where}.` : 'Call somebody who may add one.'}`;

@Injectable({ providedIn: 'root' })
export class FacilityRulesService {
  private readonly ft = inject(FacilityTimeService);
  private readonly permissions = inject(PermissionService);
  private readonly settings = inject(CurrentFacility).settings;

  /** Updated with the clock, because a step may be allowed only during certain hours. */
  readonly current = computed(() => this.at(this.ft.moment()));

  at(now: number): FacilityRules {
    const settings = this.settings();
    const isFree = this.permissions.hasPermission('medication.tasks.overrideTimeRestrictions');
    const windowOf = (code: string): TimeRestriction =>
      (!isFree && settings[`general.medication.${code}TimeRestrictions`]) || {};
    return {
      now,
      prep: windowOf('prep'),
      give: windowOf('given'),
      countsNarcotics: !!settings['general.medication.inventoryCount']?.value,
      mayAddPackages: this.permissions.hasPermission('medication.inventory.create'),
      seesLogs: this.permissions.hasPermission('notebook.logs.view'),
      daysNew: settings['general.medication.daysNew']?.value ?? 0,
      zone: this.ft.timezone,
      startOfDay: (moment) => +this.ft.createDateTime(moment).startOf('day'),
    };
  }
}
