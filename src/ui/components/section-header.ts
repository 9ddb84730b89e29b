/*
 * Draws a heading as a button that shows or hides the projected explanation below it. One signal
 * holds the state, and both the heading and the optional Close button flip it through the same
 * method. The explanation is in the page only while open, so the heading refers to its id only
 * then.
 */
import { booleanAttribute, Component, input, signal } from '@angular/core';
import { VrmIcon } from './icon';

/**
 * Shared by all section headers, so that each gets an id of its own: the first is `vrm-section-1`,
 * the next `vrm-section-2`.
 */
let count = 0;

/** A section heading that shows an explanation, its content, when tapped. */
@Component({
  selector: 'vrm-section-header',
  imports: [VrmIcon],
  template: `
    <h2>
      <button
        type="button"
        [attr.aria-controls]="isOpen() ? id : null"
        [attr.aria-expanded]="isOpen()"
        (click)="toggle()"
      >
        {{ title() }}<vrm-icon name="help-circle-outline" />
      </button>
    </h2>
    @if (isOpen()) {
      <div class="prose" [id]="id">
        <ng-content />
        @if (showCloseButton()) {
          <button type="button" class="button button-outline" (click)="toggle()">Close</button>
        }
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    h2 > button {
      display: flex;
      align-items: center;
      gap: var(--vrm-2);
      min-height: var(--vrm-target);
      padding: 0;
      border: 0;
      background: none;
      color: inherit;
      font: var(--vrm-title);
      text-align: start;
      cursor: pointer;
    }
    vrm-icon {
      color: var(--vrm-area-ink);
    }
    div {
      padding: var(--vrm-4);
      border-radius: var(--vrm-round);
      background: var(--vrm-page);
    }
  `,
})
export class VrmSectionHeaderComponent {
  readonly title = input.required<string>();
  readonly showCloseButton = input(false, { transform: booleanAttribute });
  protected readonly isOpen = signal(false);
  /**
   * Fixed when the component is created, so it stays the same however often the section opens and
   * closes.
   */
  protected readonly id = `vrm-section-${++count}`;

  protected toggle() {
    this.isOpen.update((open) => !open);
  }
}
