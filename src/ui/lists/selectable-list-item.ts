import { booleanAttribute, Directive, ElementRef, inject, input, model, output } from '@angular/core';
import { VrmLongPress } from './long-press';
import { Selections } from './selections';

/** The row's menu and the controls in its cells keep working while rows are selected. */
const OWN_CLICKS = 'vrm-menu-button, .own-clicks :is(a, button, input, label, textarea)';
const worksByItself = (target: EventTarget | null) => target instanceof Element && !!target.closest(OWN_CLICKS);

/**
 * Makes a row selectable. A long press selects the first row; after that, a tap selects or deselects a row. While
 * nothing is selected, a tap has its normal effect. `vrm-list` adds this to its rows.
 */
@Directive({
  selector: '[vrmSelectable]',
  hostDirectives: [VrmLongPress],
})
export class SelectableListItem<T extends { readonly id: string }> {
  readonly item = input<T>();
  readonly selectable = input(false, { transform: booleanAttribute });
  /** Keeps the selection mode on while nothing is selected. */
  readonly showSelector = input(false);
  readonly selected = model(false);
  readonly selections = input<Selections<T>>();
  /** A tap that doesn't select. */
  readonly itemClick = output<Event>();

  constructor() {
    const press = inject(VrmLongPress);
    press.isOn = ({ target }) => this.selectable() && !worksByItself(target);
    press.vrmLongPress.subscribe(() => this.onLongPress());
    // in the capture phase: while rows are selected, links inside must not open
    inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.addEventListener(
      'click',
      (event) => this.onItemClick(event),
      true,
    );
  }

  onLongPress() {
    if (this.selections()?.isEmpty() || !this.showSelector()) this.toggleSelection();
  }

  onItemClick(event: Event) {
    if (worksByItself(event.target)) return;
    const isSelecting = !this.selections()?.isEmpty() || this.showSelector();
    if (!this.selectable() || !isSelecting) return this.itemClick.emit(event);
    event.preventDefault();
    event.stopPropagation();
    this.toggleSelection();
  }

  toggleSelection() {
    if (!this.selectable()) return;
    const item = this.item();
    if (item) this.selections()?.toggle(item);
    this.selected.update((selected) => !selected);
  }
}
