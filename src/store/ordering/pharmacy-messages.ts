/*
 * Defines the events for handling messages that pharmacies send, and the selectors for those
 * messages and the changes that they propose. The page loads the records, and page and table
 * events then update messages or proposals through shared request definitions. The selectors keep
 * to the user's facility and group proposals by message, so that a view can join the two.
 */
import { createSelector } from '@ngrx/store';
import { ProposedChange } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, pageEvents } from '../../data/requests/page-events';
import { UserSelectors } from '../../data/session/user.state';
import { selectGroups } from '../shared/indexes';
import { ChangeSome } from '../shared/payloads';

/**
 * Several events reuse this one request, so accepting, rejecting and relinking differ only in the
 * event name and in the changes that the caller passes.
 */
const changeMessages = ask.update('pharmacyApiMessages', { payload: paramsProps<ChangeSome<'pharmacyApiMessages'>>() });
const changeProposal = ask.update('proposedChanges', { payload: paramsProps<ChangeSome<'proposedChanges'>>() });
/** Each row keeps its own corrections, so they travel as a list. */
const correctProposals = ask.update('proposedChanges', {
  payload: paramsProps<{ changes: readonly Pick<ProposedChange, 'id' | 'modifiedChanges'>[] }>(),
  // No single record is addressed, so `id` is `null` and each entry in `changes` carries its own
  // id.
  prepare: ({ changes, params }) => ({ id: null, changes, params }),
});

export const MedicationReceivingPageActions = pageEvents('Medication Receiving Page', {
  'Load Pharmacy Api Messages': ask.load('pharmacyApiMessages'),
  'Load Medications': ask.load('medications'),
  'Load Medical Professionals': ask.load('medicalProfessionals'),
  'Change Pharmacy Api Message Relation': changeMessages,
  'Reject Proposed Change': changeProposal,
});
export const MedicationReceivingTableActions = pageEvents('Medication Receiving Table', {
  'Accept Pharmacy Api Messages': changeMessages,
  'Reject Pharmacy Api Messages': changeMessages,
  'Change Pharmacy Api Message Relation': changeMessages,
  'Update Proposed Change': correctProposals,
});

const messages = entitySelectors('pharmacyApiMessages');
const proposals = entitySelectors('proposedChanges');

/**
 * Only `selectAllForCurrentFacility` filters by facility; the selectors spread from `messages`
 * cover whatever is in the store.
 */
export const PharmacyApiMessagesSelectors = {
  ...messages,
  selectAllForCurrentFacility: createSelector(messages.selectAll, UserSelectors.selectFacilityId, (all, here) =>
    all.filter(({ facilityId }) => facilityId === here),
  ),
};
export const ProposedChangesSelectors = {
  ...proposals,
  selectAllByPharmacyApiMessageId: selectGroups(proposals.selectAll, 'pharmacyApiMessageId'),
};
