import { computed, signal } from '@angular/core';

/**
 * The selected records of a list. It stores ids, so that a selected record stays selected and up to date when a
 * colleague changes it.
 */
export class Selections<T extends { readonly id: string }> {
  private readonly ids = signal<ReadonlySet<string>>(new Set());
  readonly selected = computed(() => this.items().filter(({ id }) => this.ids().has(id)));
  readonly isEmpty = computed(() => !this.selected().length);
  readonly areAllSelected = computed(() => !this.isEmpty() && this.selected().length === this.items().length);

  /** `items` are the selectable records. A record that leaves them is deselected. */
  constructor(readonly items: () => readonly T[]) {}

  isSelected({ id }: T) {
    return this.ids().has(id);
  }

  toggle(record: T) {
    const others = [...this.ids()].filter((id) => id !== record.id);
    this.ids.set(new Set(this.isSelected(record) ? others : [...others, record.id]));
  }

  toggleAll() {
    this.ids.set(new Set(this.areAllSelected() ? [] : this.items().map(({ id }) => id)));
  }

  clear() {
    this.ids.set(new Set());
  }
}
