/*
 * Loads and lists a resident's events, and lets the user filter, print and add them. The chosen
 * filters live in the store and drive two paths: the loader turns them into one query for each
 * permitted kind, and the events signal applies them again to what the store holds. Both paths go
 * through lastMoment and must agree on the range, or the list would lack events that it should
 * show. Permissions decide which kinds are requested, listed and offered in the filter.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { buildFilterOptions } from '../../../core/filters/merge-filters';
import { lookupIds, lookups } from '../../../core/lookups/lookups';
import { pageParam } from '../../../data/loading/current-page';
import { loader } from '../../../data/loading/loader';
import type { Query } from '../../../data/server/service';
import {
  AppointmentsSelectors,
  EventsListActions,
  IncidentReportResidentsSelectors,
  IncidentReportsSelectors,
  MedicalEventsSelectors,
} from '../../../store/notebook/events';
import { PermissionService } from '../../../store/session/permission.service';
import {
  EventListFilterComponentActions,
  EventListFilters,
  uiEventListPageFeature,
} from '../../../store/shared/page-filters';
import { selectAllByParam } from '../../../store/shared/route-selectors';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { FilterPopover } from '../../../ui/filters/filter-popover';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmRecordFilterBar } from '../../../ui/record/record-filter-bar';
import { recordFilters } from '../../../ui/record/record-filters';
import { ReportOpener } from '../../reports/public/report-opener';
import { EVENT_KINDS, EventKind, eventKinds } from '../public/event-kinds';
import { VrmEventRow } from './event-row';
import { VrmNotebookFrame } from '../public/notebook-frame';
import { openEventForm } from '../public/open-event-form';
import { DEFAULT_PRESET, lastMoment, listEvents } from './events-of-resident';

/** The hospital visits, appointments and incidents of a resident. */
@Component({
  selector: 'vrm-events-page',
  imports: [
    VrmEventRow,
    VrmIcon,
    VrmItem,
    VrmList,
    VrmMenuButtonComponent,
    VrmNotebookFrame,
    VrmPlaceholder,
    VrmRecordFilterBar,
  ],
  host: { class: 'ion-page' },
  template: `
    <vrm-notebook-frame current="Events" (refreshed)="loader.refresh($event)">
      <button page-action type="button" class="icon-button" aria-label="Print events" (click)="print($event)">
        <vrm-icon name="printer-outline" />
      </button>
      @if (kinds().length) {
        <vrm-record-filter-bar [defaults]="defaults()" [filters]="filters()" (asked)="filter($event)" />
        <vrm-list [loader]="loader">
          <vrm-event-row *vrmItem="let one of events()" [event]="one.event" [kind]="one.kind" />
          <vrm-placeholder
            icon="ambulance"
            [permission]="mayAdd"
            [title]="
              seesAll()
                ? 'There are no medical events, appointments, or incident reports for the selected filters.'
                : 'No events for the selected filters among those that you have permission to view'
            "
          >
            Click the + button to add a new medical event, appointment, or incident report.
          </vrm-placeholder>
        </vrm-list>
      } @else {
        <vrm-placeholder icon="lock" title="You don't have permission to view events" />
      }
      <vrm-menu-button
        page-floating
        floating
        icon="plus"
        label="Add event"
        [options]="additions"
        (optionSelected)="add($event)"
      />
    </vrm-notebook-frame>
  `,
})
export default class VrmEventsPage {
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly popover = inject(FilterPopover);
  private readonly printer = inject(ReportOpener);
  private readonly store = inject(Store);
  private readonly residentId = pageParam('residentId');
  private readonly appointments = this.store.selectSignal(
    selectAllByParam(AppointmentsSelectors.selectAll, 'residentId'),
  );
  private readonly medicalEvents = this.store.selectSignal(
    selectAllByParam(MedicalEventsSelectors.selectAll, 'residentId'),
  );
  /**
   * A report can involve several residents, so it is not looked up by resident. The links of this
   * resident lead to the ids, and the ids to the reports in this map.
   */
  private readonly reports = this.store.selectSignal(IncidentReportsSelectors.selectEntities);
  private readonly links = this.store.selectSignal(
    selectAllByParam(IncidentReportResidentsSelectors.selectAll, 'residentId'),
  );

  /**
   * Starts from every kind and every medical event type. The preset has to be the same constant
   * that lastMoment compares with, or later appointments would be cut off in the default view.
   */
  private readonly chosen = recordFilters<EventListFilters>(
    uiEventListPageFeature.selectFilters,
    { types: eventKinds, medicalEventTypes: lookupIds('medicalEventTypes') },
    DEFAULT_PRESET,
  );
  protected readonly filters = this.chosen.filters;
  protected readonly defaults = this.chosen.defaults;

  /** The kinds that the user may view. Other pages may have loaded more into the store. */
  protected readonly kinds = computed(() =>
    eventKinds.filter((kind) => this.permissions.hasPermission(`${EVENT_KINDS[kind].permissionArea}.view`)),
  );
  /**
   * Chooses the title of the empty list: a user who lacks a kind is told that the list covers just
   * what they may view.
   */
  protected readonly seesAll = computed(() => this.kinds().length === eventKinds.length);
  protected readonly events = computed(() => {
    // Narrows the chosen types to the permitted ones. If the filter has appointments and incident
    // reports but the user may view only appointments, the list gets only appointments.
    const types = this.filters().types.filter((kind) => this.kinds().includes(kind));
    // The store may hold events outside the chosen range, so listEvents filters these again. A
    // link whose report isn't in the store yields an empty array and so adds nothing.
    const all = {
      'incident-report': this.links().flatMap(({ incidentReportId }) => this.reports()[incidentReportId] ?? []),
      appointment: this.appointments(),
      'medical-event': this.medicalEvents(),
    };
    return listEvents(all, { ...this.filters(), types });
  });

  protected readonly loader = loader('events', ({ params }) => {
    const residentId = params['residentId']!;
    const { dateRange } = this.filters();
    // With the default preset, appointments get an open end, { $gte: from }, while the other kinds
    // get { $between: [from, end] }. The limits are moments in the facility's days, converted to
    // UTC for the server.
    const days = (kind: EventKind) => {
      const from = dateRange.startDate.toUTC().toISO();
      const last = lastMoment(kind, dateRange);
      return last ? { $between: [from, last.toUTC().toISO()] } : { $gte: from };
    };
    // Incident reports are matched through their relation to residents, hence the join, while the
    // other two kinds carry a residentId themselves. $eager brings the linked residents along,
    // whom the row needs for its names.
    const queries: Record<EventKind, Query> = {
      'incident-report': {
        occurredAt: days('incident-report'),
        $joinRelation: { incidentReportResidents: true },
        $eager: { incidentReportResidents: { resident: true } },
        'incidentReportResidents.residentId': residentId,
      },
      appointment: { residentId, startAt: days('appointment') },
      'medical-event': { residentId, occurredAt: days('medical-event') },
    };
    const load = {
      'incident-report': EventsListActions.loadIncidentReports,
      appointment: EventsListActions.loadAppointments,
      'medical-event': EventsListActions.loadMedicalEvents,
    };
    // A query is built for each kind, but an action is returned only for the permitted ones.
    // Without any permission the array is empty and nothing is requested.
    return this.kinds().map((kind) => load[kind]({ params: { query: queries[kind] } }));
  });

  /**
   * toReversed makes a copy, so the shared eventKinds keeps the order that the list relies on for
   * ties. The icon is asked for without an event here, so each kind needs one that doesn't depend
   * on an event.
   */
  protected readonly additions = eventKinds.toReversed().map((id): MenuOption<EventKind> => {
    const { name, permissionArea, featureFlag, icon } = EVENT_KINDS[id];
    return { id, label: name, icon: icon(), permission: `${permissionArea}.create`, featureFlag };
  });

  /**
   * The create permissions of the kinds, handed to the placeholder that points to the + button.
   */
  protected readonly mayAdd = eventKinds.map((kind) => `${EVENT_KINDS[kind].permissionArea}.create` as const);

  protected print(event: Event) {
    // The date range travels separately from the other filters, which go into the report's
    // parameters as JSON. A new field in EventListFilters therefore ends up in eventsFilters
    // without a change here.
    const { dateRange, ...rest } = this.filters();
    const params = { residentId: this.residentId(), eventsFilters: JSON.stringify(rest) };
    return this.printer.open('resident-events', params, { event, dateRange });
  }

  protected add(kind: EventKind) {
    return openEventForm(this.overlay, kind, { residentId: this.residentId() });
  }

  protected async filter(event: Event) {
    // The keys have to match the fields of EventListFilters, since the answer is dispatched as the
    // new filters. The names of the kinds get a plain "s" as plural, so a kind whose plural is
    // formed otherwise needs another way.
    const sections = {
      types: {
        title: 'Filter by Types',
        options: this.kinds()
          .toReversed()
          .map((id) => ({ id, name: `${EVENT_KINDS[id].name}s` })),
      },
      medicalEventTypes: {
        title: 'Filter by Medical Event Types',
        options: buildFilterOptions(lookups.medicalEventTypes),
        // Judged by the filters passed in: without medical events among the types, their own types
        // have nothing to narrow.
        visibleWhen: ({ types }: EventListFilters) => types.includes('medical-event'),
      },
      dateRange: { title: 'Filter by Date Range', defaultPreset: DEFAULT_PRESET },
    } as const;
    const filters = await this.popover.ask(event, { sections, filters: this.filters(), defaults: this.defaults() });
    // Without an answer from the popover nothing is dispatched, and the filters stay as they were.
    if (filters) this.store.dispatch(EventListFilterComponentActions.filterChanged(filters));
  }
}
