import { effect, Type } from '@angular/core';
import { logger } from '../../core/logging/logger';

/** Marks a modal that is closing. It takes no taps: a second one on "Record" would record the same again. */
export const CLOSING = 'vrm-closing';

export interface OverlayElement extends HTMLElement {
  dismiss(data?: unknown, role?: string): Promise<boolean>;
}

let messages = 0;

/**
 * The modal or popover that contains a component. To close it, the component calls `inject(VerimoModal).close(result)`.
 * Never name a field `modal` or `popover`: Ionic overwrites those.
 */
export class VerimoModal<Result = unknown> {
  element!: Promise<OverlayElement>;
  /** For the text of a message: see `describe`. */
  readonly textId = `message-${++messages}`;
  readonly openedAt = performance.now();

  constructor(
    readonly kind: 'modal' | 'popover',
    readonly component: Type<unknown>,
    /** Stays open when the user moves to another page. */
    readonly stays = false,
  ) {}

  /** Called by "Cancel", Escape and Back. The modal frame replaces it with the action of its close button. */
  leave: () => unknown = () => this.close();

  /** Closes this modal only, even if another one is above it. While it fades, it ignores all taps and keys. */
  close(result?: Result) {
    this.element
      .then(async (element) => {
        element.setAttribute(CLOSING, '');
        if (!(await element.dismiss(result))) element.removeAttribute(CLOSING);
      })
      .catch((error) => logger.error('Error dismissing overlay', { error }));
  }

  /** Sets the name for screen readers. Call it in the component's constructor. */
  nameBy(title: () => string) {
    effect(async () => {
      const text = title();
      const element = await this.element;
      // the dialog element is inside a modal's shadow root
      (element.shadowRoot?.querySelector('[role=dialog]') ?? element).setAttribute('aria-label', text);
    });
  }

  /** Screen readers read the element with the `textId` after the name of a popover: "Yes" alone doesn't say to what. */
  describe() {
    void this.element.then((element) => element.setAttribute('aria-describedby', this.textId));
  }
}
