/*
 * Shows one scheduled dose with an entry for each recorded step, and lets the user correct it. The
 * loader fetches the task named in the URL with its relations, the store holds it, and
 * `completeDoses` turns the stored dose into the `task` that the rest is derived from. Corrections
 * leave through two ways: the performer form for who did it, and `DoseMover` for the log.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { shownName } from '../../../../core/doses/texts';
import { lookupValue } from '../../../../core/lookups/lookups';
import { loader } from '../../../../data/loading/loader';
import { logOfTask, RoutineMarDetailPageActions } from '../../../../store/medication-administration/medication-pass';
import type { MarVM } from '../../../../store/medication-administration/medication-tasks';
import { PermissionService } from '../../../../store/session/permission.service';
import { ResidentsSelectors } from '../../../../store/residents/residents';
import { VrmInfoCardComponent } from '../../../../ui/cards/info-card';
import { VrmLoadState } from '../../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../../ui/components/placeholder';
import { VrmLoadingPlaceholderComponent } from '../../../../ui/lists/loading-placeholder';
import { OverlayService } from '../../../../ui/overlay/overlay.service';
import { VrmResidentFrame } from '../../../../ui/people/resident-frame';
import { VrmRecordEntry } from '../../../../ui/record/record-entry';
import { VrmRecordResident } from '../../../../ui/record/record-resident';
import { VrmCalloutComponent } from '../../../../ui/states/callout';
import { VrmLogCardComponent } from '../../../logs/public/log-card';
import { completeDoses } from '../../tasks/complete-doses';
import { FacilityRulesService } from '../../tasks/facility-rules';
import type { MedicationTaskGraph } from '../../tasks/task';
import { MedicationTaskVMSelectors } from '../../tasks/task.selectors';
import { VrmRecordAmounts } from '../record/recorded-amounts';
import { VrmRecordDoseHead } from '../record/dose-head';
import { DoseMover } from './dose-mover';
import { VrmDoseState } from './dose-state';
import { wasMissed } from './task-history';

/**
 * Headings by state. The keys match those of a task's `mars`, so `entries` can look both up with
 * the same state.
 */
const WORDS = {
  pop: { by: 'Prepared By', amount: 'Amount Prepared' },
  pass: { by: 'Given By', amount: 'Amount Given' },
  omit: { by: 'Omitted By', amount: 'Amount Omitted' },
};

/** The record of one scheduled dose: who prepared, gave or omitted it, when, and how much. */
@Component({
  selector: 'vrm-routine-mar-detail-page',
  imports: [
    VrmCalloutComponent,
    VrmDoseState,
    VrmInfoCardComponent,
    VrmLoadingPlaceholderComponent,
    VrmLoadState,
    VrmLogCardComponent,
    VrmPlaceholder,
    VrmRecordAmounts,
    VrmRecordDoseHead,
    VrmRecordEntry,
    VrmRecordResident,
    VrmResidentFrame,
  ],
  host: { class: 'ion-page' },
  templateUrl: './routine-mar-detail.page.html',
  styles: `
    .record > * + * {
      display: block;
      margin-top: var(--vrm-4);
    }
    .said {
      padding: 0 var(--vrm-4) var(--vrm-4);
    }
    vrm-log-card {
      border: 0;
      padding: 0 var(--vrm-4) var(--vrm-4);
    }
  `,
})
export default class VrmRoutineMarDetailPage {
  readonly defaultHref = input.required<string>();

  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly rules = inject(FacilityRulesService).current;
  private readonly store = inject(Store);
  protected readonly mover = inject(DoseMover);

  /**
   * Possibly undefined, for instance before the dose has been loaded.
   */
  private readonly stored = this.store.selectSignal(MedicationTaskVMSelectors.selectFromUrl);
  /**
   * Reads `complete`, which is declared further down. That works because a computed runs when it
   * is first read, not when the field is set up. The task is undefined as long as there is no
   * complete dose.
   */
  protected readonly task = computed(() => this.complete()[0]);
  protected readonly resident = this.store.selectSignal(ResidentsSelectors.selectResident);
  /**
   * False while there is no task, so a dose isn't called missed before it is there. It is derived
   * again as the facility's time moves on.
   */
  protected readonly isMissed = computed(() => {
    const task = this.task();
    return !!task && wasMissed(task, this.rules().now);
  });
  protected readonly name = computed(() => shownName(this.task()?.medication, 'Medication'));
  /**
   * The recorded steps in a fixed order: prepared, given, omitted. A dose with `pop` and `omit`
   * gives two entries, "Prepared By" with the amounts of the task and "Omitted By" with those of
   * the omission.
   */
  protected readonly entries = computed(() => {
    // The defaults let this run without a task, which gives an empty list.
    const { mars = {}, amounts = [], amountNotes } = this.task() ?? {};
    return (['pop', 'pass', 'omit'] as const).flatMap((state) => {
      const entry = mars[state];
      // An empty array is flattened away, so a step that wasn't recorded leaves no gap.
      if (!entry) return [];
      // The omission is read for all three states, so each entry needs this object, even if the
      // dose was given.
      const { omittedMedication: omission } = entry;
      // An omitted dose has its own amounts. The override notes belong to the task's amounts and
      // are left out here.
      const isOmitted = state === 'omit';
      return {
        entry,
        words: WORDS[state],
        amounts: isOmitted ? omission.amounts : amounts,
        amountNotes: isOmitted ? null : amountNotes,
        reason: lookupValue('omittedMedicationReasons', omission.reasonId),
        notes: omission.notes,
      };
    });
  });

  protected readonly loader = loader('dose', ({ params: { medicationTaskId: id } }) => {
    // The relations that the page reads: the entries with their people and omissions, the amounts,
    // the schedule, the medication with its inventory, and what `logOfTask` adds for the log. A
    // new part of the page that needs another relation must ask for it here.
    const $eager = {
      mars: { performer: true, facilityUser: true, omittedMedication: { amounts: true } },
      amounts: true,
      schedule: true,
      medication: { batchInventoryItems: true },
      ...logOfTask,
    };
    // The `!` relies on the page being opened by a route with a `medicationTaskId`.
    return RoutineMarDetailPageActions.fetchMedicationTask({ id: id!, params: { query: { $eager } } });
  });
  /**
   * Must stay below `loader`, which is passed by value while the fields are set up. The stored
   * dose is wrapped into a list of one, or of none while it is missing.
   */
  private readonly complete = completeDoses(
    computed(() => [this.stored()].filter((dose) => !!dose)),
    this.loader,
  );

  /**
   * Who gave a dose is evidence, so changing it needs two permissions: to correct the record, and to record for others.
   */
  protected async correct(entry: MarVM) {
    const needed = ['medication.tasks.update', 'facilityUser.general.overrideRecordedBy'] as const;
    // Both are needed; with one of them the user gets the message and the form isn't opened.
    if (!needed.every((id) => this.permissions.hasPermission(id)))
      return this.overlay.showToast('failure', 'Your role does not have permission to change this information');
    // The form is imported when it is needed, so its code isn't part of this page.
    const load = () => import('./performer.form');
    await this.overlay.showModal(load, { entry }, { size: 'sm' });
  }

  /**
   * Names this page for the mover, which asks for confirmation. The task must have a
   * `logDependency`, because the type of the log is read from it.
   */
  protected removeLog(task: MedicationTaskGraph) {
    return this.mover.removeLog(task, 'Routine Mar Detail Page');
  }
}
