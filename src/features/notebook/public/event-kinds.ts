/*
 * Holds one table that says, for each kind of event, how to read its time, texts, pills and icon,
 * which permission area it belongs to, and how to open its form or delete it. Callers pick an
 * entry by kind and pass it a record, so they need no branches of their own. The table's type ties
 * each key to its record type. `kindOf` gives up that tie, so its callers must pass a record of
 * the same kind.
 */
import type { Action } from '@ngrx/store';
import type { FeatureFlagId } from '../../../core/lookups/facility-flags';
import { lookupValue } from '../../../core/lookups/lookups';
import type { FacilityTimeService } from '../../../core/time/facility-time.service';
import { formatDateTime } from '../../../core/time/formats';
import type { Appointment, IncidentReport, MedicalEvent } from '../../../data/entities/records';
import type { RequestParams } from '../../../data/requests/requests';
import { EventsListActions } from '../../../store/notebook/events';
import type { IconName } from '../../../ui/components/icon-names';
import type { Shown } from '../../../ui/overlay/options';
import type { PillColor } from '../../../ui/states/pill';
import { appointmentStatus } from '../events/appointment-status';

/**
 * The source of the types below: `EventKind` and `AnyEvent` follow from it, and a key added here
 * doesn't compile until `EVENT_KINDS` has an entry for it.
 */
export interface EventRecords {
  'incident-report': IncidentReport;
  appointment: Appointment;
  'medical-event': MedicalEvent;
}
interface EventPill {
  text: string;
  icon?: IconName;
  color?: PillColor;
}
export type EventKind = keyof EventRecords;
export type AnyEvent = EventRecords[EventKind];

/**
 * Members marked optional are left out by kinds that have nothing to show there, so callers have
 * to allow for their absence.
 */
interface Kind<Event> {
  name: string;
  /** `resident.medical` stands for `resident.medical.view` and so on. */
  permissionArea: 'resident.medical' | 'resident.appointments' | 'document.incidentReports';
  /** Needed to add one. */
  featureFlag?: FeatureFlagId;
  /**
   * The time that places the event: when it occurred or, for an appointment, when it starts.
   */
  at(event: Event): string;
  title(event: Event): string | null;
  /** "Hospital Visit" */
  type?(event: Event): string | undefined;
  text?(event: Event): string | null;
  pills?(event: Event, ft: FacilityTimeService): readonly EventPill[];
  /**
   * Can be called without an event, for an icon of the kind as a whole.
   */
  icon(event?: Event): IconName;
  /** Takes a `residentId` for a new one, and an `event` to edit. */
  form: Shown;
  delete(event: { id: string; params: RequestParams }): Action;
}

/**
 * Typed by the status of the record, so a new status needs a color before this compiles. The same
 * goes for the icons below.
 */
const statusColors: Record<IncidentReport['status'], PillColor> = {
  new: 'primary',
  investigating: 'warning',
  complete: 'success',
};
const typeIcons: Record<MedicalEvent['typeId'], IconName> = {
  hospital: 'hospital-building',
  emergency: 'ambulance',
  procedure: 'medical-bag',
  accident: 'bandage',
  visit: 'doctor',
};

/** The kinds of events. Events at the same time are listed in this order. */
export const EVENT_KINDS: { readonly [Name in EventKind]: Kind<EventRecords[Name]> } = {
  'incident-report': {
    name: 'Incident Report',
    permissionArea: 'document.incidentReports',
    featureFlag: 'incident-reports',
    at: ({ occurredAt }) => occurredAt,
    title: ({ summary }) => summary,
    // The status comes first, then one pill without a color for each incident type: a new report
    // with two types has three pills. A missing list counts as empty, and an id that the lookups
    // don't know gives an empty text.
    pills: ({ status, incidentTypes }) => [
      {
        text: lookupValue('incidentReportStatuses', status) ?? '',
        icon: lookupValue('incidentReportStatuses', status, 'icon'),
        color: statusColors[status],
      },
      ...(incidentTypes ?? []).map((type) => ({ text: lookupValue('incidentTypes', type) ?? '' })),
    ],
    icon: () => 'alert-outline',
    form: () => import('../events/incident-report.form'),
    delete: EventsListActions.deleteIncidentReport,
  },
  appointment: {
    name: 'Appointment',
    permissionArea: 'resident.appointments',
    at: ({ startAt }) => startAt,
    title: ({ title }) => title,
    text: ({ description }) => description,
    // Worked out at each call from the start and `ft.minute()`, not read from the record.
    pills: ({ startAt }, ft) => [appointmentStatus(startAt, ft, ft.minute())],
    icon: () => 'calendar-clock',
    form: () => import('../events/appointment.form'),
    delete: EventsListActions.deleteAppointment,
  },
  'medical-event': {
    name: 'Medical Event',
    permissionArea: 'resident.medical',
    at: ({ occurredAt }) => occurredAt,
    title: ({ name }) => name,
    type: ({ typeId }) => lookupValue('medicalEventTypes', typeId),
    text: ({ notes }) => notes,
    // without this, who is back looks like who is still there
    pills: ({ dateReturned: day }, ft) =>
      day ? [{ text: `Back ${formatDateTime(ft.convertDateTime(day), 'DATE_MONTH')}`, color: 'success' }] : [],
    // `medical-bag` stands in both when there is no event and when its type has no icon in the
    // table.
    icon: (event) => (event && typeIcons[event.typeId]) ?? 'medical-bag',
    // Imported only when a form is opened. That form imports this table in turn, so a static
    // import here would close a circle.
    form: () => import('../events/medical-event.form'),
    delete: EventsListActions.deleteMedicalEvent,
  },
};
/**
 * `Object.keys` keeps the order in which the entries are written, so moving an entry above changes
 * the order of the kinds here too.
 */
export const eventKinds = Object.keys(EVENT_KINDS) as EventKind[];

/** For code that treats all kinds alike. */
export const kindOf = (kind: EventKind) => EVENT_KINDS[kind] as Kind<AnyEvent>;
