/*
 * Draws one input per amount of a dose and explains the accepted notation once an entry is wrong.
 * The shape of the dose value decides which inputs exist: `entries` pairs labels with the matching
 * children of the field tree, so typing goes straight into the form. Adding or removing an option
 * replaces the array in the form, and the inputs follow from the recomputed `entries`. The
 * medication and the unit don't alter the inputs' number, but they decide which examples are
 * shown.
 */
import { afterNextRender, Component, computed, ElementRef, inject, Injector, input } from '@angular/core';
import { FieldTree, FormField } from '@angular/forms/signals';
import { checkAmount } from '../../../core/doses/checks';
import { isOptionsDose, isRangeDose, MeasuredMedication } from '../../../core/doses/dose';
import { Measurement } from '../../../core/doses/reading';
import { ConcreteDose } from '../../../core/schemas/dose.schema';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmDoseAmountComponent } from '../public/dose-amount';

/** With an amount of each kind, as it is typed. */
const EXAMPLES = [
  ['Whole numbers: 1, 10, 100', '10'],
  ['Decimals: 0.5, 1.5, 10.5', '0.5'],
  ['One amount for each component: 5/325, 10/650', '10/650'],
] as const;

/**
 * Without a `hint`, the template falls back to a general text.
 */
interface Entry {
  label: string;
  hint?: string;
  control: FieldTree<string>;
}

/** The amounts of a dose: one value, both ends of a range, or any number of options. */
@Component({
  selector: 'vrm-dose-amounts',
  imports: [FormField, VrmDoseAmountComponent, VrmIcon],
  template: `
    @for (entry of entries(); track entry.control; let at = $index) {
      <div class="amount">
        <vrm-dose-amount
          [formField]="entry.control"
          [formId]="medication().formId"
          [hint]="entry.hint ?? 'Amount taken at one time'"
          [label]="entry.label"
          [measurementId]="measurementId()"
          [strength]="medication().strength"
          [strengthMeasurement]="medication().measurementId"
        />
        @if (hasOptions() && entries().length > 1) {
          <button type="button" class="icon-button" [attr.aria-label]="'Remove Dose ' + (at + 1)" (click)="remove(at)">
            <vrm-icon name="delete" />
          </button>
        }
      </div>
    }
    @if (hasOptions()) {
      <button type="button" class="button button-outline" (click)="add()"><vrm-icon name="plus" />Dose Option</button>
    }
    @if (isMistaken()) {
      <section class="callout callout-info" role="status">
        <div class="prose">
          <p>The dose can look like any of the following:</p>
          <ul>
            @for (example of examples(); track example) {
              <li>{{ example }}</li>
            }
          </ul>
          <p>It has no units or parentheses.</p>
        </div>
      </section>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-6);
    }
    .amount {
      display: flex;
      gap: var(--vrm-1);
    }
    vrm-dose-amount {
      flex: 1;
      min-width: 0;
    }
    .icon-button {
      margin-top: var(--vrm-1);
    }
    .button {
      justify-self: start;
    }
  `,
})
export class VrmDoseAmounts {
  readonly dose = input.required<FieldTree<ConcreteDose>>();
  readonly measurementId = input<Measurement>();
  readonly medication = input.required<MeasuredMedication>();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  /**
   * Two calls: the first reads the input and gives the field tree, the second gives the state of
   * that field.
   */
  private readonly value = computed(() => this.dose()().value());
  protected readonly hasOptions = computed(() => isOptionsDose(this.value()));
  protected readonly entries = computed((): Entry[] => {
    const dose = this.value();
    // The type of the tree covers several shapes of dose, so its children are read by key here.
    // The checks below make sure that a key fits the value: an index for options, `min` and `max`
    // for a range.
    const controls = this.dose() as unknown as Record<string, FieldTree<string>>;
    if (isOptionsDose(dose)) return dose.map((_, at) => ({ label: `Dose ${at + 1} Amount`, control: controls[at]! }));
    // Whatever is neither options nor a range is drawn as a single value.
    if (!isRangeDose(dose)) return [{ label: 'Dose Amount', control: controls['value']! }];
    return [
      { label: 'Min Dose Amount', hint: 'Minimum amount you can give', control: controls['min']! },
      { label: 'Max Dose Amount', hint: 'Maximum amount you can give', control: controls['max']! },
    ];
  });
  /**
   * An amount that is still empty doesn't count, even if it is required, and neither does one that
   * nobody has left yet. So the help stays away while the first amount is being typed.
   */
  protected readonly isMistaken = computed(() =>
    this.entries().some(({ control }) => control().touched() && control().value() && control().invalid()),
  );

  /** What the fields accept: only a combination has several amounts. */
  protected readonly examples = computed(() => {
    const context = { medication: this.medication(), doseMeasurementId: this.measurementId() };
    // `checkAmount` returns a message for an amount that doesn't fit, and that example is dropped.
    // If it complains about '10/650' for this medication, the line about components disappears
    // while the others are judged on their own.
    return EXAMPLES.flatMap(([example, amount]) => (checkAmount(amount, context) ? [] : example));
  });

  protected add() {
    this.change((options) => [...options, '']);
    // The new input doesn't exist until the next render, so focusing it right away would reach the
    // previous one. A click handler runs outside an injection context, hence the explicit
    // injector.
    afterNextRender(() => [...this.host.querySelectorAll('input')].at(-1)?.focus(), { injector: this.injector });
  }

  protected remove(at: number) {
    // Compares positions, not texts: with the options 5 and 5, removing the second leaves the
    // first.
    this.change((options) => options.filter((_, other) => other !== at));
  }

  /**
   * The cast holds because the buttons that lead here are drawn just for an options dose. Setting
   * a value from code doesn't mark a field as changed, so that is done separately.
   */
  private change(to: (options: string[]) => string[]) {
    this.dose()().value.update((dose) => to(dose as string[]));
    this.dose()().markAsDirty();
  }
}
