/*
 * Turns a package and its counts into what a panel shows. The last completed count and, on
 * request, the pending one are computed from the item, so they follow it when it changes. A count
 * becomes a list of entries, one for each step it has reached, and small helpers turn quantities,
 * moments and people into text. Nothing is stored or changed here.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { formatRelativeTime } from '../../../core/time/relative-time';
import { FacilityUser } from '../../../data/entities/records';
import { InventoryCountVM, InventoryItemVM } from '../../../store/medications/inventory-views';
import { staffName } from '../../../core/helpers/person-names';
import { VrmExpander } from '../../../ui/lists/expander';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { countedText } from '../public/counted';

/**
 * One step of a count: who did it, when, and what number that person found.
 */
interface Entry {
  label: string;
  person: FacilityUser | undefined;
  at: string | null;
  quantity: number | null;
  notes?: string | null;
}

/** What is known before a count: the last count, what was given since, and the expected quantity. */
@Component({
  selector: 'vrm-count-summary',
  imports: [FacilityDateTimePipe, NgTemplateOutlet, VrmAvatarComponent, VrmCalloutComponent, VrmExpander],
  templateUrl: './count-summary.html',
  styleUrl: './count-summary.css',
})
export class VrmCountSummary {
  readonly item = input.required<InventoryItemVM>();
  /** Also shows the current count, for its later steps. */
  readonly showPending = input(false);

  /**
   * Templates can't reach the global Math, so the function is handed to them as a member.
   */
  protected readonly abs = Math.abs;
  private readonly ft = inject(FacilityTimeService);
  protected readonly last = computed(() => this.item().lastCompletedCount);
  /**
   * Undefined unless asked for, so that somebody who starts a count isn't shown one in progress.
   */
  protected readonly pending = computed(() => (this.showPending() ? this.item().pendingCount : undefined));

  /** "27 tablets" */
  protected quantity(quantity: number | null) {
    return countedText(this.item(), quantity);
  }

  protected since(moment: string | null) {
    // An empty moment is returned as it is, without being formatted.
    return moment && formatRelativeTime(moment, { days: 7 }, { ft: this.ft });
  }

  protected personName(person: FacilityUser | undefined) {
    return person ? staffName(person) : 'Unknown';
  }

  protected entriesOf(count: InventoryCountVM): readonly Entry[] {
    // A step that hasn't happened has null as its quantity and gets no entry. The test is for null
    // because 0 is a valid finding: an empty package that was witnessed must still show its
    // witness. Notes belong to the resolution only.
    const { countedAt, countedQuantity, witnessedAt, witnessedQuantity, resolvedAt, resolvedQuantity, notes } = count;
    return [
      { label: 'Counted by', person: count.counter, at: countedAt, quantity: countedQuantity },
      ...(witnessedQuantity === null
        ? []
        : [{ label: 'Witnessed by', person: count.witness, at: witnessedAt, quantity: witnessedQuantity }]),
      ...(resolvedQuantity === null
        ? []
        : [{ label: 'Resolved by', person: count.resolver, at: resolvedAt, quantity: resolvedQuantity, notes }]),
    ];
  }
}
