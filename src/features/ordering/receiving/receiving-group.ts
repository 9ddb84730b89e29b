/*
 * Shows the messages that pharmacies sent for one resident under a common header, with menus for
 * the resident and for each column. Choices from the resident menu lead to a form, a confirmed
 * rejection of the proposed change, or a move of the waiting messages to somebody else. Choices
 * from a column menu set a value for the waiting messages or reorder the columns. Whatever asks
 * the user first and then acts on messages goes through waitingNow, taken before the question.
 * Column order and the open state are models, so changes go back to the parent.
 */
import { CdkDrag, CdkDragDrop, CdkDropList } from '@angular/cdk/drag-drop';
import { Component, computed, inject, input, model } from '@angular/core';
import { Store } from '@ngrx/store';
import { dotted } from '../../../core/helpers/dotted';
import type { PermissionId } from '../../../core/permissions/permissions';
import type { Resident } from '../../../data/entities/records';
import { WithheldRecords } from '../../../data/loading/withheld';
import { MedicationReceivingPageActions as events } from '../../../store/ordering/pharmacy-messages';
import { PharmacyApiMessageVM, ReceivingResidentGroup } from '../../../store/ordering/receiving';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmExpander } from '../../../ui/lists/expander';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { Selections } from '../../../ui/lists/selections';
import { moved } from '../../../ui/lists/move-buttons';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { UtcDatePipe } from '../../../ui/pipes/date-pipes';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { RoomPipe } from '../../../ui/pipes/store-pipes';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';
import { chooseResidents } from '../../medication-administration/public/choose-residents';
import { askColumnValue } from './column-value.popover';
import { ReceivingColumn } from './columns';
import { VrmMessageRow } from './message-row';
import { MessageReview } from './message-review';
import { isFormerResident } from './proposals';

type ResidentChoice = 'review' | 'reject' | 'change';
type ColumnChoice = 'set' | 'left' | 'right';

const MISMATCH = 'Some information provided by the sending pharmacy’s system does not match what is in Verimo.';
const UNKNOWN =
  'Given the information provided by the sending pharmacy’s system, Verimo could not link this Rx order to an existing ' +
  'resident.';

/** What pharmacies sent for one person, and who that is. */
@Component({
  selector: 'vrm-receiving-group',
  imports: [
    CdkDrag,
    CdkDropList,
    LookupPipe,
    PersonNamePipe,
    RoomPipe,
    UtcDatePipe,
    VrmAvatarComponent,
    VrmExpander,
    VrmIcon,
    VrmMenuButtonComponent,
    VrmMessageRow,
    VrmPillComponent,
  ],
  templateUrl: './receiving-group.html',
  styleUrl: './receiving-group.css',
})
export class VrmReceivingGroup {
  readonly group = input.required<ReceivingResidentGroup>();
  readonly open = model.required<boolean>();
  /** All groups show their columns in the same order. */
  readonly columns = model.required<readonly ReceivingColumn[]>();
  readonly selections = input.required<Selections<PharmacyApiMessageVM>>();
  readonly mayReview = input.required<boolean>();

  private readonly overlay = inject(OverlayService);
  private readonly review = inject(MessageReview);
  private readonly store = inject(Store);
  protected readonly withheld = inject(WithheldRecords);
  protected readonly isFormerResident = isFormerResident;

  /**
   * One grid track for the resident's side, one for each column in its current order, and one at
   * the end. Two columns as wide as 1fr and 2fr would give "270px 1fr 2fr 170px".
   */
  protected readonly tracks = computed(
    () =>
      `270px ${this.columns()
        .map(({ width }) => width)
        .join(' ')} 170px`,
  );
  /** What the pharmacy knows of somebody whom nobody has found yet: "Born 08/15/1947 · Room 115". */
  protected readonly sentAbout = computed(() => {
    const people = this.group().messages.map(({ payload }) => payload['Patient']);
    // Takes the first message that has the field, for each field separately, so birthday and room
    // may come from different messages. A payload without a patient is passed over.
    const [born, room] = ['DOB', 'Room'].map((name) => people.find((one) => one?.[name])?.[name]);
    return dotted([born && `Born ${born}`, room && `Room ${room}`]);
  });
  /**
   * Only pending messages can still be changed; both menus and the group-wide actions start from
   * these.
   */
  private readonly waiting = computed(() => this.group().messages.filter(({ status }) => status === 'pending'));

  /** For a question about these messages: what the pharmacy sends while it is open is not meant, nor what was reviewed. */
  private waitingNow() {
    // The ids are fixed at the call, but the returned function reads the signal afresh. With a and
    // b waiting at first, and b and c later, it returns just b, in its latest state. It has to be
    // called before the first await, or messages that arrived meanwhile would count as seen.
    const ids = new Set(this.waiting().map(({ id }) => id));
    return () => this.waiting().filter(({ id }) => ids.has(id));
  }

  protected readonly residentOptions = computed((): MenuOption<ResidentChoice>[] => {
    const change = this.group().residentChange;
    const isNew = change?.action === 'create';
    // Without a proposed change there is nothing to review or reject, but the resident can still
    // be changed.
    const hide = !change;
    const permission: PermissionId = isNew ? 'resident.residents.create' : 'resident.residents.update';
    const description = isNew ? UNKNOWN : MISMATCH;
    // No entries at all once nothing waits, or for users who may not review.
    return !this.mayReview() || !this.waiting().length
      ? []
      : [
          {
            id: 'review',
            label: isNew ? 'Create Resident' : 'Update Resident',
            description,
            permission,
            hide,
            icon: 'account-plus',
          },
          { id: 'reject', label: isNew ? 'Reject Create' : 'Reject Update', hide, icon: 'cancel' },
          { id: 'change', label: 'Change Resident', icon: 'swap-horizontal' },
        ];
  });

  /**
   * Moving is open to everybody, while "Set" needs the right to review. It is disabled for text
   * and strength columns, and when no message waits. The first column can't go left, nor the last
   * one right.
   */
  protected columnOptions({ label, kind }: ReceivingColumn, index: number): MenuOption<ColumnChoice>[] {
    return [
      {
        id: 'set',
        label: `Set ${label}`,
        icon: 'pencil',
        hide: !this.mayReview(),
        disabled: kind === 'text' || kind === 'strength' || !this.waiting().length,
      },
      { id: 'left', label: 'Move Left', icon: 'arrow-left', disabled: !index },
      { id: 'right', label: 'Move Right', icon: 'arrow-right', disabled: index === this.columns().length - 1 },
    ];
  }

  protected async chooseForColumn(choice: ColumnChoice, column: ReceivingColumn, index: number) {
    if (choice !== 'set') return this.move(index, choice === 'left' ? index - 1 : index + 1);
    // Taken before the popover opens, see waitingNow.
    const seen = this.waitingNow();
    const answer = await askColumnValue(this.overlay, column, this.group().resident.id);
    // The answer wraps the value, so an empty value can be chosen too; only a missing answer
    // leaves the messages alone.
    if (answer) this.review.set(seen(), column, answer.value);
  }

  protected drop({ previousIndex, currentIndex }: CdkDragDrop<unknown>) {
    this.move(previousIndex, currentIndex);
  }

  /**
   * Menu and drag and drop both end here. The model passes the new order up to the parent.
   */
  private move(from: number, to: number) {
    this.columns.update((columns) => moved(columns, from, to));
  }

  protected chooseForResident(choice: ResidentChoice) {
    // Wrapped in functions, so that only the chosen action runs. Its promise is returned, so a
    // caller can wait until it is done.
    const does = { review: () => this.openForm(), reject: () => this.reject(), change: () => this.changeResident() };
    return does[choice]();
  }

  private openForm() {
    const { resident, residentChange: proposedChange } = this.group();
    // For a new person the form starts without a resident and shows all sections; for an update it
    // gets the resident and starts with the basic one.
    const isUpdate = proposedChange?.action === 'update';
    return this.overlay.showModal<Resident>(() => import('../../residents/form/resident.form'), {
      resident: isUpdate ? resident : undefined,
      proposedChange,
      section: isUpdate ? 'basic' : 'all',
    });
  }

  private async reject() {
    // The menu hides "reject" unless there is a change, which this relies on.
    const { id, action } = this.group().residentChange!;
    const [title, message] =
      action === 'create'
        ? ['Reject Create?', 'The resident will not be created.']
        : ['Reject Update?', 'The resident will not be updated with what the pharmacy has on file.'];
    if (!(await this.overlay.confirm(message, { title }))) return;
    const changes = { status: 'rejected', rejectionReason: 'Kept original values' } as const;
    const params = { loading: 'Rejecting proposed change', toast: 'Proposed change rejected successfully!' };
    // Rejects the proposed change only; the messages themselves keep their status and can still be
    // accepted or moved.
    this.store.dispatch(events.rejectProposedChange({ id, changes, params }));
  }

  private async changeResident() {
    const seen = this.waitingNow();
    // Closing the dialog without a choice gives no list or an empty one; either way residentId is
    // undefined, and nothing happens.
    const [residentId] = (await chooseResidents(this.overlay, 'radio')) ?? [];
    if (!residentId) return;
    // The query is built only after the answer, so messages that a colleague has finished in the
    // meantime are left out.
    const params = {
      query: { id: { $in: seen().map(({ id }) => id) } },
      loading: 'Changing resident...',
    };
    // Without an id, the query says which messages are meant, so one action moves them together.
    this.store.dispatch(events.changePharmacyApiMessageRelation({ id: null, changes: { residentId }, params }));
  }
}
