import { computed, effect, inject, Injector, linkedSignal, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { doseBeside } from '../../../core/doses/amounts';
import { doseInForce } from '../../../core/doses/dose-in-force';
import { packagesAt } from '../../../core/doses/packages-at';
import { stopOf } from '../../../core/doses/pauses';
import { asNeededAt, compareVersions, versionAt } from '../../../core/doses/versions-in-force';
import { howLeft, wasHere } from '../../../core/helpers/has-left';
import { fullName } from '../../../core/helpers/person-names';
import { logDetails } from '../../../core/logs/log-types';
import { now } from '../../../core/time/clock';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { formatDateTime } from '../../../core/time/formats';
import type { Prn } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { MedicationsSelectors } from '../../../store/medications/medications';
import { PrescriptionsSelectors } from '../../../store/medications/prescriptions';
import { GivePrnFormActions } from '../../../store/medication-administration/prns';
import { FacilityRulesService, noPackageText } from '../tasks/facility-rules';
import type { PrnOption } from './prn-options';
import { isTooSoon, nextAfter } from '../../../core/doses/as-needed-limits';
import { type EarlierDose, fullUntil } from './earlier-doses';
import { LogForDose } from './log-for-dose';
import type { PrnGraph } from './prn';
import { PrnVMSelectors } from './prn.selectors';

interface Earlier {
  doses: readonly EarlierDose[] | undefined;
}

/** Everything known about a dose that is being given or corrected, and whether it may be given. */
export class PrnEligibility {
  private readonly ft = inject(FacilityTimeService);
  private readonly injector = inject(Injector);
  private readonly rules = inject(FacilityRulesService).current;
  private readonly store = inject(Store);
  private readonly join = this.store.selectSignal(PrnVMSelectors.selectJoin);
  private readonly byId = this.store.selectSignal(PrnVMSelectors.selectPrnVMsById);
  private readonly medications = this.store.selectSignal(MedicationsSelectors.selectEntities);

  readonly log = new LogForDose();
  /** The chosen resident and medication. It changes after the user has decided about the log of the previous choice. */
  readonly choice = signal<PrnOption>({ residentId: null, medicationId: null });

  /** The dose to correct, as it is in the store now. */
  readonly stored = computed(() => {
    const prn = this.corrected();
    return prn && (this.byId()[prn.id] ?? prn);
  });
  /** When it was given, if the user chose another time than now: a dose can be recorded late. */
  readonly givenAt = signal<string | undefined>(undefined);
  /** Whether the chosen medication was on hold or had ended when the dose was given. */
  private readonly stop = computed(() => {
    const medication = this.medications()[this.choice().medicationId ?? ''];
    const { now } = this.rules();
    return medication && stopOf(medication, new Date(now).toISOString(), { now, givenAt: this.givenAt() });
  });
  readonly dose = computed((): PrnGraph | undefined => {
    const { residentId, medicationId } = this.choice();
    const stored = this.stored();
    const log = this.log.current()?.log;
    if (stored?.medicationId === medicationId) return log ? this.join()(stored, log) : stored;
    const medication = this.medications()[medicationId ?? ''];
    if (!medication) return undefined;
    const prn = { id: '', residentId, medicationId, medicationBatchId: medication.batchId } as Prn;
    const dose = this.join()(prn, log);
    const givenAt = this.givenAt();
    if (!givenAt) return dose;
    return {
      ...dose,
      availableInventoryItems: packagesAt(dose.allInventoryItems, givenAt, this.ft.timezone),
      // before the hold, or by mistake during it, it was given as prescribed
      ...(medication.statusId === 'hold' && {
        inForce: doseInForce(medication, { ...medication, statusId: 'active' }, log),
      }),
    };
  });
  /** A dose that is already recorded needs no permission to be given. */
  readonly isToBeGiven = computed(() => this.stored()?.medicationId !== this.choice().medicationId);

  private readonly versions = this.store.selectSignal(PrescriptionsSelectors.selectVersions);
  /** The version that has replaced the chosen one, at the time at which the dose is given. */
  private readonly replacedBy = computed(() => {
    const medication = this.corrected() ? undefined : this.dose()?.medication;
    const versions = medication && this.versions()[medication.batchId];
    const inForce = versions && versionAt(versions, this.givenAt() ?? this.rules().now);
    return inForce && compareVersions(inForce, medication) > 0 ? inForce : undefined;
  });

  /** The version of the chosen prescription by which a dose of this time is given. */
  versionAt(givenAt: string | undefined) {
    const versions = this.versions()[this.dose()?.medicationBatchId ?? ''] ?? [];
    return this.corrected() ? undefined : asNeededAt(versions, givenAt ?? now());
  }

  private readonly batchId = computed(() => this.dose()?.medicationBatchId ?? '');
  private readonly ofBatch = computed(() => this.store.selectSignal(PrnVMSelectors.selectEarlierDoses(this.batchId())));
  /**
   * Loads them again for each prescription; until then, `earlier` is `undefined`. After a pause or a lost connection, it does so
   * while what is known stays in sight.
   */
  readonly loader = loader('earlier doses', () => {
    const medicationBatchId = this.batchId();
    return medicationBatchId ? GivePrnFormActions.getPreviousPrns({ medicationBatchId }) : [];
  });
  readonly hasFailed = computed(() => !!this.loader.failure() && !this.loader.isRunning());
  private readonly others = computed(() => {
    if (this.loader.state() !== 'ready') return undefined;
    const here = this.ofBatch()().filter(({ id }) => id !== this.corrected()?.id);
    const elsewhere = this.dose()?.medication?.givenElsewhere ?? [];
    return [...here, ...elsewhere].sort((a, b) => Date.parse(b.givenAt) - Date.parse(a.givenAt));
  });
  /** True while saving. The live event for this same dose must not count as an earlier dose. */
  readonly isSaving = signal(false);
  /**
   * All other doses of this prescription, newest first, also from before the resident moved here. `undefined` until earlier
   * doses have loaded.
   */
  readonly earlier = linkedSignal<Earlier & { isSaving: boolean }, Earlier['doses']>({
    source: () => ({ doses: this.others(), isSaving: this.isSaving() }),
    computation: ({ doses, isSaving }, before) => (isSaving && before ? before.value : doses),
  }).asReadonly();

  /** What is given now can be refused. What was given before has happened, and the server asks about it. */
  readonly isNow = computed(() => !this.corrected() && !this.givenAt());
  readonly isTooSoon = computed(() => {
    const medication = this.dose()?.medication;
    const earlier = this.earlier();
    if (!medication || !earlier) return false;
    return this.isNow() && isTooSoon(earlier, medication, this.rules().now);
  });
  /** The time of the next dose if it may not be given now, and whether the reason is the maximum per period. */
  readonly next = computed(() => {
    const dose = this.dose();
    const earlier = this.earlier();
    const { now } = this.rules();
    if (!this.isNow() || !dose?.medication || !earlier) return undefined;
    const rested = this.isTooSoon() ? nextAfter(earlier, dose.medication)! : 0;
    const full = fullUntil(earlier, dose.medication, now, dose) ?? 0;
    return rested || full ? { moment: Math.max(rested, full), isFull: full > rested } : undefined;
  });
  /** A recorded dose stays valid when its medication is put on hold. */
  private readonly isAllowed = computed(() => {
    const inForce = this.dose()?.inForce;
    return !!inForce?.dose && (inForce.status === 'give' || !!this.corrected());
  });
  /** Whether to ask for amounts. */
  readonly hasAmounts = computed(() => this.isAllowed() && !this.isTooSoon());

  /** Why it can't be saved yet. Empty if it can. */
  readonly obstacle = computed(() => {
    const dose = this.dose();
    if (!dose) return '';
    const earlier = this.earlier();
    if (this.loader.isForbidden()) return "You don't have permission to view earlier doses.";
    if (!earlier || !dose.medication || this.hasFailed())
      return this.hasFailed() ? 'Earlier doses could not be loaded.' : 'Loading earlier doses...';
    const other = this.replacedBy();
    if (other) {
      const present = other.isPrn
        ? `The dose is now ${doseBeside(dose.medication, other, other)}. Choose it again, or enter`
        : 'It is no longer given as needed. Enter';
      return `This prescription has changed. ${present} the time if it was given before that.`;
    }
    if (!this.corrected()) {
      const { resident } = dose;
      if (resident && !wasHere(resident, this.givenAt() ?? this.rules().now))
        return `${fullName(resident)} has ${howLeft(resident)}. Enter the time if it was given before that.`;
      const stop = this.stop();
      if (stop === 'ended') return 'This medication was discontinued. Enter the time if it was given before that.';
      // what was given by mistake is a fact, and the server asks about it
      if (stop && this.isNow()) return 'This medication is on hold. Enter the time if it was already given.';
    }
    if (this.isTooSoon()) return `Next dose after ${this.tell(this.next()!.moment)}`;
    if (!this.isToBeGiven()) return '';
    const isCounted = dose.medication.isNarcotic && this.rules().countsNarcotics;
    if (isCounted && !dose.availableInventoryItems.length) {
      const before = dose.allInventoryItems.length && this.isNow() ? ' Enter the time if it was already given.' : '';
      return noPackageText(this.rules(), "in the resident's medications") + before;
    }
    if (this.isAllowed()) return '';
    const { status, text } = dose.inForce;
    const log = dose.logDependency && logDetails[dose.logDependency.type].name.toLowerCase();
    if (status === 'log')
      return this.rules().seesLogs
        ? `Record the ${log} first.`
        : `The dose depends on the ${log}, which you may not view.`;
    if (status === 'hold') return log ? `Hold this medication because of the ${log}.` : 'This medication is on hold.';
    return text === 'N/A' ? 'The prescription does not say how much to give.' : text;
  });

  constructor(private readonly corrected: () => PrnGraph | undefined) {}

  /** Resolves once the earlier doses have been loaded again: nothing is given by what was known before a pause. */
  lookAgain() {
    return new Promise<void>((resolve) => {
      const watch = effect(
        () => {
          if (this.loader.isRunning()) return;
          resolve();
          watch.destroy();
        },
        { injector: this.injector },
      );
    });
  }

  /** "8:00 AM" for today, otherwise with the day. */
  tell(moment: number | string) {
    const there = this.ft.createDateTime(moment);
    const isToday = there.toISODate() === this.ft.today();
    return formatDateTime(there, isToday ? 'TIME_12' : 'DAY_DATE_TIME');
  }
}
