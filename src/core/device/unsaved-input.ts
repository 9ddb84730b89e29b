import { DestroyRef, ElementRef, inject, Injectable, signal } from '@angular/core';

/** Milliseconds that somebody who leaves waits for the server. */
const PATIENCE = 6000;

/** What is left stays in the document for a while: pages until they are dropped, modals until they have faded out. */
const LEFT = '.ion-page-hidden, .closed';

interface InputOptions {
  /** What would be lost, as the user knows it: "New Announcement". */
  name?: () => string;
  /** Saves it if the user wants that before leaving. Resolves to true once the server has it. */
  save?: () => Promise<boolean>;
  /** Resolves when nothing is on its way any more. Whoever leaves waits for that, and is asked only about the rest. */
  finish?: () => Promise<unknown> | undefined;
  /** Whether another page would lose it, too, if that differs: notes stay as drafts, and settings are still sent. */
  endsWithPage?: () => boolean;
  /** Whether it is on its way, and only the answer is missing. A reload doesn't wait for that, only the end of the session. */
  isSent?: boolean;
}

/** Something that can be typed or chosen, and is not saved at once. */
export interface Input extends InputOptions {
  holds: () => boolean;
  /** Where it is, unless it belongs to no element. */
  element?: Element;
}

/**
 * Knows whether something was typed that is not saved yet. Whatever would discard it asks here first: another page, the
 * end of the session, a reload, another tab that switches the facility. Forms are counted by themselves; other fields
 * call `keepInput`.
 */
@Injectable({ providedIn: 'root' })
export class UnsavedInput {
  private readonly inputs = signal<readonly Input[]>([]);
  private readonly discarded = signal<readonly Input[]>([]);

  constructor() {
    const ask = (event: BeforeUnloadEvent) => {
      if (this.exists()) event.preventDefault();
    };
    addEventListener('beforeunload', ask);
    inject(DestroyRef).onDestroy(() => removeEventListener('beforeunload', ask));
  }

  /** Whether closing the app would lose anything. */
  exists() {
    return this.lostWith('app').some(({ isSent }) => !isSent);
  }

  /** What would be lost with the whole app, with the current page, or with an element such as a modal. */
  lostWith(left: 'app' | 'page' | Element): readonly Input[] {
    return this.inputs().filter((input) => {
      const { holds, endsWithPage = holds, element } = input;
      if (this.discarded().includes(input) || !holds()) return false;
      if (!endsWithPage()) return left === 'app';
      // whoever has left a page has agreed to lose what ended with it
      return left instanceof Element ? !!element && left.contains(element) : !element?.closest(LEFT);
    });
  }

  /** Returns a function that ends it. */
  add(input: Input) {
    this.inputs.update((all) => [...all, input]);
    return () => this.inputs.update((all) => all.filter((other) => other !== input));
  }

  /** The user has agreed to lose all that there is now. */
  discard() {
    this.discarded.set(this.inputs());
  }

  /** The user has stayed, or may come back to a page that still has its input. */
  restore() {
    this.discarded.set([]);
  }
}

/** Keeps what was typed into a component from being discarded unasked. Call it in an injection context. */
export function keepInput(holds: () => boolean, options: InputOptions = {}) {
  const element = inject(ElementRef, { optional: true })?.nativeElement as Element | undefined;
  inject(DestroyRef).onDestroy(inject(UnsavedInput).add({ ...options, holds, element }));
}

/** Waits for the server, but only as long as somebody who leaves would. */
export async function patiently(saving: Promise<unknown>) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  await Promise.race([saving, new Promise((resolve) => (timer = setTimeout(resolve, PATIENCE)))]);
  clearTimeout(timer);
}

/** Keeps track of the requests that save input, so that `finish` can wait for them. */
export class OngoingRequests {
  private readonly all = new Set<Promise<void>>();

  exist() {
    return this.all.size > 0;
  }

  /** Returns a function to call when the request has ended. */
  begin() {
    let end!: () => void;
    const request = new Promise<void>((resolve) => (end = resolve));
    this.all.add(request);
    return () => {
      this.all.delete(request);
      end();
    };
  }

  ended() {
    return patiently(Promise.all(this.all));
  }
}
