/*
 * Shows two read-only modals: one for a whole destruction record with its signatures and items,
 * one for a single item with its creator. Both look up the text of the status, take its colour
 * from one shared table and use the same card styles. The record modal follows the store while it
 * is open; the item modal shows what it was given.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { LookupId, lookupValue } from '../../../core/lookups/lookups';
import { MedicationDestruction, MedicationDestructionItem } from '../../../data/entities/records';
import { MedicationDestructionsSelectors } from '../../../store/medication-administration/destructions';
import { VrmInfoCardItemComponent } from '../../../ui/cards/facts';
import { VrmGenericModalShellComponent } from '../../../ui/overlay/generic-modal-shell';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { PillColor, VrmPillComponent } from '../../../ui/states/pill';
import { VrmDestructionItems, VrmMedicationDestructionItem } from './destruction-item';
import { VrmSignature } from './destruction-signature';
import { VrmEditedBy } from '../../../ui/people/edited-by';

/**
 * Records and items have separate lists of statuses, joined here so that one table serves both.
 */
type Status = LookupId<'medicationDestructionStatuses'> | LookupId<'medicationDestructionItemStatuses'>;
/**
 * `Record` asks for a colour for each status, so a status added to either lookup list won't
 * compile until it has one here.
 */
const COLORS: Record<Status, PillColor> = {
  'details-needed': 'danger',
  'ready-for-destruction': 'warning',
  'to-be-destroyed': 'primary',
  'waiting-for-witness': 'primary',
  destroyed: 'success',
};
/**
 * Each component gets its own scoped copy of these styles. The last rule takes effect only in the
 * item modal, where the item directly follows the card's head. In the record modal the items are
 * inside `vrm-destruction-items`, which these styles don't reach.
 */
const CARDS = `
  .cards {
    display: grid;
    grid-template-columns: minmax(0, 1fr);
    gap: var(--vrm-4);
    padding: var(--vrm-4) var(--vrm-gutter);
  }
  .card-head + vrm-medication-destruction-item {
    padding-top: 0;
  }
`;

/** The status of a destruction record, with its signatures. */
@Component({
  selector: 'vrm-medication-destruction-info-modal',
  imports: [
    VrmDestructionItems,
    VrmGenericModalShellComponent,
    VrmInfoCardItemComponent,
    VrmPillComponent,
    VrmSignature,
  ],
  template: `
    @let record = destruction();
    <vrm-generic-modal-shell title="Destruction Record Info" cancelText="Close" (cancelClicked)="modalFrame.close()"
      ><div class="cards">
        <section class="card">
          <div class="card-head"><vrm-pill [color]="colors[record.status]" [format]="false" [text]="status()" /></div>
          <vrm-info-card-item label="Method of Destruction">{{
            record.method || 'Not yet destroyed'
          }}</vrm-info-card-item>
          <vrm-info-card-item label="Destroyed By">
            <vrm-signature nobody="Not yet destroyed" [at]="record.performedAt" [by]="record.performedBy" />
          </vrm-info-card-item>
          <vrm-info-card-item label="Witnessed By">
            <vrm-signature nobody="Not yet witnessed" [at]="record.witnessedAt" [by]="record.witnessedBy" />
          </vrm-info-card-item>
        </section>
        <vrm-destruction-items
          [heading]="record.performedBy ? 'Destroyed Medications' : 'Medications to be Destroyed'"
          [of]="record"
        /></div
    ></vrm-generic-modal-shell>
  `,
  styles: CARDS,
})
export class VrmMedicationDestructionInfoModal {
  /**
   * Gives the id to look up, and is itself shown as long as the store has no record with that id.
   */
  readonly medicationDestruction = input.required<MedicationDestruction>();

  private readonly stored = inject(Store).selectSignal(MedicationDestructionsSelectors.selectEntities);
  /** Follows the store, because a colleague may sign while this is open. */
  protected readonly destruction = computed(
    () => this.stored()[this.medicationDestruction().id] ?? this.medicationDestruction(),
  );
  /**
   * An id without a text in the lookups gives an empty pill. The heading above the items doesn't
   * depend on the status: it changes to 'Destroyed Medications' as soon as `performedBy` is set.
   */
  protected readonly status = computed(
    () => lookupValue('medicationDestructionStatuses', this.destruction().status) ?? '',
  );
  protected readonly colors = COLORS;
  /**
   * The modal that this component is shown in. Close passes no value, so whoever opened it gets no
   * result.
   */
  protected readonly modalFrame = inject(VerimoModal);
}

/** An item that waits for destruction, with who added it. */
@Component({
  selector: 'vrm-medication-destruction-item-info-modal',
  imports: [
    VrmEditedBy,
    VrmGenericModalShellComponent,
    VrmInfoCardItemComponent,
    VrmMedicationDestructionItem,
    VrmPillComponent,
    VrmSignature,
  ],
  template: `
    @let item = medicationDestructionItem();
    <vrm-generic-modal-shell title="Destruction Item Details" cancelText="Close" (cancelClicked)="modalFrame.close()"
      ><div class="cards">
        <section class="card">
          <div class="card-head"><vrm-pill [color]="colors[item.status]" [format]="false" [text]="status()" /></div>
          <vrm-medication-destruction-item [item]="item" />
          <vrm-info-card-item label="Created By">
            <vrm-signature [at]="item.createdAt" [by]="item.createdBy" />
            <vrm-edited-by [of]="item" />
          </vrm-info-card-item>
        </section></div
    ></vrm-generic-modal-shell>
  `,
  styles: CARDS,
})
export class VrmMedicationDestructionItemInfoModal {
  /**
   * Not looked up in the store, unlike the record above: a change made elsewhere shows only if the
   * opener passes a new item.
   */
  readonly medicationDestructionItem = input.required<MedicationDestructionItem>();

  /**
   * Has to use the lookup list for items; the one for records is separate and may lack an item's
   * status.
   */
  protected readonly status = computed(
    () => lookupValue('medicationDestructionItemStatuses', this.medicationDestructionItem().status) ?? '',
  );
  protected readonly colors = COLORS;
  protected readonly modalFrame = inject(VerimoModal);
}
