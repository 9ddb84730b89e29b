import { computed, inject, linkedSignal, untracked } from '@angular/core';
import { disabled, FieldTree, form } from '@angular/forms/signals';
import { isEqual } from '../../core/helpers/is-equal';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { applyValidation } from './validation';
import { withDependentValues } from './dependent-values';
import { isField, Items, KeyedField } from './fields';
import { merged } from './merge';
import { cleaned, differences, Values, valuesOf } from './values';

interface DraftOptions<T> {
  /** Values that somebody else proposes. They fill the form as if the user had typed them. */
  proposed?: () => Partial<T> | undefined;
  /** Makes the form read-only. */
  locked?: () => boolean;
  /** Several people fill in the same record: also their changes to one list or address are kept. Tell what is `sent`. */
  hasManyAuthors?: true;
}

/** The state of a form while a record is edited. Create it in an injection context. */
export class Draft<T extends object> {
  private readonly minute = inject(FacilityTimeService).minute;
  private readonly fields: ReadonlyMap<string, KeyedField>;
  private saving: Values = {};
  private theirs: Values = {};
  /** Fields that show the current time, because there is no other. */
  private readonly clocks = computed(() =>
    this.items.flatMap((item) => (isField(item) && item.now && !this.stored()[item.key as keyof T] ? item.key : [])),
  );
  /** What the form shows where the user has changed nothing. */
  readonly start = computed(() => {
    const times = this.clocks().map((key) => [key, new Date(this.minute()).toISOString()]);
    return this.settled(
      valuesOf(this.items, { ...this.stored(), ...Object.fromEntries(times), ...this.options.proposed?.() }),
    );
  });
  /**
   * When the record changes on the server, fields that the user hasn't changed are updated. Of others, the changes of both
   * are kept as far as they go together.
   */
  private readonly values = linkedSignal<Values, Values>({
    source: this.start,
    computation: (start, before) => {
      if (!before) return start;
      const next = Object.entries(start).map(([key, value]) => {
        const mine = before.value[key];
        const earlier = before.source[key];
        // the user's own answer may have come back, and they have typed on
        const isOwn = isEqual(mine, earlier) || isEqual(value, this.saving[key]);
        if (isOwn) delete this.theirs[key];
        if (isEqual(mine, earlier)) return [key, isEqual(mine, value) ? mine : value];
        if (isOwn || isEqual(value, earlier)) return [key, mine];
        const both = merged(this.fields.get(key)!, [mine, earlier, value], this.options.hasManyAuthors);
        if (!isEqual(both.value, both.theirs)) this.theirs[key] = both.theirs;
        return [key, both.value];
      });
      return this.settled(Object.fromEntries(next));
    },
  });

  /** The fields and their states, to bind controls to. */
  readonly tree: FieldTree<Values>;
  readonly record = computed(() => cleaned(this.items, this.values()) as T);
  /** The fields that differ from the stored record. */
  readonly changes = computed(() => differences(this.items, this.record(), this.stored()) as Partial<T>);
  /** Times that the user has left as they were, so that the server sets them. */
  readonly untouchedTimes = computed(() => this.clocks().filter((key) => this.values()[key] === this.start()[key]));
  /** What leaving would lose. Unlike `changes`, this has no defaults that fill in what is missing. */
  readonly edited = computed(
    () => differences(this.items, this.record(), cleaned(this.items, this.start())) as Partial<T>,
  );
  readonly hasChanged = computed(() => Object.keys(this.edited()).length > 0);

  constructor(
    private readonly items: Items<T>,
    private readonly stored: () => Partial<T>,
    private readonly options: DraftOptions<T> = {},
  ) {
    const { values } = this;
    this.fields = new Map(items.filter(isField).map((field) => [field.key, field]));
    const write = values.set;
    values.set = (next) => write(withDependentValues(items, next, untracked(values)));
    values.update = (change) => values.set(change(untracked(values)));
    this.tree = form(values, (path) => {
      disabled(path, { when: () => options.locked?.() ?? false });
      applyValidation(items, path, this.start);
    });
  }

  /** The record as others have saved it where the user has written something else, and would replace it. */
  get others() {
    return { ...this.record(), ...this.theirs } as T;
  }

  /** Call it when the record is sent: what comes back of it is not a change by others. */
  sent() {
    this.saving = valuesOf(this.items, this.record());
  }

  /** Sets fields on behalf of the user. */
  set(answers: Partial<T>) {
    this.values.update((values) => ({ ...values, ...answers }));
  }

  /** Resets fields to their stored values. */
  reset(...keys: (keyof T & string)[]) {
    const start = untracked(this.start);
    this.set(Object.fromEntries(keys.map((key) => [key, start[key]])) as Partial<T>);
  }

  /** Shows all errors and focuses the first one. */
  goToFirstError() {
    this.tree().markAsTouched();
    this.tree().errorSummary()[0]?.fieldTree().focusBoundControl();
    document.activeElement?.scrollIntoView?.({ block: 'center' });
  }

  private settled(values: Values) {
    return withDependentValues(this.items, values, values);
  }
}
