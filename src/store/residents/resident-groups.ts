import { createSelector } from '@ngrx/store';
import { entitySelectors } from '../../data/entities/slice';
import { groupBy } from '../shared/selector-helpers';
import { ask, pageEvents } from '../../data/requests/page-events';

export const ResidentGroupsSelectors = entitySelectors('residentGroups');
const members = entitySelectors('residentGroupMembers');
export const ResidentGroupMembersSelectors = {
  ...members,
  /** The members of each group, by its id; a group without any has no entry. */
  selectByGroup: createSelector(members.selectAll, (all) => groupBy(all, ({ residentGroupId }) => residentGroupId)),
};

export const ResidentGroupsListPageActions = pageEvents('Resident Groups List Page', {
  'Load Resident Groups': ask.load('residentGroups'),
  'Delete Resident Group': ask.delete('residentGroups'),
});
/** The form of a group, with its members. */
export const ResidentGroupPickerActions = pageEvents('Resident Group Picker', {
  'Get Resident Group Members': ask.search('residentGroupMembers'),
  'Create Resident Group': ask.create('residentGroups'),
  'Update Resident Group': ask.update('residentGroups'),
});
/** Selects the members of a group. */
export const ResidentGroupMemberPickerActions = pageEvents('Resident Group Member Picker', {
  'Get Resident Group Members': ask.search('residentGroupMembers'),
  'Create Resident Group Member': ask.create('residentGroupMembers'),
  'Delete Resident Group Member': ask.delete('residentGroupMembers'),
});
/** Selects the groups of a resident. */
export const ResidentGroupPickerFormPageActions = pageEvents('Resident Group Picker Form Page', {
  'Get Resident Groups': ask.search('residentGroups'),
  'Create Resident Group Member': ask.create('residentGroupMembers'),
  'Delete Resident Group Member': ask.delete('residentGroupMembers'),
});
