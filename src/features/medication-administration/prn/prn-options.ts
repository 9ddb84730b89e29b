import { computed, inject } from '@angular/core';
import { Action, Store } from '@ngrx/store';
import { medicationDose, nameAndStrength } from '../../../core/doses/texts';
import { dotted } from '../../../core/helpers/dotted';
import { lookupValue } from '../../../core/lookups/lookups';
import { now } from '../../../core/time/clock';
import type { Medication } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import type { RequestParams } from '../../../data/requests/requests';
import { ResidentMedicationTasksPageActions } from '../../../store/medication-administration/medication-pass';
import { WITH_SCHEDULES } from '../../../store/medications/prescriptions';
import { GivePrnFormActions } from '../../../store/medication-administration/prns';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { loadNote } from '../../../ui/controls/load-note';
import type { Option } from '../../../ui/controls/option';
import { forWhom } from '../../../ui/people/for-whom';
import type { PrnGraph } from './prn';
import { PrnMedicationSelectors, WEEK } from './prn.selectors';

/** A resident and an as-needed medication. Both are `null` until chosen. */
export interface PrnOption {
  residentId: string | null;
  medicationId: string | null;
}

const STOPPED = { active: '', hold: 'On Hold', dc: 'Discontinued' };

const packagesOf = (dose?: PrnGraph) =>
  dose?.amounts.flatMap(({ medicationInventoryItemId }) => medicationInventoryItemId ?? []) ?? [];
/** A facility has thousands of used packages after some years. What is recorded late or corrected may have come from one. */
const withPrns = (corrected?: PrnGraph, since = new Date(now() - WEEK).toISOString()) => ({
  // what was given shortly before somebody left can still be recorded
  $or: [{ statusId: 'active' }, { dischargedAt: { $gt: since } }, { deceasedAt: { $gt: since } }],
  $limit: 100,
  $select: [
    ...['id', 'firstName', 'lastName', 'statusId', 'dischargedAt', 'deceasedAt'],
    ...['roomId', 'genderId', 'imageFileId'],
  ],
  $eager: { medications: { batchInventoryItems: true } },
  // the newest version may be planned for later: until then, the one before it can be given
  $modifyEager: {
    // and so can what was given shortly before an end, or by mistake during a hold
    medications: { isPrn: true, $or: [{ statusId: { $ne: 'dc' } }, { discontinuedAt: { $gt: since } }] },
    'medications:batchInventoryItems': {
      $or: [{ emptyOn: null }, { emptyOn: { $gt: since } }, { id: { $in: packagesOf(corrected) } }],
    },
  },
});

/** The residents and medications to choose from, for a new dose or a correction. */
export class PrnOptions {
  private readonly store = inject(Store);
  private readonly residentName = forWhom();
  private readonly people = this.store.selectSignal(ResidentsSelectors.selectEntities);
  private readonly withPrns = this.store.selectSignal(PrnMedicationSelectors.selectResidentsWithPrns);
  private readonly medicationsOf = this.store.selectSignal(PrnMedicationSelectors.selectResidentPrnMedications);
  private readonly givenBefore = this.store.selectSignal(PrnMedicationSelectors.selectGivenBefore);
  /** Other pages may have loaded medications without their packages. Then the dose would be taken from no package. */
  private readonly loader = loader('residents', () => this.event({ params: { query: withPrns(this.corrected()) } }));
  private readonly uncertain = this.store.selectSignal(PrnMedicationSelectors.selectUncertain);
  private readonly changes = loader('planned changes', () => {
    const $in = this.loader.state() === 'ready' ? this.uncertain() : [];
    const query = { batchId: { $in }, $eager: WITH_SCHEDULES };
    return $in.length ? ResidentMedicationTasksPageActions.getMedications({ params: { query } }) : [];
  });

  /** What could be given at the time of a new dose, or until yesterday. */
  private readonly before = computed(() =>
    this.corrected() || this.loader.state() !== 'ready' ? [] : this.givenBefore()(this.givenAt()),
  );

  constructor(
    private readonly corrected: () => PrnGraph | undefined,
    /** The page event that loads them. */
    private readonly event: (payload: { params: RequestParams }) => Action = GivePrnFormActions.getResidentsAndPrns,
    /** When the dose was given, if that isn't now. */
    private readonly givenAt: () => string | undefined = () => undefined,
  ) {}

  residents(): Option<string>[] {
    const corrected = this.corrected();
    // the resident of a recorded dose may have left since
    const ids = new Set([
      ...(this.loader.state() === 'ready' ? this.withPrns().map(({ id }) => id) : []),
      ...(corrected ? [corrected.residentId] : []),
      ...this.before().map(({ residentId }) => residentId),
    ]);
    return [
      ...[...ids].map((id) => {
        const { statusId = 'active' } = this.people()[id] ?? {};
        const description = statusId === 'active' ? undefined : lookupValue('residentStatuses', statusId);
        return { id, name: this.residentName({ residentId: id }), isName: true, description };
      }),
      ...loadNote(this.loader),
      ...loadNote(this.changes),
    ];
  }

  medications(choice: PrnOption): Option<string>[] {
    const isKnown = ({ id }: Medication) => this.loader.state() === 'ready' || id === this.corrected()?.medicationId;
    const options = this.offered(choice)
      .filter(isKnown)
      .map((medication) => ({
        id: medication.id,
        name: nameAndStrength(medication),
        isName: true,
        description: this.detailsOf(medication),
        icon: lookupValue('medicationForms', medication.formId, 'icon'),
      }));
    return [...options, ...loadNote(this.loader)];
  }

  /**
   * Whether the choice is still valid. Excludes medications of other residents, and those replaced while the form was
   * open.
   */
  has(choice: PrnOption) {
    return this.offered(choice).some(({ id }) => id === choice.medicationId);
  }

  private offered({ residentId }: PrnOption) {
    const corrected = this.corrected();
    // a correction may name any of them, whatever became of it since
    const isPast = !corrected && !!this.givenAt();
    const present = isPast ? [] : this.medicationsOf()(residentId, corrected?.medicationId);
    const known = new Set(present.map(({ batchId }) => batchId));
    return [...present, ...this.before().filter((one) => one.residentId === residentId && !known.has(one.batchId))];
  }

  /** Versions of a prescription, and two prescriptions of one drug, often differ only in these details. */
  private detailsOf(medication: Medication) {
    const dose = medicationDose(medication, medication);
    const { instructions, statusId, version } = medication;
    return dotted([this.corrected() ? `v${version}` : STOPPED[statusId], dose, instructions?.trim()]);
  }
}
