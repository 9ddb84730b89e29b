/*
 * Lets the user pick several records by ticking rows or "Select All". Both ways compute a new list
 * of values and pass it on to be stored and announced with what was added and removed. Separately,
 * an effect can take out choices that the current filter hides, and this changes the value without
 * that announcement.
 */
import { Component, computed, effect, input, model, output, untracked } from '@angular/core';
import { VrmChoiceRows } from './choice-rows';
import { VrmFieldNote } from './field';
import { RecordChoice } from './record-choice';

/** Selects any number of records from a list. The value keeps the order in which they were chosen. */
@Component({
  selector: 'vrm-checkbox-group',
  imports: [VrmChoiceRows, VrmFieldNote],
  template: `
    <vrm-choice-rows [of]="this" type="checkbox" (picked)="toggle(heldOf($event))">
      @if (!short()) {
        <div class="all">
          <span class="line" role="status">{{ chosen().length ? chosen().length + ' selected' : '' }}</span>
          @if (shown().length) {
            <label class="line">
              <input
                type="checkbox"
                [checked]="allChosen()"
                [indeterminate]="!!chosen().length && !allChosen()"
                (change)="chooseAll()"
              />
              Select All
            </label>
          }
        </div>
      }
    </vrm-choice-rows>
    <vrm-field-note [of]="this" />
  `,
  styleUrl: './choice.css',
})
export class VrmCheckboxGroupControl<T = any> extends RecordChoice<T, any[] | null> {
  readonly value = model<any[] | null>([]);
  /** For a few options: hides the count and "Select All". */
  readonly short = input(false);
  readonly vrmChange = output<{ added: unknown[]; removed: unknown[]; value: unknown[] }>();

  readonly chosen = computed(() => this.value() ?? []);
  /**
   * True for an empty list too, but the template offers "Select All" only if rows are shown.
   */
  protected readonly allChosen = computed(() => this.shownValues().every((value) => this.chosen().includes(value)));

  constructor() {
    super();
    effect(() => {
      if (!this.restrictToFiltered()) return;
      // what is not in the list at all may still be on its way
      const shown = new Set(this.shown());
      const hidden = this.list().filter((record) => !shown.has(record));
      // Untracked, because `drop` reads the value: otherwise the effect would run again after
      // every tick, not just when the list or the filter changes.
      untracked(() => this.drop(hidden.map((record) => this.heldOf(record))));
    });
  }

  protected toggle(value: unknown) {
    const before = this.chosen();
    this.report(before.includes(value) ? before.filter((other) => other !== value) : [...before, value]);
  }

  protected chooseAll() {
    const shown = this.shownValues();
    // Choices that are not shown survive both ways. With [7, 2] chosen and 2 and 3 shown, the
    // first tap gives [7, 2, 3] and the second gives [7].
    const others = this.chosen().filter((value) => !shown.includes(value));
    this.report(this.allChosen() ? others : [...others, ...shown]);
  }

  private drop(hidden: readonly unknown[]) {
    const kept = this.chosen().filter((value) => !hidden.includes(value));
    // `filter` always returns a new array, so the value is set only if something was really
    // dropped.
    if (kept.length < this.chosen().length) this.value.set(kept);
  }

  private report(value: unknown[]) {
    // Must be read before the value is set. Afterwards `chosen` would already be the new list, and
    // nothing would count as added or removed.
    const before = this.chosen();
    this.latest = value;
    this.value.set(value);
    this.vrmChange.emit({
      added: value.filter((one) => !before.includes(one)),
      removed: before.filter((one) => !value.includes(one)),
      value,
    });
  }
}
