/*
 * Keeps track of the folded panels of a page and offers a button that folds or unfolds them
 * together. Page and button share one `OpenPanels`, whose signals update both.
 */
import { Component, computed, input, signal } from '@angular/core';
import { VrmIcon } from '../../../ui/components/icon';

/** Which panels of a page are open: all of them at first. */
export class OpenPanels {
  /**
   * Holds the closed titles, so a panel that turns up later starts open. Titles have to be unique
   * on a page.
   */
  private readonly closed = signal<ReadonlySet<string>>(new Set());
  readonly areAllOpen = computed(() => !this.titles().some((title) => this.closed().has(title)));

  /**
   * A function rather than a list, so `areAllOpen` follows when the titles come from a signal.
   */
  constructor(private readonly titles: () => readonly string[]) {}

  isOpen(title: string) {
    return !this.closed().has(title);
  }

  set(title: string, isOpen: boolean) {
    const others = [...this.closed()].filter((one) => one !== title);
    // A new set is needed, since a signal given the same object again would notify nobody.
    this.closed.set(new Set(isOpen ? others : [...others, title]));
  }

  /**
   * With one of three panels closed, the first call opens that one and the next closes all three.
   */
  toggleAll() {
    this.closed.set(new Set(this.areAllOpen() ? this.titles() : []));
  }
}

/** Opens or closes all panels of a page. */
@Component({
  selector: 'vrm-fold-button',
  imports: [VrmIcon],
  template: `
    @let all = panels().areAllOpen();
    <button type="button" class="button button-quiet" (click)="panels().toggleAll()">
      <vrm-icon [name]="all ? 'unfold-less-horizontal' : 'unfold-more-horizontal'" />
      {{ all ? 'Collapse All' : 'Expand All' }}
    </button>
  `,
  styles: `
    :host {
      display: flex;
      justify-content: flex-end;
    }
  `,
})
export class VrmFoldButton {
  readonly panels = input.required<OpenPanels>();
}
