import { computed, inject, linkedSignal, signal, untracked } from '@angular/core';
import { disabled, FieldTree, form } from '@angular/forms/signals';
import { v4 as uuid } from 'uuid';
import { isEqual } from '../../core/helpers/is-equal';
import { isSame, merged, type Settle } from '../../core/helpers/merged';
import { without } from '../../core/helpers/without';
import { isUnsure, now } from '../../core/time/clock';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { applyValidation, below } from './validation';
import { withDependentValues } from './dependent-values';
import { caughtUp } from './emptied';
import { isField, Items } from './fields';
import { openRivals, Rival, withValueAt } from './rivals';
import { cleaned, differences, storedIn, Values, valuesOf, withNewIds, withoutHidden, withStoredTimes } from './values';

interface DraftOptions<T> {
  /** Values that somebody else proposes. They fill the form as if the user had typed them. */
  proposed?: () => Partial<T> | undefined;
  /** Makes fields read-only. */
  locked?: (key: string) => boolean;
}

/** The state of a form while a record is edited. Create it in an injection context. */
export class Draft<T extends object> {
  private readonly ft = inject(FacilityTimeService);
  /** What is on its way to the server, or may have arrived there. */
  private sending: Values = {};
  /** By field. */
  private readonly rivals = new Map<string, readonly Rival[]>();
  /** Fields that show the current time, or that of opening the form, because there is no other. */
  private readonly clocks = computed(() =>
    this.items.filter(isField).filter((field) => field.now && !this.stored()[field.key as keyof T]),
  );
  /** When the form was opened. A device that has slept knows the time only once the server has told it. */
  private readonly opened = linkedSignal<number, { time: number; isSure: boolean }>({
    source: this.ft.minute,
    computation: (time, before) => (before?.value.isSure ? before.value : { time, isSure: !isUnsure() }),
  });
  /** When the user first tried to save, if the server never got it. */
  private readonly tried = signal<number | undefined>(undefined);
  /** Times that the user has chosen. They no longer follow the clock. */
  private readonly chosen = signal<readonly string[]>([]);
  /** When the user first changed something. */
  private readonly begun = signal<number | undefined>(undefined);
  /** What the form shows where the user has changed nothing. */
  readonly start = computed(() => {
    const times = this.clocks().map(({ key, now }) => {
      const fixed = now === 'opening' ? this.opened().time : now === 'entry' ? this.begun() : undefined;
      const time = fixed ?? this.tried() ?? this.ft.minute();
      return [key, new Date(time).toISOString()];
    });
    return this.settled(
      valuesOf(this.items, { ...this.stored(), ...Object.fromEntries(times), ...this.options.proposed?.() }),
    );
  });
  /**
   * When the record changes on the server, the form keeps what its user has changed, and takes over the rest: whole fields,
   * and parts of lists and of values with several parts.
   */
  private readonly values = linkedSignal<Values, Values>({
    source: this.start,
    computation: (start, before) => {
      if (!before) return start;
      const next = Object.entries(start).map(([key, now]) => [
        key,
        this.followed(key, before.value[key], before.source[key], now),
      ]);
      // with what wrong taps have emptied
      return this.settled({ ...caughtUp(before.value, before.source, start), ...Object.fromEntries(next) });
    },
  });

  /** Sets values that nobody has typed. */
  private readonly write: (values: Values) => void;

  /** The fields and their states, to bind controls to. */
  readonly tree: FieldTree<Values>;
  readonly record = computed(() => this.toSave(this.values()) as T);
  /** The fields that differ from the stored record. */
  readonly changes = computed(() => differences(this.items, this.record(), this.stored()) as Partial<T>);
  /** Times that the user has left as they were, so that the server sets them. */
  readonly untouchedTimes = computed(() =>
    this.clocks()
      .filter(({ now }) => now === true || (now === 'entry' && !this.begun()))
      .filter(({ key }) => !this.tried() && !this.chosen().includes(key))
      .map(({ key }) => key),
  );
  /** What leaving would lose. Unlike `changes`, this has no defaults that fill in what is missing. */
  readonly edited = computed(() => differences(this.items, this.record(), this.toSave(this.start())) as Partial<T>);
  readonly hasChanged = computed(() => Object.keys(this.edited()).length > 0);

  constructor(
    private readonly items: Items<T>,
    private readonly stored: () => Partial<T>,
    private readonly options: DraftOptions<T> = {},
  ) {
    const { values } = this;
    this.write = values.set;
    values.set = (next) => {
      const before = untracked(values);
      const shown = (time: string) => this.ft.convertDateTime(time).toFormat('yyyy-MM-dd HH:mm');
      const after = withStoredTimes(items, withDependentValues(items, next, before), untracked(stored), shown);
      const times = items.filter(isField).filter(({ key, now }) => now && next[key] !== before[key]);
      if (times.length) this.chosen.update((all) => [...all, ...times.map(({ key }) => key)]);
      this.write(after);
      // a device that has slept doesn't know the time yet
      if (!untracked(this.begun) && !isUnsure() && untracked(this.hasChanged)) this.begun.set(now());
    };
    values.update = (change) => values.set(change(untracked(values)));
    this.tree = form(values, (path) => {
      const { locked } = options;
      if (locked) for (const { key } of items.filter(isField)) disabled(below(path, key), { when: () => locked(key) });
      applyValidation(items, path, { stored: this.start, zone: () => this.ft.timezone });
    });
  }

  /** What others have saved where the user has written something else, and would replace it. */
  readonly replaced = computed(() => {
    const values = this.values();
    return openRivals([...this.rivals.values()].flat(), values);
  });

  /** The record as others have saved it in these places. */
  get others(): T {
    return this.replaced().reduce((record, { path, theirs }) => withValueAt(record, path, theirs), this.record());
  }

  /** The stored values of some fields, as the form last took them over: the server merges with them. */
  was(changes: Partial<T>) {
    return storedIn(this.items, untracked(this.stored), Object.keys(changes)) as Partial<T>;
  }

  /** Call it before the record, or a part of it, is sent. What comes back of it is then not taken for a change by others. */
  sends(values?: Partial<T>) {
    const now = untracked(this.values);
    if (!values) this.values.set(withNewIds(this.items, now, uuid));
    this.sending = { ...this.sending, ...(values ?? this.asSaved(withoutHidden(this.items, untracked(this.values)))) };
  }

  /**
   * Call it when the server has saved, and the stored record shows it. Fields that the user has not changed since then follow
   * the record again.
   */
  saved(...keys: string[]) {
    const [start, values] = [untracked(this.start), untracked(this.values)];
    const arrived = Object.entries(this.sending).filter(([key]) => !keys.length || keys.includes(key));
    for (const [key] of arrived) this.rivals.delete(key);
    const now = arrived.map(([key, sent]) => [key, this.followed(key, values[key], sent, start[key])]);
    this.refused(...arrived.map(([key]) => key));
    this.write(this.settled({ ...values, ...Object.fromEntries(now) }));
  }

  /** Call it when the server has refused, so that nothing will come back. */
  refused(...keys: string[]) {
    const gone = keys.length ? keys : Object.keys(this.sending);
    this.sending = without(this.sending, ...gone);
  }

  /**
   * Call it when the server never got what the user wanted to save. They did it then, however long the connection is gone:
   * times that nobody has chosen stay as they are now.
   */
  notSent() {
    // a device that has slept since it was connected doesn't know the time
    if (!isUnsure()) this.tried.update((time) => time ?? this.ft.minute());
  }

  /** Call it when the user says that it happens now: the field follows the clock again. */
  followClock(key: keyof T & string) {
    this.tried.set(undefined);
    this.reset(key);
  }

  /** Sets fields on behalf of the user. */
  set(answers: Partial<T>) {
    this.values.update((values) => ({ ...values, ...answers }));
  }

  /** Resets fields to their stored values. */
  reset(...keys: (keyof T & string)[]) {
    this.refused(...keys);
    const start = untracked(this.start);
    this.set(Object.fromEntries(keys.map((key) => [key, start[key]])) as Partial<T>);
    this.chosen.update((all) => all.filter((one) => !keys.some((key) => key === one)));
  }

  /** Shows errors and focuses the first one. */
  goToFirstError(errors = this.tree().errorSummary()) {
    for (const { fieldTree } of errors) (fieldTree as FieldTree<unknown>)().markAsTouched();
    errors[0]?.fieldTree().focusBoundControl();
    document.activeElement?.scrollIntoView?.({ block: 'center' });
  }

  /** The value of a field after the record has changed from `was` to `now`. */
  private followed(key: string, typed: unknown, was: unknown, now: unknown) {
    if (isEqual(was, now)) return typed;
    // a clock that goes on is no colleague
    if (untracked(this.clocks).some((field) => field.key === key))
      return untracked(this.chosen).includes(key) ? typed : now;
    const sent = this.sending[key];
    const isSaved = key in this.sending && isEqual(merged(was, sent, now, undefined, [key]), now);
    // after their own change has arrived, the user may have taken it back
    const earlier = isSaved ? sent : was;
    // from now on, the same value can only come from a colleague
    if (isSaved) this.sending = without(this.sending, key);
    // a space at the end is no change
    const clean = this.asSaved({ [key]: typed })[key];
    const mine = isEqual(clean, earlier) ? earlier : typed;
    const found: Rival[] = [];
    const settle: Settle = ({ sent: own, stored: theirs }, path) => {
      found.push({ path, theirs });
      return own;
    };
    const isWhole = this.items.some((item) => isField(item) && item.key === key && item.isWhole);
    const isRival = isWhole && ![earlier, now].some((one) => isSame(one, mine)) && !isSame(earlier, now);
    const result = isRival
      ? settle({ was: earlier, sent: mine, stored: now }, [key])
      : merged(earlier, mine, now, settle, [key]);
    const isKnown = ({ path }: Rival) => found.some((rival) => isEqual(rival.path, path));
    const before = isSaved ? [] : (this.rivals.get(key) ?? []);
    this.rivals.set(key, [...before.filter((rival) => !isKnown(rival)), ...found]);
    const value = withTracking(result, typed);
    return [typed, clean].some((one) => isEqual(value, one)) ? typed : value;
  }

  private toSave(values: Values) {
    return cleaned(this.items, withoutHidden(this.items, values));
  }

  /** Values as the form will show them once they are saved. */
  private asSaved(values: Values) {
    const items = this.items.filter((item) => isField(item) && item.key in values);
    return valuesOf(items, cleaned(items, values));
  }

  private settled(values: Values) {
    return withDependentValues(this.items, values, values);
  }
}

/** Angular recognizes rows by keys of its own, which have to stay with them: otherwise the field with the focus is lost. */
function withTracking(rows: unknown, mine: unknown) {
  if (!Array.isArray(rows) || !Array.isArray(mine)) return rows;
  return rows.map((row) => {
    const own = row?.id && mine.find(({ id }) => id === row.id);
    return own ? { ...own, ...row } : row;
  });
}
