import { NgTemplateOutlet } from '@angular/common';
import { Component, contentChild, input, model, TemplateRef } from '@angular/core';
import { VrmIcon } from '../components/icon';

let count = 0;

/**
 * A heading that opens and closes its content. Mark the heading with `expander-head`, and buttons beside it with
 * `expander-action`. The content is an `<ng-template>`, which is created when first opened.
 */
@Component({
  selector: 'vrm-expander',
  imports: [NgTemplateOutlet, VrmIcon],
  template: `
    <div class="head">
      <h3>
        <button
          type="button"
          [attr.aria-controls]="open() ? id : null"
          [attr.aria-expanded]="open()"
          (click)="toggle()"
        >
          <span class="title"><ng-content select="[expander-head]" /></span>
          <vrm-icon name="chevron-down" [class.turned]="open()" />
        </button>
      </h3>
      <ng-content select="[expander-action]" />
    </div>
    @if (open()) {
      <div class="unfolding" animate.leave="fold" [animate.enter]="unfolds" [id]="id">
        <div>
          @if (body() ?? inner(); as template) {
            <ng-container [ngTemplateOutlet]="template" />
          }
        </div>
      </div>
    }
  `,
  styleUrl: './expander.css',
})
export class VrmExpander {
  readonly open = model(false);
  /** The content as an input, for callers that already have the template. */
  readonly body = input<TemplateRef<unknown>>();
  // not those of conditions in the heading
  protected readonly inner = contentChild(TemplateRef, { descendants: false });
  protected readonly id = `vrm-expander-${++count}`;

  /** What is open from the start has its full height at once, so that a page can scroll to where it was left. */
  protected unfolds = '';

  protected toggle() {
    this.unfolds = 'unfold';
    this.open.update((open) => !open);
  }
}
