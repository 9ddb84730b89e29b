import { PhoneDetails } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, pageEvents, Change } from '../../data/requests/page-events';
import { ServerError } from '../../data/server/service';
import { selectAllByParam } from '../shared/route-selectors';

const rooms = entitySelectors('rooms');
const phones = entitySelectors('facilityPhones');

/* Of the facility in the address, which need not be the one that the user is signed in to. */
export const RoomsSelectors = { ...rooms, selectFacilityRooms: selectAllByParam(rooms.selectAll, 'facilityId') };
export const FacilityPhonesSelectors = {
  ...phones,
  selectFacilityPhones: selectAllByParam(phones.selectAll, 'facilityId'),
};

const sayWhoLivesThere = (error: ServerError) => {
  throw error.message === 'Foreign Key Violation' ? { ...error, message: 'Cannot delete room with residents' } : error;
};
export const FacilityProfilePageActions = pageEvents('Facility Profile Page', {
  'Fetch Facility': ask.fetch('facilities'),
  'Upload Logo File': ask.update('facilities'),
  'Remove Logo File': ask.update('facilities'),
  'Load Rooms': ask.load('rooms'),
  'Delete Room': ask.delete('rooms', {
    call: (client, { id, params: { query } }, userAction) =>
      client.service('rooms').remove(id, { query, userAction }).catch(sayWhoLivesThere),
  }),
});
export const FacilityModalActions = pageEvents('Facility Modal', {
  'Update Facility': ask.update('facilities', {
    payload: paramsProps<Change<'facilities', { phones?: readonly PhoneDetails[] }>>(),
  }),
});
export const NewRoomFormPageActions = pageEvents('New Room Form Page', {
  'Create Room': ask.create('rooms'),
  'Update Room': ask.update('rooms'),
});

/** The query names the setting by its `code`; the server knows the facility. */
const settingChange = ask.update('facilitySettings', {
  payload: paramsProps<{ id: null; changes: { jsonValue: unknown } }>(),
});

export const GeneralSettingsPageActions = pageEvents('General Settings Page', {
  'Update Facility Setting': settingChange,
});
export const GeofenceSettingsComponentActions = pageEvents('Geofence Settings Component', {
  'Update Geofence Setting': settingChange,
});
export const NotificationSettingsPageActions = pageEvents('Notification Settings Page', {
  'Load Roles': ask.load('roles'),
  'Update Facility Setting': settingChange,
});
export const NotificationSettingDetailPageActions = pageEvents('Notification Setting Detail Page', {
  'Load Roles': ask.load('roles'),
  'Update Facility Setting': settingChange,
});
