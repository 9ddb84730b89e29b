/*
 * Shows the sections of a form as a list of buttons and reports which one was chosen, by its
 * position. VrmSectionList does the work: it marks the current section, scrolls it into view and
 * emits the index of a click. VrmSectionSheet puts the same list into a modal with a header and
 * closes the modal with that index as the result.
 */
import { afterRenderEffect, Component, ElementRef, inject, input, output } from '@angular/core';
import { VrmIcon } from '../../ui/components/icon';
import type { IconName } from '../../ui/components/icon-names';
import { VerimoModal } from '../../ui/overlay/verimo-modal';

/** A part of the form to go to. */
export interface SectionEntry {
  title: string;
  icon: IconName;
  /** "2 left", or nothing if there is nothing left to do. */
  rest: string;
  /**
   * Colours the icon of the entry; the text in `rest` is shown independently of it.
   */
  isDone: boolean;
}

@Component({
  selector: 'vrm-section-list',
  imports: [VrmIcon],
  template: `
    <ul>
      @for (entry of entries(); track $index; let at = $index) {
        <li>
          <button
            type="button"
            [attr.aria-current]="at === current() ? 'true' : null"
            [class.done]="entry.isDone"
            (click)="chosen.emit(at)"
          >
            <vrm-icon [name]="entry.icon" />
            <span>{{ entry.title }}</span>
            <small>{{ entry.rest }}</small>
          </button>
        </li>
      }
    </ul>
  `,
  styles: `
    button {
      display: flex;
      align-items: center;
      gap: var(--vrm-3);
      width: 100%;
      min-height: 48px;
      padding: var(--vrm-2) var(--vrm-4);
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
      cursor: pointer;
    }
    button:hover {
      background: var(--vrm-page);
    }
    button[aria-current] {
      background: var(--vrm-area-tint);
      font-weight: 650;
    }
    button:focus-visible {
      outline-offset: -3px;
    }
    span {
      flex: 1;
      min-width: 0;
      overflow-wrap: anywhere;
    }
    small {
      color: var(--vrm-text-soft);
      white-space: nowrap;
    }
    vrm-icon {
      flex: none;
      width: 20px;
      height: 20px;
      color: var(--vrm-control-edge);
    }
    .done vrm-icon {
      color: var(--vrm-given-ink);
    }
  `,
})
export class VrmSectionList {
  readonly entries = input.required<readonly SectionEntry[]>();
  /**
   * Position in `entries`, counted from 0. If it is undefined, no button is marked and nothing
   * scrolls.
   */
  readonly current = input<number>();
  /**
   * The first section emits 0, so a receiver must not take a falsy value for no choice.
   */
  readonly chosen = output<number>();

  constructor() {
    const { nativeElement: list } = inject<ElementRef<HTMLElement>>(ElementRef);
    // keeps the current section in view while the form scrolls
    afterRenderEffect(() => {
      // Read for its effect alone: it makes this run again when the current section changes.
      this.current();
      // Runs after rendering, when the attribute is already on the new button. With 'nearest' a
      // button that is in view does not move; without a current section there is nothing to find.
      list.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' });
    });
  }
}

/** The same on phones, where it opens from below. */
@Component({
  selector: 'vrm-section-sheet',
  imports: [VrmIcon, VrmSectionList],
  template: `
    <header>
      <h2>Sections</h2>
      <button type="button" class="icon-button" aria-label="Close" (click)="frame.close()">
        <vrm-icon name="close" />
      </button>
    </header>
    <vrm-section-list [current]="current()" [entries]="entries()" (chosen)="frame.close($event)" />
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
      overflow: auto;
      background: var(--vrm-card);
    }
    header {
      display: flex;
      align-items: center;
      justify-content: space-between;
      padding: var(--vrm-2) var(--vrm-2) var(--vrm-2) var(--vrm-4);
    }
    h2 {
      font: var(--vrm-title);
    }
  `,
})
export class VrmSectionSheet {
  readonly entries = input.required<readonly SectionEntry[]>();
  readonly current = input<number>();
  /**
   * Closing with an index passes the chosen section to whoever opened the sheet. The close button
   * passes nothing, which keeps a dismissal apart from choosing section 0.
   */
  protected readonly frame = inject<VerimoModal<number>>(VerimoModal);

  constructor() {
    this.frame.nameBy(() => 'Sections');
  }
}
