import { createActionGroup } from '@ngrx/store';
import { PhoneDetails } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps } from '../../data/requests/requests';
import { ServerError } from '../../data/server/service';
import { selectAllByParam } from '../shared/route-selectors';
import { ById, Change, New } from '../shared/payloads';

const rooms = entitySelectors('rooms');
const phones = entitySelectors('facilityPhones');

/* Of the facility in the address, which need not be the one that the user is signed in to. */
export const RoomsSelectors = { ...rooms, selectFacilityRooms: selectAllByParam(rooms.selectAll, 'facilityId') };
export const FacilityPhonesSelectors = {
  ...phones,
  selectFacilityPhones: selectAllByParam(phones.selectAll, 'facilityId'),
};

export const FacilityProfilePageActions = createActionGroup({
  source: 'Facility Profile Page',
  events: {
    'Fetch Facility': paramsProps<ById>(),
    'Upload Logo File': paramsProps<Change<'facilities'>>(),
    'Remove Logo File': paramsProps<Change<'facilities'>>(),
    'Load Rooms': paramsProps<object>(),
    'Delete Room': paramsProps<ById>(),
  },
});
export const FacilityModalActions = createActionGroup({
  source: 'Facility Modal',
  events: { 'Update Facility': paramsProps<Change<'facilities', { phones?: readonly PhoneDetails[] }>>() },
});
export const NewRoomFormPageActions = createActionGroup({
  source: 'New Room Form Page',
  events: { 'Create Room': paramsProps<New<'rooms'>>(), 'Update Room': paramsProps<Change<'rooms'>>() },
});

/** The query names the setting by its `code`; the server knows the facility. */
const settingChange = paramsProps<{ id: null; changes: { jsonValue: unknown } }>;

export const GeneralSettingsPageActions = createActionGroup({
  source: 'General Settings Page',
  events: { 'Update Facility Setting': settingChange() },
});
export const GeofenceSettingsComponentActions = createActionGroup({
  source: 'Geofence Settings Component',
  events: { 'Update Geofence Setting': settingChange() },
});
export const NotificationSettingsPageActions = createActionGroup({
  source: 'Notification Settings Page',
  events: { 'Load Roles': paramsProps<object>(), 'Update Facility Setting': settingChange() },
});
export const NotificationSettingDetailPageActions = createActionGroup({
  source: 'Notification Setting Detail Page',
  events: { 'Load Roles': paramsProps<object>(), 'Update Facility Setting': settingChange() },
});

const sayWhoLivesThere = (error: ServerError) => {
  throw error.message === 'Foreign Key Violation' ? { ...error, message: 'Cannot delete room with residents' } : error;
};

export const facilityRequests = [
  ask(FacilityProfilePageActions.fetchFacility).fetch('facilities'),
  ask(FacilityProfilePageActions.uploadLogoFile).update('facilities'),
  ask(FacilityProfilePageActions.removeLogoFile).update('facilities'),
  ask(FacilityModalActions.updateFacility).update('facilities'),
  ask(FacilityProfilePageActions.loadRooms).load('rooms'),
  ask(FacilityProfilePageActions.deleteRoom).delete('rooms', {
    call: (client, { id, params: { query } }, userAction) =>
      client.service('rooms').remove(id, { query, userAction }).catch(sayWhoLivesThere),
  }),
  ask(NewRoomFormPageActions.createRoom).create('rooms'),
  ask(NewRoomFormPageActions.updateRoom).update('rooms'),
  ask(GeneralSettingsPageActions.updateFacilitySetting).update('facilitySettings'),
  ask(GeofenceSettingsComponentActions.updateGeofenceSetting).update('facilitySettings'),
  ask(NotificationSettingsPageActions.loadRoles).load('roles'),
  ask(NotificationSettingsPageActions.updateFacilitySetting).update('facilitySettings'),
  ask(NotificationSettingDetailPageActions.loadRoles).load('roles'),
  ask(NotificationSettingDetailPageActions.updateFacilitySetting).update('facilitySettings'),
];
