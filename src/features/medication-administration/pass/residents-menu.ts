/*
 * Lets the user switch to another resident during a medication pass. The opener passes the bounds
 * of the day, the time and the current resident; one request brings the residents with the times
 * of their doses, and groups splits them by whether one of those falls on the chosen time. A click
 * closes the modal with the resident's id, name and group, while the close button passes nothing,
 * which the opener takes as no choice.
 */
import { Component, computed, inject, input } from '@angular/core';
import { loaded } from '../../../core/helpers/loaded';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { Resident } from '../../../data/entities/records';
import { toList } from '../../../data/entities/normaliser';
import { findAll, isPage, ServiceClient } from '../../../data/server/service';
import { VrmFailed } from '../../../ui/components/placeholder';
import { VrmSkeleton } from '../../../ui/components/skeleton';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { VrmResidentAvatarComponent } from '../../../ui/people/resident-avatar';
import { textFormatters } from '../../../ui/pipes/formatters';
import { RoomPipe } from '../../../ui/pipes/store-pipes';
import { dueOf } from '../../../core/time/due';

/**
 * The times are the moments at which doses are due, not clock texts; dueOf turns them into those.
 */
type WithTimes = Resident & { times: string[] };

/** Other residents with doses on that day, first those at the same time. Closes with the chosen one. */
@Component({
  selector: 'vrm-pass-residents-menu',
  imports: [RoomPipe, VrmFailed, VrmModalFrame, VrmResidentAvatarComponent, VrmSkeleton],
  host: { class: 'ion-page' },
  template: `
    <vrm-modal-frame title="Residents" (closeClicked)="shown.close()">
      @if (residents.error()) {
        <vrm-failed title="The residents could not be loaded" (retried)="residents.reload()" />
      } @else if (!residents.value()) {
        <vrm-skeleton label="Loading Residents..." />
      } @else {
        @for (group of groups(); track group.name) {
          <h2>{{ group.name }}</h2>
          <ul class="rows">
            @for (resident of group.residents; track resident.id) {
              <li>
                <button
                  type="button"
                  class="row"
                  [attr.aria-current]="resident.id === residentId() || null"
                  (click)="shown.close({ id: resident.id, name: residentName(resident), group: group.name })"
                >
                  <vrm-resident-avatar [resident]="resident">
                    {{ resident.roomId ? 'Room ' + (resident.roomId | room) : 'No Room' }}
                  </vrm-resident-avatar>
                </button>
              </li>
            }
          </ul>
        }
      }
    </vrm-modal-frame>
  `,
  styles: `
    h2 {
      padding: var(--vrm-2) var(--vrm-gutter);
      background: var(--vrm-page);
      color: var(--vrm-text-soft);
      font: 600 0.875rem/1.25rem var(--vrm-font);
    }
    [aria-current] {
      background: var(--vrm-area-tint);
    }
  `,
})
export default class VrmPassResidentsMenu {
  /** The start and the end of the day, as the server expects them. */
  readonly range = input.required<readonly string[]>();
  /**
   * A clock text as dueOf gives it, or 'all'.
   */
  readonly time = input.required<string>();
  /**
   * Marks the row of the resident who is open now. That resident stays in the list and can be
   * chosen again.
   */
  readonly residentId = input<string>();

  protected readonly shown = inject(VerimoModal);
  private readonly client = inject(ServiceClient);
  private readonly ft = inject(FacilityTimeService);
  protected readonly residentName = textFormatters.fullName;

  /**
   * Only the range is the source of the request. A new time or resident regroups or marks the rows
   * without asking the server again.
   */
  protected readonly residents = loaded(this.range, async (range) => {
    // The reply can be a page or a plain list, and both end up as a list. The cast is needed
    // because the times come from withMedTasks and aren't part of the Resident type.
    const reply = await findAll(this.client.service('residents'), { query: { $modify: { withMedTasks: range } } });
    return toList(isPage(reply) ? reply.data : reply) as unknown as WithTimes[];
  });
  protected readonly groups = computed(() => {
    const all = this.residents.value() ?? [];
    const time = this.time();
    // One match is enough: a resident with doses at 8:00 and 12:00 is listed under 8:00 when that
    // is the time, and not a second time among the others.
    const isDue = ({ times }: WithTimes) => times.some((one) => dueOf(one, this.ft).time === time);
    const others = { name: 'Other Residents', residents: all.filter((resident) => !isDue(resident)) };
    // No clock text equals 'all', so in that case isDue is false throughout and the single group
    // holds each resident. For a certain time its group comes first, even when it is empty.
    return time === 'all' ? [others] : [{ name: time, residents: all.filter(isDue) }, others];
  });
}
