/*
 * Builds the configuration that a new report template starts from, a tree of reports, sections and
 * options, and declares the types of that tree. Small factories such as `config` and `checkbox`
 * fill in the usual values, and `defaultResidentReportConfigs` puts the results in order. The tree
 * is built anew on each call, so changing one template leaves the next one untouched. Saved
 * templates are matched to it by id, so an id works as a storage key, while a name can be
 * reworded.
 */
import { lookups } from '../../../core/lookups/lookups';
import { StateConfig, stateConfigOf, stateLabel } from '../../../core/states/state-configs';
import type { StoredDateRange } from '../../../core/time/date-range-filter';

export interface CheckboxOption {
  id: string;
  name: string;
  type: 'checkbox';
  isChecked: boolean;
}
export interface ChecklistOption {
  id: string;
  name: string;
  type: 'checklist';
  options: CheckboxOption[];
}
export interface ValueOption {
  id: string;
  name: string;
  type: 'value';
  value: StoredDateRange;
}
/**
 * `type` tells the three apart. A new kind also needs a branch in `flattenReportOptions` and in
 * `mergeOption`, which otherwise log a warning.
 */
export type ResidentReportOption = CheckboxOption | ChecklistOption | ValueOption;

/** One report of a template, or a section of a report: whether it prints, and how. */
export interface ResidentReportConfig {
  id: string;
  name: string;
  isActive: boolean;
  options?: ResidentReportOption[];
  subReports?: ResidentReportConfig[];
}

/**
 * Checked unless told otherwise, which also holds for the boxes of a checklist.
 */
const checkbox = (id: string, name: string, isChecked = true): CheckboxOption => ({
  id,
  name,
  isChecked,
  type: 'checkbox',
});
/**
 * Ids become strings because saved values are looked up by object key: a lookup id of 3 is stored
 * under "3".
 */
const checklist = (id: string, name: string, boxes: readonly { id: string | number; name: string }[]) =>
  ({ id, name, type: 'checklist', options: boxes.map((box) => checkbox(String(box.id), box.name)) }) as const;
/**
 * A preset leaves the dates null; `ResidentReportConfigVM` works them out when the template is
 * opened.
 */
const dateRange = (): ValueOption => ({
  id: 'dateRange',
  name: 'Date Range',
  type: 'value',
  value: { type: 'preset', preset: 'past30Days', year: null, startDate: null, endDate: null },
});
const simplified = () => checkbox('showSimplified', 'Simplified View');

/**
 * Leaves out `id` and `name`, so the spread in `config` can replace the flag but not the identity.
 */
type More = Partial<Pick<ResidentReportConfig, 'isActive' | 'options' | 'subReports'>>;
const config = (id: string, name: string, more: More = {}): ResidentReportConfig => ({
  id,
  name,
  isActive: false,
  ...more,
});
const on = { isActive: true };
/**
 * Sections come out switched off, in the order in which the names are written.
 */
const sections = (names: Record<string, string>) => Object.entries(names).map(([id, name]) => config(id, name));

/** All reports as a new template has them. The facility's state names the administration record. */
export function defaultResidentReportConfigs(state: StateConfig = stateConfigOf(null)): ResidentReportConfig[] {
  // The date range always comes first, before options such as the simplified view.
  const dated = (id: string, name: string, subReports?: ResidentReportConfig[], ...options: ResidentReportOption[]) =>
    config(id, name, { options: [dateRange(), ...options], ...(subReports && { subReports }) });
  const eventTypes = lookups.medicalEventTypes.filter(({ filterOptions }) => filterOptions.isVisible);
  return [
    config('facesheet', 'Facesheet', {
      ...on,
      subReports: sections({
        bio: 'Biography',
        capabilities: 'Capabilities',
        medicalServices: 'Medical Services',
        insuranceInfo: 'Insurances Information',
        groups: 'Groups',
        diagnoses: 'Diagnoses',
        allergies: 'Allergies',
        medicalHistory: 'Medical History',
        familyAndFriends: 'Family and Friends',
        medicalProfessionals: 'Medical Professionals',
        diets: 'Diets',
      }),
    }),
    dated('centrallyStored', 'Centrally Stored'),
    config('medicationList', 'Medication List'),
    dated('prn', 'PRN Report'),
    dated(
      'mar',
      `${stateLabel(state, 'mar', 'abbreviation')} Report`,
      [config('omittedTable', 'Omitted Table', on)],
      simplified(),
    ),
    dated('manualMedSheet', 'Manual Med Sheet', [
      config('routineManualMeds', 'Routine Meds', { ...on, options: [simplified()] }),
      config('prnManualMeds', 'PRNs', { options: [simplified()] }),
    ]),
    dated('car', 'CAR Report'),
    dated('events', 'Events Report', [
      config('appointments', 'Appointments'),
      config('medicalEvents', 'Medical Events', { options: [checklist('types', 'Event Types', eventTypes)] }),
      config('incidentReports', 'Incident Reports'),
    ]),
    dated(
      'logs',
      'Log Report',
      lookups.logDetails.map(({ id, name }) => config(id, name, id === 'activity' ? activities() : {})),
    ),
    dated('narcoticCount', 'Narcotic Count'),
    dated('destructions', 'Medication Destructions'),
  ];
}

/**
 * A function, so that each tree gets its own checkbox objects. The two sections start on although
 * the log type around them starts as the caller's other reports do, by `more`: off.
 */
const activities = (): More => ({
  options: [checklist('activityTypes', 'Activity Types', lookups.activityTypes)],
  subReports: [config('activitySummary', 'Activity Summary', on), config('activityDetails', 'Activity Details', on)],
});
