/*
 * Shows the care tasks of one resident as a list that can be switched between current and
 * discontinued ones. The loader dispatches a request for the items together with their schedules,
 * and the list itself is read from the store through signals, so it follows the store and not the
 * answer of the request. The filters signal is the shared state: the filter popover and the link
 * in the placeholder both write it, and the list and the empty text are computed from it. Adding a
 * task is handed to a modal form.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { counted } from '../../../core/helpers/plural';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { CarePlanItem } from '../../../data/entities/records';
import { pageParam } from '../../../data/loading/current-page';
import { loader } from '../../../data/loading/loader';
import { CarePlanItemSchedulesSelectors, CarePlanItemsSelectors } from '../../../store/care/care';
import { CarePlanPageActions } from '../../../store/care/care-pages';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmFilterButtonComponent } from '../../../ui/filters/filter-button';
import { FilterPopover } from '../../../ui/filters/filter-popover';
import { VrmAddButton } from '../../../ui/lists/add-button';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmResidentFrame } from '../../../ui/people/resident-frame';
import { VrmPillComponent } from '../../../ui/states/pill';
import { VrmLogIconComponent } from '../../logs/public/log-icon';
import { careStatusOf } from './care-status';
import { openCareItemForm } from './open-care-item-form';

/**
 * The filter holds one of two values and has no "all", so an item is listed under exactly one of
 * them.
 */
interface CarePlanFilters {
  status: 'current' | 'discontinued';
}

/** A resident's care plan. */
@Component({
  selector: 'vrm-careplan-page',
  imports: [
    VrmAddButton,
    VrmFilterButtonComponent,
    VrmGeneralListItemComponent,
    VrmItem,
    VrmList,
    VrmLogIconComponent,
    VrmPillComponent,
    VrmPlaceholder,
    VrmResidentFrame,
  ],
  host: { class: 'ion-page' },
  template: `
    <vrm-resident-frame back="/residents/list" subtitle="Care Tasks" (refreshed)="loader.refresh($event)">
      <vrm-list [loader]="loader">
        <vrm-filter-button [defaultFilters]="defaults" [filters]="filters()" (click)="showFilter($event)" />
        <vrm-general-list-item
          *vrmItem="let item of careItems()"
          [link]="[item.id, 'info']"
          [subtitle]="item.instructions"
          [title]="item.name"
        >
          @if (statusOf(item); as status) {
            <vrm-pill [text]="status" />
          }
          @if (item.logDependency; as type) {
            <vrm-log-icon row-end [logId]="type" />
          }
        </vrm-general-list-item>
        <vrm-placeholder icon="bandage" [title]="noneText()">
          @if (filters().status === 'current') {
            @if (discontinued()) {
              <p>
                <button type="button" class="text-link" (click)="filters.set(ended)">
                  Show {{ counted(discontinued(), 'discontinued care task') }}
                </button>
              </p>
            }
            @if (mayCreate()) {
              Click the + button to add a new care task
            }
          }
        </vrm-placeholder>
      </vrm-list>
      <vrm-add-button
        page-floating
        label="Add care task"
        permission="care.items.create"
        data-testid="add-care-plan-button"
        (click)="openCareItemForm()"
      />
    </vrm-resident-frame>
  `,
})
export default class VrmCarePlanPage {
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly popover = inject(FilterPopover);
  private readonly store = inject(Store);
  private readonly residentId = pageParam('residentId');
  /**
   * Yields a function that takes an item id, which is why statusOf calls it twice:
   * this.schedules()(item.id). Like the line below, it needs the store field to be initialised
   * before it.
   */
  private readonly schedules = this.store.selectSignal(CarePlanItemSchedulesSelectors.selectActiveOf);
  private readonly items = this.store.selectSignal(CarePlanItemsSelectors.selectResidentCarePlanItems);

  /**
   * Starting value of the filters and also what the filter button gets as its defaults. It has to
   * stand above the filters field, which reads it while the class is being constructed.
   */
  protected readonly defaults: CarePlanFilters = { status: 'current' };
  /**
   * Set by the link in the placeholder, which is offered under the current filter if there are
   * discontinued items to show.
   */
  protected readonly ended: CarePlanFilters = { status: 'discontinued' };
  protected readonly filters = signal(this.defaults);
  /**
   * The schedules are requested along with the items because statusOf needs them: an active item
   * without schedules counts as "Active" and would get no pill, even if its care has ended.
   */
  protected readonly loader = loader('care plan', ({ params: { residentId } }) =>
    CarePlanPageActions.loadCarePlanItems({
      params: { query: { residentId, $eager: { carePlanItemSchedules: true } } },
    }),
  );
  protected readonly careItems = computed(() => {
    const isCurrent = this.filters().status === 'current';
    // filter returns a new array, so the sort that follows doesn't reorder the array held by the
    // store. Base sensitivity ignores case and accents: "bathing" and "Bathing" rank equal and
    // keep their order.
    return this.items()
      .filter(({ isActive }) => isActive === isCurrent)
      .sort((a, b) => a.name.localeCompare(b.name, 'en', { sensitivity: 'base' }));
  });
  /**
   * Counts over all items of the resident, whatever the filter says, because the placeholder of
   * the current list has to know about the other one.
   */
  protected readonly discontinued = computed(() => this.items().filter(({ isActive }) => !isActive).length);
  /**
   * With two discontinued tasks the current list says "no current care tasks", with none at all it
   * says "no care tasks".
   */
  protected readonly noneText = computed(() => {
    if (this.filters().status === 'discontinued') return 'This resident has no discontinued care tasks';
    return `This resident has no ${this.discontinued() ? 'current ' : ''}care tasks`;
  });
  protected readonly counted = counted;
  /**
   * A plain function and not a computed: the permission is asked for whenever the template
   * evaluates it. The add button in the template names the same permission, so both have to change
   * together.
   */
  protected readonly mayCreate = () => this.permissions.hasPermission('care.items.create');

  /** Nothing is said about care that is given now. */
  protected statusOf(item: CarePlanItem) {
    // The returned value is not used. The status is derived from the clock, so the text can change
    // although neither the item nor its schedules do.
    this.ft.minute();
    const { text } = careStatusOf(item, this.schedules()(item.id), this.ft);
    return text === 'Active' ? undefined : text;
  }

  protected async showFilter(event: Event) {
    const options = [
      { id: 'current', name: 'Current' },
      { id: 'discontinued', name: 'Discontinued' },
    ] as const;
    const sections = { status: { title: 'Filter Status', options } };
    const filters = await this.popover.ask<CarePlanFilters>(event, { sections, filters: this.filters() });
    // Without an answer from the popover the present filters stay.
    if (filters) this.filters.set(filters);
  }

  protected openCareItemForm() {
    // The assertion is for the compiler alone: the form needs a resident id, so the page parameter
    // has to be there by the time the button is clicked.
    return openCareItemForm(this.overlay, { residentId: this.residentId()! });
  }
}
