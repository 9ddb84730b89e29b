import { createActionGroup, createSelector } from '@ngrx/store';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps } from '../../data/requests/requests';
import { UserSelectors } from '../../data/session/user.state';
import { selectGroups } from '../medications/indexes';
import { ChangeSome } from '../shared/payloads';

const changeMessages = paramsProps<ChangeSome<'pharmacyApiMessages'>>;
const changeProposal = paramsProps<ChangeSome<'proposedChanges'>>;

export const MedicationReceivingPageActions = createActionGroup({
  source: 'Medication Receiving Page',
  events: {
    'Load Pharmacy Api Messages': paramsProps<object>(),
    'Change Pharmacy Api Message Relation': changeMessages(),
    'Reject Proposed Change': changeProposal(),
  },
});
export const MedicationReceivingTableActions = createActionGroup({
  source: 'Medication Receiving Table',
  events: {
    'Accept Pharmacy Api Messages': changeMessages(),
    'Reject Pharmacy Api Messages': changeMessages(),
    'Change Pharmacy Api Message Relation': changeMessages(),
    'Update Proposed Change': changeProposal(),
  },
});

const page = MedicationReceivingPageActions;
const table = MedicationReceivingTableActions;

export const pharmacyMessageRequests = [
  ask(page.loadPharmacyApiMessages).load('pharmacyApiMessages'),
  ask(page.changePharmacyApiMessageRelation).update('pharmacyApiMessages'),
  ask(table.changePharmacyApiMessageRelation).update('pharmacyApiMessages'),
  ask(table.acceptPharmacyApiMessages).update('pharmacyApiMessages'),
  ask(table.rejectPharmacyApiMessages).update('pharmacyApiMessages'),
  ask(page.rejectProposedChange).update('proposedChanges'),
  ask(table.updateProposedChange).update('proposedChanges'),
];

const messages = entitySelectors('pharmacyApiMessages');
const proposals = entitySelectors('proposedChanges');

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
