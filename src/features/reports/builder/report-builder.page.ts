/*
 * Edits a report template in a modal, on a working copy that `ngOnInit` builds. Toggles and
 * options write into the config objects in place, so each such change has to be followed by
 * `changed()`, while the order, the name and the description are signals of their own. `result()`
 * gathers all of it into the fields of a record. Comparing those with the texts in `saved` tells
 * whether there is unsaved input and which fields `submit` sends.
 */
import { CdkDrag, CdkDragDrop, CdkDragHandle, CdkDropList } from '@angular/cdk/drag-drop';
import {
  afterNextRender,
  Component,
  computed,
  inject,
  Injector,
  input,
  linkedSignal,
  OnInit,
  signal,
} from '@angular/core';
import { Store } from '@ngrx/store';
import { keepInput } from '../../../core/device/unsaved-input';
import { loaded } from '../../../core/helpers/loaded';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { ResidentReport } from '../../../data/entities/records';
import { entitySelectors } from '../../../data/entities/slice';
import { StateConfigSelectors } from '../../../store/facility/state-config';
import { ResidentReportsPageActions } from '../../../store/reports/resident-reports';
import { VrmTextInput } from '../../../ui/controls/text-input';
import { VrmToggleItemComponent } from '../../../ui/controls/toggle-item';
import { VrmWhenWindowDirective } from '../../../ui/directives/when-window';
import { sender } from '../../../ui/forms/send';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { moved } from '../../../ui/lists/move-buttons';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import type { Block } from '../print/blocks';
import { ResidentReportConfigVM, ResidentReportVM } from '../template/resident-report-vm';
import { previewOf } from './preview-source';
import { VrmReportOptions } from './report-options';
import { VrmReportPreview } from './report-preview';
import { VrmReportSections } from './report-sections';

/** Composes a template: which reports it has, in which order, and what each of them shows. */
@Component({
  selector: 'vrm-report-builder-page',
  imports: [
    CdkDrag,
    CdkDragHandle,
    CdkDropList,
    VrmMenuButtonComponent,
    VrmModalFrame,
    VrmReportOptions,
    VrmReportPreview,
    VrmReportSections,
    VrmTextInput,
    VrmToggleItemComponent,
    VrmWhenWindowDirective,
  ],
  host: { class: 'ion-page' },
  templateUrl: './report-builder.page.html',
  styleUrl: './report-builder.page.css',
})
export default class VrmReportBuilderPage implements OnInit {
  /** The saved template to edit. */
  readonly residentReport = input<ResidentReport>();

  private readonly ft = inject(FacilityTimeService);
  private readonly injector = inject(Injector);
  private readonly send = sender({ ofForm: true });
  private readonly store = inject(Store);
  private readonly stateConfig = this.store.selectSignal(StateConfigSelectors.selectStateConfig);
  private readonly stored = this.store.selectSignal(entitySelectors('residentReports').selectEntities);
  protected readonly shown = inject<VerimoModal<true>>(VerimoModal);

  /** A copy: nothing is saved until the user submits. */
  private template!: ResidentReportVM;
  /** Each field as text, because the configs are changed in place. */
  private saved: Readonly<Record<string, string>> = {};
  /**
   * Holds the order on the screen. Moving a report sets a new list, but a switch changes an object
   * inside it, which the signal doesn't notice.
   */
  protected readonly reportConfigs = signal<readonly ResidentReportConfigVM[]>([]);
  protected readonly currentPage = signal<'configuration' | 'info'>('configuration');
  protected readonly name = signal<string | null>('');
  protected readonly description = signal<string | null>('');
  protected readonly isSaving = signal(false);
  /**
   * A name of spaces counts as none, and a save that is under way blocks a second one.
   */
  protected readonly canSubmit = computed(() => !!this.name()?.trim() && !this.isSaving());

  /** Grows with every change inside the configs. */
  private readonly changes = signal(0);
  /**
   * The drawing doesn't use `changes`. It is read here so that a change made in place still yields
   * a new source and the preview is drawn again.
   */
  private readonly previewed = loaded(
    () => ({ configs: this.reportConfigs(), stateConfig: this.stateConfig(), changes: this.changes() }),
    ({ configs, stateConfig }) => previewOf(configs, this.ft, stateConfig),
  );
  /** The last one stays until the next is drawn. */
  protected readonly preview = linkedSignal<Block[] | undefined, Block[]>({
    source: this.previewed.value,
    // On the first run there is no `before`, so the preview starts as an empty list.
    computation: (drawn, before) => drawn ?? before?.value ?? [],
  });

  constructor() {
    keepInput(() => this.hasChanged());
  }

  /**
   * The inputs aren't set yet in the constructor, so the copy is made here. `saved` has to come
   * last, because `result()` reads the template and the three signals filled above it.
   */
  ngOnInit() {
    const residentReport = this.residentReport();
    this.template = new ResidentReportVM({ residentReport, ft: this.ft, stateConfig: this.stateConfig() });
    this.reportConfigs.set(this.template.configs);
    this.name.set(residentReport?.name ?? '');
    this.description.set(residentReport?.description ?? '');
    // Taken from `result()` and not from the record, so that trimming and the configs a new
    // template starts with don't count as edits: a stored name "Weekly " is remembered as
    // "Weekly".
    const fields = Object.entries(this.result());
    this.saved = Object.fromEntries(fields.map(([name, value]) => [name, JSON.stringify(value)]));
  }

  protected toggleTemplate(isActive: boolean, config: ResidentReportConfigVM) {
    config.isActive = isActive;
    this.changed();
  }

  protected changed() {
    this.changes.update((count) => count + 1);
  }

  protected reorderTemplates({
    previousIndex,
    currentIndex,
  }: Pick<CdkDragDrop<unknown>, 'previousIndex' | 'currentIndex'>) {
    this.reportConfigs.update((configs) => moved(configs, previousIndex, currentIndex));
  }

  /** By the menu: what has the focus moves along and stays in view. */
  protected move(index: number, by: -1 | 1) {
    this.reorderTemplates({ previousIndex: index, currentIndex: index + by });
    // Until the next render the row still stands in its old place, so scrolling has to wait. The
    // injector is passed along because this runs in an event, outside an injection context.
    afterNextRender(() => document.activeElement?.scrollIntoView?.({ block: 'nearest' }), { injector: this.injector });
  }

  /**
   * The ids double as the step that `move` adds to the index: -1 on row 2 leads to row 1. `move`
   * doesn't check the ends, so it relies on the first and last row having that option disabled.
   */
  protected movesOf(index: number): readonly MenuOption<-1 | 1>[] {
    return [
      { id: -1, label: 'Move Up', icon: 'arrow-up', disabled: index === 0 },
      { id: 1, label: 'Move Down', icon: 'arrow-down', disabled: index === this.reportConfigs().length - 1 },
    ];
  }

  protected async submit() {
    if (!this.canSubmit()) return;
    this.isSaving.set(true);
    const { createResidentReport, updateResidentReport } = ResidentReportsPageActions;
    const id = this.residentReport()?.id;
    const changes = this.edited();
    // The values from when the form was opened, for the edited fields alone: after a mere renaming
    // there is just the old name. Each name has an entry in `saved`, since both come from the
    // fields of `result()`.
    const seen = Object.keys(changes).map((name) => [name, JSON.parse(this.saved[name]!)]);
    // an empty template shows the usual reports, which its record doesn't have until somebody saves it
    const isEmpty = !this.stored()[id ?? '']?.configs?.length;
    // The second spread wins over the first, but only if the configs were edited. Otherwise it
    // spreads a false or missing value, which adds nothing.
    const $was = { ...Object.fromEntries(seen), ...(isEmpty && changes['configs'] && { configs: [] }) };
    const done = await this.send(
      (params) =>
        id
          ? updateResidentReport({ id, changes, params: { ...params, query: { $was } } })
          : createResidentReport({ data: this.result(), params }),
      { toast: `Report successfully ${id ? 'updated' : 'created'}`, loading: 'Saving report...' },
    );
    // Comes before the check of `done`, so that the form can be submitted again after a failure.
    this.isSaving.set(false);
    // after a failure it stays open, with everything that was set up
    if (done) this.shown.close(true);
  }

  private hasChanged() {
    // Before `ngOnInit` there is no template and `result()` would fail on it, so nothing counts as
    // changed until then.
    return !!this.template && Object.keys(this.edited()).length > 0;
  }

  /** A colleague may have changed the rest. */
  private edited() {
    // Compared as JSON text, so a new order of the configs is a change too. Renaming "A" to "B"
    // gives just the name "B", and naming it "A" again gives an empty object.
    const fields = Object.entries(this.result());
    return Object.fromEntries(fields.filter(([name, value]) => JSON.stringify(value) !== this.saved[name]));
  }

  private result() {
    // More than a read: the order on the screen is written back to the template before its values
    // are taken, or a moved report would be saved in its old place.
    this.template.configs = [...this.reportConfigs()];
    return {
      configs: this.template.getConfigsForValue(),
      name: this.name()?.trim() ?? '',
      description: this.description()?.trim() ?? '',
    };
  }
}
