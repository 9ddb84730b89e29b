/*
 * Turns saved or default report configurations into the objects that screens and printing work
 * with, and back into what is saved. `ResidentReportVM` merges the saved configs with the defaults
 * of the facility's state, then wraps each result in a `ResidentReportConfigVM`, which wraps its
 * own sections in turn. The wrappers can be changed in place, and `getConfigsForValue` flattens
 * whatever they hold at that moment.
 */
import type { StateConfig } from '../../../core/states/state-configs';
import { DateRangeFilterValue, normalizeDateRangeFilter } from '../../../core/time/date-range-filter';
import type { FacilityTime } from '../../../core/time/facility-time';
import type { ResidentReport } from '../../../data/entities/records';
import { defaultResidentReportConfigs, ResidentReportConfig, ResidentReportOption } from './report-configs';
import { flattenReportConfigs, flattenReportOptions, mergeReportConfigs } from './stored-configs';

interface Surroundings {
  ft: FacilityTime;
  stateConfig: StateConfig;
}

/** One report of a template. Its date range is that of today: "past 30 days" ends today, whenever it was saved. */
export class ResidentReportConfigVM implements ResidentReportConfig {
  readonly id: string;
  name: string;
  isActive: boolean;
  options?: ResidentReportOption[];
  subReports?: ResidentReportConfigVM[];

  constructor({ residentReportConfig, ft }: { residentReportConfig: ResidentReportConfig; ft: FacilityTime }) {
    const { id, name, isActive, options, subReports } = residentReportConfig;
    this.id = id;
    this.name = name;
    this.isActive = isActive;
    // A stored range becomes actual days here, so later readers of `dateRange` need no facility
    // time. Checkboxes and checklists stay the same objects that were passed in.
    this.options = options?.map((option) =>
      option.type === 'value' ? { ...option, value: normalizeDateRangeFilter(option.value, ft) } : option,
    );
    this.subReports = subReports?.map((one) => new ResidentReportConfigVM({ residentReportConfig: one, ft }));
  }

  /**
   * Rebuilt on every read, and undefined for a report without options.
   */
  get optionsById() {
    return this.options && Object.fromEntries(this.options.map((option) => [option.id, option]));
  }

  get subReportsById() {
    return this.subReports && Object.fromEntries(this.subReports.map((report) => [report.id, report]));
  }

  /** `showSimplified`, or `types.hospital` for a box of a checklist. */
  getOptionValue(path: string): any {
    // For `types.hospital`, the flattened options give `{ types: { hospital: true } }`, and the
    // two keys lead to `true`. An unknown step gives undefined instead of an error.
    return path.split('.').reduce((value, key) => value?.[key], flattenReportOptions(this.options));
  }

  get dateRange(): DateRangeFilterValue | undefined {
    return this.getOptionValue('dateRange');
  }

  /** The sections that print, in their order. */
  get activeSubReports() {
    // A report without sections gives an empty list.
    return this.subReports?.filter(({ isActive }) => isActive) ?? [];
  }
}

/** A saved template with everything that a screen shows, or a new one. */
export class ResidentReportVM {
  readonly id?: string;
  readonly name?: string;
  readonly description?: string | null;
  readonly createdAt?: string;
  configs: ResidentReportConfigVM[];
  private readonly stateConfig: StateConfig;

  constructor({ residentReport, ft, stateConfig }: Surroundings & { residentReport?: ResidentReport }) {
    // Has to come first: it also copies the stored `configs`, which are replaced below by the
    // merged ones. For a new template it copies nothing.
    Object.assign(this, residentReport);
    this.stateConfig = stateConfig;
    const merged = mergeReportConfigs(residentReport?.configs, defaultResidentReportConfigs(stateConfig)) ?? [];
    this.configs = merged.map((residentReportConfig) => new ResidentReportConfigVM({ residentReportConfig, ft }));
  }

  get configsById() {
    return Object.fromEntries(this.configs.map((config) => [config.id, config]));
  }

  /** What is saved. */
  getConfigsForValue() {
    // Uses the same state as the constructor, so "MOR Report" in Florida counts as the usual name
    // and is not saved as a custom one.
    return flattenReportConfigs(this.configs, defaultResidentReportConfigs(this.stateConfig));
  }
}
