import { afterNextRender, DestroyRef, effect, EnvironmentInjector, inject, signal, untracked } from '@angular/core';
import { FieldTree } from '@angular/forms/signals';
import { Action, Store } from '@ngrx/store';
import { keepInput, patiently } from '../../core/device/unsaved-input';
import { isEqual } from '../../core/helpers/is-equal';
import { RequestParams } from '../../data/requests/requests';
import { classOf, ServiceClient } from '../../data/server/service';
import { UserSelectors } from '../../data/session/user.state';
import { Draft } from './draft';
import { isField, Items, Kind } from './fields';
import { sender } from './send';

export interface AutoSaveForm<T> {
  fields: Items<T>;
  /** The page event that saves one field. `changes` contains that field. */
  save(changes: Partial<T>, params: RequestParams): Action;
}

interface AutoSaveOptions {
  locked: () => boolean;
  /** Milliseconds without a change before a field is saved. */
  pause: () => number;
}

const TYPED: readonly Kind[] = ['text', 'textarea', 'email', 'phone', 'number'];
const LOST: readonly string[] = ['no-connection', 'timeout'];

export type SaveState = 'saving' | 'saved' | 'failed';

/**
 * Saves fields one by one, without a submit button: when the value is valid and the user has paused, left the field or
 * left the page. Requests are sent one after the other, so that an "off" can contain the id that its "on" created. If
 * saving fails, the field shows the stored value again. But what was typed while the connection was lost stays, and is sent
 * when it is back. So is every change after the session has ended, once the user has signed in again. Create it in an
 * injection context.
 */
export class AutoSave<T extends object> {
  readonly draft: Draft<T>;
  /** By field, since the page was opened. */
  readonly states = signal<Readonly<Record<string, SaveState | undefined>>>({});
  readonly latest = signal<SaveState | undefined>(undefined);

  private readonly send = sender();
  private readonly facilityId = inject(Store).selectSignal(UserSelectors.selectFacilityId);
  private readonly startedIn = untracked(this.facilityId);
  /** By field, the last value that is on its way to the server. */
  private readonly sending = new Map<string, unknown>();
  /** Values that may have been saved, because only the response was lost. */
  private readonly unanswered = new Map<string, unknown>();
  private queue: Promise<unknown> = Promise.resolve();
  private readonly page = inject(DestroyRef);
  private readonly injector = inject(EnvironmentInjector);
  /** The error that says so, until the connection and the session are back. */
  private cutOffBy?: string;
  /** Afterwards, the user is asked about everything that is not saved by then. */
  private isLeaving = false;

  constructor(
    private readonly form: () => AutoSaveForm<T>,
    private readonly record: () => Partial<T>,
    { locked, pause }: AutoSaveOptions,
  ) {
    this.draft = new Draft<T>(form().fields, record, { locked });
    // the stored record may show a change before the server has confirmed it
    const isSaving = () => Object.values(this.states()).includes('saving');
    keepInput(() => this.draft.hasChanged() || isSaving(), {
      finish: async () => {
        this.isLeaving = true;
        save();
        await patiently(this.queue);
        this.isLeaving = false;
      },
      endsWithPage: () => this.isStuck(),
    });
    const save = () => untracked(() => this.save());
    effect((onCleanup) => {
      this.draft.changes();
      const timer = setTimeout(save, pause());
      onCleanup(() => clearTimeout(timer));
    });
    const { reconnects } = inject(ServiceClient);
    effect(() => {
      reconnects();
      this.cutOffBy = undefined;
      save();
    });
    // whoever signs out, changes the facility or closes the app has left the field or hidden the page before
    const leaving = ['focusout', 'visibilitychange'];
    leaving.forEach((event) => document.addEventListener(event, save));
    this.page.onDestroy(() => {
      leaving.forEach((event) => document.removeEventListener(event, save));
      // whoever has signed out instead of in has agreed to lose it
      if (this.cutOffBy === 'not-authenticated') return;
      this.cutOffBy = undefined; // if it is lost now, the user is told
      save();
    });
  }

  /** What is invalid or could not be sent is not saved by leaving. */
  private isStuck() {
    const tree = this.draft.tree as unknown as Record<string, FieldTree<any>>;
    return !!this.cutOffBy || Object.keys(this.draft.edited()).some((key) => tree[key]!().invalid());
  }

  private save() {
    this.correctStates();
    if (this.cutOffBy) return;
    const tree = this.draft.tree as unknown as Record<string, FieldTree<any>>;
    const now = this.draft.record() as Record<string, unknown>;
    const changes = this.draft.changes();
    for (const { key } of this.form().fields.filter(isField)) {
      const isNews = this.sending.has(key) ? !isEqual(now[key], this.sending.get(key)) : key in changes;
      if (!isNews || tree[key]!().invalid()) continue;
      this.sending.set(key, now[key]);
      this.queue = this.queue.then(() => this.saveOne(key as keyof T & string, now[key]));
    }
  }

  /** A value that was reported as lost may have arrived, and one that was saved may have been replaced by an invalid one. */
  private correctStates() {
    const tree = this.draft.tree as unknown as Record<string, FieldTree<any>>;
    const stored = this.record() as Record<string, unknown>;
    for (const [key, state] of Object.entries(this.states())) {
      const isStored = this.unanswered.has(key) && isEqual(stored[key], this.unanswered.get(key));
      if (state === 'failed' && isStored) this.show(key, 'saved');
      else if (state === 'saved' && key in this.draft.changes() && tree[key]!().invalid()) this.show(key, undefined);
    }
  }

  private async saveOne(key: keyof T & string, value: unknown) {
    this.show(key, 'saving');
    this.draft.sends({ [key]: value } as Partial<T>);
    let reason: string | undefined;
    let isAskedAbout = false;
    const onError = (error: unknown) => {
      reason = classOf(error);
      isAskedAbout = (this.isLeaving || this.hasLeft()) && LOST.includes(reason ?? '');
    };
    /** The app asks for the password above this page, and then the change is sent again. */
    const waitsForSignIn = () => reason === 'not-authenticated' && !this.page.destroyed;
    const errorMessages = { skip: () => waitsForSignIn() || isAskedAbout };
    const done = await this.request({ [key]: value } as Partial<T>, { onError, errorMessages });
    // the page passes the stored record on when it is drawn: until then, it is the one from before
    if (done) await new Promise<void>((drawn) => afterNextRender(() => drawn(), { injector: this.injector }));
    if (reason === 'timeout') this.unanswered.set(key, value);
    else this.unanswered.delete(key);
    this.show(key, done ? 'saved' : 'failed');
    if (done) this.draft.saved(key);
    if (this.sending.get(key) !== value) return; // the user has changed it again in the meantime
    this.sending.delete(key);
    if (done) return;
    const isTyped = this.form().fields.some(
      (field) => isField(field) && field.key === key && TYPED.includes(field.kind),
    );
    // a list is as much work as a text
    const isWork = isTyped || isAskedAbout || Array.isArray(value);
    if (!waitsForSignIn() && !(isWork && LOST.includes(reason ?? ''))) return this.draft.reset(key);
    // after a timeout, the connection may be there
    if (reason !== 'timeout') this.cutOffBy = reason;
  }

  /** Whoever has logged out or changed the facility has agreed to lose what was not saved by then. */
  private hasLeft() {
    return this.facilityId() !== this.startedIn;
  }

  private async request(changes: Partial<T>, shown: RequestParams) {
    if (this.hasLeft()) return undefined; // it would change the facility where the user is now
    return this.send((params) => this.form().save(changes, params), shown);
  }

  private show(key: string, state: SaveState | undefined) {
    this.states.update((states) => ({ ...states, [key]: state }));
    this.latest.set(state);
  }
}
