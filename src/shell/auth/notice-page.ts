/*
 * Draws a title bar with a centred column below it, and projects whatever the parent places inside
 * the element into that column. The host fills its positioned ancestor and scrolls by itself when
 * the content is taller. It keeps no state of its own.
 */
import { Component, input } from '@angular/core';

/** The frame of pages that explain why a page isn't available: a title, a picture, a text and buttons. */
@Component({
  selector: 'vrm-notice-page',
  template: `
    <header>
      <h1>{{ title() }}</h1>
    </header>
    <main><ng-content /></main>
  `,
  styles: `
    :host {
      position: absolute;
      inset: 0;
      display: flex;
      flex-direction: column;
      overflow: auto;
      background: var(--vrm-page);
    }
    header {
      display: flex;
      flex: none;
      align-items: center;
      min-height: 56px;
      padding: 0 var(--vrm-gutter);
      background: var(--vrm-area);
      color: var(--vrm-on-area);
    }
    h1 {
      margin: 0;
      font: var(--vrm-title);
    }
    main {
      display: grid;
      gap: var(--vrm-4);
      justify-items: center;
      width: 100%;
      max-width: 32rem;
      margin: auto;
      padding: var(--vrm-8) var(--vrm-gutter);
      text-align: center;
    }
  `,
})
export class VrmNoticePage {
  /**
   * Required, so a template that leaves it out does not compile.
   */
  readonly title = input.required<string>();
}
