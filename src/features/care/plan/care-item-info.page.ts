/*
 * Shows one care plan item with its issuer, status, log and schedules, and lets the user activate,
 * edit or discontinue it. The loader fetches the item with its schedules, while the view reads
 * both from the store, so a change that reaches the store shows up without another request from
 * here. The menu offers what suits the state of item and resident; choose then sends a change of
 * isActive or opens the form.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { lookupValue } from '../../../core/lookups/lookups';
import { logDetails } from '../../../core/logs/log-types';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { CarePlanItem } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { CarePlanItemSchedulesSelectors, CarePlanItemsSelectors } from '../../../store/care/care';
import { CareItemInfoPageActions } from '../../../store/care/care-pages';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { VrmInfoCardItemComponent } from '../../../ui/cards/facts';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { html } from '../../../ui/components/html';
import { VrmIcon } from '../../../ui/components/icon';
import type { IconName } from '../../../ui/components/icon-names';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { sender } from '../../../ui/forms/send';
import { VrmLoadingPlaceholderComponent } from '../../../ui/lists/loading-placeholder';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmPillComponent } from '../../../ui/states/pill';
import { VrmCarePlanDetail } from './care-item-frame';
import { careStatusOf } from './care-status';
import { openCareItemForm } from './open-care-item-form';
import { VrmCareSchedulesCard } from './care-schedules-card';

/**
 * The Record type makes the compiler ask for an icon as soon as a new issuer id is added.
 */
const ICONS: Record<NonNullable<CarePlanItem['carePlanIssuerId']>, IconName> = {
  mp: 'doctor',
  fam: 'account-group-outline',
  fac: 'office-building',
  lic: 'bookshelf',
};

/**
 * Links the ids in options with the branches of choose. A new choice needs a branch there, because
 * whatever is neither activate nor discontinue opens the form.
 */
type Choice = 'activate' | 'edit' | 'discontinue';

/** A care plan item with its schedules. */
@Component({
  selector: 'vrm-care-item-info-page',
  imports: [
    VrmCarePlanDetail,
    VrmCareSchedulesCard,
    VrmIcon,
    VrmInfoCardComponent,
    VrmInfoCardItemComponent,
    VrmLoadState,
    VrmLoadingPlaceholderComponent,
    VrmMenuButtonComponent,
    VrmPillComponent,
    VrmPlaceholder,
  ],
  host: { class: 'ion-page' },
  templateUrl: './care-item-info.page.html',
  styles: `
    .who {
      flex: 1;
      margin: 0;
      padding: var(--vrm-3) 0;
    }
    h2 {
      padding: 0;
    }
  `,
})
export default class VrmCareItemInfoPage {
  readonly defaultHref = input.required<string>();

  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  private readonly store = inject(Store);
  protected readonly item = this.store.selectSignal(CarePlanItemsSelectors.selectCarePlanItem);
  private readonly resident = this.store.selectSignal(ResidentsSelectors.selectResident);
  protected readonly schedules = this.store.selectSignal(CarePlanItemSchedulesSelectors.selectFilteredSchedules);

  /**
   * The schedules come with the item, because the status is computed from both and the form edits
   * them together.
   */
  protected readonly loader = loader('care task', ({ params: { careItemId } }) => {
    const query = { $eager: { carePlanItemSchedules: true } };
    return CareItemInfoPageActions.fetchCarePlanItem({ id: careItemId!, params: { query } });
  });
  /**
   * Falls back to `fac`, the default of the form as well, while the item is not there or if it has
   * no issuer. The icon and the name below must use the same fallback, or they would not match.
   */
  protected readonly icon = computed(() => ICONS[this.item()?.carePlanIssuerId ?? 'fac']);
  protected readonly issuer = computed(() => lookupValue('carePlanIssuers', this.item()?.carePlanIssuerId ?? 'fac'));
  protected readonly status = computed(() => {
    // The result is not used. Reading it makes the status depend on the clock, so that it is
    // computed again as time passes, even if item and schedules stay the same.
    this.ft.minute();
    const item = this.item();
    return item && careStatusOf(item, this.schedules(), this.ft);
  });
  protected readonly log = computed(() => {
    // Undefined without a log dependency, so there is no name to show.
    const type = this.item()?.logDependency;
    return type && logDetails[type].name;
  });
  protected readonly options = computed((): readonly MenuOption<Choice>[] => {
    // the form needs all schedules
    const common = { permission: 'care.items.update', hide: !this.item()?.isActive } as const;
    // An inactive item can be activated just while its resident is active. So an active item
    // offers Edit and Discontinue, an inactive one of an active resident offers Activate, and an
    // inactive one of any other resident offers nothing.
    const isWaiting = !this.item()?.isActive && this.resident()?.statusId === 'active';
    // The order of the properties matters: `hide` of Activate stands after the spread and replaces
    // the shared one, which would hide it for the very items it is meant for.
    return [
      { id: 'activate', label: 'Activate', icon: 'play-circle', ...common, hide: !isWaiting },
      { id: 'edit', label: 'Edit', icon: 'pencil', disabled: this.loader.state() !== 'ready', ...common },
      { id: 'discontinue', label: 'Discontinue', icon: 'stop-circle', danger: true, ...common },
    ];
  });

  protected choose(option: Choice) {
    const item = this.item()!;
    if (option === 'activate') return this.activateCareItem(item);
    if (option === 'discontinue') return this.discontinueCareItem(item);
    return openCareItemForm(this.overlay, { residentId: item.residentId, carePlanItem: item });
  }

  /**
   * Sends isActive alone, so the other fields and the schedules are not part of the request.
   * Unlike discontinuing, it asks no question first.
   */
  private activateCareItem({ id }: CarePlanItem) {
    return this.send(
      (params) => CareItemInfoPageActions.activateCarePlan({ id, changes: { isActive: true }, params }),
      { loading: 'Activating care task...' },
    );
  }

  private async discontinueCareItem({ id, name }: CarePlanItem) {
    const question = html`No more tasks will be due for <b>${name}</b>. Past tasks and their logs are kept. Discontinue
      it?`;
    // Nothing has been sent at this point, so saying no leaves the item as it was.
    if (!(await this.overlay.confirm(question, { title: 'Discontinue Care Task', danger: true }))) return;
    await this.send(
      (params) => CareItemInfoPageActions.discontinueCarePlan({ id, changes: { isActive: false }, params }),
      {
        loading: 'Discontinuing care plan...',
      },
    );
  }
}
