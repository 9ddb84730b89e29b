import { DestroyRef, inject, Injectable, signal } from '@angular/core';

/**
 * Knows whether something was typed that is not saved yet. Whatever would discard the page asks here first: a reload, the
 * end of the session, another tab that switches the facility. Forms are counted by themselves; other fields call
 * `keepInput`.
 */
@Injectable({ providedIn: 'root' })
export class UnsavedInput {
  private readonly holders = signal<readonly (() => boolean)[]>([]);

  constructor() {
    const ask = (event: BeforeUnloadEvent) => {
      if (this.exists()) event.preventDefault();
    };
    addEventListener('beforeunload', ask);
    inject(DestroyRef).onDestroy(() => removeEventListener('beforeunload', ask));
  }

  exists() {
    return this.holders().some((holds) => holds());
  }

  /** Returns a function that ends it. */
  add(holds: () => boolean) {
    this.holders.update((all) => [...all, holds]);
    return () => this.holders.update((all) => all.filter((other) => other !== holds));
  }

  /** The user has agreed to lose it. */
  discard() {
    this.holders.set([]);
  }
}

/** Keeps what was typed into a component from being discarded unasked. Call it in an injection context. */
export function keepInput(holds: () => boolean) {
  inject(DestroyRef).onDestroy(inject(UnsavedInput).add(holds));
}
