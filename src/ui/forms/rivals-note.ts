/*
 * Warns in a form about values that saving would overwrite. It takes the rivals from the draft and
 * turns each into a label and two texts with `rivalText`, which looks up the field in `items`.
 * Without rivals it draws nothing.
 */
import { Component, computed, input } from '@angular/core';
import { VrmCalloutComponent } from '../states/callout';
import type { Draft } from './draft';
import type { Items } from './fields';
import { injectAnswerText } from './inject-answer-text';
import { rivalText } from './rivals';

/** What a colleague has saved where the user has written something else, each beside the user's own value. */
@Component({
  selector: 'vrm-rivals-note',
  imports: [VrmCalloutComponent],
  template: `
    @if (texts().length) {
      <vrm-callout type="warning">
        <p>A colleague has changed the same values. If you save, yours replace them:</p>
        <dl>
          @for (one of texts(); track $index) {
            <div>
              <dt>{{ one.label }}</dt>
              <dd>
                <b>{{ one.theirs }}</b> (yours: {{ one.mine }})
              </dd>
            </div>
          }
        </dl>
      </vrm-callout>
    }
  `,
  styles: `
    vrm-callout {
      margin-bottom: var(--vrm-4);
    }
    dl {
      display: grid;
      gap: var(--vrm-2);
      margin: var(--vrm-2) 0 0;
    }
    dd {
      margin: 0;
      overflow-wrap: anywhere;
    }
  `,
})
export class VrmRivalsNote {
  readonly draft = input.required<Draft<any>>();
  readonly items = input.required<Items<any>>();

  /**
   * Created with the component, since `inject` works then, but not when `texts` is calculated
   * later.
   */
  private readonly text = injectAnswerText();
  protected readonly texts = computed(() => {
    const draft = this.draft();
    // The record supplies the user's value at the rival's path, and the row number in a label such
    // as "Schedule 2, Dose".
    return draft.replaced().map((rival) => rivalText(this.items(), rival, draft.record(), this.text));
  });
}
