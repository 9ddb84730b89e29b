import { booleanAttribute, Component, computed, effect, input, model, output, untracked } from '@angular/core';
import { VrmChoiceRows } from './choice-rows';
import { VrmFieldNote } from './field';
import { RecordChoice } from './record-choice';

/** Selects any number of records from a list. The value keeps the order in which they were chosen. */
@Component({
  selector: 'vrm-checkbox-group',
  imports: [VrmChoiceRows, VrmFieldNote],
  template: `
    <vrm-choice-rows [of]="this" type="checkbox" [chosen]="chosen()" (picked)="toggle(heldOf($event))">
      @if (!short()) {
        <div class="all">
          <span class="line" role="status">{{ chosen().length ? chosen().length + ' selected' : '' }}</span>
          <label class="line">
            <input
              type="checkbox"
              [checked]="allChosen()"
              [indeterminate]="!!chosen().length && !allChosen()"
              (change)="chooseAll()"
            />
            Select All
          </label>
        </div>
      }
    </vrm-choice-rows>
    <vrm-field-note [of]="this" />
  `,
  styleUrl: './choice.css',
})
export class VrmCheckboxGroupControl<T = any> extends RecordChoice<T, any[] | null> {
  readonly value = model<any[] | null>([]);
  /** Removes choices that the filter hides. */
  readonly restrictToFiltered = input(false, { transform: booleanAttribute });
  /** For a few options: hides the count and "Select All". */
  readonly short = input(false);
  readonly vrmChange = output<{ added: unknown[]; removed: unknown[]; value: unknown[] }>();

  protected readonly chosen = computed(() => this.value() ?? []);
  private readonly isRestricted = computed(() => this.restrictToFiltered() && !!this.filter());
  private readonly possible = computed(() =>
    this.isRestricted() ? this.shownValues() : this.list().map((record) => this.heldOf(record)),
  );
  protected readonly allChosen = computed(() => this.chosen().length === this.possible().length);

  constructor() {
    super();
    effect(() => {
      const possible = this.isRestricted() ? this.possible() : undefined;
      if (possible) untracked(() => this.keepOnly(possible));
    });
  }

  protected toggle(value: unknown) {
    const before = this.chosen();
    this.report(before.includes(value) ? before.filter((other) => other !== value) : [...before, value]);
  }

  protected chooseAll() {
    this.report(this.allChosen() ? [] : [...this.possible()]);
  }

  private keepOnly(possible: readonly unknown[]) {
    const kept = this.chosen().filter((value) => possible.includes(value));
    if (kept.length < this.chosen().length) this.value.set(kept);
  }

  private report(value: unknown[]) {
    const before = this.chosen();
    this.value.set(value);
    this.vrmChange.emit({
      added: value.filter((one) => !before.includes(one)),
      removed: before.filter((one) => !value.includes(one)),
      value,
    });
  }
}
