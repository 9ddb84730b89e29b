/*
 * Turns the sections of a page's filters into a list of controls, and collects the answers in a
 * copy until they are submitted. Each choice replaces that copy, from which the offered sections,
 * their marks and the possibility of a reset are computed again. Submitting closes the popover
 * with the whole copy, including filters that have no section or are hidden at the moment.
 */
import { Component, computed, inject, input, linkedSignal, viewChild } from '@angular/core';
import { FilterSet, isModified } from '../../core/filters/merge-filters';
import { VrmCheckInput } from '../controls/check-input';
import { VrmCheckboxGroupControl } from '../controls/checkbox-group';
import type { Option } from '../controls/option';
import { VrmRadioGroupControl } from '../controls/radio-group';
import { VrmSelect } from '../controls/select';
import { VerimoModal } from '../overlay/verimo-modal';
import { VrmDateRangePickerControl } from './date-range-control';
import type { FilterSections } from './filter-sections';

/** Longer lists of options are collapsed at first. */
const LONG = 6;

type Kind = 'range' | 'check' | 'ticks' | 'map' | 'select' | 'radio';
interface AnySection {
  title?: string;
  visibleWhen?: (filters: FilterSet) => boolean;
  isKept?: boolean;
  check?: string;
  options?: readonly Option[];
  noOptionsText?: string;
  label?: string;
  defaultPreset?: any;
  includePresets?: any;
  excludePresets?: any;
}
type ToldSection = Omit<AnySection, 'options'> & {
  options?: readonly Option[] | (() => readonly Option[]);
};

/**
 * The order of the tests matters: a check has no options either, so it must be recognized before a
 * range. Among single values the number of options decides: 6 are still a radio group, 7 become a
 * select field.
 */
function kindOf({ check, options }: AnySection, value: unknown): Kind {
  if (check) return 'check';
  if (!options) return 'range';
  if (Array.isArray(value)) return 'ticks';
  if (value && typeof value === 'object') return 'map';
  return options.length > LONG ? 'select' : 'radio';
}

/** The form inside `FilterPopover`. Filters apply only after the button is pressed. */
@Component({
  selector: 'vrm-filter-form',
  imports: [VrmCheckboxGroupControl, VrmCheckInput, VrmDateRangePickerControl, VrmRadioGroupControl, VrmSelect],
  templateUrl: './filter.form.html',
  styleUrl: './filter.form.css',
})
export default class VrmFilterForm {
  readonly title = input('');
  readonly sections = input.required<FilterSections<any>>();
  readonly filters = input.required<FilterSet>();
  readonly defaults = input<FilterSet>();
  readonly submitText = input('FILTER');

  private readonly shown = inject<VerimoModal<FilterSet>>(VerimoModal);
  private readonly range = viewChild(VrmDateRangePickerControl);
  /**
   * Starts again from the given filters if that input changes, and drops what was chosen until
   * then.
   */
  protected readonly chosen = linkedSignal(() => this.filters());

  /**
   * A function for options is called in here, so signals that it reads bring the list up to date
   * when options arrive late. The kind depends on the given value and not on the chosen one, so
   * that a choice can't turn one control into another.
   */
  protected readonly offered = computed(() => {
    const chosen = this.chosen();
    const defaults = this.defaults();
    return Object.entries(this.sections() as Readonly<Record<string, ToldSection>>)
      .map(([name, { options, ...section }]): [string, AnySection] => [
        name,
        { ...section, options: typeof options === 'function' ? options() : options },
      ])
      .filter(([, { visibleWhen }]) => !visibleWhen || visibleWhen(chosen))
      .map(([name, section]) => ({
        name,
        section,
        kind: kindOf(section, this.filters()[name]),
        value: chosen[name],
        isModified: !!defaults && isModified(chosen[name], defaults[name]),
      }));
  });
  /**
   * Looks only at sections that are visible now. A modified filter that is kept doesn't count,
   * since a reset would leave it as it is.
   */
  protected readonly canReset = computed(() =>
    this.offered().some(({ isModified, section }) => isModified && !section.isKept),
  );

  constructor() {
    this.shown.nameBy(() => this.title() || 'Filter');
  }

  protected choose(name: string, value: unknown) {
    this.chosen.update((chosen) => ({ ...chosen, [name]: value }));
  }

  protected idsIn(map: Readonly<Record<string, boolean>>) {
    return Object.keys(map).filter((id) => map[id]);
  }

  /**
   * The way back from `idsIn`: for options a and b, the ids `['b']` become `{ a: false, b: true
   * }`. Ids without an option are dropped.
   */
  protected mapOf(options: readonly Option[], ids: readonly unknown[]) {
    return Object.fromEntries(options.map(({ id }) => [id, ids.includes(id)]));
  }

  /**
   * Needs defaults, which `canReset` makes sure of: without them nothing is marked as modified.
   * Filters that have defaults but no section are reset too.
   */
  protected reset() {
    const sections = this.sections() as Readonly<Record<string, ToldSection | undefined>>;
    const back = Object.entries(this.defaults()!).filter(([name]) => !sections[name]?.isKept);
    this.chosen.update((chosen) => ({ ...chosen, ...Object.fromEntries(back) }));
  }

  /**
   * Without a date range control there is nothing to be invalid, so the form closes.
   */
  protected submit() {
    if (!this.range()?.isInvalid()) this.shown.close(this.chosen());
  }
}
