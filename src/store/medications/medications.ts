/*
 * Defines the requests that medication pages can make, and the selectors for medications and their
 * schedules. Pages dispatch events whose payload names the changed fields `medication`;
 * `toChanges` turns that into the `changes` of an update request. Single updates carry an id,
 * while bulk ones carry a null id and choose their records in the query. `withQuery` puts the
 * query of a request together with the params of the caller.
 */
import { createSelector } from '@ngrx/store';
import { Medication, MedicationSchedule } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, pageEvents, ById } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';
import { selectGroups } from '../shared/indexes';
import { ChangeSome, withQuery } from '../shared/payloads';

type MedicationInput = Partial<Medication> & { schedules?: readonly Partial<MedicationSchedule>[] };
/** In the events of medications, the changed fields are called `medication`. */
interface MedicationChange {
  /**
   * Null when the query chooses the records instead.
   */
  id: string | null;
  medication: MedicationInput;
  params: RequestParams;
}
const toChanges = ({ id, medication, params }: MedicationChange) => ({ id, changes: medication, params });
/**
 * Shared by hold, discontinue, activate and the form: what sets them apart is the fields that the
 * caller passes.
 */
const change = ask.update('medications', {
  payload: paramsProps<{ id: string; medication: MedicationInput }>({ toast: 'Medication updated successfully!' }),
  prepare: toChanges,
});

export const needsOrdering = (needed: boolean) =>
  ask.update('medications', {
    payload: ({ id, params }: ById & { params?: RequestParams }): MedicationChange => ({
      id,
      medication: { needsOrdering: needed },
      params: withQuery({}, params),
    }),
    prepare: toChanges,
  });
const needOrdering = (needed: boolean) =>
  ask.update('medications', {
    // One request for all ids: m1 and m2 become `id: { $in: ['m1', 'm2'] }`, next to whatever
    // query the caller adds.
    payload: ({ ids, params }: { ids: readonly string[]; params?: RequestParams }): MedicationChange => ({
      id: null,
      medication: { needsOrdering: needed },
      params: withQuery({ id: { $in: ids } }, params),
    }),
    prepare: toChanges,
  });

export const MedicationListPageActions = pageEvents('Medication List Page', {
  'Load Resident Medications': ask.load('medications'),
  'Bulk Flag To Order': needOrdering(true),
  'Bulk Unflag To Order': needOrdering(false),
});
export const MedicationMarSummaryPageActions = pageEvents('Medication Mar Summary Page', {
  'Load Mar Summary': ask.load('medications'),
});

/**
 * `batchId` selects the versions to delete; `residentId` only serves to build the path to go to
 * afterwards.
 */
interface WholeMedication {
  residentId: string;
  batchId: string;
  params?: RequestParams;
}
export const MedicationDetailInfoPageActions = pageEvents('Medication Detail Info Page', {
  'Fetch Medication Detail Page Info': ask.get('medications'),
  'Discontinue Medication': change,
  'Hold Medication': change,
  'Activate Medication': change,
  'Flag Medication For Ordering': needsOrdering(true),
  'Unflag Medication For Ordering': needsOrdering(false),
  'Upload Script Image': ask.update('medications', {
    // No field changes, so `medication` is empty and the picture travels as an action in the
    // query. This `$actions` replaces one in the params of the caller; the two lists are not
    // joined.
    payload: ({ id, imageUrl, params }: ById & { imageUrl: string; params?: RequestParams }) => ({
      id,
      medication: {},
      params: withQuery({ $actions: [{ uploadPrescriptionPicture: { imageUrl } }] }, params),
    }),
    prepare: toChanges,
  }),
  'Delete Script Image': ask.update('medications', {
    // Clears the reference on the medication and asks for the removal of the file in the same
    // request, so both ids are needed.
    payload: ({ id, fileId, params }: ById & { fileId: string; params?: RequestParams }) => ({
      id,
      medication: { scriptImageFileId: null },
      params: withQuery({ $actions: [{ removeFile: { fileId } }] }, params),
    }),
    prepare: toChanges,
  }),
  /** Deletes all versions, with everything that belongs to them. */
  'Delete Medication': ask.delete('medications', {
    // The params of the caller are spread last, so a `redirect` or `errorMessages` given there
    // replaces the default one as a whole.
    payload: ({ residentId, batchId, params }: WholeMedication) => ({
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
  }),
});
export const MedicationFormModalActions = pageEvents('Medication Form Modal', {
  'Load Medical Professionals': ask.load('medicalProfessionals'),
  'Load Medication Tasks': ask.load('medicationTasks'),
  'Create Medication': ask.create('medications', {
    payload: paramsProps<{ medication: MedicationInput }>({
      toast: 'Medication created successfully!',
      errorMessages: { title: 'Create Medication Failed' },
    }),
  }),
  'Update Medication': change,
  'Reject Proposed Change': ask.update('proposedChanges', { payload: paramsProps<ChangeSome<'proposedChanges'>>() }),
});

/** All versions. What they say today is in `PrescriptionsSelectors`. */
export const MedicationsSelectors = entitySelectors('medications');

const schedules = entitySelectors('medicationSchedules');

/**
 * Filtered once, before grouping, so the groupings by different fields share one list.
 */
const selectActiveSchedules = createSelector(schedules.selectAll, (all) => all.filter(({ isActive }) => isActive));
const selectActiveGroupedBy = (field: keyof MedicationSchedule) => selectGroups(selectActiveSchedules, field);
export const MedicationSchedulesSelectors = {
  ...schedules,
  selectActiveGroupedBy,
};
