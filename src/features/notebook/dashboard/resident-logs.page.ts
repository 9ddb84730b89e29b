/*
 * Lists the active residents and offers the types of logs that can be recorded for each.
 * `residents` joins the residents in the store with their visible log types. Two loaders request
 * this data: the first gets all active residents along with their log types, the second gets the
 * log types of those who were not in that answer. What is chosen from a resident's menu leads to
 * the resident's page, a log form or the settings for visibility.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import type { Resident } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import type { Page } from '../../../data/server/service';
import { ResidentLogTypesSelectors } from '../../../store/logs/logs-page';
import { DashboardResidentLogsPageActions, ResidentsSelectors } from '../../../store/residents/residents';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { ResidentsFilter } from '../../../ui/filters/residents-filter';
import { VrmResidentsFilterButton } from '../../../ui/filters/residents-filter-button';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { VrmResidentLinkDirective } from '../../../ui/people/resident-link';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmLogTypeLinks } from '../../logs/public/log-type-links';
import { openLogForm } from '../../logs/public/open-log-form';
import { VrmDashboardNotebookFrame } from './dashboard-notebook-frame';

/**
 * What a menu can answer with: a log type, or one of two fixed entries that are not types of logs.
 */
type Choice = LogTypeId | 'log-visibility' | 'resident-details';

/** The active residents, each with the types of logs that are offered for them. */
@Component({
  selector: 'vrm-dashboard-resident-logs',
  imports: [
    PersonNamePipe,
    VrmAvatarComponent,
    VrmDashboardNotebookFrame,
    VrmItem,
    VrmList,
    VrmLogTypeLinks,
    VrmMenuButtonComponent,
    VrmPlaceholder,
    VrmResidentLinkDirective,
    VrmResidentsFilterButton,
  ],
  host: { class: 'ion-page' },
  templateUrl: './resident-logs.page.html',
  styleUrl: './resident-logs.page.css',
})
export default class VrmDashboardResidentLogsPage {
  private readonly overlay = inject(OverlayService);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly offered = this.store.selectSignal(ResidentLogTypesSelectors.selectVisibleLogsByResident);
  private readonly all = this.store.selectSignal(ResidentsSelectors.selectResidentVMList);
  protected readonly filter = inject(ResidentsFilter);

  /** Notes can be written about everyone. */
  protected readonly residents = computed(() =>
    this.all()
      .filter(({ statusId }) => statusId === 'active')
      .map((resident) => ({
        id: resident.id,
        resident,
        types: (Object.keys(logDetails) as LogTypeId[]).filter(
          (type) => type === 'note' || this.offered()[resident.id]?.[type],
        ),
      })),
  );
  /**
   * Turns the filter's check of an id into one that takes a whole row.
   */
  protected readonly isInGroup = computed(() => {
    const isInGroup = this.filter.isInGroup();
    return ({ id }: { id: string }) => isInGroup(id);
  });

  /**
   * Who was in the last answer of the first loader, and so came with log types. Everyone else
   * counts as lacking them.
   */
  private readonly listed = signal<ReadonlySet<string>>(new Set());
  /** Loads all residents. The chosen group only filters what is shown. */
  protected readonly loader = loader('residents', () => {
    // The log types come along, so that a second request is needed only for residents who appear
    // later.
    const query = { statusId: 'active', $eager: { room: true, residentLogTypes: true } };
    // Sets a new `Set` instead of changing the old one, since a signal would not notice a change
    // within the same object.
    const onSuccess = ({ data }: Page<Resident>) => this.listed.set(new Set(data.map(({ id }) => id)));
    return DashboardResidentLogsPageActions.getResidents({ params: { query, onSuccess } });
  });

  constructor() {
    // a resident who becomes active meanwhile comes without log types
    loader('log types', () => {
      // Active residents who were not in the answer. An empty array vanishes in `flatMap`: with r1
      // listed and r2 new, this gives just r2.
      const $in = this.residents().flatMap(({ id }) => (this.listed().has(id) ? [] : id));
      // Before the first loader is ready, `listed` may still be empty, and everyone would seem to
      // lack log types. If nobody does, no action is returned.
      return $in.length && this.loader.state() === 'ready'
        ? DashboardResidentLogsPageActions.getResidentLogTypes({ params: { query: { residentId: { $in } } } })
        : [];
    });
  }

  protected optionsFor(types: readonly LogTypeId[]): readonly MenuOption<Choice>[] {
    return [
      { id: 'resident-details', label: 'Resident Details', icon: 'account-details' },
      {
        id: 'log-visibility',
        label: 'Manage Log Visibility',
        icon: 'eye-outline',
        permission: 'notebook.settings.update',
      },
      ...types.map((id, index): MenuOption<Choice> => {
        const { name, icon } = logDetails[id];
        // Only the first log type has index 0, so it alone is set apart from the fixed entries
        // above it.
        return { id, label: `Record ${name}`, icon, isApart: !index, permission: 'notebook.logs.create' };
      }),
    ];
  }

  protected choose(choice: Choice, residentId: string) {
    if (choice === 'resident-details') return this.router.navigate(['/residents', residentId]);
    // Once the two fixed entries are ruled out, `choice` can only be a log type, which is what the
    // form takes. A new fixed entry needs its own check before this line.
    if (choice !== 'log-visibility') return openLogForm(this.overlay, choice, { residentId });
    const load = () => import('../../logs/overview/log-visibility.modal');
    return this.overlay.showModal(load, { residentId });
  }
}
