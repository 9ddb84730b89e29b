/*
 * Shows notes as cards in a list, with the shift, time and author of each and a menu to edit or
 * delete it. Notes and loader both come from the parent, and nothing is fetched or changed here.
 * Shift and author are derived while rendering, from the facility's time and the staff list. A
 * choice in the menu goes to `TaskLogs` together with the note.
 */
import { Component, inject, input } from '@angular/core';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { Loader } from '../../../data/loading/loader';
import type { ShiftNote } from '../../../data/entities/records';
import { CurrentFacility } from '../../../store/session/current-facility';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { TaskLogs } from '../../logs/public/task-logs';
import { partOfDay } from './part-of-day';
import { VrmEditedBy } from '../../../ui/people/edited-by';

/** Notes of the shifts, about a resident or the facility, each with who wrote it and when. */
@Component({
  selector: 'vrm-shift-notes-list',
  imports: [VrmEditedBy, FacilityDateTimePipe, VrmIcon, VrmItem, VrmList, VrmMenuButtonComponent, VrmPlaceholder],
  template: `
    <vrm-list apart [loader]="loader()">
      <article *vrmItem="let note of notes()" class="card">
        @let shift = shiftOf(note);
        <header>
          <vrm-icon [name]="shift.icon" />
          <span class="row-text">
            <b translate="no">{{ authorOf(note) }}</b>
            <span>
              {{ shift.label }}, {{ note.recordAt | facilityDateTime: 'DAY_DATE' }} at
              {{ note.recordAt | facilityDateTime: 'TIME_12' }}
            </span>
          </span>
          <vrm-menu-button
            [label]="'More options for the note by ' + authorOf(note)"
            [options]="options"
            (optionSelected)="choose($event, note)"
          />
        </header>
        <p class="prose-plain">{{ note.notes }}</p>
        <vrm-edited-by [of]="note" />
      </article>
      <vrm-placeholder icon="note-text" title="There are no notes for the selected date range." />
    </vrm-list>
  `,
  styleUrl: './shift-notes-list.css',
})
export class VrmShiftNotesListComponent {
  readonly notes = input.required<readonly ShiftNote[]>();
  /**
   * Handed on to `vrm-list`; it has to be the loader that belongs to `notes`.
   */
  readonly loader = input.required<Loader>();

  private readonly ft = inject(FacilityTimeService);
  private readonly logs = inject(TaskLogs);
  /**
   * A signal, so the names on the cards follow when the staff list changes.
   */
  private readonly staff = inject(CurrentFacility).staff;

  /**
   * One array serves all cards, so it holds nothing about a single note: the template adds the
   * note when an option is chosen. Each option names the permission it depends on.
   */
  protected readonly options: readonly MenuOption<'edit' | 'delete'>[] = [
    { id: 'edit', label: 'Edit', icon: 'pencil', permission: 'notebook.logs.update' },
    { id: 'delete', label: 'Delete', icon: 'delete', danger: true, permission: 'notebook.logs.delete' },
  ];

  /**
   * The template calls this once for each card and takes both icon and label from the result. A
   * note recorded at 21:59 by the facility's clock is in the Afternoon, one at 22:00 in the Night.
   */
  protected shiftOf = ({ recordAt }: ShiftNote) => partOfDay(recordAt, this.ft);

  /**
   * `recordedBy` goes before `createdBy`, so a note entered for a colleague carries the
   * colleague's name. If the id is not in the staff list, the name is empty.
   */
  protected authorOf({ recordedBy, createdBy }: ShiftNote) {
    return this.staff().find(({ id }) => id === (recordedBy ?? createdBy))?.name ?? '';
  }

  protected choose(option: 'edit' | 'delete', log: ShiftNote) {
    // A note about the facility has `null` as its resident, which is passed on as `undefined`.
    if (option === 'edit') return this.logs.correct({ type: 'note', log, residentId: log.residentId ?? undefined });
    const question = 'Are you sure you want to permanently delete this note?';
    // The question goes along with the note, so nothing is asked here before the call.
    return this.logs.remove({ type: 'note', log }, { question, title: 'Delete Note?' });
  }
}
