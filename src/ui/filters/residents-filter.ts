import { computed, inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import { lookupValue } from '../../core/lookups/lookups';
import type { Resident } from '../../data/entities/records';
import {
  RESIDENTS_FILTER_DEFAULTS,
  ResidentsFilterComponentActions,
  ResidentsFilters,
  uiResidentsFilterFeature,
} from '../../store/shared/page-filters';
import { PermissionService } from '../../store/session/permission.service';
import {
  ResidentGroupMembersSelectors,
  ResidentGroupsListPageActions,
  ResidentGroupsSelectors,
} from '../../store/residents/resident-groups';
import { FilterPopover } from './filter-popover';

/** The filter for lists of residents. It is shared by all pages. */
@Injectable({ providedIn: 'root' })
export class ResidentsFilter {
  private readonly authorization = inject(PermissionService);
  private readonly popover = inject(FilterPopover);
  private readonly store = inject(Store);
  private readonly chosen = this.store.selectSignal(uiResidentsFilterFeature.selectFilters);
  private readonly groups = this.store.selectSignal(ResidentGroupsSelectors.selectAll);
  private readonly areGroupsLoaded = this.store.selectSignal(ResidentGroupsSelectors.selectLoaded);
  private readonly members = this.store.selectSignal(ResidentGroupMembersSelectors.selectByGroup);

  readonly defaults = RESIDENTS_FILTER_DEFAULTS;
  /** Name of the chosen group, for what pages count. */
  readonly group = computed(() => this.groups().find(({ id }) => id === this.chosen().residentGroupId)?.name);
  /** " in Garden table", for what pages say that there is none of. */
  readonly inGroup = computed(() => (this.group() === undefined ? '' : ` in ${this.group()}`));
  /** A group that was deleted since hides nobody. */
  readonly filters = computed(() =>
    this.group() === undefined ? { ...this.chosen(), residentGroupId: 'any' } : this.chosen(),
  );
  /** Tests whether a resident's id belongs to the chosen group. */
  readonly isInGroup = computed(() => {
    const { residentGroupId } = this.filters();
    if (residentGroupId === 'any') return () => true;
    const ids = new Set(this.members()[residentGroupId]?.map(({ residentId }) => residentId));
    return (id: string) => ids.has(id);
  });
  readonly passes = computed(() => {
    const { status } = this.filters();
    const isInGroup = this.isInGroup();
    return ({ id, statusId }: Pick<Resident, 'id' | 'statusId'>) => (!status || statusId === status) && isInGroup(id);
  });

  /**
   * Opens the filter beside the button that was clicked. Some pages show active residents only, and so leave out the
   * status.
   */
  async ask(event: Event, { withStatus = true } = {}) {
    const canSeeGroups = this.authorization.hasPermission('resident.groups.view');
    if (canSeeGroups && !this.areGroupsLoaded())
      this.store.dispatch(ResidentGroupsListPageActions.loadResidentGroups({ params: { query: {} } }));
    const filters = await this.popover.ask<ResidentsFilters>(event, {
      filters: this.filters(),
      sections: {
        ...(withStatus && { status: { title: 'Filter Status', options: this.statuses() } }),
        ...(canSeeGroups && {
          residentGroupId: {
            title: 'Filter by Resident Group',
            label: 'Group',
            options: () => [{ id: 'any', name: 'Any' }, ...this.groups().map(({ id, name }) => ({ id, name }))],
          },
        }),
      },
    });
    if (filters) this.store.dispatch(ResidentsFilterComponentActions.filterChanged(filters));
  }

  /** Users who only give care don't see former residents. */
  private statuses() {
    const canChange = this.authorization.hasPermission([
      'resident.residents.create',
      'resident.residents.update',
      'resident.residents.delete',
    ]);
    const offered = canChange ? (['active', 'discharged', 'deceased'] as const) : (['active'] as const);
    return offered.map((id) => ({ id, name: lookupValue('residentStatuses', id)! }));
  }
}
