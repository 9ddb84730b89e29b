/*
 * Lays out the history of one log type in the resident frame: the filters of the page, the rows, a
 * placeholder and a button to record a log. It requests no data itself; the page hands in the logs
 * and the loader, which the list and the frame share. Texts and icon follow from the details of
 * the type, and a new log is recorded in a form that opens as an overlay.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import { pageParam } from '../../../data/loading/current-page';
import type { Loader } from '../../../data/loading/loader';
import type { ResidentLog } from '../../../data/entities/records';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmAddButton } from '../../../ui/lists/add-button';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmResidentFrame } from '../../../ui/people/resident-frame';
import { VrmLogRow } from '../public/log-row';
import { openLogForm } from '../public/open-log-form';

/** A resident's logs of one type. Its content is the filters of the page. */
@Component({
  selector: 'vrm-log-history',
  imports: [VrmAddButton, VrmItem, VrmList, VrmLogRow, VrmPlaceholder, VrmResidentFrame],
  template: `
    <vrm-resident-frame [back]="back()" [subtitle]="details().displayLabel" (refreshed)="loader().refresh($event)">
      <ng-content select="[page-action]" ngProjectAs="[page-action]" />
      <ng-content />
      <vrm-list [loader]="loader()">
        <vrm-log-row *vrmItem="let log of logs()" [log]="log" [type]="type()" [(expandedId)]="expandedId" />
        <vrm-placeholder permission="notebook.logs.create" [icon]="details().icon" [title]="empty() || usualEmpty()">
          Tap the + button below to record a new {{ name() }} log
        </vrm-placeholder>
      </vrm-list>
      <vrm-add-button
        page-floating
        [label]="'Record ' + details().name"
        permission="notebook.logs.create"
        (click)="record()"
      />
    </vrm-resident-frame>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class VrmLogHistory {
  readonly type = input.required<LogTypeId>();
  /**
   * Shown in the order given, so filtering and sorting have to be done by the page.
   */
  readonly logs = input.required<readonly ResidentLog[]>();
  /**
   * Handed to the list, and refreshed when the frame asks for it; the frame's event is passed on
   * to `refresh`.
   */
  readonly loader = input.required<Loader>();
  readonly back = input.required<string>();
  /** The text for an empty list, if the page filters by more than the days. */
  readonly empty = input('');
  /**
   * Bound both ways to every row, so the rows share one value and at most one id is held: if row b
   * sets it while it holds a, then a is replaced. Undefined stands for no expanded row.
   */
  protected readonly expandedId = signal<string | undefined>(undefined);

  private readonly overlay = inject(OverlayService);
  private readonly residentId = pageParam('residentId');
  /**
   * The subtitle, the icon and the names in the texts derive from this entry, so they change
   * together with the type.
   */
  protected readonly details = computed(() => logDetails[this.type()]);
  /**
   * In lower case because it stands in the middle of sentences. The label of the add button uses
   * the name as it is.
   */
  protected readonly name = computed(() => this.details().name.toLowerCase());
  /**
   * Used by the placeholder when the page passes no text of its own. It speaks of the date range
   * alone, which would mislead on a page with further filters.
   */
  protected readonly usualEmpty = computed(() => `There are no ${this.name()} logs for the selected date range`);

  /**
   * Type and resident are read at the click, so the form opens for what the page shows at that
   * time.
   */
  protected record() {
    return openLogForm(this.overlay, this.type(), { residentId: this.residentId() });
  }
}
