/*
 * Declares the events that the pages and forms of facility settings dispatch, each with the
 * request it makes, and the selectors for rooms and phones. Pages dispatch an event and read the
 * records through the selectors. Deleting a room has a call of its own, so that its error can be
 * reworded. Changes of settings share one request definition, which each page offers under its own
 * name.
 */
import { PhoneDetails } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, pageEvents, ById, Change } from '../../data/requests/page-events';
import { ServerError } from '../../data/server/service';
import { withFile } from '../shared/attached-file';
import { selectAllHere } from '../shared/selector-helpers';

const rooms = entitySelectors('rooms');
const phones = entitySelectors('facilityPhones');

export const RoomsSelectors = { ...rooms, selectFacilityRooms: selectAllHere(rooms.selectAll) };
export const FacilityPhonesSelectors = { ...phones, selectFacilityPhones: selectAllHere(phones.selectAll) };

/**
 * Always throws, so a failed delete still counts as failed. Only the message of a foreign key
 * violation is replaced, in a copy that keeps the error's other properties. Any other error passes
 * through as it came.
 */
const sayWhoLivesThere = (error: ServerError) => {
  throw error.message === 'Foreign Key Violation' ? { ...error, message: 'Cannot delete room with residents' } : error;
};
export const FacilityProfilePageActions = pageEvents('Facility Profile Page', {
  'Fetch Facility': ask.fetch('facilities'),
  'Upload Logo File': ask.update('facilities', { payload: paramsProps<ById & { file: File }>(), ...withFile }),
  'Remove Logo File': ask.update('facilities'),
  'Load Rooms': ask.load('rooms'),
  'Delete Room': ask.delete('rooms', {
    // The query is written after `sent`, so it wins over one in there.
    call: (client, { id, params: { query } }, sent) =>
      client
        .service('rooms')
        .remove(id, { ...sent, query })
        .catch(sayWhoLivesThere),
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

/** The query contains the `code` of the setting. The server knows the facility. */
const settingChange = ask.update('facilitySettings', {
  payload: paramsProps<{ id: null; changes: { jsonValue: unknown } }>(),
});

/**
 * Each page has its own event, though the request is the same, so action types tell which page
 * made the change.
 */
export const GeneralSettingsPageActions = pageEvents('General Settings Page', {
  'Update Facility Setting': settingChange,
});
export const GeofenceSettingsComponentActions = pageEvents('Geofence Settings Component', {
  'Update Geofence Setting': settingChange,
});
export const NotificationSettingsPageActions = pageEvents('Notification Settings Page', {
  'Update Facility Setting': settingChange,
});
export const NotificationSettingDetailPageActions = pageEvents('Notification Setting Detail Page', {
  'Load Roles': ask.load('roles'),
  'Load Facility User Roles': ask.search('facilityUserRoles'),
  'Update Facility Setting': settingChange,
});
