/*
 * Shows one event of any kind as a list item and runs the action chosen on it. What differs
 * between kinds, such as title, icon, times and the delete action, comes from the details that
 * kindOf returns for the kind input. The texts are computed signals, so they follow both the event
 * and the store. A tap on the item and a choice in the menu both end in choose, which opens the
 * form, shows the PDF or asks before deleting.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { formatDateTime } from '../../../core/time/formats';
import type { Appointment, IncidentReport } from '../../../data/entities/records';
import { IncidentReportResidentsSelectors } from '../../../store/notebook/events';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { CurrentFacility } from '../../../store/session/current-facility';
import { sender } from '../../../ui/forms/send';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmPillComponent } from '../../../ui/states/pill';
import { AnyEvent, EventKind, kindOf } from '../public/event-kinds';
import { IncidentReportPdf } from './incident-report-pdf';
import { permissionToEdit } from '../public/permission-to-edit';
import { openEventForm } from '../public/open-event-form';
import { submissionOf } from './submission';

type Choice = 'edit' | 'view-pdf' | 'delete';

/** An event in a list, with its actions. An incident report names all residents involved. */
@Component({
  selector: 'vrm-event-row',
  imports: [VrmGeneralListItemComponent, VrmPillComponent],
  template: `
    <vrm-general-list-item
      [icon]="details().icon(event())"
      [menuOptions]="options()"
      [subtitle]="subtitle()"
      [title]="details().title(event()) || details().name"
      (itemClick)="choose('edit')"
      (menuOptionSelected)="choose($event)"
    >
      @for (pill of details().pills?.(event(), ft); track pill.text) {
        <vrm-pill [color]="pill.color ?? 'plain'" [format]="false" [icon]="pill.icon" [text]="pill.text" />
      }
      @if (people(); as people) {
        <p translate="no">{{ people }}</p>
      }
      @for (line of lines(); track $index) {
        <p class="prose-plain">{{ line }}</p>
      }
    </vrm-general-list-item>
  `,
  styles: `
    :host {
      display: block;
    }
    p {
      overflow-wrap: anywhere;
    }
  `,
})
export class VrmEventRow {
  readonly kind = input.required<EventKind>();
  readonly event = input.required<AnyEvent>();

  private readonly me = inject(CurrentFacility).me;
  private readonly overlay = inject(OverlayService);
  private readonly pdf = inject(IncidentReportPdf);
  private readonly send = sender();
  private readonly store = inject(Store);
  /**
   * Keyed by report id. An id without links has no entry, so people has to allow for undefined.
   */
  private readonly links = this.store.selectSignal(IncidentReportResidentsSelectors.selectGroupedByIncidentReportId);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectEntities);
  private readonly nameOf = this.store.selectSignal(ResidentsSelectors.selectNameOf);
  private isDeleting = false;

  protected readonly ft = inject(FacilityTimeService);
  protected readonly details = computed(() => kindOf(this.kind()));
  /**
   * Puts the type, or else the name of the kind, before the time, as in "type, day at start to
   * end". Without a start the whole time drops out, even if there is an end. The end is shown
   * without its day.
   */
  protected readonly subtitle = computed(() => {
    const { at, name, type } = this.details();
    const { endAt } = this.event() as Partial<Appointment>;
    const end = endAt ? ` to ${this.text(endAt, 'TIME_12')}` : '';
    const start = at(this.event());
    const when = start && `${this.text(start, 'DAY_DATE')} at ${this.text(start, 'TIME_12')}${end}`;
    return [type?.(this.event()) ?? name, when].filter(Boolean).join(', ');
  });
  protected readonly people = computed(() => {
    // An event without links gives undefined here, and a link to a resident that the store lacks
    // is dropped by the empty array. Undefined and an empty text both hide the paragraph in the
    // template.
    const people = this.links()[this.event().id]?.flatMap(({ residentId }) => this.residents()[residentId] ?? []);
    return people?.map(this.nameOf()).join('; ');
  });
  protected readonly lines = computed(() =>
    [this.details().text?.(this.event()), submissionOf(this.event() as Partial<IncidentReport>, this.ft)].filter(
      Boolean,
    ),
  );
  protected readonly options = computed((): readonly MenuOption<Choice>[] => {
    const { permissionArea } = this.details();
    // Whether an incident report may be edited depends on the report and on the user, so its
    // permission is worked out for each report. Other kinds use the update permission of their
    // area.
    const permission =
      this.kind() === 'incident-report'
        ? permissionToEdit(this.event() as IncidentReport, this.me())
        : (`${permissionArea}.update` as const);
    return [
      { id: 'edit', label: 'Edit', icon: 'pencil', permission },
      { id: 'view-pdf', label: 'View PDF Report', icon: 'file-pdf-box', hide: this.kind() !== 'incident-report' },
      { id: 'delete', label: 'Delete', icon: 'delete', danger: true, permission: `${permissionArea}.delete` },
    ];
  });

  protected choose(choice: Choice) {
    if (choice === 'edit') return openEventForm(this.overlay, this.kind(), { event: this.event() });
    return choice === 'delete' ? this.delete() : this.pdf.view(this.event().id);
  }

  private async delete() {
    // The flag is set before the first await, so a second Delete ends here while the question is
    // open or the request is running.
    if (this.isDeleting) return;
    this.isDeleting = true;
    // A variable can't be called delete, which is a reserved word, hence the new name. The id is
    // also read before the question, so the event asked about is the one deleted even if the input
    // changes meanwhile.
    const { name, delete: event } = this.details();
    const { id } = this.event();
    const question = `Are you sure you want to delete this ${name.toLowerCase()}?`;
    if (await this.overlay.confirm(question, { title: `Delete ${name}?`, danger: true }))
      await this.send((params) => event({ id, params }), { loading: `Deleting ${name.toLowerCase()}...` });
    this.isDeleting = false;
  }

  /**
   * Assigned after the computed signals that use it. That works because a computed runs when it is
   * first read, not when it is created.
   */
  private text = (moment: string, format: string) => formatDateTime(this.ft.convertDateTime(moment), format);
}
