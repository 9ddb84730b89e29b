/*
 * Collects one reason for omitting one or more medication tasks, and for each task the amounts
 * left over and whether they are to be destroyed. The tasks input yields both the starting values
 * and the fields, and the two are tied together by the position of a task in that list. On
 * submission the states of the tasks are compared with the store, then each task becomes one
 * change, and the changes go out as a single event.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { medicationName } from '../../../core/doses/texts';
import { LookupId, lookups, lookupValue } from '../../../core/lookups/lookups';
import { MedicationTaskStateChange } from '../../../store/medication-logs/medication-pass';
import { MedicationTasksSelectors } from '../../../store/medication-logs/medication-tasks';
import { PermissionService } from '../../../store/organisation/permission.service';
import { area, check, fields, FieldsOf, note, place, select } from '../../../ui/forms/fields';
import { VrmOwn } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmDose } from '../pass/dose';
import { VrmTaskAmount } from './amount-controls';
import { AmountRow, amountRows, amountsOf } from './amounts';
import { STEPS } from './changes';
import { forWhom } from './for-whom';
import type { MedicationTaskGraph } from './task';

type ReasonId = LookupId<'omittedMedicationReasons'>;

/** One reason for all doses, and of each dose what is left over: `amounts 0`, `destroy 0`. */
interface Omission {
  /**
   * Null until a reason is picked. The field is needed, which is why the change built from the
   * record can take it as set.
   */
  reasonId: ReasonId | null;
  notes: string | null;
  /**
   * A switch for the form alone: what is sent depends on the box of each task, not on this one.
   */
  destroyAll: boolean;
  /**
   * The number is the position in the tasks input, not an id. Starting values, fields, template
   * slots and the changes that are sent must all count through the same list in the same order.
   */
  [ofTask: `amounts ${number}`]: AmountRow[];
  [ofTask: `destroy ${number}`]: boolean;
}

/**
 * A reason without an entry here becomes 'other': 'refused' gives 'refused-by-resident', while
 * 'held' gives 'other'.
 */
const DESTROYED: Partial<Record<ReasonId, LookupId<'medicationDestructionItemReasons'>>> = {
  refused: 'refused-by-resident',
  contaminated: 'contamination',
  discontinued: 'discontinued',
};
/** Why something is set aside that was not taken. */
export const destructionOf = (reasonId: ReasonId) => ({
  destructionReason: DESTROYED[reasonId] ?? 'other',
  destructionNotes: `Sent for destruction after omitted with reason: ${lookupValue('omittedMedicationReasons', reasonId)}`,
});

/** Asks why one or several doses are omitted. Closes once the server has recorded it. */
@Component({
  selector: 'vrm-omit-medication-task-form',
  imports: [VrmDose, VrmFormModal, VrmOwn, VrmTaskAmount],
  template: `
    <vrm-form-modal [form]="form()" [given]="given()">
      @for (task of tasks(); track task.id; let at = $index) {
        <ng-template [vrmOwn]="'task ' + at"><vrm-dose [task]="task" /></ng-template>
      }
      <ng-template vrmOwn="amount" let-control let-row="record">
        <vrm-task-amount [control]="control" [row]="row" [task]="taskOf(row)" />
      </ng-template>
    </vrm-form-modal>
  `,
})
export class VrmOmitMedicationTaskFormComponent {
  /**
   * Must hold at least one task, as the subtitle, the fallback for a row and the choice of event
   * all take the first one.
   */
  readonly tasks = input.required<readonly MedicationTaskGraph[]>();
  private readonly permissions = inject(PermissionService);
  private readonly nameOf = forWhom();
  private readonly overlay = inject(OverlayService);
  private readonly stored = inject(Store).selectSignal(MedicationTasksSelectors.selectEntities);

  /** A log that says to hold the dose is the reason, and the only other one is that nobody came. */
  private readonly heldBy = computed(() => {
    // Only a task that stands alone passes on its note to hold. With two or more the answer is
    // undefined, because the single reason would cover the other doses as well.
    const [task, ...others] = this.tasks();
    return others.length ? undefined : task?.inForce.omitNotes;
  });
  /**
   * A task with recorded amounts starts with copies of them, without their ids. One without starts
   * with no rows at all, and not with the row that amountsOf would derive from the dose, since
   * nothing was prepared that could be left over.
   */
  protected readonly given = computed((): Partial<Omission> => ({
    ...(this.heldBy() && { reasonId: 'held', notes: this.heldBy() }),
    ...Object.fromEntries(
      this.tasks().map((task, at) => [
        `amounts ${at}`,
        task.amounts.length ? amountsOf(task).amounts.map((row) => ({ ...row, id: null })) : [],
      ]),
    ),
  }));

  protected readonly form = computed(() => {
    const tasks = this.tasks();
    const isSetAside = this.permissions.hasFeatureFlags('medication-destruction');
    // With a note to hold, the list shrinks to 'held' and 'missed'; otherwise every reason is
    // offered.
    const reasons = lookups.omittedMedicationReasons.filter(
      ({ id }) => !this.heldBy() || ['held', 'missed'].includes(id),
    );
    return recordForm<Omission>({
      title: 'Reason for Omission',
      subtitle: this.nameOf(tasks[0]!),
      submit: 'Submit',
      invalid: { title: 'Form fields invalid' },
      fields: fields<Omission>(
        {
          reasonId: select('Reason', reasons, { needed: true, hint: 'Why is this medication being omitted?' }),
          destroyAll: check('Add all drugs to the Pending Destruction list.', {
            // One task with rows is enough to offer this box, provided the destruction feature is
            // on.
            when: (record) => isSetAside && tasks.some((_, at) => record[`amounts ${at}`]?.length),
            // Carries the tick over to the box of each task, but only where there are rows. With
            // rows for task 0 and none for task 1, ticking sets `destroy 0` to true and `destroy
            // 1` to false; unticking sets both to false.
            then: (record) =>
              Object.fromEntries(
                tasks.map((_, at) => [`destroy ${at}`, record.destroyAll && !!record[`amounts ${at}`]?.length]),
              ) as object,
          }),
          notes: area('Notes', { start: null, hint: 'Additional information relevant to this omission' }),
        },
        ...tasks.flatMap((task, at) => [
          place<Omission>(`task ${at}`),
          note<Omission>(
            'Medications that are not prepared or are meant to be held do not need an amount specified. However, you ' +
              'can still do so if you want by tapping the Add Amount button below.',
            { tone: 'info', when: (record) => !record[`amounts ${at}`]?.length },
          ),
          {
            [`amounts ${at}`]: amountRows<Omission>(task, {}),
            [`destroy ${at}`]: check<Omission>('These amounts will also be destroyed.', {
              when: (record) => isSetAside && record[`amounts ${at}`]?.length,
            }),
          } as FieldsOf<Omission>,
        ]),
      ),
      before: () => this.isUnchanged(),
      create: (record, params) => {
        // Uses the list the fields were built from, so position `at` finds the amounts that were
        // typed for this very task.
        const changes = tasks.map((task, at) => this.changeOf(task, record, at));
        const { one, many } = STEPS.omit.does;
        const [first, ...others] = changes;
        // A single dose goes out with its id beside the change; two or more share one event, so
        // one answer covers them all.
        return others.length ? many({ changes, params }) : one({ id: first!.id, changes: first!, params });
      },
    });
  });

  /** The rows of all tasks are drawn alike; only what they are counted in differs. */
  protected taskOf(row: AmountRow) {
    // Rows carry the id of their task from the start. Should none match, the first task stands in,
    // so the amount control always has one to work with.
    return this.tasks().find(({ id }) => id === row.medicationTaskId) ?? this.tasks()[0]!;
  }

  /** A colleague may have given the dose while the reason was being typed. */
  private async isUnchanged() {
    // Sets the state each task had when it was handed in against the one in the store now. A task
    // that has left the store compares as undefined and counts as changed. One changed task out of
    // three is enough to answer false for all three.
    const changed = this.tasks().filter(({ id, currentState }) => this.stored()[id]?.currentState !== currentState);
    if (!changed.length) return true;
    const names = changed.map(({ medication }) => medicationName(medication ?? {}, 'this medication')).join(', ');
    await this.overlay.showAlert(`Somebody else has just recorded ${names}. Please look again.`, 'Not Omitted');
    return false;
  }

  /**
   * Rows lose their own id and that of their task here: only type, amount, strength and inventory
   * item are passed on.
   */
  private changeOf({ id }: MedicationTaskGraph, record: Omission, at: number): MedicationTaskStateChange {
    const { reasonId, notes } = record;
    const amounts = record[`amounts ${at}`]!.map(({ amountTypeId, amount, strength, medicationInventoryItemId }) => ({
      ...{ amountTypeId, amount, strength, medicationInventoryItemId },
    }));
    // A box may still be ticked after its last row was removed, so the rows are counted again: a
    // tick with no amounts asks for no destruction.
    const shouldDestroy = !!record[`destroy ${at}`] && amounts.length > 0;
    // The destruction reason and notes go along even when nothing is to be destroyed;
    // shouldDestroy alone tells the two cases apart.
    const omission = { reasonId: reasonId!, notes, amounts, shouldDestroy, ...destructionOf(reasonId!) };
    return { id, currentState: 'omit', omission };
  }
}
