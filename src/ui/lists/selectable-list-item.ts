import { booleanAttribute, Directive, ElementRef, inject, input, model, output } from '@angular/core';
import { VrmLongPress } from './long-press';
import { Selections } from './selections';

/** What a row offers besides keeps working while rows are selected: its menu, and the controls in its cells. */
const OWN_CLICKS = 'vrm-menu-button, .own-clicks :is(a, button, input, label, textarea)';
const worksByItself = (target: EventTarget | null) => target instanceof Element && !!target.closest(OWN_CLICKS);

/**
 * Makes a row selectable. A long press begins, then a tap anywhere adds the row or takes it away; while nothing is
 * selected, a tap does what the row is there for. `vrm-list` puts it on its rows by itself.
 */
@Directive({
  selector: '[vrmSelectable]',
  hostDirectives: [VrmLongPress],
})
export class SelectableListItem<T extends { readonly id: string }> {
  readonly item = input<T>();
  readonly selectable = input(false, { transform: booleanAttribute });
  /** The list stays in this mode although nothing is selected yet. */
  readonly showSelector = input(false);
  readonly selected = model(false);
  readonly selections = input<Selections<T>>();
  /** A tap that does not select. */
  readonly itemClick = output<Event>();

  constructor() {
    const press = inject(VrmLongPress);
    press.isOn = ({ target }) => this.selectable() && !worksByItself(target);
    press.vrmLongPress.subscribe(() => this.onLongPress());
    // on its way down: while rows are selected, the link inside must not be followed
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
