import { computed, inject, linkedSignal, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { logDetails } from '../../../core/logs/log-types';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { formatDateTime } from '../../../core/time/formats';
import type { Prn } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { MedicationsSelectors } from '../../../store/medications/medications';
import { GivePrnFormActions } from '../../../store/medication-administration/prns';
import { FacilityRulesService } from '../tasks/facility-rules';
import type { PrnOption } from './prn-options';
import { fullUntil, isTooSoon, nextAfter } from './earlier-doses';
import { LogForDose } from './log-for-dose';
import type { PrnGraph } from './prn';
import { PrnVMSelectors } from './prn.selectors';

interface Earlier {
  doses: readonly PrnGraph[] | undefined;
}

/** All that is known about a dose while it is being given, or corrected, and what stands against it. */
export class PrnEligibility {
  private readonly ft = inject(FacilityTimeService);
  private readonly rules = inject(FacilityRulesService).current;
  private readonly store = inject(Store);
  private readonly join = this.store.selectSignal(PrnVMSelectors.selectJoin);
  private readonly byId = this.store.selectSignal(PrnVMSelectors.selectPrnVMsById);
  private readonly medications = this.store.selectSignal(MedicationsSelectors.selectEntities);

  readonly log = new LogForDose();
  /** For whom and what: changes once it is settled what becomes of a log that was recorded for the choice before. */
  readonly choice = signal<PrnOption>({ residentId: null, medicationId: null });

  /** The dose to correct, as it stands now. */
  readonly stored = computed(() => {
    const prn = this.corrected();
    return prn && (this.byId()[prn.id] ?? prn);
  });
  readonly dose = computed((): PrnGraph | undefined => {
    const { residentId, medicationId } = this.choice();
    const stored = this.stored();
    const log = this.log.current()?.log;
    if (stored?.medicationId === medicationId) return log ? this.join()(stored, log) : stored;
    const medication = this.medications()[medicationId ?? ''];
    return (
      medication && this.join()({ id: '', residentId, medicationId, medicationBatchId: medication.batchId } as Prn, log)
    );
  });
  /** A dose that was given says itself that it could be. */
  readonly isToBeGiven = computed(() => this.stored()?.medicationId !== this.choice().medicationId);

  private readonly batchId = computed(() => this.dose()?.medicationBatchId ?? '');
  private readonly ofBatch = computed(() => this.store.selectSignal(PrnVMSelectors.selectEarlierDoses(this.batchId())));
  /** Asks anew for each prescription. What it has brought counts only until it asks again: see `earlier`. */
  readonly loader = loader('earlier doses', () => {
    const medicationBatchId = this.batchId();
    return medicationBatchId ? GivePrnFormActions.getPreviousPrns({ medicationBatchId }) : [];
  });
  readonly hasFailed = computed(() => !!this.loader.failure() && !this.loader.isRunning());
  private readonly others = computed(() => this.ofBatch()()?.filter(({ id }) => id !== this.corrected()?.id));
  /** From the tap to a failure: news of the dose that is being saved must not stand against it. */
  readonly isSaving = signal(false);
  /** All others of this prescription, newest first. Nothing while nobody can tell. */
  readonly earlier = linkedSignal<Earlier & { isSaving: boolean }, Earlier['doses']>({
    source: () => ({ doses: this.others(), isSaving: this.isSaving() }),
    computation: ({ doses, isSaving }, before) => (isSaving && before ? before.value : doses),
  }).asReadonly();

  readonly isTooSoon = computed(() => {
    const medication = this.dose()?.medication;
    const earlier = this.earlier();
    return !this.corrected() && !!medication && !!earlier && isTooSoon(earlier, medication, this.rules().now);
  });
  /** From when on the next dose may be given, if not now, and whether that is because of what was given in a day. */
  readonly next = computed(() => {
    const dose = this.dose();
    const earlier = this.earlier();
    const { now } = this.rules();
    if (this.corrected() || !dose?.medication || !earlier) return undefined;
    const rested = this.isTooSoon() ? nextAfter(earlier, dose.medication)! : 0;
    const full = fullUntil(earlier, dose.medication, now, dose) ?? 0;
    return rested || full ? { moment: Math.max(rested, full), isFull: full > rested } : undefined;
  });
  /** What is on hold by now may have been given before. */
  private readonly isAllowed = computed(() => {
    const inForce = this.dose()?.inForce;
    return !!inForce?.dose && (inForce.status === 'give' || !!this.corrected());
  });
  /** Whether there is an amount to tell. */
  readonly hasAmounts = computed(() => this.isAllowed() && !this.isTooSoon());

  /** Why it can't be saved yet. */
  readonly obstacle = computed(() => {
    const dose = this.dose();
    if (!dose) return '';
    const earlier = this.earlier();
    if (!earlier || !dose.medication)
      return this.hasFailed() ? 'Earlier doses are not known.' : 'Looking up earlier doses …';
    if (this.isTooSoon()) return `Next dose after ${this.tell(this.next()!.moment)}`;
    if (!this.isToBeGiven() || this.isAllowed()) return '';
    const { status, text } = dose.inForce;
    const log = dose.logDependency && logDetails[dose.logDependency.type].name.toLowerCase();
    if (status === 'log') return `Record the ${log} first.`;
    if (status === 'hold') return log ? `Hold this medication because of the ${log}.` : 'This medication is on hold.';
    return text === 'N/A' ? 'The prescription does not say how much to give.' : text;
  });

  constructor(private readonly corrected: () => PrnGraph | undefined) {}

  /** A time of today, else with its day. */
  tell(moment: number | string) {
    const there = this.ft.createDateTime(moment);
    const isToday = there.toISODate() === this.ft.today();
    return formatDateTime(there, isToday ? 'TIME_12' : 'DAY_DATE_TIME');
  }
}
