/*
 * Declares the filters of each list page, the store slices that hold them and the values that some
 * lists begin with. createPageFilter makes a slice together with its change event; dispatching
 * that event replaces the slice's filters and, where names are given, carries them as query
 * parameters, which mirrorFilters writes to the URL. The default functions at the end are not tied
 * to the slices: a caller has to ask for them with the facility's time.
 */
import { LookupId } from '../../core/lookups/lookups';
import { DateRangeFilterValue, normalizeDateRangeFilter } from '../../core/time/date-range-filter';
import { FacilityTime } from '../../core/time/facility-time';
import { createPageFilter } from './create-page-filter';

type Checkboxes<Id extends string> = Readonly<Record<Id, boolean>>;
/**
 * The field name matters: the code that writes the URL recognises a range by the name dateRange
 * and spreads it over several parameters.
 */
interface WithRange {
  dateRange: DateRangeFilterValue;
}

export interface CarListFilters extends WithRange {
  states: Checkboxes<LookupId<'careTaskStates'>>;
  missedOnly: boolean;
}
/**
 * Without a start value the filters are null until the first change event, so readers must handle
 * null. The names are checked against the interface, but one left out is not reported: that filter
 * would be stored and yet be missing from the URL.
 */
export const uiCarListPageFeature = createPageFilter<CarListFilters>('uiCarListPage', 'Car List Filter Page', [
  'states',
  'missedOnly',
  'dateRange',
]);
/**
 * The event takes a complete filter object, because the reducer replaces the old one and does not
 * merge.
 */
export const CarListFilterPageActions = uiCarListPageFeature.actions;

export interface MarSummaryFilters extends WithRange {
  statuses: readonly LookupId<'medicationStatuses'>[];
}
export const uiMarSummaryPageFeature = createPageFilter<MarSummaryFilters>(
  'uiMarSummaryPage',
  'Mar Summary Filter Component',
  ['statuses', 'dateRange'],
);
export const MarSummaryFilterComponentActions = uiMarSummaryPageFeature.actions;

/**
 * Derived from the summary's filters, so a field added there appears here too unless it is also
 * omitted.
 */
export type MedicationListFilters = Omit<MarSummaryFilters, 'dateRange'>;
/**
 * Starts with a value, and the second type argument says so: readers get filters that are not
 * null, even before any change.
 */
export const uiMedicationListPageFeature = createPageFilter<MedicationListFilters, MedicationListFilters>(
  'uiMedicationListPage',
  'Medication List Filter Component',
  ['statuses'],
  { statuses: ['active'] },
);
export const MedicationListFilterActions = uiMedicationListPageFeature.actions;

export interface PrnMarListFilters extends WithRange {
  responses: Checkboxes<LookupId<'prnResponses'> | 'noresponse'>;
}
export const uiPrnMarListPageFeature = createPageFilter<PrnMarListFilters>(
  'uiPrnMarListPage',
  'Prn Mar List Filter Page',
  ['responses', 'dateRange'],
);
export const PrnMarListFilterPageActions = uiPrnMarListPageFeature.actions;

export interface RoutineMarListFilters extends WithRange {
  /**
   * Goes into the URL as one JSON text with sorted keys. With pass and pop ticked it is
   * {"created":false,"omit":false,"pass":true,"pop":true}, whatever order the form set them in.
   */
  state: Checkboxes<'created' | 'pop' | 'pass' | 'omit'>;
  missedOnly: boolean;
}
export const uiRoutineMarListPageFeature = createPageFilter<RoutineMarListFilters>(
  'uiRoutineMarListPage',
  'Routine Mar List Filter Page',
  ['state', 'missedOnly', 'dateRange'],
);
export const RoutineMarListFilterPageActions = uiRoutineMarListPageFeature.actions;

export const uiShiftNotesPageFeature = createPageFilter<WithRange>('uiShiftNotesPage', 'Shift Notes Filter Page', [
  'dateRange',
]);
export const ShiftNotesFilterPageActions = uiShiftNotesPageFeature.actions;

export interface MedicationOrdersListFilters extends WithRange {
  statuses: readonly LookupId<'medicationOrderStatuses'>[];
}
export const uiMedicationOrdersListPageFeature = createPageFilter<MedicationOrdersListFilters>(
  'uiMedicationOrdersListPage',
  'Medication Orders List Filter Page',
  ['statuses', 'dateRange'],
);
export const MedicationOrdersListFilterPageActions = uiMedicationOrdersListPageFeature.actions;

export interface MedicationReceivingFilters extends WithRange {
  statuses: readonly LookupId<'pharmacyApiMessageStatuses'>[];
}
export const uiMedicationReceivingPageFeature = createPageFilter<MedicationReceivingFilters>(
  'uiMedicationReceivingPage',
  'Medication Receiving Filter Component',
  ['statuses', 'dateRange'],
);
export const MedicationReceivingFilterComponentActions = uiMedicationReceivingPageFeature.actions;

export interface EventListFilters extends WithRange {
  /**
   * An array is handed to the router as it is, which repeats the parameter:
   * types=appointment&types=incident-report.
   */
  types: readonly ('medical-event' | 'appointment' | 'incident-report')[];
  medicalEventTypes: readonly LookupId<'medicalEventTypes'>[];
}
export const uiEventListPageFeature = createPageFilter<EventListFilters>(
  'uiEventListPage',
  'Event List Filter Component',
  ['types', 'medicalEventTypes', 'dateRange'],
);
export const EventListFilterComponentActions = uiEventListPageFeature.actions;

export interface ActivityLogsFilters extends WithRange {
  types: readonly LookupId<'activityTypes'>[];
  /** By id. */
  activities: readonly string[];
}
export const uiActivityLogsPageFeature = createPageFilter<ActivityLogsFilters>(
  'uiActivityLogsPage',
  'Activity Logs Filter Modal',
  ['types', 'activities', 'dateRange'],
);
export const ActivityLogsFilterModalActions = uiActivityLogsPageFeature.actions;

export interface ResidentsFilters {
  status: LookupId<'residentStatuses'> | '';
  /** "any", or the id of a group. */
  residentGroupId: string;
}
export const RESIDENTS_FILTER_DEFAULTS: ResidentsFilters = { status: 'active', residentGroupId: 'any' };
/**
 * The empty list of names means that the change event has no queryParams, so mirrorFilters passes
 * over it and this filter stays out of the URL.
 */
export const uiResidentsFilterFeature = createPageFilter<ResidentsFilters, ResidentsFilters>(
  'uiResidentsFilter',
  'Residents Filter Component',
  [],
  RESIDENTS_FILTER_DEFAULTS,
);
export const ResidentsFilterComponentActions = uiResidentsFilterFeature.actions;

/**
 * A new slice does not join this list by itself; it has to be added by hand.
 */
export const pageFilterFeatures = [
  uiActivityLogsPageFeature,
  uiCarListPageFeature,
  uiEventListPageFeature,
  uiMarSummaryPageFeature,
  uiMedicationListPageFeature,
  uiMedicationOrdersListPageFeature,
  uiMedicationReceivingPageFeature,
  uiPrnMarListPageFeature,
  uiResidentsFilterFeature,
  uiRoutineMarListPageFeature,
  uiShiftNotesPageFeature,
];

/* Filters to begin with, for a list that must not show everything at first. At present, all of them do. */
const past = (ft: FacilityTime, days: 30 | 60) => normalizeDateRangeFilter(null, ft, `past${days}Days`);

/**
 * A function and not a constant, since the range is worked out from the facility's time at the
 * moment of the call.
 */
export const defaultMarSummaryFilters = (ft: FacilityTime): MarSummaryFilters => ({
  statuses: ['active'],
  dateRange: past(ft, 30),
});
/**
 * Names the three types one by one, so a type added to the interface is not part of the default
 * until it is added here. The range is 60 days, twice that of the other two defaults.
 */
export const defaultEventListFilters = (ft: FacilityTime): EventListFilters => ({
  types: ['medical-event', 'appointment', 'incident-report'],
  medicalEventTypes: ['hospital', 'emergency', 'procedure', 'accident', 'visit'],
  dateRange: past(ft, 60),
});
/**
 * A caller can pass activity ids to begin with; without them the list is empty.
 */
export const defaultActivityLogsFilters = (
  ft: FacilityTime,
  activities: readonly string[] = [],
): ActivityLogsFilters => ({
  types: ['activity', 'outing'],
  activities,
  dateRange: past(ft, 30),
});
