/*
 * Draws rounds as rows of links, through a list that takes one template for its rows. Each link
 * leads to the resident's medication pass with resident, time and date in the query, merged into
 * the parameters already in the URL. `by` decides whether a row shows the person and room or just
 * the time. The missed count is worked out for each row's round alone.
 */
import { Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { DateTime } from 'luxon';
import { VrmVirtualRows } from '../../../ui/lists/virtual-rows';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { RoomPipe } from '../../../ui/pipes/store-pipes';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmCount } from '../../../ui/states/count';
import { VrmMissed } from '../../../ui/states/missed';
import { missedNow, type Round } from './progress';

/** Link to a resident's medication pass, for one time or all times of a day. */
export const passOf = ({ resident, time }: Pick<Round, 'resident' | 'time'>, day: DateTime) => ({
  residentId: resident.id,
  time,
  date: day.toISODate(),
});

/** A group of rounds: one time with its residents, or one resident with their times. */
@Component({
  selector: 'vrm-round-list',
  imports: [PersonNamePipe, RoomPipe, RouterLink, VrmAvatarComponent, VrmCount, VrmMissed, VrmVirtualRows],
  template: `
    <div role="list"><vrm-rows [items]="rounds()" [template]="row" /></div>
    <ng-template #row let-round>
      <a
        class="row"
        queryParamsHandling="merge"
        routerLink="/dashboard/medications/resident-tasks"
        [queryParams]="passOf(round, day())"
      >
        @if (by() === 'resident') {
          <vrm-avatar type="resident" [of]="round.resident" />
        }
        <span class="row-text">
          @if (by() === 'resident') {
            <b translate="no">{{ round.resident | personName }}</b>
          }
          <span class="row-state">
            @if (by() === 'time') {
              <b>{{ round.time }}</b>
            } @else {
              {{ round.resident.roomId ? 'Room ' + (round.resident.roomId | room) : 'No Room' }}
            }
            <vrm-missed [count]="missedIn([round])" [omitted]="round.omitted" />
          </span>
        </span>
        <vrm-count [of]="round" />
      </a>
    </ng-template>
  `,
})
export class VrmRoundList {
  readonly rounds = input.required<readonly Round[]>();
  /**
   * The date in the links comes from here, not from the rounds, so it has to be the day that the
   * rounds were built for.
   */
  readonly day = input.required<DateTime>();
  /** What the rows of the group show. */
  readonly by = input.required<'resident' | 'time'>();
  /**
   * Templates see only members of the class, so the function is made one.
   */
  protected readonly passOf = passOf;
  /**
   * `missedNow` calls `inject` and so has to run while the component is created. The function it
   * returns reads the medications from the store at each call, so a new hold changes the rows.
   */
  protected readonly missedIn = missedNow();
}
