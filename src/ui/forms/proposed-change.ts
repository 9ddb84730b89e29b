/*
 * Compares proposed values with the original ones and lets the user turn the proposal down.
 * `reject` asks first, then sends the action that the parent builds through `rejection`, and
 * closes the surrounding form once sending has given a result.
 */
import { Component, inject, input } from '@angular/core';
import { Action } from '@ngrx/store';
import { RequestParams } from '../../data/requests/requests';
import { RecordOf } from '../../data/entities/records';
import { OverlayService } from '../overlay/overlay.service';
import { DiffField, VrmDiffComponent } from './diff';
import { VrmFormModal } from './form-modal';
import { sender } from './send';

/**
 * What the parent gets to build its action; `id` is that of the proposal, not of the record it
 * would change.
 */
type Rejection = { id: string; changes: Partial<RecordOf<'proposedChanges'>>; params: RequestParams };

/**
 * Shows the changes that a pharmacy proposes for a record, above the form that applies them. Rejecting them closes the
 * form.
 */
@Component({
  selector: 'vrm-proposed-change',
  imports: [VrmDiffComponent],
  template: `
    <div class="callout callout-info">
      <div>
        @for (text of about(); track text) {
          <p>{{ text }}</p>
        }
      </div>
    </div>
    <h2>Proposed Changes</h2>
    <vrm-diff [fields]="fields()" [new]="change().changes" [original]="original()" />
    <button type="button" class="button button-danger" (click)="reject()">Reject Proposed Changes</button>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-4);
      justify-items: start;
    }
    h2 {
      font: var(--vrm-title);
    }
  `,
})
export class VrmProposedChange {
  readonly original = input.required<object | null | undefined>();
  readonly change = input.required<Pick<RecordOf<'proposedChanges'>, 'id' | 'changes'>>();
  readonly fields = input.required<readonly DiffField[]>();
  readonly about = input<readonly string[]>([]);
  /** The question before they are rejected, which explains the consequences. */
  readonly question = input.required<string>();
  /** The page event that rejects them. */
  readonly rejection = input.required<(event: Rejection) => Action>();

  /**
   * Resolved from the elements around this one, so the component has to be drawn inside a
   * `vrm-form-modal`; without one, Angular throws when it is created.
   */
  private readonly form = inject(VrmFormModal);
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();

  protected async reject() {
    // If the user doesn't confirm, it ends here, before anything is sent, and the form stays open.
    if (!(await this.overlay.confirm(this.question(), { title: 'Reject proposed changes' }))) return;
    const changes = { status: 'rejected', rejectionReason: 'Kept original values' } as const;
    // `rejection()` reads the input and gives the parent's function, which is then called with the
    // event; `send` supplies the `params`.
    const done = await this.send((params) => this.rejection()({ id: this.change().id, changes, params }), {
      loading: 'Rejecting proposed change',
      toast: 'Proposed change rejected successfully!',
    });
    // Without a result the form stays open, so that the user can try again.
    if (done) this.form.close();
  }
}
