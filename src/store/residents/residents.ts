import { createActionGroup, createSelector } from '@ngrx/store';
import { DateTime } from 'luxon';
import { LookupId } from '../../core/lookups/lookups';
import { FacilityTime } from '../../core/time/facility-time';
import { FacilityRecord, Pharmacy, Resident, Room } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps } from '../../data/requests/requests';
import { RouterSelectors } from '../../data/session/router.state';
import { selectByParam } from '../shared/route-selectors';
import { FacilitySettingsSelectors } from '../facility/facilities';
import { ById, Change, New, search } from '../shared/payloads';
import { keyBy, viewOf } from '../shared/selector-helpers';

const residents = entitySelectors('residents');
const rooms = entitySelectors('rooms');
const facilities = entitySelectors('facilities');
const pharmacies = entitySelectors('pharmacies');

/** In whole years by the facility's calendar; who has died or left keeps the age of that day. */
export function calculateAge(
  { birthDate, deceasedAt, dischargedAt }: Pick<Resident, 'birthDate' | 'deceasedAt' | 'dischargedAt'>,
  ft: FacilityTime,
) {
  if (!birthDate) return birthDate;
  const birthday = ft.createDate(DateTime.fromISO(birthDate, { zone: 'utc' }));
  return Math.trunc(ft.createDate(deceasedAt ?? dischargedAt).diff(birthday, 'years').years);
}

export function getAmbulatoryStatus({
  mobilityStatus,
  canFollowInstructions,
}: Pick<Resident, 'mobilityStatus' | 'canFollowInstructions'>) {
  const isAmbulatory = mobilityStatus === 'ambulatory' && canFollowInstructions === true;
  return { isAmbulatory, ambulatoryStatus: isAmbulatory ? 'Ambulatory' : 'Non-ambulatory' };
}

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
  /** Asked anew each time: birthdays come while a screen stays open. */
  get age() {
    return calculateAge(resident, ft);
  },
  facilityName: facility?.name,
  preferredPharmacyName: preferredPharmacy?.name,
  roomIdentifier: room?.identifier ?? 'unassigned',
});
export type ResidentVM = ReturnType<typeof buildResidentVM>;

const vmOf = viewOf((resident: Resident, ft: FacilityTime, facility?: FacilityRecord, room?: Room) =>
  buildResidentVM({ resident, facility, room, ft }),
);
const withRoom = viewOf((resident: Resident, room?: Room) => ({ ...resident, room }));

const selectResident = selectByParam(residents.selectEntities, 'residentId');
const selectActive = createSelector(residents.selectAll, (all) => all.filter(({ statusId }) => statusId === 'active'));

export const ResidentsSelectors = {
  ...residents,
  /** By id, each with their `room`. */
  selectEntitiesWithRelations: createSelector(residents.selectAll, rooms.selectEntities, (all, roomsById) =>
    keyBy(
      all.map((resident) => withRoom(resident, roomsById[resident.roomId ?? ''])),
      ({ id }) => id,
    ),
  ),
  /** The one in the path of the address, and the one that its query names. */
  selectResident,
  selectByQuery: createSelector(
    residents.selectEntities,
    RouterSelectors.selectQueryParams,
    (all, { residentId }) => all[residentId ?? ''],
  ),
  selectActive,
  selectActiveEntities: createSelector(selectActive, (all) => keyBy(all, ({ id }) => id)),
  selectByStatus: (statuses: LookupId<'residentStatuses'> | readonly LookupId<'residentStatuses'>[]) =>
    createSelector(residents.selectAll, (all) => all.filter(({ statusId }) => [statuses].flat().includes(statusId))),
  /** Everybody who lives or lived here. */
  selectResidentVMList: createSelector(
    residents.selectAll,
    facilities.selectEntities,
    rooms.selectEntities,
    FacilitySettingsSelectors.selectFacilityTime,
    (all, facilitiesById, roomsById, ft) =>
      all.map((resident) => vmOf(resident, ft, facilitiesById[resident.facilityId], roomsById[resident.roomId ?? ''])),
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

export const ResidentsListPageActions = createActionGroup({
  source: 'Residents List Page',
  events: { 'Load Residents': paramsProps<object>() },
});
export const ResidentPickerModalActions = createActionGroup({
  source: 'Resident Picker Modal',
  events: { 'Load Residents': paramsProps<object>() },
});
export const ResidentSelectComponentActions = createActionGroup({
  source: 'Resident Select Component',
  events: { 'Load Residents': paramsProps<object>() },
});
export const DashboardResidentLogsPageActions = createActionGroup({
  source: 'Dashboard Resident Logs Page',
  events: { 'Get Residents': paramsProps<object>() },
});
export const ViewReportPageActions = createActionGroup({
  source: 'View Report Page',
  events: { 'Fetch Resident': paramsProps<ById>() },
});
export const PdfGenerationDemoPageActions = createActionGroup({
  source: 'pdf Generation Demo Page',
  events: { 'Fetch Resident': paramsProps<ById>() },
});

export const ResidentModalActions = createActionGroup({
  source: 'Resident Modal',
  events: {
    'Get Residents': paramsProps<object>(),
    'Load Rooms': paramsProps<object>(),
    'Load Pharmacies': paramsProps<object>(),
    'Create Resident': paramsProps<New<'residents'>>(),
    'Update Resident': paramsProps<Change<'residents'>>(),
    'Reject Proposed Change': paramsProps<Change<'proposedChanges'>>(),
  },
});

export const residentRequests = [
  ask(ResidentsListPageActions.loadResidents).load('residents'),
  ask(ResidentPickerModalActions.loadResidents).load('residents'),
  ask(ResidentSelectComponentActions.loadResidents).get('residents', search),
  ask(DashboardResidentLogsPageActions.getResidents).get('residents', search),
  ask(ViewReportPageActions.fetchResident).fetch('residents'),
  ask(PdfGenerationDemoPageActions.fetchResident).fetch('residents'),
  ask(ResidentModalActions.getResidents).get('residents', search),
  ask(ResidentModalActions.loadRooms).load('rooms'),
  ask(ResidentModalActions.loadPharmacies).load('pharmacies'),
  ask(ResidentModalActions.createResident).create('residents'),
  ask(ResidentModalActions.updateResident).update('residents'),
  ask(ResidentModalActions.rejectProposedChange).update('proposedChanges'),
];
