import { computed, signal } from '@angular/core';

/**
 * The records of a list that are chosen for something to be done with all of them. It goes by their ids: a record that
 * somebody else changes in the meantime stays chosen, and is there as it is now.
 */
export class Selections<T extends { readonly id: string }> {
  private readonly ids = signal<ReadonlySet<string>>(new Set());
  readonly selected = computed(() => this.items().filter(({ id }) => this.ids().has(id)));
  readonly isEmpty = computed(() => !this.selected().length);
  readonly areAllSelected = computed(() => !this.isEmpty() && this.selected().length === this.items().length);

  /** `items`: all that can be chosen. What leaves them is not chosen any more. */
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
