/*
 * Asks for a column's value in a popover and hands it back by closing with it. The control reports
 * into `answer`, which is bound to the control again, and Submit is enabled while that answer is
 * acceptable. `askColumnValue` opens the popover and passes the result on to its caller.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import type { OverlayService } from '../../../ui/overlay/overlay.service';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { VrmColumnControl } from './column-control';
import { ColumnValue, isAmount, ReceivingColumn } from './columns';

/** Asks for one value for several messages. Closes with `{ value }`. */
@Component({
  selector: 'vrm-column-value-popover',
  imports: [VrmColumnControl],
  template: `
    <form novalidate (submit)="$event.preventDefault(); submit()">
      <vrm-column-control
        [column]="column()"
        [residentId]="residentId() ?? null"
        [value]="answer()?.value ?? null"
        (changed)="answer.set({ value: $event })"
      />
      <div class="buttons">
        <button type="button" class="button button-outline" (click)="shown.close()">Cancel</button>
        <button class="button button-main" [disabled]="!canSubmit()">Submit</button>
      </div>
    </form>
  `,
  styles: `
    form {
      display: grid;
      gap: var(--vrm-4);
      padding: var(--vrm-5);
    }
    .buttons {
      display: flex;
      gap: var(--vrm-2);
    }
    .button {
      flex: 1;
    }
  `,
})
export class VrmColumnValuePopover {
  readonly column = input.required<ReceivingColumn>();
  readonly residentId = input<string>();

  protected readonly shown = inject<VerimoModal<{ value: ColumnValue }>>(VerimoModal);
  /**
   * The object around the value tells "nothing answered yet" (undefined) from the answer "None"
   * (`{ value: null }`). Without it, a link could be removed by submitting an untouched popover.
   */
  protected readonly answer = signal<{ value: ColumnValue } | undefined>(undefined);
  /** Only a link can be removed: "None". */
  protected readonly canSubmit = computed(() => {
    const { kind, isLink } = this.column();
    const answer = this.answer();
    // An amount of '30' passes and '0' doesn't. A mistyped date arrives as '' and is refused just
    // like an emptied one.
    return !!answer && (isLink || (kind === 'amount' ? isAmount(answer.value) : !!answer.value));
  });

  constructor() {
    this.shown.nameBy(() => `Set ${this.column().label}`);
  }

  protected submit() {
    if (this.canSubmit()) this.shown.close(this.answer());
  }
}

/** Resolves to `undefined` if the user canceled. */
export const askColumnValue = (overlay: OverlayService, column: ReceivingColumn, residentId?: string) =>
  overlay.showPopover<{ value: ColumnValue }>(
    VrmColumnValuePopover,
    { column, residentId },
    { cssClass: 'form-popover' },
  );
