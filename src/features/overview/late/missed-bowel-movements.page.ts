import { Component, computed, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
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
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { attentionTimes } from '../attention-times';
import { lastMovements } from './last-movements';

const DAY = 86_400_000;

/** Residents whose last bowel movement is longer ago than the facility allows. */
@Component({
  selector: 'vrm-missed-bowel-movements-page',
  imports: [
    LookupPipe,
    PersonNamePipe,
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
            [subtitle]="(log.bmSizeId | lookup: 'bmSizes') + ' ' + (log.bmTextureId | lookup: 'bmTextures')"
            [title]="log.resident | personName"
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
export class VrmMissedBowelMovementsPage {
  private readonly store = inject(Store);
  private readonly all = this.store.selectSignal(entitySelectors('bmLogs').selectAll);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectEntities);
  private readonly times = attentionTimes();
  /** The store may lack the newest logs of others. */
  private readonly listed = signal<ReadonlySet<string>>(new Set());

  protected readonly loader = loader('residents', () => {
    const query = { ...attention.lastBowelMovements(this.times.loaded()), $limit: 200, $eager: { resident: true } };
    const onSuccess = ({ data }: { data: readonly BmLog[] }) =>
      this.listed.set(new Set(data.map(({ residentId }) => residentId)));
    return MissedBowelMovementsPageActions.loadMissedBowelMovements({ params: { query, onSuccess } });
  });
  protected readonly logs = computed(() => {
    const { lastBowelMovement, now } = this.times.now();
    return lastMovements(this.all(), lastBowelMovement).flatMap((log) => {
      const resident = this.residents()[log.residentId];
      if (!this.listed().has(log.residentId) || resident?.statusId !== 'active') return [];
      return { ...log, resident, daysSince: Math.round((Date.parse(now) - Date.parse(log.recordAt)) / DAY) };
    });
  });
}
