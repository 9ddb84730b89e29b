import { booleanAttribute, Component, computed, effect, input, model, output, untracked } from '@angular/core';
import { VrmChoiceRows } from './choice-rows';
import { VrmFieldNote } from './field';
import { RecordChoice } from './record-choice';

/**
 * Selects one record from a list. A choice that the filter hides is removed, because the user could no longer see it;
 * with `[restrictToFiltered]="false"` it stays, and is listed first.
 */
@Component({
  selector: 'vrm-radio-group',
  imports: [VrmChoiceRows, VrmFieldNote],
  template: `
    <vrm-choice-rows [of]="this" type="radio" (picked)="report($event)" />
    <vrm-field-note [of]="this" />
  `,
  styleUrl: './choice.css',
})
export class VrmRadioGroupControl<T = any> extends RecordChoice<T, any> {
  readonly value = model<any>(null);
  override readonly restrictToFiltered = input(true, { transform: booleanAttribute });
  readonly chosen = computed(() => (this.value() == null ? [] : [this.value()]));
  readonly vrmChange = output<{ value: unknown; item: T | null }>();

  constructor() {
    super();
    effect(() => {
      const offered = this.restrictToFiltered() ? this.shownValues() : [];
      if (offered.length) untracked(() => this.value() != null && !offered.includes(this.value()) && this.report(null));
    });
  }

  protected report(item: T | null) {
    this.latest = item ? [this.heldOf(item)] : [];
    this.value.set(this.latest[0] ?? null);
    this.vrmChange.emit({ value: this.value(), item });
  }
}
