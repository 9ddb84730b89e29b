/*
 * Declares the events with which pages load, create, update and delete groups of staff, and add or
 * remove their members. Groups and memberships are separate entities: putting a person into a
 * group creates a `facilityUserGroupMembers` record and leaves the group itself unchanged. The
 * same membership requests appear under several sources, so the event tells which picker sent it.
 */
import { entitySelectors } from '../../data/entities/slice';
import { ask, pageEvents, pageEvent } from '../../data/requests/page-events';

export const FacilityUserGroupsSelectors = entitySelectors('facilityUserGroups');

export const FacilityUserGroupsPageRouteActions = pageEvents('Facility User Groups Page Route', {
  'Load Facility User Groups': ask.load('facilityUserGroups'),
});
export const FacilityUserGroupsPageActions = pageEvents('FacilityUser Groups Page', {
  'Load Facility User Groups': ask.load('facilityUserGroups'),
  'Delete Facility User Group': ask.delete('facilityUserGroups', { params: { toast: 'Deleted successfully!' } }),
});
/**
 * Built with `pageEvent`, which takes the full action type, so the method name is written by hand.
 * In the other groups it follows from the event name.
 */
export const FacilityUserGroupDetailPageActions = {
  updateFacilityUserGroup: pageEvent(
    '[FacilityUser Group Detail Page] Update FacilityUser Group',
    ask.update('facilityUserGroups', { params: { toast: 'Updated successfully!' } }),
  ),
};
/** The form of a group, with its members. */
export const FacilityUserGroupPickerActions = pageEvents('Facility User Group Picker', {
  'Get Facility User Group Members': ask.search('facilityUserGroupMembers'),
  'Create Facility User Group': ask.create('facilityUserGroups', { params: { toast: 'Created successfully!' } }),
});
/** Selects the members of a group. */
export const FacilityUserGroupMemberPickerActions = pageEvents('Facility User Group Member Picker', {
  'Get Facility User Group Members': ask.search('facilityUserGroupMembers'),
  'Create Facility User Group Member': ask.create('facilityUserGroupMembers'),
  'Delete Facility User Group Member': ask.delete('facilityUserGroupMembers'),
});
/** Selects the groups of a person. */
export const FacilityUserGroupPickerFormPageActions = pageEvents('Facility User Group Picker Form Page', {
  'Create Facility User Group Member': ask.create('facilityUserGroupMembers'),
  'Delete Facility User Group Member': ask.delete('facilityUserGroupMembers'),
});
