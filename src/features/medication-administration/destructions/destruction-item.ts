/*
 * Shows what is known about medications that are to be destroyed, as a single item or as a card
 * with the items of one record. The card picks its items from the store by record id and hands
 * each to the single view, which gets its texts from shared functions. The facts stand in two
 * columns, or in three once the component itself is at least 30rem wide, so the layout fits a
 * narrow modal on a wide screen.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { MedicationDestruction, MedicationDestructionItem } from '../../../data/entities/records';
import { MedicationDestructionItemsSelectors } from '../../../store/medication-administration/destructions';
import { VrmInfoBlockComponent } from '../../../ui/cards/facts';
import { FacilityDateTimePipe, UtcDatePipe } from '../../../ui/pipes/date-pipes';
import { amountOf, itemName, reasonOf, strengthOf } from '../public/destruction-texts';

/** All details of an item that is to be destroyed. */
@Component({
  selector: 'vrm-medication-destruction-item',
  imports: [FacilityDateTimePipe, UtcDatePipe, VrmInfoBlockComponent],
  template: `
    @let one = item();
    @let details = one.medicationDetails;
    <h3>{{ name() }}</h3>
    <p class="soft">{{ one.createdAt | facilityDateTime: 'TIMESTAMP' }}</p>
    <div class="facts">
      <vrm-info-block label="Resident">
        <span translate="no">{{ one.residentDetails?.name }}</span>&ngsp;
        <span class="soft">{{ one.residentDetails?.birthDate | utcDate }}</span>
      </vrm-info-block>
      <vrm-info-block label="Reason">{{ reason() }}</vrm-info-block>
      <vrm-info-block [label]="'Amount (' + amount().label + ')'">{{ amount().text }}</vrm-info-block>
      <vrm-info-block label="Strength">{{ strength() }}</vrm-info-block>
      <vrm-info-block label="Rx Number">{{ details?.rxNumber }}</vrm-info-block>
      <vrm-info-block label="Fill Date">{{ details?.fillDate | facilityDateTime: 'DATE_MED' }}</vrm-info-block>
      <vrm-info-block class="notes" label="Notes">{{ one.notes }}</vrm-info-block>
    </div>
  `,
  styles: `
    :host {
      display: block;
      container-type: inline-size;
      padding: var(--vrm-3) var(--vrm-4);
    }
    h3 {
      font: var(--vrm-medication);
    }
    .facts {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      gap: var(--vrm-2) var(--vrm-4);
      padding: var(--vrm-2) 0 0;
    }
    .notes {
      grid-column: 1 / -1;
    }
    @container (min-width: 30rem) {
      .facts {
        grid-template-columns: repeat(3, minmax(0, 1fr));
      }
    }
  `,
})
export class VrmMedicationDestructionItem {
  /**
   * Details of the resident or medication may be missing. The template reads them with `?.`, so
   * those facts stay blank and the rest is still shown.
   */
  readonly item = input.required<MedicationDestructionItem>();

  protected readonly name = computed(() => itemName(this.item()));
  protected readonly reason = computed(() => reasonOf(this.item()));
  /**
   * Has two parts: `text` is the value, and `label` goes into the heading. A label of 'tablets'
   * would give 'Amount (tablets)'.
   */
  protected readonly amount = computed(() => amountOf(this.item()));
  protected readonly strength = computed(() => strengthOf(this.item()));
}

/** The items of a destruction record, in a card. */
@Component({
  selector: 'vrm-destruction-items',
  imports: [VrmMedicationDestructionItem],
  host: { class: 'card' },
  template: `
    <div class="card-head">
      <h2>{{ heading() }}</h2>
    </div>
    <ul>
      @for (item of items(); track item.id) {
        <li><vrm-medication-destruction-item [item]="item" /></li>
      }
    </ul>
  `,
  styles: `
    :host {
      display: block;
    }
    li {
      border-top: 1px solid var(--vrm-edge);
    }
  `,
})
export class VrmDestructionItems {
  readonly heading = input('Medication Destruction Items');
  /**
   * Only the id is used, so a caller doesn't need a full record.
   */
  readonly of = input.required<Pick<MedicationDestruction, 'id'>>();

  /**
   * Nothing here requests the items. Whoever shows this card has to see to it that they are loaded
   * into the store.
   */
  private readonly all = inject(Store).selectSignal(MedicationDestructionItemsSelectors.selectAll);
  /**
   * The store holds items of different records side by side. With items of d1, d2 and d1, a card
   * for d1 shows the first and the third, in the order of the store. Without a match the card
   * shows its heading over an empty list.
   */
  protected readonly items = computed(() =>
    this.all().filter(({ medicationDestructionId }) => medicationDestructionId === this.of().id),
  );
}
