import type { DateRangeFilterValue } from '../../core/time/date-range-filter';
import type { DateRangePresetId } from '../../core/time/date-ranges';
import type { Option } from '../controls/option';

interface Section<Filters> {
  /** Heading of the filter: "Filter by Status" */
  title?: string;
  /** Shows the filter only for some values of the others. */
  visibleWhen?: (filters: Filters) => boolean;
  /** "Reset" doesn't change this filter. */
  isKept?: boolean;
}
interface Choice<Value> {
  /** A function if the options may still be loading. */
  options: readonly Option<Value>[] | (() => readonly Option<Value>[]);
  /** Shown if there are none: "No behaviors found" */
  noOptionsText?: string;
  /** Label of the select field, if there are too many options to list them all: "Group" */
  label?: string;
}
interface Range {
  /** The page's default range. */
  defaultPreset?: DateRangePresetId;
  includePresets?: readonly DateRangePresetId[];
  excludePresets?: readonly DateRangePresetId[];
}

/** The control of a filter depends on the type of its value. */
type Way<Value> = [Value] extends [DateRangeFilterValue]
  ? Range
  : [Value] extends [boolean]
    ? { check: string }
    : [Value] extends [readonly (infer Id)[]]
      ? Choice<Id>
      : [Value] extends [Readonly<Record<infer Id, boolean>>]
        ? Choice<Id>
        : Choice<Value>;

/**
 * The filters of a page in their order. The type of a filter determines its control: checkboxes for several ids, a list
 * for a single one, a checkbox for a yes or no, and a date range control.
 */
export type FilterSections<Filters> = {
  readonly [Name in keyof Filters]?: Section<Filters> & Way<Filters[Name]>;
};

export interface FilterQuestion<Filters> {
  title?: string;
  sections: FilterSections<Filters>;
  /** The current values. */
  filters: Filters;
  /** With defaults, modified filters are marked, and all can be reset. */
  defaults?: Filters;
  /** Label of the submit button. */
  submitText?: string;
}
