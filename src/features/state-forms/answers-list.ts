/*
 * Draws the questions of a form with their answers as plain text. The template walks the items and
 * passes over hidden and invisible fields. A field with rows draws this component again for each
 * row, with the row as its answers, and other fields go through `questionOf` and `text`. Items
 * that are no fields become messages, and an empty answer is shown as a dash.
 */
import { Component, input } from '@angular/core';
import { VrmMessage } from '../../ui/components/message';
import { questionOf } from '../../ui/forms/answer-text';
import { isField, Item, Items, LayoutItem } from '../../ui/forms/fields';
import { injectAnswerText } from '../../ui/forms/inject-answer-text';
import { evaluate, isVisible } from '../../ui/forms/values';
import type { Answers } from './forms/shared-fields';

/** The questions and answers of a form that can't be changed. */
@Component({
  selector: 'vrm-answers-list',
  imports: [VrmMessage],
  template: `
    @for (item of items(); track $index) {
      @if (asField(item); as field) {
        @if (field.kind === 'hidden' || !isVisible(field, answers())) {
          <!-- nothing was asked here -->
        } @else if (field.row) {
          @for (row of answers()[field.key]; track $index; let at = $index) {
            <section>
              <h3>{{ field.fixedRows ? row.type : field.label + ' ' + (at + 1) }}</h3>
              <vrm-answers-list [answers]="row" [items]="field.row" />
            </section>
          } @empty {
            <dl class="answers">
              <div>
                <dt>{{ field.label }}</dt>
                <dd>–</dd>
              </div>
            </dl>
          }
        } @else {
          <dl class="answers">
            <div>
              <dt>{{ questionOf(field, answers()) }}</dt>
              <dd>{{ text(field, answers()) || '–' }}</dd>
            </div>
          </dl>
        }
      } @else {
        @let note = asNote(item);
        @if (isVisible(note, answers())) {
          <vrm-message
            [class]="note.tone ? 'callout callout-' + note.tone : ''"
            [text]="evaluate(note.text, answers())"
          />
        }
      }
    }
  `,
  styles: `
    :host {
      display: block;
    }
    dd {
      overflow-wrap: anywhere;
      white-space: pre-line;
    }
    h3 {
      padding: var(--vrm-4) 0 var(--vrm-2);
      font: var(--vrm-label);
    }
    vrm-message {
      margin-block: var(--vrm-3);
    }
  `,
})
export class VrmAnswersList {
  readonly items = input.required<Items<Answers>>();
  /**
   * In a nested list this is a single row, so the visibility of its fields is decided by that row
   * and not by the whole form.
   */
  readonly answers = input.required<Answers>();

  protected readonly text = injectAnswerText();
  /**
   * A template reaches only members of its class, so the imported functions are held here.
   */
  protected readonly evaluate = evaluate;
  protected readonly questionOf = questionOf;
  protected readonly isVisible = isVisible;
  protected readonly asField = (item: Item) => (isField(item) ? item : undefined);
  protected readonly asNote = (item: Item) => item as LayoutItem;
}
