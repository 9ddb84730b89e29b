import { Component, computed, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { lastMovements } from '../../../core/logs/last-movements';
import { now } from '../../../core/time/clock';
import type { BmLog } from '../../../data/entities/records';
import { entitySelectors } from '../../../data/entities/slice';
import { loader } from '../../../data/loading/loader';
import { MissedBowelMovementsPageActions } from '../../../store/logs/log-events';
import { attention } from '../../../store/overview/attention';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { ResidentNamePipe } from '../../../ui/pipes/store-pipes';
import { attentionTimes } from '../attention-times';

const DAY = 86_400_000;
const MINUTE = 60_000;

/** Residents whose last bowel movement is longer ago than the facility allows. */
@Component({
  selector: 'vrm-missed-bowel-movements-page',
  imports: [
    LookupPipe,
    ResidentNamePipe,
    VrmAvatarComponent,
    VrmGeneralListItemComponent,
    VrmItem,
    VrmList,
    VrmPage,
    VrmPlaceholder,
  ],
  host: { class: 'ion-page' },
  template: `
    <vrm-page back="/dashboard/overview" title="Residents Without BM" (refreshed)="loader.refresh($event)">
      <div class="column">
        <vrm-list [loader]="loader">
          <vrm-general-list-item
            *vrmItem="let log of logs()"
            [link]="['/dashboard/overview/bowel-movements', log.residentId]"
            [subtitle]="
              log.bmSizeId === 'no'
                ? 'None since the first log'
                : (log.bmSizeId | lookup: 'bmSizes') + ' ' + (log.bmTextureId | lookup: 'bmTextures')
            "
            isName
            [title]="log.resident | residentName"
          >
            <vrm-avatar row-start type="resident" [of]="log.resident" />
            <span row-end class="days">
              <strong>{{ log.daysSince }}</strong>
              {{ log.daysSince === 1 ? 'Day' : 'Days' }}
            </span>
          </vrm-general-list-item>
          <vrm-placeholder icon="emoticon-poop" title="No resident has gone too long without a bowel movement" />
        </vrm-list>
      </div>
    </vrm-page>
  `,
  styles: `
    .days {
      display: flex;
      gap: var(--vrm-1);
      align-items: baseline;
    }
    strong {
      color: var(--vrm-accent-ink);
      font: var(--vrm-figure);
    }
  `,
})
export default class VrmMissedBowelMovementsPage {
  private readonly store = inject(Store);
  private readonly all = this.store.selectSignal(entitySelectors('bmLogs').selectAll);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectEntities);
  private readonly times = attentionTimes();
  /**
   * When the last log of each listed resident was recorded, as the server says. The store may lack the newest logs of
   * others, and have later ones that were deleted. Only those saved `since` can be newer than the list.
   */
  private readonly listed = signal({ since: '', last: new Map<string, string>() });

  protected readonly loader = loader('residents', () => {
    const query = { ...attention.lastBowelMovements(this.times.loaded()), $limit: 200, $eager: { resident: true } };
    const onSuccess = ({ data }: { data: readonly BmLog[] }) =>
      this.listed.set({
        since: new Date(now() - MINUTE).toISOString(),
        last: new Map(data.map(({ residentId, recordAt }) => [residentId, recordAt])),
      });
    return MissedBowelMovementsPageActions.loadMissedBowelMovements({ params: { query, onSuccess } });
  });
  protected readonly logs = computed(() => {
    const { lastBowelMovement, now: moment } = this.times.now();
    const { since, last } = this.listed();
    const known = this.all().filter(({ residentId, recordAt, createdAt, updatedAt }) => {
      const listed = last.get(residentId);
      return listed && (recordAt <= listed || (updatedAt ?? createdAt) > since);
    });
    return lastMovements(known, lastBowelMovement).flatMap((log) => {
      const resident = this.residents()[log.residentId];
      if (resident?.statusId !== 'active') return [];
      return { ...log, resident, daysSince: Math.round((Date.parse(moment) - Date.parse(log.recordAt)) / DAY) };
    });
  });
}
