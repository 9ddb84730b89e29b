/*
 * Lists messages from pharmacies by resident, and corrects or accepts the selected ones together.
 * The filters in the store decide what the loaders ask for; the loaded messages come back through
 * a selector, are narrowed to the kept rows and then grouped. Selections, open groups and the
 * medications to load are all derived from these messages or looked up by their ids. The page owns
 * the column order and provides the one MessageReview that its groups and rows share.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { buildFilterOptions } from '../../../core/filters/merge-filters';
import { lookups } from '../../../core/lookups/lookups';
import { utcTexts } from '../../../core/time/date-range-filter';
import { completeNews } from '../../../data/loading/complete-news';
import { loader } from '../../../data/loading/loader';
import { WithheldRecords } from '../../../data/loading/withheld';
import { WITH_SCHEDULES } from '../../../store/medications/prescriptions';
import { MedicationReceivingPageActions as events } from '../../../store/ordering/pharmacy-messages';
import {
  PharmacyApiMessageVM,
  receivingGroups,
  ReceivingResidentGroup,
  selectPharmacyApiMessageVMs,
} from '../../../store/ordering/receiving';
import { PermissionService } from '../../../store/session/permission.service';
import {
  MedicationReceivingFilterComponentActions,
  MedicationReceivingFilters,
  uiMedicationReceivingPageFeature,
} from '../../../store/shared/page-filters';
import { fullName } from '../../../core/helpers/person-names';
import { html } from '../../../ui/components/html';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { FilterPopover } from '../../../ui/filters/filter-popover';
import { keptRows } from '../../../ui/lists/kept-rows';
import { VrmMultiSelectHeaderComponent } from '../../../ui/lists/selection-bar';
import { Selections } from '../../../ui/lists/selections';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmRecordFilterBar } from '../../../ui/record/record-filter-bar';
import { recordFilters } from '../../../ui/record/record-filters';
import { VrmMedicationsArea } from '../../medication-administration/public/medications-area';
import { askColumnValue } from './column-value.popover';
import { ColumnId, COLUMNS, ReceivingColumn } from './columns';
import { MessageReview } from './message-review';
import { VrmReceivingGroup } from './receiving-group';

/** New prescriptions and refills from pharmacies' systems. Here they are corrected, and accepted into the inventory. */
@Component({
  selector: 'vrm-medication-receiving-page',
  imports: [
    VrmIcon,
    VrmLoadState,
    VrmMedicationsArea,
    VrmMultiSelectHeaderComponent,
    VrmPlaceholder,
    VrmReceivingGroup,
    VrmRecordFilterBar,
  ],
  host: { class: 'ion-page' },
  providers: [MessageReview],
  templateUrl: './receiving.page.html',
  styles: `
    .wide-column {
      max-width: none;
    }
  `,
})
export default class VrmMedicationReceivingPage {
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly popover = inject(FilterPopover);
  private readonly review = inject(MessageReview);
  private readonly store = inject(Store);
  private readonly all = this.store.selectSignal(selectPharmacyApiMessageVMs);
  private readonly inForce = recordFilters<MedicationReceivingFilters>(uiMedicationReceivingPageFeature.selectFilters, {
    statuses: ['pending'],
  });

  protected readonly defaults = this.inForce.defaults;
  protected readonly filters = this.inForce.filters;
  /**
   * Groups ask this for the id of a message and not for its status. So it is up to keptRows
   * whether a message that was just finished stays in the list. The second function gives a text
   * of the chosen statuses, "pending,rejected" for two of them.
   */
  private readonly kept = keptRows(
    () => this.all().filter(({ status }) => this.filters().statuses.includes(status)),
    () => this.filters().statuses.join(),
  );
  protected readonly groups = computed(() => receivingGroups(this.all().filter(({ id }) => this.kept().has(id))));
  private readonly withheld = inject(WithheldRecords);
  /** Whoever can't see residents and their medications would take known ones for new. */
  protected readonly mayReview = computed(
    () =>
      this.permissions.hasPermission('medication.inventory.update') && !this.withheld.has('residents', 'medications'),
  );
  /**
   * Held by the page, so the order lasts as long as the page does and starts again from COLUMNS.
   */
  protected readonly columns = signal<readonly ReceivingColumn[]>(COLUMNS);
  /** Groups by their ids and messages: once a person is known, their messages form another group, which stays open. */
  private readonly open = signal<ReadonlySet<string>>(new Set());
  /**
   * Only pending messages can be selected, even where finished ones are listed.
   */
  protected readonly selections = new Selections<PharmacyApiMessageVM>(() =>
    this.groups()
      .flatMap(({ messages }) => messages)
      .filter(({ status }) => status === 'pending'),
  );

  protected readonly loader = loader('messages', () => {
    const { statuses, dateRange } = this.filters();
    const $eager = {
      proposedChanges: { medicationInventoryItem: true },
      resident: true,
      medication: { schedules: true },
      medicalProfessional: { residentMedicalProfessionals: true },
    };
    const created = { createdAt: { $between: utcTexts(dateRange) } };
    // unless somebody has chosen other days, whatever still waits is listed, however old it is
    const isUsual = dateRange.type === 'preset' && dateRange.preset === this.defaults().dateRange.preset;
    // With the usual days, a message from last year is still found if it is pending. The chosen
    // statuses apply on top of this: with only "rejected" chosen, old pending messages stay out.
    const when = isUsual ? { $or: [created, { status: 'pending' }] } : created;
    const query = { status: { $in: statuses }, ...when, $limit: 100, $eager };
    // Medical professionals are requested only for users who may view contacts.
    return [
      events.loadPharmacyApiMessages({ params: { query } }),
      ...(this.permissions.hasPermission('facility.contacts.view') ? [events.loadMedicalProfessionals()] : []),
    ];
  });
  /** Also of residents to whom messages are moved while the page is open. */
  protected readonly medicationsLoader = loader('medications', () => {
    // An empty list makes flatMap drop the message, so finished ones and those without a resident
    // add no id. The set asks for each resident once.
    const ids = new Set(this.all().flatMap(({ residentId, status }) => (status === 'pending' && residentId) || []));
    const query = {
      residentId: { $in: [...ids].sort() },
      // of a discontinued one, the newest version says so
      $or: [{ statusId: { $ne: 'dc' } }, { active: true }],
      $eager: WITH_SCHEDULES,
    };
    // With no resident to ask for, there is nothing to request.
    return ids.size ? events.loadMedications({ params: { query } }) : [];
  });

  constructor() {
    // Picks out messages that name a resident whose record isn't there.
    completeNews(this.loader, () => this.all().filter(({ residentId, resident }) => residentId && !resident));
  }

  protected isOpen({ id, messages }: ReceivingResidentGroup) {
    // One match is enough. If group r1 was opened with messages a and b, the set holds r1, a and
    // b; when a moves to r2, that group is open because of a.
    return this.open().has(id) || messages.some((message) => this.open().has(message.id));
  }

  protected toggle({ id, messages }: ReceivingResidentGroup, isOpen: boolean) {
    // Closing has to remove the message ids along with the group's own, or a single one left over
    // would keep the group open.
    const ids = new Set([id, ...messages.map((message) => message.id)]);
    const others = [...this.open()].filter((one) => !ids.has(one));
    this.open.set(new Set(isOpen ? [...others, ...ids] : others));
  }

  protected async set(id: ColumnId) {
    const column = COLUMNS.find((one) => one.id === id)!;
    // Taken before the question, so the answer goes to what was selected when it was asked.
    const messages = this.selections.selected();
    // No resident is passed, unlike in a group, because the selection can span several.
    const answer = await askColumnValue(this.overlay, column);
    if (answer) this.review.set(messages, column, answer.value);
  }

  /** Accepts what can be accepted, and names the others. */
  protected acceptAll() {
    const selected = this.selections
      .selected()
      .map((message) => ({ message, obstacle: this.review.obstacleOf(message) }));
    // An empty list drops a message here, and the reverse condition picks it up below, so each
    // selected message lands in exactly one of the two lists.
    const ready = selected.flatMap(({ message, obstacle }) => (obstacle ? [] : message));
    const others = selected.flatMap(({ message, obstacle }) =>
      obstacle
        ? html`<li><b>${message.medicationDescription}</b> for ${fullName(message.residentInfo)}: ${obstacle}</li>`
        : [],
    );
    // Does nothing when no message has an obstacle, so callers needn't check.
    const tellOthers = () => {
      if (others.length) void this.overlay.showAlert(`<ul>${others.join('')}</ul>`, 'Not accepted yet');
    };
    // With something to accept, the notice is handed to the review along with the messages;
    // otherwise there is nothing to wait for, and it appears at once.
    if (ready.length) this.review.accept(ready, tellOthers);
    else tellOthers();
  }

  protected async openFilters(event: Event) {
    // The excluded presets lie in the future, where no message can have been created yet.
    const filters = await this.popover.ask<MedicationReceivingFilters>(event, {
      sections: {
        statuses: { title: 'Filter by Status', options: buildFilterOptions(lookups.pharmacyApiMessageStatuses) },
        dateRange: { title: 'Filter by Date Range', excludePresets: ['next7Days', 'tomorrow', 'nextMonth'] },
      },
      filters: this.filters(),
      defaults: this.defaults(),
    });
    // Closing the popover without an answer leaves the filters as they are. New ones go through
    // the store and not into a field of the page.
    if (filters) this.store.dispatch(MedicationReceivingFilterComponentActions.filterChanged(filters));
  }
}
