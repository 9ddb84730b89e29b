import { Component, input, output } from '@angular/core';
import { RouterLink } from '@angular/router';
import { VrmPage } from '../../../ui/components/page';

/** What all demos share: the way back, a button that starts the demo, and its result as text. */
@Component({
  selector: 'vrm-demo-frame',
  imports: [RouterLink, VrmPage],
  template: `
    <vrm-page [hasMenu]="false" [title]="title()">
      <div class="wide-column stack">
        <a class="button button-outline" routerLink="/experiments">&lt;= Back to Experiments</a>
        <ng-content />
        @if (button()) {
          <button type="button" class="button button-main" (click)="started.emit()">{{ button() }}</button>
        }
        <ng-content select="[demo-result]" />
        @if (result() !== undefined) {
          <pre class="card" role="status">{{ result() || 'Click the button ☝☝☝' }}</pre>
        }
      </div>
    </vrm-page>
  `,
  styles: `
    :host {
      display: contents;
    }
    .button {
      justify-self: start;
      align-self: start;
    }
    pre {
      margin: 0;
      padding: var(--vrm-4);
      font-family: monospace;
      overflow-wrap: anywhere;
      white-space: pre-wrap;
    }
  `,
})
export class VrmDemoFrame {
  readonly title = input.required<string>();
  /** The label of the button. */
  readonly button = input('');
  /** Without one there is no box for it. An empty one asks to press the button. */
  readonly result = input<string>();
  readonly started = output();
}
