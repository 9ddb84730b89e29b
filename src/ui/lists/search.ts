/*
 * Draws a search field and writes each change of its text straight into `value`, without searching
 * anything itself. The parent reads that text and hands the number of matches back through
 * `found`, for the status line.
 */
import { Component, input, model } from '@angular/core';
import { VrmIcon } from '../components/icon';

/** A search box. Its text is never treated as a pattern: see `textFinder`. */
@Component({
  selector: 'vrm-search',
  imports: [VrmIcon],
  template: `
    <label class="field">
      <vrm-icon name="magnify" />
      <input
        type="search"
        enterkeyhint="search"
        autocomplete="off"
        [placeholder]="placeholder()"
        [attr.aria-label]="placeholder()"
        [value]="value()"
        (input)="value.set($any($event.target).value)"
      />
    </label>
    <p class="unseen" role="status">{{ value().trim() && found() ? found() + ' found' : '' }}</p>
  `,
  styles: `
    :host {
      position: relative;
      display: block;
    }
    .field {
      min-height: var(--vrm-target);
      padding-left: var(--vrm-3);
      border-radius: var(--vrm-round-full);
    }
    vrm-icon {
      color: var(--vrm-text-soft);
    }
    input {
      padding-block: 0;
      padding-left: 0;
    }
  `,
})
export class VrmSearch {
  readonly placeholder = input('Search');
  /**
   * Keeps the text as typed, spaces included. Only the status line trims it: "ab" with 3 matches
   * gives "3 found", while blanks alone or 0 matches leave the line empty.
   */
  readonly value = model('');
  /** For screen readers: others see how many there are. */
  readonly found = input(0);
}
