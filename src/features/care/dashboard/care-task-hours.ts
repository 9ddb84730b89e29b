/*
 * Shows the care tasks of a day as expandable hours, and within each hour one expander per
 * resident with the tasks to list. Tasks are grouped twice, by hour and then by resident, before
 * the filter for listed tasks is applied, so that the counts cover hidden tasks too. Which hour is
 * open lives in a model shared with the parent. With no hour left to show, the projected content
 * appears instead.
 */
import { Component, computed, inject, input, model } from '@angular/core';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { CareTaskGraph } from '../../../store/care/care';
import { ResidentsFilter } from '../../../ui/filters/residents-filter';
import { VrmExpander } from '../../../ui/lists/expander';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { ResidentNamePipe } from '../../../ui/pipes/store-pipes';
import { VrmCount } from '../../../ui/states/count';
import { VrmMissed } from '../../../ui/states/missed';
import { groupsOf } from './care-task-groups';
import { VrmCareTaskGroupComponent } from './care-task-group';
import { VrmHourPlace } from './hour-place';

/** The hours of a day, each with its residents: for facilities that don't choose how to group their tasks. */
@Component({
  selector: 'vrm-care-task-hours',
  imports: [
    ResidentNamePipe,
    VrmAvatarComponent,
    VrmCareTaskGroupComponent,
    VrmCount,
    VrmExpander,
    VrmHourPlace,
    VrmMissed,
  ],
  template: `
    @for (hour of hours(); track hour.id) {
      <vrm-expander
        class="card"
        [vrmHourPlace]="hour"
        [open]="opened().has(hour.id)"
        (openChange)="opened.set(toSet($event ? [hour.id] : []))"
      >
        <span expander-head class="pictured">
          <span class="row-text">{{ hour.name }}</span>
          <vrm-missed [count]="hour.missed" [omitted]="hour.omitted" />
          <vrm-count what="residents" [group]="filter.group()" [of]="hour" />
        </span>
        <ng-template>
          @for (person of hour.people; track person.id) {
            <vrm-expander [open]="true">
              <span expander-head class="pictured">
                <vrm-avatar type="resident" [of]="person.resident" />
                <span class="row-text">
                  <b translate="no">{{ person.resident | residentName }}</b>
                  <vrm-missed [count]="person.missed" [omitted]="person.omitted" />
                </span>
                <vrm-count what="tasks" [of]="person" />
              </span>
              <ng-template
                ><vrm-care-task-group [careTasks]="person.careTasks" [shows]="['name', 'time']"
              /></ng-template>
            </vrm-expander>
          }
        </ng-template>
      </vrm-expander>
    } @empty {
      <ng-content />
    }
  `,
  host: { class: 'stack' },
})
export class VrmCareTaskHours {
  readonly careTasks = input.required<readonly CareTaskGraph[]>();
  /** Only one hour is open at a time. */
  readonly opened = model.required<ReadonlySet<string>>();
  /**
   * Decides only what is listed, and whether a resident or an hour appears at all; the counts
   * ignore it.
   */
  readonly isListed = input.required<(task: CareTaskGraph) => boolean>();

  protected readonly filter = inject(ResidentsFilter);
  private readonly ft = inject(FacilityTimeService);
  /**
   * Templates can't construct a Set. Each toggle replaces the whole set with one id or none, which
   * is what closes the hour that was open before.
   */
  protected readonly toSet = (ids: readonly string[]) => new Set(ids);

  /**
   * Every task passes as listed here, because groupsOf would otherwise leave hidden completed
   * tasks out of its counts and hand on a shortened list to the second grouping.
   */
  protected readonly hours = computed(() =>
    groupsOf(this.careTasks(), { by: 'time', isListed: () => true }, this.ft).flatMap((hour) => {
      const all = groupsOf(hour.careTasks, { by: 'resident', isListed: () => true }, this.ft);
      // A resident is done once each of their tasks in this hour is completed or omitted: 2/2
      // counts, 1/2 doesn't.
      const done = all.filter((person) => person.done === person.all).length;
      const people = all
        .map((person) => ({ ...person, careTasks: person.careTasks.filter(this.isListed()) }))
        .filter(({ careTasks }) => careTasks.length);
      // Residents replace tasks in done and all, while missed and omitted still count tasks. If
      // one of two residents is finished and hidden, the hour reads 1 of 2 and lists one person.
      // An hour with nobody to list is dropped, as flatMap flattens the empty array away.
      return people.length ? { ...hour, people, done, all: all.length } : [];
    }),
  );
}
