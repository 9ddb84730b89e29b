import {
  Component,
  contentChildren,
  DestroyRef,
  effect,
  inject,
  Injector,
  input,
  OnInit,
  runInInjectionContext,
  signal,
  untracked,
} from '@angular/core';
import { FieldTree } from '@angular/forms/signals';
import { Action } from '@ngrx/store';
import { keepInput } from '../../core/device/unsaved-input';
import { isEqual } from '../../core/helpers/is-equal';
import { RequestParams } from '../../data/requests/requests';
import { Draft } from './draft';
import { isField, Items } from './fields';
import { VrmFormTemplate } from './form-field';
import { VrmFormFields } from './form-fields';
import { sender } from './send';

export interface AutoSaveForm<T> {
  fields: Items<T>;
  /** The page event that saves one field. `changes` contains that field. */
  save(changes: Partial<T>, params: RequestParams): Action;
}

/**
 * Fields without a submit button. Each is saved by itself when its value is valid and the user has paused. Requests are
 * sent one after the other, so that an "off" can contain the id that its "on" created. If saving fails, the field shows
 * the stored value again.
 */
@Component({
  selector: 'vrm-auto-save-fields',
  imports: [VrmFormFields],
  template: `
    <vrm-form-fields [items]="form().fields" [templates]="templates()" [tree]="draft.tree" />
    <p class="soft" role="status">{{ state() }}</p>
  `,
  styles: `
    :host {
      display: block;
      container-type: inline-size;
      max-width: var(--vrm-column);
    }
    p {
      min-height: 24px;
      margin-top: var(--vrm-2);
    }
  `,
})
export class VrmAutoSaveFields<T extends object> implements OnInit {
  readonly form = input.required<AutoSaveForm<T>>();
  readonly record = input.required<Partial<T>>();
  readonly locked = input(false);
  /** Milliseconds without a change before a field is saved. */
  readonly pause = input(500);

  protected draft!: Draft<T>;
  protected readonly templates = contentChildren(VrmFormTemplate);
  protected readonly state = signal('');
  private readonly injector = inject(Injector);
  private readonly send = sender();
  /** The last value sent for each field, so that it isn't sent again before the stored record has changed. */
  private readonly sent = new Map<string, { value: unknown; isSaved?: true }>();
  private queue: Promise<unknown> = Promise.resolve();

  ngOnInit() {
    runInInjectionContext(this.injector, () => {
      this.draft = new Draft<T>(this.form().fields, this.record, { locked: this.locked });
      keepInput(() => this.draft.hasChanged());
      effect((onCleanup) => {
        this.draft.changes();
        const timer = setTimeout(() => untracked(() => this.save()), this.pause());
        onCleanup(() => clearTimeout(timer));
      });
      // Saves what is left when the user leaves the page.
      inject(DestroyRef).onDestroy(() => this.save());
    });
  }

  private save() {
    const tree = this.draft.tree as unknown as Record<string, FieldTree<any>>;
    const now = this.draft.record() as Record<string, unknown>;
    const changes = this.draft.changes();
    for (const { key } of this.form().fields.filter(isField)) {
      if (this.sent.get(key)?.isSaved && !(key in changes)) this.sent.delete(key);
      const last = this.sent.get(key);
      const isNews = last ? !isEqual(now[key], last.value) : key in changes;
      if (!isNews || tree[key]!().invalid()) continue;
      this.sent.set(key, { value: now[key] });
      this.queue = this.queue.then(() => this.saveOne(key as keyof T & string, now[key]));
    }
  }

  private async saveOne(key: keyof T & string, value: unknown) {
    this.state.set('Saving...');
    const done = await this.send((params) => this.form().save({ [key]: value } as Partial<T>, params));
    this.state.set(done ? 'Saved' : 'Not saved');
    const last = this.sent.get(key);
    if (!last || last.value !== value) return; // the user has changed it again in the meantime
    if (done) last.isSaved = true;
    else {
      this.sent.delete(key);
      this.draft.reset(key);
    }
  }
}
