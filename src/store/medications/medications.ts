import { createActionGroup, createSelector } from '@ngrx/store';
import { matchesQuery } from '../../core/matcher/matches-query';
import { Medication, MedicationSchedule } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, RequestParams } from '../../data/requests/requests';
import { selectAllByParam, selectParam } from '../shared/route-selectors';
import { ById } from '../shared/payloads';
import { keyBy } from '../shared/selector-helpers';
import { selectGroups } from './indexes';
import { ChangeSome, withQuery } from '../shared/payloads';

type MedicationInput = Partial<Medication> & { schedules?: readonly Partial<MedicationSchedule>[] };
/** Events about medications name the changed fields `medication`. */
interface MedicationChange {
  id: string | null;
  medication: MedicationInput;
  params: RequestParams;
}
export const toChanges = ({ id, medication, params }: MedicationChange) => ({ id, changes: medication, params });

export const needsOrdering =
  (needed: boolean) =>
  ({ id, params }: ById & { params?: RequestParams }): MedicationChange => ({
    id,
    medication: { needsOrdering: needed },
    params: withQuery({}, params),
  });
const needOrdering =
  (needed: boolean) =>
  ({ ids, params }: { ids: readonly string[]; params?: RequestParams }): MedicationChange => ({
    id: null,
    medication: { needsOrdering: needed },
    params: withQuery({ id: { $in: ids } }, params),
  });
const change = paramsProps<{ id: string; medication: MedicationInput }>;
const updated = { toast: 'Medication updated successfully!' };

export const MedicationListPageActions = createActionGroup({
  source: 'Medication List Page',
  events: {
    'Load Resident Medications': paramsProps<object>(),
    'Bulk Flag To Order': needOrdering(true),
    'Bulk Unflag To Order': needOrdering(false),
  },
});
export const MedicationMarSummaryPageActions = createActionGroup({
  source: 'Medication Mar Summary Page',
  events: { 'Load Mar Summary': paramsProps<object>() },
});

interface WholeMedication {
  residentId: string;
  batchId: string;
  params?: RequestParams;
}
export const MedicationDetailInfoPageActions = createActionGroup({
  source: 'Medication Detail Info Page',
  events: {
    'Fetch Medication Detail Page Info': paramsProps<object>(),
    'Discontinue Medication': change(updated),
    'Hold Medication': change(updated),
    'Activate Medication': change(updated),
    'Flag Medication For Ordering': needsOrdering(true),
    'Unflag Medication For Ordering': needsOrdering(false),
    'Upload Script Image': ({ id, imageUrl, params }: ById & { imageUrl: string; params?: RequestParams }) => ({
      id,
      medication: {},
      params: withQuery({ $actions: [{ uploadPrescriptionPicture: { imageUrl } }] }, params),
    }),
    'Delete Script Image': ({ id, fileId, params }: ById & { fileId: string; params?: RequestParams }) => ({
      id,
      medication: { scriptImageFileId: null },
      params: withQuery({ $actions: [{ removeFile: { fileId } }] }, params),
    }),
    /** All versions of it, with everything that hangs on them. */
    'Delete Medication': ({ residentId, batchId, params }: WholeMedication) => ({
      id: null,
      params: withQuery(
        { batchId },
        {
          redirect: { pathSegments: ['/residents', residentId, 'medications'] },
          errorMessages: { title: 'Delete Medication Failed' },
          ...params,
        },
      ),
    }),
  },
});
export const MedicationFormModalActions = createActionGroup({
  source: 'Medication Form Modal',
  events: {
    'Load Medical Professionals': paramsProps<object>(),
    'Create Medication': paramsProps<{ medication: MedicationInput }>({
      toast: 'Medication created successfully!',
      errorMessages: { title: 'Create Medication Failed' },
    }),
    'Update Medication': change(updated),
    'Reject Proposed Change': paramsProps<ChangeSome<'proposedChanges'>>(),
  },
});

export const medicationRequests = [
  ask(MedicationListPageActions.loadResidentMedications).load('medications'),
  ask(MedicationMarSummaryPageActions.loadMarSummary).load('medications'),
  // the page asks for the one version that holds now
  ask(MedicationDetailInfoPageActions.fetchMedicationDetailPageInfo).get('medications'),
  ask(MedicationFormModalActions.createMedication).create('medications'),
  ...[
    ask(MedicationListPageActions.bulkFlagToOrder),
    ask(MedicationListPageActions.bulkUnflagToOrder),
    ask(MedicationDetailInfoPageActions.discontinueMedication),
    ask(MedicationDetailInfoPageActions.holdMedication),
    ask(MedicationDetailInfoPageActions.activateMedication),
    ask(MedicationDetailInfoPageActions.flagMedicationForOrdering),
    ask(MedicationDetailInfoPageActions.unflagMedicationForOrdering),
    ask(MedicationDetailInfoPageActions.uploadScriptImage),
    ask(MedicationDetailInfoPageActions.deleteScriptImage),
    ask(MedicationFormModalActions.updateMedication),
  ].map((asked) => asked.update('medications', { prepare: toChanges })),
  ask(MedicationDetailInfoPageActions.deleteMedication).delete('medications'),
  ask(MedicationFormModalActions.loadMedicalProfessionals).load('medicalProfessionals'),
  ask(MedicationFormModalActions.rejectProposedChange).update('proposedChanges'),
];

const medications = entitySelectors('medications');
const schedules = entitySelectors('medicationSchedules');

/** The versions that hold now: one for each prescription, whatever its status. */
const selectLatest = createSelector(medications.selectAll, (all) => all.filter(({ active }) => active));
const selectLatestByBatchId = createSelector(selectLatest, (latest) => keyBy(latest, ({ batchId }) => batchId));
/** Those to be given: neither on hold nor discontinued. */
const selectAllActive = createSelector(selectLatest, (latest) =>
  latest.filter(({ statusId }) => statusId === 'active'),
);
const selectMedication = createSelector(
  selectLatestByBatchId,
  selectParam('medicationBatchId'),
  (byBatch, batchId) => byBatch[batchId ?? ''],
);

export const MedicationsSelectors = {
  ...medications,
  selectLatestByBatchId,
  selectAllActive,
  selectActivePrnMedications: createSelector(selectAllActive, (all) => all.filter(({ isPrn }) => isPrn)),
  selectWithFilter: (query: object) => {
    const matches = matchesQuery(query);
    return createSelector(medications.selectAll, (all) => all.filter(matches));
  },
  /** The one in the address, and those of the resident there. */
  selectMedication,
  selectResidentMedications: selectAllByParam(selectLatest, 'residentId'),
};

const selectActiveSchedules = createSelector(schedules.selectAll, (all) => all.filter(({ isActive }) => isActive));
const selectActiveGroupedBy = (field: keyof MedicationSchedule) => selectGroups(selectActiveSchedules, field);
export const MedicationSchedulesSelectors = {
  ...schedules,
  selectActiveGroupedBy,
};
