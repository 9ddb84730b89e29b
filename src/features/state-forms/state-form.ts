/*
 * Picks the form that belongs to the document's `useFor`, loads it and hands it to the form sheet.
 * An error is checked first and offers a retry, then a loaded value shows the sheet, and until one
 * of them exists there is a skeleton. The other inputs pass through to the sheet unchanged, and
 * its two events are passed on to the parent.
 */
import { Component, computed, input, output } from '@angular/core';
import { loaded } from '../../core/helpers/loaded';
import type { DocumentVM } from '../../store/documents/document-views';
import { VrmFailed } from '../../ui/components/placeholder';
import { VrmSkeleton } from '../../ui/components/skeleton';
import type { FormRequests } from './form-editor';
import { VrmFormSheet } from './form-sheet';
import { stateForms } from './forms';
import type { Surroundings } from './forms/shared-fields';

/** The form of a document, with the code that it needs. */
@Component({
  selector: 'vrm-state-form',
  imports: [VrmFailed, VrmFormSheet, VrmSkeleton],
  template: `
    @if (form.error()) {
      <vrm-failed title="The form could not be loaded" (retried)="form.reload()" />
    } @else if (form.value(); as fields) {
      <vrm-form-sheet
        [around]="around()"
        [canInvite]="canInvite()"
        [document]="document()"
        [form]="fields"
        [inPortal]="inPortal()"
        [readOnly]="readOnly()"
        [requests]="requests()"
        (invited)="invited.emit()"
        (signed)="signed.emit()"
      />
    } @else {
      <vrm-skeleton />
    }
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
    }
  `,
})
export class VrmStateForm {
  readonly document = input.required<DocumentVM>();
  readonly around = input.required<Surroundings>();
  readonly requests = input.required<FormRequests>();
  readonly readOnly = input(false);
  readonly canInvite = input(false);
  readonly inPortal = input(false);
  readonly invited = output();
  readonly signed = output();

  /** Stays the same while the document changes, or the form would be drawn anew and lose what was typed. */
  private readonly useFor = computed(() => this.document().formConfig?.useFor);
  /**
   * Runs again for another `useFor`, not for a new document object with the same one, as a
   * computed signal only notifies when its value differs. `stateForms` needs an entry for it: the
   * `!` checks nothing at runtime.
   */
  protected readonly form = loaded(this.useFor, (useFor) => stateForms[useFor]!());
}
