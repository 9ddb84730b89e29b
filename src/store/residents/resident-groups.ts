import { createActionGroup, createSelector } from '@ngrx/store';
import { ResidentReport } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps } from '../../data/requests/requests';
import { selectAllByParam } from '../shared/route-selectors';
import { ById, Change, New, search } from '../shared/payloads';
import { groupBy } from '../shared/selector-helpers';

export const ResidentGroupsSelectors = entitySelectors('residentGroups');
const members = entitySelectors('residentGroupMembers');
export const ResidentGroupMembersSelectors = {
  ...members,
  /** Of the resident in the address. */
  selectResidentGroupMembers: selectAllByParam(members.selectAll, 'residentId'),
  /** The members of each group, by its id; a group without any has no entry. */
  selectByGroup: createSelector(members.selectAll, (all) => groupBy(all, ({ residentGroupId }) => residentGroupId)),
};
export const ResidentReportsSelectors = entitySelectors('residentReports');

export const ResidentGroupsListPageActions = createActionGroup({
  source: 'Resident Groups List Page',
  events: { 'Load Resident Groups': paramsProps<object>(), 'Delete Resident Group': paramsProps<ById>() },
});
/** The form of a group, with the list of its members. */
export const ResidentGroupPickerActions = createActionGroup({
  source: 'Resident Group Picker',
  events: {
    'Get Resident Group Members': paramsProps<object>(),
    'Create Resident Group': paramsProps<New<'residentGroups'>>(),
    'Update Resident Group': paramsProps<Change<'residentGroups'>>(),
  },
});
/** Who is in a group. */
export const ResidentGroupMemberPickerActions = createActionGroup({
  source: 'Resident Group Member Picker',
  events: {
    'Get Resident Group Members': paramsProps<object>(),
    'Create Resident Group Member': paramsProps<New<'residentGroupMembers'>>(),
    'Delete Resident Group Member': paramsProps<ById>(),
  },
});
/** In which groups a resident is. */
export const ResidentGroupPickerFormPageActions = createActionGroup({
  source: 'Resident Group Picker Form Page',
  events: {
    'Get Resident Groups': paramsProps<object>(),
    'Create Resident Group Member': paramsProps<New<'residentGroupMembers'>>(),
    'Delete Resident Group Member': paramsProps<ById>(),
  },
});

export const ResidentReportsPageActions = createActionGroup({
  source: 'Resident Reports Page',
  events: {
    'Load Resident Reports': paramsProps<object>(),
    'Create Resident Report': paramsProps<{ data: Partial<ResidentReport> }>(),
    'Update Resident Report': paramsProps<Change<'residentReports'>>(),
    'Delete Resident Report': paramsProps<ById>(),
  },
});

export const residentGroupRequests = [
  ask(ResidentGroupsListPageActions.loadResidentGroups).load('residentGroups'),
  ask(ResidentGroupsListPageActions.deleteResidentGroup).delete('residentGroups'),
  ask(ResidentGroupPickerActions.getResidentGroupMembers).get('residentGroupMembers', search),
  ask(ResidentGroupPickerActions.createResidentGroup).create('residentGroups'),
  ask(ResidentGroupPickerActions.updateResidentGroup).update('residentGroups'),
  ask(ResidentGroupMemberPickerActions.getResidentGroupMembers).get('residentGroupMembers', search),
  ask(ResidentGroupMemberPickerActions.createResidentGroupMember).create('residentGroupMembers'),
  ask(ResidentGroupMemberPickerActions.deleteResidentGroupMember).delete('residentGroupMembers'),
  ask(ResidentGroupPickerFormPageActions.getResidentGroups).get('residentGroups', search),
  ask(ResidentGroupPickerFormPageActions.createResidentGroupMember).create('residentGroupMembers'),
  ask(ResidentGroupPickerFormPageActions.deleteResidentGroupMember).delete('residentGroupMembers'),
  ask(ResidentReportsPageActions.loadResidentReports).load('residentReports'),
  ask(ResidentReportsPageActions.createResidentReport).create('residentReports', {
    prepare: ({ data, params }) => ({ residentReport: data, params }),
  }),
  ask(ResidentReportsPageActions.updateResidentReport).update('residentReports'),
  ask(ResidentReportsPageActions.deleteResidentReport).delete('residentReports'),
];
