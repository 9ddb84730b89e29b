import { createActionGroup, createSelector } from '@ngrx/store';
import { DateRangeFilterValue, utcTexts } from '../../core/time/date-range-filter';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, RequestParams } from '../../data/requests/requests';
import { UserSelectors } from '../../data/session/user.state';
import { selectAllByParam } from '../shared/route-selectors';
import { ById, Change, New, search } from '../shared/payloads';
import { selectFirst } from '../medications/indexes';
import { withQuery } from '../shared/payloads';

interface NotesOfResident {
  residentId: string;
  filters: { dateRange: Pick<DateRangeFilterValue, 'startDate' | 'endDate'> };
  params?: RequestParams;
}
const notesOfResident = ({ residentId, filters: { dateRange }, params }: NotesOfResident) => ({
  params: withQuery(
    {
      $sort: { recordAt: -1 },
      $eager: { facilityUser: true },
      residentId,
      recordAt: { $between: utcTexts(dateRange) },
    },
    params,
  ),
});

export const ShiftNotesListPageActions = createActionGroup({
  source: 'Shift Notes List Page',
  events: {
    'Load Shift Notes': notesOfResident,
    'Refresh Shift Notes': notesOfResident,
    'Create Shift Note': paramsProps<New<'shiftNotes'>>(),
    'Delete Shift Note': paramsProps<ById>(),
  },
});
/** The notes about the whole house. */
export const DashboardGeneralNotesPageActions = createActionGroup({
  source: 'Dashboard General Notes Page',
  events: {
    'Load Shift Notes': paramsProps<object>(),
    'Refresh Shift Notes': paramsProps<object>(),
    'Get Shift Notes': paramsProps<object>(),
    'Create Shift Note': paramsProps<New<'shiftNotes'>>(),
    'Update Shift Note': paramsProps<Change<'shiftNotes'>>(),
    'Delete Shift Note': paramsProps<ById>(),
  },
});
export const ShiftNoteLogFormPageActions = createActionGroup({
  source: 'Shift Note Log Form Page',
  events: {
    'Create Shift Note': paramsProps<New<'shiftNotes'>>(),
    'Update Shift Note': paramsProps<Change<'shiftNotes'>>(),
  },
});

export const shiftNoteRequests = [
  ask(ShiftNotesListPageActions.loadShiftNotes).load('shiftNotes'),
  ask(ShiftNotesListPageActions.refreshShiftNotes).load('shiftNotes'),
  ask(ShiftNotesListPageActions.createShiftNote).create('shiftNotes'),
  ask(ShiftNotesListPageActions.deleteShiftNote).delete('shiftNotes'),
  ask(DashboardGeneralNotesPageActions.loadShiftNotes).load('shiftNotes'),
  ask(DashboardGeneralNotesPageActions.refreshShiftNotes).load('shiftNotes'),
  ask(DashboardGeneralNotesPageActions.getShiftNotes).get('shiftNotes', search),
  ask(DashboardGeneralNotesPageActions.createShiftNote).create('shiftNotes'),
  ask(DashboardGeneralNotesPageActions.updateShiftNote).update('shiftNotes'),
  ask(DashboardGeneralNotesPageActions.deleteShiftNote).delete('shiftNotes'),
  ask(ShiftNoteLogFormPageActions.createShiftNote).create('shiftNotes'),
  ask(ShiftNoteLogFormPageActions.updateShiftNote).update('shiftNotes'),
];

const notes = entitySelectors('shiftNotes');
export const ShiftNotesSelectors = {
  ...notes,
  selectResidentShiftNotes: selectAllByParam(notes.selectAll, 'residentId'),
  selectGeneralShiftNotes: createSelector(notes.selectAll, UserSelectors.selectFacilityId, (all, here) =>
    all.filter(({ residentId, facilityId }) => residentId === null && facilityId === here),
  ),
  selectShiftNotesByCareTask: selectFirst(notes.selectAll, 'careTaskId'),
};
