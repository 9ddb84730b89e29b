/*
 * Shows a form's fields on the draft of an `AutoSave`, and below them the state of the latest save
 * in words. The component passes its inputs on to the saver, which is created once per component.
 */
import { Component, contentChildren, inject, Injector, input, OnInit, runInInjectionContext } from '@angular/core';
import { AutoSave, AutoSaveForm } from './auto-save';
import { VrmFormTemplate } from './form-field';
import { VrmFormFields } from './form-fields';

export type { AutoSaveForm };
export const SAVE_STATES = { saving: 'Saving...', saved: 'Saved', failed: 'Not saved' };

/** Fields without a submit button. How they are saved is described in `auto-save.ts`. */
@Component({
  selector: 'vrm-auto-save-fields',
  imports: [VrmFormFields],
  template: `
    <vrm-form-fields [items]="form().fields" [templates]="templates()" [tree]="saver.draft.tree" />
    <p class="soft" role="status">{{ saver.latest() ? texts[saver.latest()!] : '' }}</p>
  `,
  styles: `
    :host {
      display: block;
      container-type: inline-size;
      max-width: var(--vrm-column);
    }
    /* keeps its place, mostly in the padding of the card */
    p {
      min-height: 24px;
      margin-bottom: calc(-1 * var(--vrm-3));
    }
  `,
})
export class VrmAutoSaveFields<T extends object> implements OnInit {
  readonly form = input.required<AutoSaveForm<T>>();
  readonly record = input.required<Partial<T>>();
  readonly locked = input(false);
  /** Milliseconds without a change before a field is saved. */
  readonly pause = input(500);

  /**
   * Set in `ngOnInit`, which runs before the template is first rendered, so the template can rely
   * on it.
   */
  protected saver!: AutoSave<T>;
  protected readonly texts = SAVE_STATES;
  protected readonly templates = contentChildren(VrmFormTemplate);
  private readonly injector = inject(Injector);

  ngOnInit() {
    // Required inputs can't be read in the constructor yet, so the saver is created here, where an
    // injection context has to be supplied by hand. It gets the signals themselves and not their
    // current values.
    this.saver = runInInjectionContext(this.injector, () => new AutoSave<T>(this.form, this.record, this));
  }
}
