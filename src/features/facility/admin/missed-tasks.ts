/*
 * Lists medication tasks that are still open although their time has come, optionally for one
 * facility, within a chosen range of dates. The two filters write to `facilityId` and `dateRange`,
 * the loader builds its query from both, and the reply replaces `tasks`. A task carries just the
 * id of its facility, so `names` supplies the name from the operator's lists.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { shownName } from '../../../core/doses/texts';
import { DateRangeFilterValue, normalizeDateRangeFilter, utcTexts } from '../../../core/time/date-range-filter';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { loader } from '../../../data/loading/loader';
import { AdminPageActions, MissedTask, OperatorLists } from '../../../store/facility/operator';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmSelect } from '../../../ui/controls/select';
import { VrmDateRangeFilterButtonComponent } from '../../../ui/filters/date-range-button';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';

/**
 * Used twice, for the first value of the range and as the default of the filter button. The two
 * have to agree, or the button would start with another range than the list.
 */
const PRESET = 'past7Days';

/** Doses in all facilities that nobody has documented. */
@Component({
  selector: 'vrm-missed-tasks',
  imports: [
    VrmDateRangeFilterButtonComponent,
    VrmGeneralListItemComponent,
    VrmItem,
    VrmList,
    VrmPlaceholder,
    VrmSelect,
  ],
  template: `
    <vrm-list [loader]="loader">
      <div class="filters">
        <vrm-select
          label="Facility"
          noneLabel="All facilities"
          placeholder="All facilities"
          [options]="lists.facilities()"
          [value]="facilityId()"
          (valueChange)="facilityId.set($event)"
        />
        <vrm-date-range-filter-button noQueryParams [defaultPreset]="preset" [(dateRange)]="dateRange" />
      </div>
      <vrm-general-list-item
        *vrmItem="let task of tasks()"
        icon="pill"
        [subtitle]="names()[task.facilityId] ?? null"
        isName
        [title]="shownName(task.medication, 'Unknown medication')"
      />
      <vrm-placeholder icon="pill-check" title="No missed medication tasks" />
    </vrm-list>
  `,
  styles: `
    .filters {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--vrm-3);
    }
    vrm-select {
      flex: 1 1 16rem;
    }
  `,
})
export class VrmMissedTasks {
  protected readonly shownName = shownName;
  private readonly ft = inject(FacilityTimeService);
  protected readonly lists = inject(OperatorLists);
  protected readonly preset = PRESET;
  /**
   * Without a stored range to start from, the preset decides the first one. This line reads `ft`,
   * so that field has to be declared above it.
   */
  protected readonly dateRange = signal<DateRangeFilterValue>(normalizeDateRangeFilter(null, this.ft, PRESET));
  protected readonly facilityId = signal<string | null>(null);
  protected readonly tasks = signal<readonly MissedTask[]>([]);
  /**
   * Maps ids to names, so that a row needs no search through all facilities. For an id that is not
   * in the lists the row falls back to null and has no subtitle.
   */
  protected readonly names = computed(() =>
    Object.fromEntries(this.lists.facilities().map(({ id, name }) => [id, name])),
  );

  protected readonly loader = loader('missed medication tasks', () => {
    // Both limits are UTC texts, which lets them be compared as text with `now` further down.
    const [start, end] = utcTexts(this.dateRange());
    // what is still to come has not been missed
    const now = this.ft.createDateTime().startOf('minute').toUTC().toISO()!;
    // Asks for the newest 100 at most, so a long range can leave out older tasks. The range ends
    // at the earlier of its own end and the current minute: if it ends at 23:59 today and it is
    // 15:30:42, the limit is 15:30:00. With no facility chosen, spreading null adds no key, and
    // the query covers all facilities.
    const query = {
      $limit: 100,
      $sort: { scheduledFor: -1 },
      currentState: { $in: ['created', 'pop'] },
      scheduledFor: { $between: [start, end < now ? end : now] },
      ...(this.facilityId() && { facilityId: this.facilityId() }),
    };
    return AdminPageActions.findMissedMedicationTasks({ query }, { onSuccess: (reply) => this.tasks.set(reply) });
  });
}
