import { createAction, createActionGroup } from '@ngrx/store';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps } from '../../data/requests/requests';
import { ById, Change, New, search } from '../shared/payloads';

export const FacilityUserGroupsSelectors = entitySelectors('facilityUserGroups');

const deleteGroup = paramsProps<ById>({ toast: 'Deleted successfully!' });

export const FacilityUserGroupsPageRouteActions = createActionGroup({
  source: 'Facility User Groups Page Route',
  events: { 'Load Facility User Groups': paramsProps<object>() },
});
export const FacilityUserGroupsPageActions = createActionGroup({
  source: 'FacilityUser Groups Page',
  events: { 'Load Facility User Groups': paramsProps<object>(), 'Delete Facility User Group': deleteGroup },
});
export const FacilityUserGroupDetailPageActions = {
  fetchFacilityUserGroup: createAction('[FacilityUser Group Detail Page] Fetch FacilityUserGroup', paramsProps<ById>()),
  updateFacilityUserGroup: createAction(
    '[FacilityUser Group Detail Page] Update FacilityUser Group',
    paramsProps<Change<'facilityUserGroups'>>({ toast: 'Updated successfully!' }),
  ),
  deleteFacilityUserGroup: createAction('[FacilityUser Group Detail Page] Delete Facility User Group', deleteGroup),
};
/** The form of a group, with the list of its members. */
export const FacilityUserGroupPickerActions = createActionGroup({
  source: 'Facility User Group Picker',
  events: {
    'Get Facility User Group Members': paramsProps<object>(),
    'Create Facility User Group': paramsProps<New<'facilityUserGroups'>>({ toast: 'Created successfully!' }),
  },
});
/** Who is in a group. */
export const FacilityUserGroupMemberPickerActions = createActionGroup({
  source: 'Facility User Group Member Picker',
  events: {
    'Get Facility User Group Members': paramsProps<object>(),
    'Create Facility User Group Member': paramsProps<New<'facilityUserGroupMembers'>>(),
    'Delete Facility User Group Member': paramsProps<ById>(),
  },
});
/** In which groups a person is. */
export const FacilityUserGroupPickerFormPageActions = createActionGroup({
  source: 'Facility User Group Picker Form Page',
  events: {
    'Create Facility User Group Member': paramsProps<New<'facilityUserGroupMembers'>>(),
    'Delete Facility User Group Member': paramsProps<ById>(),
  },
});

export const staffGroupRequests = [
  ask(FacilityUserGroupsPageRouteActions.loadFacilityUserGroups).load('facilityUserGroups'),
  ask(FacilityUserGroupsPageActions.loadFacilityUserGroups).load('facilityUserGroups'),
  ask(FacilityUserGroupsPageActions.deleteFacilityUserGroup).delete('facilityUserGroups'),
  ask(FacilityUserGroupDetailPageActions.fetchFacilityUserGroup).fetch('facilityUserGroups'),
  ask(FacilityUserGroupDetailPageActions.updateFacilityUserGroup).update('facilityUserGroups'),
  ask(FacilityUserGroupDetailPageActions.deleteFacilityUserGroup).delete('facilityUserGroups'),
  ask(FacilityUserGroupPickerActions.getFacilityUserGroupMembers).get('facilityUserGroupMembers', search),
  ask(FacilityUserGroupPickerActions.createFacilityUserGroup).create('facilityUserGroups'),
  ask(FacilityUserGroupMemberPickerActions.getFacilityUserGroupMembers).get('facilityUserGroupMembers', search),
  ask(FacilityUserGroupMemberPickerActions.createFacilityUserGroupMember).create('facilityUserGroupMembers'),
  ask(FacilityUserGroupMemberPickerActions.deleteFacilityUserGroupMember).delete('facilityUserGroupMembers'),
  ask(FacilityUserGroupPickerFormPageActions.createFacilityUserGroupMember).create('facilityUserGroupMembers'),
  ask(FacilityUserGroupPickerFormPageActions.deleteFacilityUserGroupMember).delete('facilityUserGroupMembers'),
];
