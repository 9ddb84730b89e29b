/*
 * Lists active residents whose last bowel movement is too long ago, together with those for whom
 * none was recorded, the longest wait first. Two requests load them, and their replies are kept
 * beside the store, which alone cannot tell whether it has someone's latest log. The rows combine
 * these replies with the live logs and the current limit, so a newly saved movement takes a
 * resident off the list without loading again.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { lastMovements } from '../../../core/logs/last-movements';
import { lookupValue } from '../../../core/lookups/lookups';
import { now } from '../../../core/time/clock';
import type { BmLog, Resident } from '../../../data/entities/records';
import { entitySelectors } from '../../../data/entities/slice';
import { loader } from '../../../data/loading/loader';
import { MissedBowelMovementsPageActions as events } from '../../../store/logs/log-events';
import { attention } from '../../../store/overview/attention';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { ResidentNamePipe } from '../../../ui/pipes/store-pipes';
import { attentionTimes } from '../attention-times';

const DAY = 86_400_000;
const MINUTE = 60_000;

/**
 * The size 'no' stands for a log without a movement, so there is no size or texture to look up.
 */
const said = ({ bmSizeId, bmTextureId }: BmLog) =>
  bmSizeId === 'no'
    ? 'None since the first log'
    : `${lookupValue('bmSizes', bmSizeId)} ${lookupValue('bmTextures', bmTextureId)}`;

/** Residents whose last bowel movement is longer ago than the facility allows. */
@Component({
  selector: 'vrm-missed-bowel-movements-page',
  imports: [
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
            *vrmItem="let row of rows()"
            [link]="['/dashboard/overview/bowel-movements', row.id]"
            [subtitle]="row.last"
            isName
            [title]="row.resident | residentName"
          >
            <vrm-avatar row-start type="resident" [of]="row.resident" />
            <span row-end class="days">
              <strong>{{ row.days }}</strong>
              {{ row.days === 1 ? 'Day' : 'Days' }}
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
  /**
   * Holds two sets of limits. At 10:07, the one for loading is already that of 10:15, so residents
   * who pass the limit in between are there in time; the rows use the one of the current minute.
   */
  private readonly times = attentionTimes();
  /**
   * When the last log of each listed resident was recorded, as the server says. The store may lack the newest logs of
   * others, and have later ones that were deleted. Only those saved `since` can be newer than the list.
   */
  private readonly listed = signal({ since: '', last: new Map<string, string>() });

  /** Those who had no log when the list was loaded. */
  private readonly without = signal<readonly string[]>([]);

  protected readonly loader = loader('residents', () => {
    const times = this.times.loaded();
    const last = { ...attention.lastBowelMovements(times), $limit: 200, $eager: { resident: true } };
    const never = { ...attention.noBowelMovements(times), $limit: 200 };
    // Starts one minute before the reply, which leaves room for logs saved while the request ran
    // and for clocks that differ a little. A reply at 10:00:30 gives 09:59:30.
    const listLast = ({ data }: { data: readonly BmLog[] }) =>
      this.listed.set({
        since: new Date(now() - MINUTE).toISOString(),
        last: new Map(data.map(({ residentId, recordAt }) => [residentId, recordAt])),
      });
    const listNever = ({ data }: { data: readonly Resident[] }) => this.without.set(data.map(({ id }) => id));
    // The replies may come in either order. Each callback sets its own signal, and the rows are
    // computed anew after either.
    return [
      events.loadMissedBowelMovements({ params: { query: last, onSuccess: listLast } }),
      events.getResidentsWithoutLog({ params: { query: never, onSuccess: listNever } }),
    ];
  });
  protected readonly rows = computed(() => {
    // Renamed because now is already the imported clock function.
    const { lastBowelMovement, now: moment } = this.times.now();
    const { since, last } = this.listed();
    const [all, residents] = [this.all(), this.residents()];
    // Leaves out residents whom the server did not list. Suppose it listed a log of Monday: a
    // stored one of Wednesday that was saved before the list must have been deleted since, so it
    // is ignored. One of Wednesday saved after it is news and counts. A log that was never updated
    // is judged by its creation.
    const known = all.filter(({ residentId, recordAt, createdAt, updatedAt }) => {
      const listed = last.get(residentId);
      return listed && (recordAt <= listed || (updatedAt ?? createdAt) > since);
    });
    // A first log that arrives after loading takes its resident out of those without one.
    const recorded = new Set(all.map(({ residentId }) => residentId));
    // Both groups get the same fields, so that one sort by days can mix them.
    return [
      ...lastMovements(known, lastBowelMovement).map((log) => ({
        id: log.residentId,
        at: log.recordAt,
        last: said(log),
      })),
      ...this.without()
        .filter((id) => !recorded.has(id))
        .map((id) => {
          // Without a movement, the wait counts from admission, or else from when the record was
          // created. An unknown resident gets the current moment for now and is dropped below.
          const { admissionDate, createdAt } = residents[id] ?? {};
          return { id, at: admissionDate ?? createdAt ?? moment, last: 'No movement was ever recorded' };
        }),
    ]
      .flatMap(({ id, at, last }) => {
        // Checked again here because a resident may have been discharged, or not have arrived in
        // the store, since the list was loaded.
        const resident = residents[id];
        if (resident?.statusId !== 'active') return [];
        // Rounds to the nearest day instead of cutting off: 3 days and 14 hours make 4, 3 days and
        // 10 hours make 3.
        return { id, resident, last, days: Math.round((Date.parse(moment) - Date.parse(at)) / DAY) };
      })
      .sort((a, b) => b.days - a.days);
  });
}
