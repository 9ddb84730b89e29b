import type { DateRangeFilterValue } from '../../core/time/date-range-filter';
import type { DateRangePresetId } from '../../core/time/date-ranges';
import type { Option } from '../controls/option';

interface Section<Filters> {
  /** Its heading: "Filter by Status" */
  title?: string;
  /** Whether it makes sense beside what is chosen in the others. */
  visibleWhen?: (filters: Filters) => boolean;
  /** Setting all back leaves it as it is. */
  isKept?: boolean;
}
interface Choice<Value> {
  /** As a function where they may still be on their way. */
  options: readonly Option<Value>[] | (() => readonly Option<Value>[]);
  /** Of the field, where the choices are too many to stand there: "Group" */
  label?: string;
}
interface Range {
  /** Which days are offered first where the user goes back to a named range: the page's own default. */
  defaultPreset?: DateRangePresetId;
  includePresets?: readonly DateRangePresetId[];
  excludePresets?: readonly DateRangePresetId[];
}

/** How a filter is chosen follows from what it holds. */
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
 * The filters that a page offers, in their order. Several ids are ticked, one is picked from a list, a yes or no is a
 * box, and a range of dates has its own control.
 */
export type FilterSections<Filters> = {
  readonly [Name in keyof Filters]?: Section<Filters> & Way<Filters[Name]>;
};

export interface FilterQuestion<Filters> {
  title?: string;
  sections: FilterSections<Filters>;
  /** What is in force. */
  filters: Filters;
  /** With them, each filter says when it is modified, and all can be set back. */
  defaults?: Filters;
  /** What the button says. */
  submitText?: string;
}
