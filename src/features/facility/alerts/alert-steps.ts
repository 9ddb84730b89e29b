/*
 * Edits an ordered list of alert steps without saving anything itself: the parent passes the
 * stored steps in as `value` and gets a complete new list back through `changed`. Steps added here
 * wait in the `added` signal until another edit takes them along, and `shown` joins both for the
 * template. Edits, moves and deletions each build a new array from `shown` and hand it to
 * `report`, which empties `added` and emits. After that the new steps are visible again only once
 * the parent feeds the emitted list back through `value`.
 */
import { Component, computed, input, output, signal } from '@angular/core';
import { v4 as uuid } from 'uuid';
import { settingLimits } from '../../../core/lookups/setting-limits';
import type { Loader } from '../../../data/loading/loader';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmNumberInput } from '../../../ui/controls/number-input';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { moved, VrmMoveButtons } from '../../../ui/lists/move-buttons';
import { VrmAlertRecipients } from './alert-recipients';
import type { AlertStep } from './alert-setting';

/**
 * The limit itself still passes, as `isTooLate` compares with `>`. Minutes of null count as 0
 * there, so a step that nobody has filled in is not too late.
 */
const { max } = settingLimits.minutes;

/** Whether a step waits longer than any alert can. */
export const isTooLate = ({ minutes }: AlertStep) => (minutes ?? 0) > max;

/** The steps of an alert, in the order in which they go out. */
@Component({
  selector: 'vrm-alert-steps',
  imports: [VrmAlertRecipients, VrmIcon, VrmMenuButtonComponent, VrmMoveButtons, VrmNumberInput, VrmPlaceholder],
  template: `
    <ol role="list" class="card">
      @for (step of shown(); track step.id; let index = $index, count = $count) {
        <li>
          <div class="line">
            <vrm-number-input
              class="beside-text"
              [disabled]="disabled()"
              [errors]="isTooLate(step) ? tooLate : []"
              [label]="'Minutes of rule ' + (index + 1)"
              [touched]="true"
              [value]="step.minutes"
              (valueChange)="change(step, { minutes: $event })"
            />
            <b>minutes {{ index ? 'after the previous alert' : clock() }}</b>
            @if (!disabled()) {
              <vrm-menu-button
                [label]="'More options for rule ' + (index + 1)"
                [options]="options"
                (optionSelected)="$event === 'edit' ? recipients.edit() : report(without(index))"
              />
            }
          </div>
          <div class="line">
            <vrm-alert-recipients
              #recipients
              hideEdit
              [disabled]="disabled()"
              [loader]="loader()"
              [value]="step.recipients"
              (changed)="change(step, { recipients: $event })"
            />
            @if (!disabled() && count > 1) {
              <vrm-move-buttons
                [count]="count"
                [index]="index"
                [name]="'rule ' + (index + 1)"
                (moved)="report(reordered($event))"
              />
            }
          </div>
        </li>
      } @empty {
        <li>
          <vrm-placeholder icon="bell-outline" title="There are no rules."
            >Add one by tapping + New Rule</vrm-placeholder
          >
        </li>
      }
    </ol>
    @if (!disabled()) {
      <button type="button" class="button button-outline" (click)="add()">
        <vrm-icon name="plus" />
        New Rule
      </button>
    }
  `,
  styles: `
    :host {
      display: grid;
      justify-items: start;
      gap: var(--vrm-3);
    }
    ol {
      width: 100%;
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-2);
      padding: var(--vrm-2) var(--vrm-1) var(--vrm-2) var(--vrm-4);
    }
    li + li {
      border-top: 1px solid var(--vrm-edge);
    }
    .line {
      display: flex;
      align-items: center;
      gap: var(--vrm-3);
    }
    .line > :is(b, vrm-alert-recipients) {
      flex: 1;
      min-width: 0;
    }
    vrm-number-input {
      width: 5rem;
    }
  `,
})
export class VrmAlertSteps {
  /**
   * Never altered in place: each edit copies, so the parent keeps its own array as it was until it
   * takes over the emitted one.
   */
  readonly value = input.required<readonly AlertStep[]>();
  /** From when the first step counts: "after the scheduled time". */
  readonly clock = input.required<string>();
  /** Loads the roles. */
  readonly loader = input.required<Loader>();
  /**
   * Hides the menus, the move buttons and the New Rule button, and is passed on to the inputs of
   * each step.
   */
  readonly disabled = input(false);
  /**
   * Carries the whole list and not just the changed step, so a receiver can replace what it has.
   */
  readonly changed = output<readonly AlertStep[]>();

  /** New steps that nobody has filled in yet. They are saved with the next change. */
  private readonly added = signal<readonly AlertStep[]>([]);
  /**
   * Added steps come last, and indexes in the template count through both parts. With two stored
   * steps and one added, the new one has index 2 and is labelled "rule 3".
   */
  protected readonly shown = computed(() => [...this.value(), ...this.added()]);
  /**
   * Templates reach only members of their class, so the imported function is repeated here.
   */
  protected readonly isTooLate = isTooLate;
  /**
   * Built once and shared by the steps, so that the number input gets the same array at each check
   * instead of a new one.
   */
  protected readonly tooLate = [{ kind: 'max', max }];
  /**
   * The template compares with 'edit' and treats any other id as a deletion, so a further option
   * needs its own branch there.
   */
  protected readonly options: readonly MenuOption[] = [
    { id: 'edit', label: 'Edit Recipients', icon: 'shield-account' },
    { id: 'delete', label: 'Delete', icon: 'delete', danger: true },
  ];

  /**
   * Emits nothing, so an empty step isn't reported merely because the button was tapped. The id
   * made here lets `change` and the template's `track` tell several unfilled steps apart.
   */
  protected add() {
    this.added.update((added) => [...added, { id: uuid(), recipients: [], minutes: null }]);
  }

  /** Colleagues may have moved it since. */
  protected change({ id }: AlertStep, changes: Partial<AlertStep>) {
    // Finds the step by its id and not by its position, which may differ by the time the event
    // arrives. The changes are spread last and so win over the old values, while the other steps
    // pass through as the same objects. If the id is gone, nothing is replaced, but the list is
    // still reported.
    this.report(this.shown().map((step) => (step.id === id ? { ...step, ...changes } : step)));
  }

  /**
   * Removes one step from a copy: index 1 of a, b, c leaves a, c. Added steps can be deleted in
   * this way too.
   */
  protected readonly without = (index: number) => this.shown().toSpliced(index, 1);
  /**
   * Both positions refer to `shown`, so a new step can be moved in among the stored ones.
   */
  protected readonly reordered = ({ from, to }: { from: number; to: number }) => moved(this.shown(), from, to);

  /**
   * Expects a list made from `shown`, which already holds the added steps. Callers build it before
   * this call, so clearing `added` loses nothing. Without the clearing, a new step would appear
   * twice as soon as it came back through `value`.
   */
  protected report(steps: readonly AlertStep[]) {
    this.added.set([]);
    this.changed.emit(steps);
  }
}
