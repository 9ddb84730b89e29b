/*
 * Joins residents with their rooms, facilities and pharmacies for display, and declares the events
 * by which lists, pickers and forms ask for them. The selectors look up related records by id in
 * the entity state and build view models from what they find; a relation that isn't there leaves
 * its name undefined, or the room 'unassigned'. They don't request anything themselves, so a page
 * has to dispatch the events for the records it shows.
 */
import { createSelector } from '@ngrx/store';
import { fullName } from '../../core/helpers/person-names';
import { LookupId } from '../../core/lookups/lookups';
import { FacilityTime } from '../../core/time/facility-time';
import { FacilityRecord, Pharmacy, Resident, Room } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, pageEvents } from '../../data/requests/page-events';
import { RouterSelectors } from '../../data/session/router.state';
import { selectByParam } from '../shared/route-selectors';
import { FacilitySettingsSelectors } from '../facility/facilities';
import { keyBy, viewOf } from '../shared/selector-helpers';
import { calculateAge, getAmbulatoryStatus } from './resident-facts';

const residents = entitySelectors('residents');
const rooms = entitySelectors('rooms');
const facilities = entitySelectors('facilities');
const pharmacies = entitySelectors('pharmacies');

/**
 * Only the resident and the facility's time are required. The others are undefined when the
 * resident has none or the record isn't in the store.
 */
interface Surroundings {
  resident: Resident;
  facility?: FacilityRecord;
  room?: Room;
  preferredPharmacy?: Pharmacy;
  ft: FacilityTime;
}

/** A resident as most screens show one. */
export const buildResidentVM = ({ resident, facility, room, preferredPharmacy, ft }: Surroundings) => ({
  ...resident,
  ...getAmbulatoryStatus(resident),
  /** Computed at each access, because birthdays can come while a screen is open. */
  get age() {
    // Spreading or copying the view model runs this getter once and leaves a plain number, which
    // then no longer follows the calendar. Pass the model on as it is where the age has to stay
    // current.
    return calculateAge(resident, ft);
  },
  facilityName: facility?.name,
  preferredPharmacyName: preferredPharmacy?.name,
  roomIdentifier: room?.identifier ?? 'unassigned',
});
export type ResidentVM = ReturnType<typeof buildResidentVM>;

/**
 * The pharmacy is not passed here, so `preferredPharmacyName` is undefined in the list even for
 * residents who have one. `selectResidentVM` provides it.
 */
const vmOf = viewOf(
  (resident: Resident, { ft, facility, room }: { ft: FacilityTime; facility?: FacilityRecord; room?: Room }) =>
    buildResidentVM({ resident, facility, room, ft }),
);
/**
 * Adds the whole room record, unlike the view model, which has only its identifier.
 */
const withRoom = viewOf((resident: Resident, { room }: { room?: Room }) => ({ ...resident, room }));

const selectResident = selectByParam(residents.selectEntities, 'residentId');
/** Writes the room of a resident, if it is known: "Room 104". */
const selectRoomOf = createSelector(rooms.selectEntities, (roomsById) => (resident: Resident | null | undefined) => {
  // An unknown room has to give undefined and not the text 'Room undefined', because
  // `selectNameOf` drops empty parts and then shows the name without a comma.
  const room = roomsById[resident?.roomId ?? '']?.identifier;
  return room && `Room ${room}`;
});
const selectActive = createSelector(residents.selectAll, (all) => all.filter(({ statusId }) => statusId === 'active'));

/**
 * `residents` is spread first, so a selector below replaces a general one of the same name.
 * `selectNameOf` and `selectRoomOf` select a function that takes a resident. It holds the rooms of
 * its moment and is replaced when they change, so it shouldn't be stored for later.
 */
export const ResidentsSelectors = {
  ...residents,
  /** Writes a resident's name and room, because others may have the same name: "Mary Smith, Room 104". */
  selectNameOf: createSelector(
    selectRoomOf,
    (roomOf) => (resident: Resident | null | undefined) =>
      [fullName(resident), roomOf(resident)].filter(Boolean).join(', '),
  ),
  selectRoomOf,
  /** By id, each with their `room`. */
  selectEntitiesWithRelations: createSelector(residents.selectAll, rooms.selectEntities, (all, roomsById) =>
    keyBy(
      all.map((resident) => withRoom(resident, { room: roomsById[resident.roomId ?? ''] })),
      ({ id }) => id,
    ),
  ),
  /** The resident in the path of the URL, and below the one in its query. */
  selectResident,
  selectByQuery: createSelector(
    residents.selectEntities,
    RouterSelectors.selectQueryParams,
    (all, { residentId }) => all[residentId ?? ''],
  ),
  selectActive,
  selectActiveEntities: createSelector(selectActive, (all) => keyBy(all, ({ id }) => id)),
  // Each call makes a new selector with a memory of its own, so keep the result instead of calling
  // this again for each read; otherwise the filter runs anew and returns another array. A single
  // status and a list both work: `[statuses].flat()` turns 'active' into ['active'] and leaves a
  // list of two with its two entries.
  selectByStatus: (statuses: LookupId<'residentStatuses'> | readonly LookupId<'residentStatuses'>[]) =>
    createSelector(residents.selectAll, (all) => all.filter(({ statusId }) => [statuses].flat().includes(statusId))),
  /** All residents, including former ones. */
  selectResidentVMList: createSelector(
    residents.selectAll,
    facilities.selectEntities,
    rooms.selectEntities,
    FacilitySettingsSelectors.selectFacilityTime,
    (all, facilitiesById, roomsById, ft) =>
      all.map((resident) =>
        vmOf(resident, { ft, facility: facilitiesById[resident.facilityId], room: roomsById[resident.roomId ?? ''] }),
      ),
  ),
  selectResidentVM: createSelector(
    selectResident,
    facilities.selectEntities,
    rooms.selectEntities,
    pharmacies.selectEntities,
    FacilitySettingsSelectors.selectFacilityTime,
    (resident, facilitiesById, roomsById, pharmaciesById, ft) =>
      resident
        ? buildResidentVM({
            resident,
            facility: facilitiesById[resident.facilityId],
            room: roomsById[resident.roomId ?? ''],
            preferredPharmacy: pharmaciesById[resident.preferredPharmacyId ?? ''],
            ft,
          })
        : null,
  ),
};

/**
 * Several groups from here on send the same request. They stay separate because the type of the
 * event, such as '[Missed Tasks] Get Residents', goes along with the call and tells which screen
 * asked.
 */
export const ResidentsListPageActions = pageEvents('Residents List Page', { 'Load Residents': ask.load('residents') });
export const ResidentPickerModalActions = pageEvents('Resident Picker Modal', {
  'Load Residents': ask.load('residents'),
});
export const ResidentSelectComponentActions = pageEvents('Resident Select Component', {
  'Load Residents': ask.search('residents'),
});
export const DashboardResidentLogsPageActions = pageEvents('Dashboard Resident Logs Page', {
  'Get Residents': ask.search('residents'),
  'Get Resident Log Types': ask.search('residentLogTypes'),
});
export const MissedTasksActions = pageEvents('Missed Tasks', { 'Get Residents': ask.search('residents') });
/**
 * The spelling of this name is part of the event's type, so correcting the lower case would also
 * change the text sent with the call.
 */
export const PdfGenerationDemoPageActions = pageEvents('pdf Generation Demo Page', {
  'Fetch Resident': ask.fetch('residents'),
});

/**
 * 'Reject Proposed Change' updates the record in `proposedChanges`. The proposal is not deleted,
 * and the request doesn't address the resident.
 */
export const ResidentModalActions = pageEvents('Resident Modal', {
  'Get Residents': ask.search('residents'),
  'Load Rooms': ask.load('rooms'),
  'Load Pharmacies': ask.load('pharmacies'),
  'Create Resident': ask.create('residents'),
  'Update Resident': ask.update('residents'),
  'Reject Proposed Change': ask.update('proposedChanges'),
});
