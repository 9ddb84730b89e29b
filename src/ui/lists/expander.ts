import { NgTemplateOutlet } from '@angular/common';
import { Component, contentChild, input, model, TemplateRef } from '@angular/core';
import { VrmIcon } from '../components/icon';

let count = 0;

/**
 * Opens and closes what belongs to a heading. The heading itself is marked `expander-head`, buttons beside it
 * `expander-action`; what opens stands in an `<ng-template>` and is built only then.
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
      <div class="unfolding" animate.enter="unfold" animate.leave="fold" [id]="id">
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
  /** For whoever has the template already. */
  readonly body = input<TemplateRef<unknown>>();
  protected readonly inner = contentChild(TemplateRef);
  protected readonly id = `vrm-expander-${++count}`;

  protected toggle() {
    this.open.update((open) => !open);
  }
}
