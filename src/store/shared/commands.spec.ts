/*
 * Checks page events of many features at the two ends that matter: the request that reaches the
 * server and the message that the user sees. Each case dispatches one event into a new store,
 * waits for the request, and then reads it from the test server. The second half also lets the
 * server answer or fail, and looks at what the screen has shown.
 */
import { Action } from '@ngrx/store';
import { startStore } from '../../data/testing/store';
import { AnnouncementFormActions, UnreadAnnouncementModalActions } from '../communication/announcements';
import { OmitCareTaskFormPageActions } from '../care/care-pages';
import { FacilityLibraryPageActions } from '../documents/document-templates';
import { DocumentActionMenuActions, DocumentParticipantManagerPageActions } from '../documents/documents';
import { FacilityProfilePageActions, GeneralSettingsPageActions } from '../facility/facility-pages';
import { NotificationMenuPageActions, NotificationPushActions } from '../communication/notifications';
import { ResidentContactsPageActions, ResidentFacesheetPageActions } from '../residents/resident-records';
import {
  FacilityUserDetailPageActions,
  FacilityUserListPageActions,
  NewFacilityUserModalActions,
} from '../staff/staff';

const start = () => startStore();
/**
 * Used by the upload row. Its event brings $actions with a removeFile, yet the expected query has
 * just the upload action, which agrees with withFile.prepare, where $actions is spread last and
 * replaces the caller's.
 */
const file = new File(['hello'], 'consent.txt', { type: 'text/plain' });
/**
 * The data URL expected for the file above: its type, then its content in base64. It changes if
 * either of them does.
 */
const url = 'data:text/plain;base64,aGVsbG8=';
/**
 * Rows that pass this expect it beside $actions, which shows that adding a command keeps the rest
 * of the caller's query.
 */
const $eager = { room: true };

describe('a page event that commands the server', () => {
  // Each row holds an event and the id, data and query that its request must have. The id matters
  // even when there is none, because toEqual tells null from undefined. Some rows expect more than
  // the event says: moveResident gets copyLogsSinceMove false, and createFacilityUser gets
  // sendInviteEmail true and keeps createPhones although its list is empty.
  it.each<[Action, id: string | null | undefined, data: unknown, query: object]>([
    [
      ResidentFacesheetPageActions.moveResident({
        id: 'r1',
        toFacilityId: 'f2',
        movedAt: '2026-03-01T08:00:00.000Z',
        params: { query: { $eager } },
      }),
      'r1',
      {},
      {
        $eager,
        $actions: [
          { moveResident: { toFacilityId: 'f2', movedAt: '2026-03-01T08:00:00.000Z', copyLogsSinceMove: false } },
        ],
      },
    ],
    [
      NewFacilityUserModalActions.createFacilityUser({
        facilityUser: { firstName: 'Ana' },
        roleIds: ['nurse'],
        phones: [],
        params: { query: { $eager } },
      }),
      undefined,
      { firstName: 'Ana' },
      {
        $eager,
        $actions: [{ updateRoles: { roleIds: ['nurse'] }, createPhones: { phones: [] }, sendInviteEmail: true }],
      },
    ],
    [
      FacilityUserDetailPageActions.updateFacilityUserRoles({
        id: 'u1',
        roleIds: ['nurse', 'cook'],
        params: { query: { $was: { roleIds: ['nurse'] } } },
      }),
      'u1',
      {},
      { $was: { roleIds: ['nurse'] }, $actions: [{ updateRoles: { roleIds: ['nurse', 'cook'] } }] },
    ],
    [FacilityUserListPageActions.resendUserInvite({ id: 'u1' }), 'u1', {}, { $actions: [{ sendInviteEmail: true }] }],
    [
      GeneralSettingsPageActions.updateFacilitySetting({
        id: null,
        changes: { jsonValue: { value: 3 } },
        params: { query: { code: 'general.medication.daysNew' } },
      }),
      null,
      { jsonValue: { value: 3 } },
      { code: 'general.medication.daysNew' },
    ],
    [
      DocumentActionMenuActions.uploadFile({
        id: 'd1',
        changes: { status: 'data' },
        file,
        params: { query: { $eager, $actions: [{ removeFile: {} }] } },
      }),
      'd1',
      { status: 'data' },
      { $eager, $actions: [{ uploadAttachedFile: { url, filename: 'consent.txt' } }] },
    ],
    [
      DocumentActionMenuActions.removeFile({ id: 'd1', fileId: 'x1' }),
      'd1',
      { fileId: null },
      { $actions: [{ removeFile: { fileId: 'x1' } }] },
    ],
    [
      DocumentParticipantManagerPageActions.updateDocumentParticipants({
        params: { query: { $actions: [{ manageParticipants: { remove: ['p1'] } }] } },
      }),
      null,
      {},
      { $actions: [{ manageParticipants: { remove: ['p1'] } }] },
    ],
    [
      FacilityLibraryPageActions.installLibraryCollections({ data: { collectionIds: ['c1'], level: 'fac' } }),
      undefined,
      { collectionIds: ['c1'], level: 'fac' },
      {},
    ],
    [
      OmitCareTaskFormPageActions.careTaskOmitted({ id: 't1', careTaskOmittedReasonId: 'ref', omittedNotes: 'n' }),
      't1',
      { currentState: 'omitted', careTaskOmittedReasonId: 'ref', omittedNotes: 'n' },
      { $seen: { t1: {} } },
    ],
    [UnreadAnnouncementModalActions.acknowledgeAnnouncement('a1'), null, { isRead: true }, { announcementId: 'a1' }],
    [
      NotificationMenuPageActions.readNotifications(['n1']),
      null,
      { status: 'read' },
      { id: { $in: ['n1'] }, status: 'unread' },
    ],
    [NotificationPushActions.notificationReceived({ data: { id: 'n1' } }), 'n1', undefined, {}],
  ])('$type', async (event, id, data, query) => {
    const { server, store } = start();
    store.dispatch(event);
    // Polls because a request can leave later than the dispatch: the upload, for example, must
    // first read its file. Two requests at once would fail here as well, since the length must be
    // exactly 1.
    await expect.poll(() => server.calls).toHaveLength(1);
    expect([server.last.id, server.last.data, server.last.params.query]).toEqual([id, data, query]);
  });
});

describe('a request', () => {
  // Has no params, so the first row shows the event's own message. The last row spreads it and
  // adds a toast, which must win over that message.
  const change = { id: 'c1', changes: { isEmergency: false } };
  it.each<[Action, shown: string]>([
    [ResidentContactsPageActions.setEmergencyContact(change), 'toast: Contact updated successfully!'],
    [
      AnnouncementFormActions.createAnnouncement({ announcement: { subject: 'Snow', body: '', recipients: [] } }),
      'toast: Announcement created successfully!',
    ],
    [ResidentContactsPageActions.setEmergencyContact({ ...change, params: { toast: 'Done' } }), 'toast: Done'],
  ])('is told as saved: $type', async (event, shown) => {
    const { server, screen, store } = start();
    store.dispatch(event);
    await expect.poll(() => server.calls).toHaveLength(1);
    // The toast is expected only after this answer. The same record answers the announcement too,
    // as the test looks at nothing but the message.
    await server.last.answer({ id: 'c1' });
    // Compares the whole list, so a second message would fail the test too.
    expect(screen.shown).toEqual([shown]);
  });

  it('to delete a room where somebody lives says why it failed', async () => {
    const { server, screen, store } = start();
    store.dispatch(FacilityProfilePageActions.deleteRoom({ id: 'r7' }));
    await expect.poll(() => server.calls).toHaveLength(1);
    // The server's own message differs from the expected one, so the test fails if that text is
    // passed on to the user as it is.
    await server.last.fail({ className: 'conflict', message: 'Foreign Key Violation' });
    expect(screen.shown).toEqual(['failed: Cannot delete room with residents']);
  });
});
