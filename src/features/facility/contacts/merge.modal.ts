/*
 * Offers the given records as radio buttons and sends a merge of the remaining ones into the
 * chosen record. Names, texts and the action come from the `merge` input, so the modal knows
 * nothing about the kind of record. `submit` runs from choice to request to closing, and
 * `isMerging` marks the time in between, for the template as well as against a second start.
 */
import { Component, inject, input, signal } from '@angular/core';
import { VrmRadioGroupControl } from '../../../ui/controls/radio-group';
import { sender } from '../../../ui/forms/send';
import { VrmGenericModalShellComponent } from '../../../ui/overlay/generic-modal-shell';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { filledFields, Merge } from './merges';

/** Asks which of several duplicates remains, and merges the others into it. Closes with `true` when that is done. */
@Component({
  selector: 'vrm-merge-records-modal',
  imports: [VrmCalloutComponent, VrmGenericModalShellComponent, VrmRadioGroupControl],
  host: { class: 'ion-page' },
  template: `
    <vrm-generic-modal-shell
      [busy]="isMerging()"
      [disableSubmit]="!chosen()"
      [title]="merge().title"
      (cancelClicked)="shown.close()"
      (submitClicked)="submit()"
    >
      <div class="column">
        <vrm-callout type="info">{{ merge().instructions }}</vrm-callout>
        <vrm-radio-group [label]="merge().listLabel" [list]="items()" [(value)]="chosen">
          <ng-template #label let-record>
            <b>{{ merge().name(record) }}</b>
            <span class="soft">{{ merge().about(record) }}</span>
            <span class="soft">{{ filled(record) }} fields filled</span>
          </ng-template>
        </vrm-radio-group>
      </div>
    </vrm-generic-modal-shell>
  `,
  styles: `
    .column {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-4);
    }
    .column span {
      display: block;
    }
  `,
})
export default class VrmMergeRecordsModal {
  /**
   * Its functions get the same records that `items` holds, so both inputs must be of one kind.
   */
  readonly merge = input.required<Merge>();
  /**
   * Typed by id alone, as that is all the modal itself reads.
   */
  readonly items = input.required<readonly { id: string }[]>();

  private readonly send = sender({ ofForm: true });
  protected readonly shown = inject<VerimoModal<boolean>>(VerimoModal);
  /**
   * Null until a record is picked, which keeps the submit button disabled. No record is
   * preselected, so the user has to decide which one remains.
   */
  protected readonly chosen = signal<string | null>(null);
  protected readonly isMerging = signal(false);
  /**
   * Helps to choose between duplicates: the count tells which record holds more. `merge` defines
   * what is counted.
   */
  protected readonly filled = (record: { id: string }) => filledFields(record, this.merge());

  /**
   * The inputs and the choice are read before the request starts, so a later click on another
   * record can't alter what is sent.
   */
  protected async submit() {
    const { event, loading, toast } = this.merge();
    const target = this.chosen();
    // Repeats the button's condition, because a second submit can arrive before the template has
    // been updated.
    if (!target || this.isMerging()) return;
    // Returning an empty array from `flatMap` leaves the target out, so filtering and picking the
    // ids take one pass. With a, b, c and target b, the result is a, c.
    const others = this.items().flatMap(({ id }) => (id === target ? [] : id));
    // Set before the `await`, so a further call during the request returns early.
    this.isMerging.set(true);
    const done = await this.send((params) => event(target, others, params), { loading, toast });
    this.isMerging.set(false);
    // An unsuccessful request leaves the modal open with the choice intact, and as `isMerging` is
    // false again, it can be submitted once more.
    if (done) this.shown.close(true);
  }
}
