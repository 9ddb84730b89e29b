/*
 * Lists a resident's other prescriptions of the same drug as warnings, each with its latest
 * recorded dose. Loading runs in two steps: the resident's prescriptions come first, and once they
 * are ready, the earlier doses of each match are requested. The results are read back from the
 * store through computed signals, which merge as-needed and scheduled doses and pick the newest.
 * The surrounding code can read from the public signals whether to wait, whether the last doses
 * have changed and whether one of them is too recent.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { isEndedAt } from '../../../core/doses/pauses';
import { isSameDrug } from '../../../core/doses/same-drug';
import { nameWithUse } from '../../../core/doses/texts';
import type { Medication } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { MedicationTasksSelectors } from '../../../store/medication-administration/medication-tasks';
import { ResidentMedicationTasksPageActions } from '../../../store/medication-administration/medication-pass';
import { GivePrnFormActions } from '../../../store/medication-administration/prns';
import { PrescriptionsSelectors, WITH_SCHEDULES } from '../../../store/medications/prescriptions';
import { VrmLoadState } from '../../../ui/components/load-state';
import { PermissionService } from '../../../store/session/permission.service';
import { FacilityDateTimePipe, RelativeTimePipe } from '../../../ui/pipes/date-pipes';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { FacilityRulesService } from '../tasks/facility-rules';
import { MedicationTaskVMSelectors } from '../tasks/task.selectors';
import { PrnVMSelectors } from './prn.selectors';

/**
 * In milliseconds, since it is added to results of `Date.parse` and compared with the current
 * time.
 */
const HOUR = 3_600_000;
const DAY = 24 * HOUR;

/** The resident's other prescriptions of a drug, with their last doses: no limit counts these. */
@Component({
  selector: 'vrm-same-drug',
  imports: [FacilityDateTimePipe, RelativeTimePipe, VrmCalloutComponent, VrmLoadState],
  template: `
    @if (doses.state() === 'ready') {
      @for (one of others(); track one.id) {
        <vrm-callout type="warning">
          Also prescribed: <b translate="no">{{ one.name }}</b>
          <p>
            @if (one.last; as last) {
              Last dose:
              @if (last.given) {
                <span translate="no">{{ last.given }}</span> on
              }
              {{ last.at | facilityDateTime: 'TIMESTAMP' }}
              @if (last.at | relativeTime: { noDatePastThreshold: true }; as ago) {
                ({{ ago }})
              }
            } @else if (one.isKnown) {
              No dose is recorded.
            }
            @if (!one.isKnown) {
              You don't have permission to view its scheduled doses.
            }
          </p>
        </vrm-callout>
      }
    } @else if (failed(); as loader) {
      <vrm-load-state [loader]="loader" />
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class VrmSameDrug {
  readonly medication = input.required<Medication>();

  private readonly store = inject(Store);
  /**
   * Read once on creation. It decides both whether scheduled doses are requested and whether a
   * missing dose may be reported as none recorded.
   */
  private readonly seesTasks = inject(PermissionService).hasPermission('medication.tasks.view');
  private readonly rules = inject(FacilityRulesService).current;
  private readonly all = this.store.selectSignal(PrescriptionsSelectors.selectAll);
  private readonly prns = this.store.selectSignal(PrnVMSelectors.selectPrnVMs);
  private readonly tasks = this.store.selectSignal(MedicationTasksSelectors.selectAll);
  private readonly join = this.store.selectSignal(MedicationTaskVMSelectors.selectJoin);

  protected readonly prescriptions = loader('other prescriptions', () => {
    // Not limited to as-needed prescriptions, because a scheduled one of the same drug matters
    // just as much.
    const query = { residentId: this.medication().residentId, $limit: 500, $eager: WITH_SCHEDULES };
    return ResidentMedicationTasksPageActions.getMedications({ params: { query } });
  });
  private readonly same = computed(() => {
    // The batch identifies the prescription across its versions, so another version of this one
    // isn't listed as a different prescription.
    const { batchId, residentId, ...drug } = this.medication();
    // The store can hold prescriptions of other residents too, hence the check of `residentId`.
    // The cutoff lies a day back: one that ended 5 hours ago is still listed, as its last dose may
    // still matter.
    return this.all()
      .map(({ version }) => version)
      .filter((one) => one.residentId === residentId && one.batchId !== batchId && isSameDrug(one, drug))
      .filter((one) => !isEndedAt(one, this.rules().now - DAY));
  });
  /**
   * `undefined` while the matches are unknown differs from the empty list for no matches. Two
   * matches lead to four requests, or to two if the user may not view scheduled doses.
   */
  protected readonly doses = loader('their last doses', () =>
    this.prescriptions.state() !== 'ready'
      ? undefined
      : this.same().flatMap(({ batchId: medicationBatchId }) => [
          GivePrnFormActions.getPreviousPrns({ medicationBatchId }),
          ...(this.seesTasks ? [GivePrnFormActions.getPreviousTasks({ medicationBatchId })] : []),
        ]),
  );
  readonly loaders = [this.prescriptions, this.doses];
  /**
   * Returns the loader itself, for the template to show. If both have failed, the prescriptions
   * come first, as the doses depend on them.
   */
  protected readonly failed = computed(() => [this.prescriptions, this.doses].find((one) => one.failure()));
  /** Why nothing can be given yet: whoever does so has to have seen these. Empty if they are there. */
  readonly obstacle = computed(() => {
    // A lack of permission doesn't block giving the dose. This has to come before the next line,
    // which would report it as a failed load.
    if (this.doses.state() === 'ready' || this.failed()?.isForbidden()) return '';
    return this.failed() ? 'Earlier doses could not be loaded.' : 'Loading earlier doses...';
  });
  /**
   * `hours` is the longer interval of the two prescriptions, and a missing one counts as 0. With 4
   * and 6 hours, a last dose at 8:00 keeps `isRecent` true until just before 14:00.
   */
  protected readonly others = computed(() =>
    this.same().map((medication) => ({
      id: medication.batchId,
      name: nameWithUse(medication),
      last: this.lastOf(medication.batchId),
      isKnown: this.seesTasks || medication.isPrn,
      hours: Math.max(medication.doseIntervalHours ?? 0, this.medication().doseIntervalHours ?? 0),
    })),
  );
  /** Differs if another dose was given. */
  readonly lastDoses = computed(() =>
    this.others()
      .map(({ id, last }) => `${id} ${last?.at}`)
      .join(),
  );
  /** Whether one of them was given so lately that this one can't be recommended. */
  readonly isRecent = computed(() =>
    this.others().some(({ last, hours }) => !!last && Date.parse(last.at) + hours * HOUR > this.rules().now),
  );

  /** A prescription may have been daily before it was as needed. */
  private lastOf(batchId: string) {
    const isIts = (dose: { medicationBatchId: string }) => dose.medicationBatchId === batchId;
    const asNeeded = this.prns()
      .filter(isIts)
      .map(({ givenAt, given }) => ({ at: givenAt, given }));
    // Only passed tasks count, and they are filtered before the costlier join. A task without a
    // pass record adds nothing.
    const routine = this.tasks()
      .filter((task) => isIts(task) && task.currentState === 'pass')
      .map(this.join())
      .flatMap(({ mars, doseString }) => (mars.pass ? { at: mars.pass.performedAt, given: doseString } : []));
    // Compares moments rather than strings, newest first. Without any dose the result is
    // `undefined`, which the template and `isRecent` both handle.
    return [...asNeeded, ...routine].sort((a, b) => Date.parse(b.at) - Date.parse(a.at))[0];
  }
}
