import { effect, Type } from '@angular/core';
import { logger } from '../../core/logging/logger';

export interface OverlayElement extends HTMLElement {
  dismiss(data?: unknown, role?: string): Promise<boolean>;
}

/**
 * The modal or popover that shows a component, for the component itself: `inject(VerimoModal).close(result)`. Never a
 * field named `modal` or `popover`: Ionic keeps these names for itself.
 */
export class VerimoModal<Result = unknown> {
  element!: Promise<OverlayElement>;

  constructor(
    readonly kind: 'modal' | 'popover',
    readonly component: Type<unknown>,
    /** Outlives the page over which it was opened: it tells something that must be read. */
    readonly stays = false,
  ) {}

  /** What Escape and the Back button do. A frame puts there what its own close button does. */
  leave = () => this.close();

  /** Closes this one, never another that may stand above it. */
  close(result?: Result) {
    this.element
      .then((element) => element.dismiss(result))
      .catch((error) => logger.error('Error dismissing overlay', { error }));
  }

  /** Tells screen readers what has opened. Call it while the component is built. */
  nameBy(title: () => string) {
    effect(async () => {
      const text = title();
      const element = await this.element;
      // a modal keeps its dialog inside
      (element.shadowRoot?.querySelector('[role=dialog]') ?? element).setAttribute('aria-label', text);
    });
  }
}
