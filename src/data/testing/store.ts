import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngrx/store';
import { actionTypes } from '../entities/action-types';
import { EntityKey } from '../entities/entities';
import { provideEntityStore } from '../entities/provide';
import { RecordOf } from '../entities/records';
import { RequestUi } from '../requests/request-ui';
import { ServiceClient } from '../server/service';
import { FakeServer } from './fake-server';

/** Records what requests show to the user. */
export class ScreenLog extends RequestUi {
  readonly shown: string[] = [];
  private open = 0;

  get indicators() {
    return this.open;
  }

  busy(loading: string | { message: string }) {
    this.shown.push(`busy: ${typeof loading === 'string' ? loading : loading.message}`);
    this.open++;
    let isOpen = true;
    return () => {
      if (isOpen) this.open--;
      isOpen = false;
    };
  }
  succeeded(message: string) {
    this.shown.push(`toast: ${message}`);
  }
  announce() {
    // others see it
  }
  async failed(error: unknown, { title, message }: { title?: string; message?: string }) {
    this.shown.push(`failed: ${[title, message ?? (error as Error).message].filter(Boolean).join(': ')}`);
  }
  async mayLeave() {
    return true;
  }
  here() {
    return () => true;
  }
  /** Whoever is asked sends a file again once. */
  async mayRepeat(reason = 'may be saved') {
    this.shown.push(`asked to send again: ${reason}`);
    return this.shown.filter((text) => text.startsWith('asked')).length < 2;
  }
  /** Whoever is asked about two things finds a mistake. */
  async isMeant(reasons: readonly string[]) {
    this.shown.push(`is it meant: ${reasons.join(' ')}`);
    return reasons.length < 2;
  }
  goTo(redirect: unknown) {
    this.shown.push(`go to: ${JSON.stringify(redirect)}`);
  }
}

/** A real store with a server that answers on command. Call it before anything is injected. */
export function startStore(slices?: Parameters<typeof provideEntityStore>[0]) {
  const server = new FakeServer();
  const screen = new ScreenLog();
  TestBed.configureTestingModule({
    providers: [
      provideStore({}, { runtimeChecks: { strictActionImmutability: false, strictStateImmutability: false } }),
      { provide: ServiceClient, useValue: server },
      { provide: RequestUi, useValue: screen },
      provideEntityStore(slices),
    ],
  });
  const store = TestBed.inject(Store);
  const read = <Value>(selector: (state: any) => Value) => store.selectSignal(selector)();
  return { server, screen, store, read };
}

/** Brings records into the store, as those that a reply has nested in others: `added('residents', [harold])`. */
export const added = <Key extends EntityKey>(key: Key, records: readonly Partial<RecordOf<Key>>[]) => ({
  type: actionTypes[key].add,
  [key]: records,
});
