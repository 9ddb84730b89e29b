/*
 * Offers the options of `config` as radio buttons or checkboxes inside the modal shell. A change
 * of an input goes through `choose` into `chosen`, from which `result` is derived, and submitting
 * closes the modal with that result. The shell's submit button stays disabled while nothing is
 * chosen, unless the options came with a selection that can be taken back.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { VrmMessage } from '../components/message';
import { VrmGenericModalShellComponent } from './generic-modal-shell';
import type { PromptConfig } from './options';
import { VerimoModal } from './verimo-modal';

/** Lets the user choose one or several options. Closes with the chosen value, or with a list of them. */
@Component({
  selector: 'vrm-prompt-modal',
  imports: [VrmGenericModalShellComponent, VrmMessage],
  template: `
    <vrm-generic-modal-shell
      [title]="title()"
      [disableSubmit]="!chosen().length && !isEmptying()"
      [submitText]="submitText()"
      (submitClicked)="shown.close(result())"
      (cancelClicked)="shown.close()"
    >
      @if (message()) {
        <vrm-message [text]="message()" />
      }
      <ul class="rows">
        @for (option of config().options; track $index) {
          <li>
            <label class="row">
              <span class="row-text">{{ option.label }}</span>
              <input
                name="option"
                [type]="config().type"
                [checked]="chosen().includes(option.value)"
                (change)="choose(option.value)"
              />
            </label>
          </li>
        }
      </ul>
    </vrm-generic-modal-shell>
  `,
  styles: `
    vrm-message {
      padding: var(--vrm-4) var(--vrm-gutter) 0;
    }
  `,
})
export default class VrmPromptModal {
  readonly title = input('Your input is required');
  readonly message = input('');
  readonly config = input.required<PromptConfig>();
  readonly submitText = input('Submit');

  /**
   * Cancel closes with undefined, while a list from which everything was taken back closes with
   * [], so the opener can tell the two apart.
   */
  protected readonly shown = inject<VerimoModal<string | string[] | undefined>>(VerimoModal);
  /**
   * Starts from the config and is then changed by `choose`. A new config object starts it afresh
   * and drops what the user had chosen.
   */
  protected readonly chosen = linkedSignal(() => {
    const { type, options, selected } = this.config();
    // Radio buttons take their start value from `selected` of the config, not from the flags of
    // the options.
    if (type === 'radio') return selected === undefined ? [] : [selected];
    return options.filter((option) => option.selected).map(({ value }) => value);
  });
  /** Several options can be taken back, but nothing chosen from nothing is no answer. */
  protected readonly isEmptying = computed(() => this.config().options.some(({ selected }) => selected));
  protected readonly result = computed(() => {
    const { type, options } = this.config();
    if (type === 'radio') return this.chosen()[0];
    // Goes through the options, not `chosen`, so that the result has the order of the list: with
    // options a, b, c, tapping c and then a gives [a, c]. The Set then drops a value that two
    // options share.
    const inOrder = options.map(({ value }) => value).filter((value) => this.chosen().includes(value));
    return [...new Set(inOrder)];
  });

  protected choose(value: string) {
    this.chosen.update((chosen) => {
      if (this.config().type === 'radio') return [value];
      return chosen.includes(value) ? chosen.filter((other) => other !== value) : [...chosen, value];
    });
  }
}
