/*
 * Declares the events with which the notes pages ask the server for shift notes, and the selectors
 * that read the loaded notes back. Only the resident list builds its own search query; the other
 * events use the requests as `ask` makes them. Both pages work on the same `shiftNotes` entities,
 * so the selectors narrow that shared collection down by resident, facility or care task.
 */
import { createSelector } from '@ngrx/store';
import { DateRangeFilterValue, utcTexts } from '../../core/time/date-range-filter';
import { entitySelectors } from '../../data/entities/slice';
import { ask, pageEvents } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';
import { UserSelectors } from '../../data/session/user.state';
import { selectAllByParam } from '../shared/route-selectors';
import { selectFirst } from '../shared/indexes';
import { withQuery } from '../shared/payloads';

interface NotesOfResident {
  residentId: string;
  filters: { dateRange: Pick<DateRangeFilterValue, 'startDate' | 'endDate'> };
  params?: RequestParams;
}
/**
 * The fixed conditions go through `withQuery` together with the caller's optional `params`. Of the
 * date filter only the two dates matter, which `utcTexts` turns into the bounds of `$between`.
 */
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

export const ShiftNotesListPageActions = pageEvents('Shift Notes List Page', {
  // not `load`, because care tasks and other residents have notes in the store, too
  'Load Shift Notes': ask.search('shiftNotes', { payload: notesOfResident }),
  'Create Shift Note': ask.create('shiftNotes'),
  'Delete Shift Note': ask.delete('shiftNotes'),
});
/** The notes about the whole facility. */
export const DashboardGeneralNotesPageActions = pageEvents('Dashboard General Notes Page', {
  'Load Shift Notes': ask.search('shiftNotes'),
  'Create Shift Note': ask.create('shiftNotes'),
});
export const ShiftNoteLogFormPageActions = pageEvents('Shift Note Log Form Page', {
  'Create Shift Note': ask.create('shiftNotes'),
  'Update Shift Note': ask.update('shiftNotes'),
});

const notes = entitySelectors('shiftNotes');
/**
 * A general note has a `residentId` of exactly `null`; `undefined` wouldn't match. The facility is
 * compared as well, because the store may hold notes of others.
 */
export const ShiftNotesSelectors = {
  ...notes,
  selectResidentShiftNotes: selectAllByParam(notes.selectAll, 'residentId'),
  selectGeneralShiftNotes: createSelector(notes.selectAll, UserSelectors.selectFacilityId, (all, here) =>
    all.filter(({ residentId, facilityId }) => residentId === null && facilityId === here),
  ),
  selectShiftNotesByCareTask: selectFirst(notes.selectAll, 'careTaskId'),
};
