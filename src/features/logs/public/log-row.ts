/*
 * Presents one log in a list and handles what the user does with it. The type picks a definition,
 * and the definition and the log together give the facts, the time, the marks and the effect of a
 * press. Editing and deleting are left to TaskLogs. The one state changed here is expandedId,
 * which is bound both ways with the list.
 */
import { Component, computed, inject, input, model } from '@angular/core';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import type { ResidentLog } from '../../../data/entities/records';
import type { LogVM } from '../../../store/logs/log-selectors';
import { CurrentFacility } from '../../../store/session/current-facility';
import { VrmIcon } from '../../../ui/components/icon';
import type { IconName } from '../../../ui/components/icon-names';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { VrmSwipe } from '../../../ui/lists/swipe';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmRecordTime } from '../../../ui/record/record-time';
import { VrmLogFacts } from '../cards/log-facts';
import { eachObservation } from '../definitions/observations';
import { textOf } from '../definitions/facts';
import { definitionOf, factsOf, momentOf } from '../definitions/log-definitions';
import { VrmLogIconComponent } from './log-icon';
import { TaskLogs } from './task-logs';
import { VrmEditedBy } from '../../../ui/people/edited-by';

/**
 * The order matters: a definition with marksOneTask keeps only the first match. A log with both
 * ids then shows the medication mark and not the one of the care task.
 */
const MARKS: readonly { id: keyof ResidentLog; icon: IconName; label: string }[] = [
  { id: 'medicationTaskId', icon: 'pill-check', label: 'Recorded for a medication' },
  { id: 'careTaskId', icon: 'healing-check', label: 'Recorded for a care task' },
];

/** A log in a list, with its author and time. It can be edited and deleted there. */
@Component({
  selector: 'vrm-log-row',
  imports: [VrmEditedBy, VrmIcon, VrmLogFacts, VrmLogIconComponent, VrmMenuButtonComponent, VrmRecordTime, VrmSwipe],
  templateUrl: './log-row.html',
  styleUrl: './log-row.css',
})
export class VrmLogRow {
  readonly type = input.required<LogTypeId>();
  /** From the selectors of its type. */
  readonly log = input.required<ResidentLog>();
  /** The id of the expanded row. The list keeps it, because rows are removed while they are out of sight. */
  readonly expandedId = model<string>();

  private readonly logs = inject(TaskLogs);
  private readonly overlay = inject(OverlayService);
  private readonly staff = inject(CurrentFacility).staff;

  protected readonly definition = computed(() => definitionOf(this.type()));
  protected readonly name = computed(() => logDetails[this.type()].name);
  protected readonly facts = computed(() => factsOf(this.type(), this.log()));
  protected readonly at = computed(() => momentOf(this.type(), this.log()));
  /**
   * A log whose facts give no text falls back to the name of its type, so that the label does not
   * break off after "for".
   */
  protected readonly label = computed(() => `More options for ${textOf(this.facts()) || this.name()}`);
  /**
   * Undefined if nobody in the facility's staff list has that id, so a missing name has to be
   * expected.
   */
  protected readonly recorder = computed(() => this.staff().find(({ id }) => id === this.log().recordedBy)?.name);
  protected readonly marks = computed(() => {
    const marks = MARKS.filter(({ id }) => this.log()[id]);
    return this.definition().marksOneTask ? marks.slice(0, 1) : marks;
  });
  protected readonly isOpen = computed(() => this.expandedId() === this.log().id);
  /**
   * The cast is unchecked and holds for body checks only. A computed value is lazy, so nothing
   * runs for other types as long as nobody reads this for them.
   */
  protected readonly observations = computed(() => eachObservation(this.log() as LogVM<'bodyCheck'>));

  protected readonly options = computed((): readonly MenuOption<'edit' | 'delete'>[] => [
    { id: 'edit', label: this.definition().editLabel ?? 'Edit', icon: 'pencil', permission: 'notebook.logs.update' },
    { id: 'delete', label: 'Delete', icon: 'delete', danger: true, permission: 'notebook.logs.delete' },
  ]);

  /**
   * Expanding comes before details: a definition with both does not open the modal. Since the list
   * holds a single id, expanding this row collapses the one that was open, and a second press sets
   * it to undefined.
   */
  protected press() {
    const { details, row } = this.definition();
    if (row === 'expands') this.expandedId.set(this.isOpen() ? undefined : this.log().id);
    else if (details) void this.overlay.showModal(details, { log: this.log() }, { size: 'sm' });
    else void this.edit();
  }

  protected choose(option: 'edit' | 'delete') {
    void (option === 'edit' ? this.edit() : this.remove());
  }

  private edit() {
    const log = this.log();
    return this.logs.correct({ type: this.type(), log, residentId: log.residentId });
  }

  /**
   * Builds the question from the sentences that apply; missing ones are filtered out before
   * joining, so they leave no stray spaces. No screen is passed, so TaskLogs deletes this one log,
   * even if it is an activity that was recorded together with others.
   */
  private remove() {
    const question = [
      'Are you sure you want to permanently delete this log?',
      this.definition().removal?.(this.log()),
      this.log().careTaskId && 'A care task that was completed with it will be open again.',
    ];
    return this.logs.remove(
      { type: this.type(), log: this.log() },
      { question: question.filter(Boolean).join(' '), title: 'Delete Log?' },
    );
  }
}
