/*
 * Draws a numbered row of buttons for a form that is split into steps, and derives the mark on
 * each button from the live field tree. The keys of a step select its fields in the tree, and
 * their validity and touched state decide between a check, an alert icon and the plain number. A
 * click writes the index to a two-way model, which the parent can bind to show that step. The
 * exported search goes through the same field lookup to find the step to open when something is
 * invalid.
 */
import { Component, input, model } from '@angular/core';
import { FieldTree } from '@angular/forms/signals';
import { VrmIcon } from '../components/icon';
import type { FormStep } from './record-form';
import { evaluate, Values } from './values';

type Tree = FieldTree<Values>;
/**
 * The call at the end reads the state behind each field, so a template that gets here redraws when
 * validity or touch changes. Each key of a step must exist in the tree, or the call throws.
 */
const fieldsOf = ({ fields }: FormStep<any>, tree: Tree) =>
  fields.map((key) => (tree as unknown as Record<string, FieldTree<unknown>>)[key]!());
/**
 * Untouched fields count here too. If the second and third of three steps are invalid, the result
 * is 1; if none is, findIndex gives -1 and Math.max makes it 0, the first step.
 */
export const stepWithError = (steps: readonly FormStep<any>[], tree: Tree) =>
  Math.max(
    steps.findIndex((step) => fieldsOf(step, tree).some((field) => field.invalid())),
    0,
  );

/** The parts of a long form: which one is open, which are answered, and where something is wrong. */
@Component({
  selector: 'vrm-form-steps',
  imports: [VrmIcon],
  template: `
    <ol>
      @for (step of steps(); track $index) {
        @let state = stateOf(step);
        <li>
          <button
            type="button"
            [attr.aria-current]="$index === current() ? 'step' : null"
            [class.wrong]="state === 'wrong'"
            (click)="current.set($index)"
          >
            <span class="disc">
              @if (state === 'open') {
                {{ $index + 1 }}
              } @else {
                <vrm-icon [name]="state === 'done' ? 'check' : 'alert'" />
              }
            </span>
            {{ evaluate(step.name, record()) }}
            @if (state === 'wrong') {
              <span class="unseen">, incomplete</span>
            }
          </button>
        </li>
      }
    </ol>
  `,
  styles: `
    ol {
      display: flex;
      margin: 0 0 var(--vrm-6);
      padding: 0;
      list-style: none;
    }
    li {
      flex: 1;
      min-width: 0;
    }
    button {
      display: grid;
      justify-items: center;
      align-content: start;
      gap: var(--vrm-1);
      width: 100%;
      height: 100%;
      min-height: var(--vrm-target);
      padding: 0 var(--vrm-1);
      border: 0;
      background: none;
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
      cursor: pointer;
    }
    .disc {
      display: grid;
      place-items: center;
      width: 32px;
      height: 32px;
      border: 1px solid var(--vrm-control-edge);
      border-radius: 50%;
      background: var(--vrm-card);
      font-weight: 600;
    }
    .disc vrm-icon {
      width: 20px;
      height: 20px;
    }
    [aria-current] {
      color: var(--vrm-text);
      font-weight: 600;
    }
    [aria-current] .disc {
      border-color: var(--vrm-area-ink);
      background: var(--vrm-area-ink);
      color: #fff;
    }
    .wrong {
      color: var(--vrm-danger-ink);
    }
  `,
})
export class VrmFormSteps {
  readonly steps = input.required<readonly FormStep<any>[]>();
  readonly tree = input.required<Tree>();
  readonly record = input.required<Values>();
  readonly current = model(0);

  protected readonly evaluate = evaluate;

  /**
   * A step with only valid fields is done even if nobody has opened it, and so is one without
   * fields. An invalid field that is still untouched leaves the step open, so a blank form does
   * not start out full of alerts.
   */
  protected stateOf(step: FormStep<any>) {
    const fields = fieldsOf(step, this.tree());
    if (fields.every((field) => field.valid())) return 'done';
    return fields.some((field) => field.touched() && field.invalid()) ? 'wrong' : 'open';
  }
}
