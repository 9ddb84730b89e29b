/*
 * Checks document views in a store started for testing, and the grouping, tracking and version
 * helpers as plain functions. The first test adds records to one store step by step and compares
 * object identities, so its steps can't be reordered: each relies on what was dispatched before.
 * The status table passes a fixed time, so its results don't depend on the day it runs.
 */
import { TestBed } from '@angular/core/testing';
import { DocumentRecord } from '../../data/entities/records';
import { UserApiActions, userFeature } from '../../data/session/user.state';
import { added, startStore } from '../../data/testing/store';
import { filterTrackedDocuments, getDocumentStatusGroup, latestDocumentVersions } from './document-groups';
import { DocumentVMSelectors } from './document-views';

/**
 * Unless more says otherwise, a record is the current version and the only one of its batch. The
 * cast allows records with just the fields that a test needs.
 */
const record = (id: string, more: object = {}) =>
  ({
    id,
    batchId: id,
    version: 1,
    isCurrentVersion: true,
    status: 'new',
    dueAt: null,
    expiresAt: null,
    ...more,
  }) as any;

it('a view stays the same object while changes elsewhere come in', () => {
  const { store } = startStore();
  store.addReducer('user', userFeature.reducer);
  store.dispatch(added('documents', [record('a', { residentId: 'r' }), record('b')]));
  store.dispatch(added('residents', [{ id: 'r', firstName: 'Ana' } as any]));
  const views = TestBed.runInInjectionContext(() => store.selectSignal(DocumentVMSelectors.selectDocumentVMs));
  const [a, b] = views();
  expect(a!.subject.name).toBe('Ana');

  const participant = { id: 'p', documentId: 'b', facilityUserId: 'u', role: 'editor', signedAt: null } as any;
  store.dispatch(added('documentParticipants', [participant]));
  store.dispatch(added('residents', [{ id: 'other', firstName: 'Bo' } as any]));
  // The participant belongs to b, and the new resident to neither document. So a must still be the
  // very same object, which toBe checks and toEqual would not.
  expect(views()[0]).toBe(a);
  expect(views()[1]).not.toBe(b);

  // the viewer is known by the id of their account, never by an email address that two people may lack
  store.dispatch(added('facilityUsers', [{ id: 'u', userId: null, email: null } as any]));
  // Both emails are null now, so a comparison by email would take the participant for the viewer.
  // The account ids, null and 'me', differ.
  store.dispatch(UserApiActions.fetchUserSuccess({ user: { id: 'me', email: null } as any }));
  expect(views()[1]!.participants[0]!.isUser).toBe(false);
  const me = { id: 'u', userId: 'me', email: null } as any;
  // The same person, now with an account id that equals the viewer's. Only the view of b depends
  // on this person, so a stays as it was.
  store.dispatch(added('facilityUsers', [me]));
  expect(views()[1]!.participants[0]!.isUser).toBe(true);
  expect(views()[0]).toBe(a);
});

/**
 * With 4 weeks, "Upcoming" runs from this moment up to, but not including, 7 April at 12:00 UTC.
 * An expiry on 30 March falls inside, a due date on 30 April outside.
 */
const now = Date.parse('2026-03-10T12:00:00Z');
it.each([
  ['an old expiry', { status: 'complete', expiresAt: '2026-03-09T12:00:00Z' }, 'Urgent'],
  [
    'an earlier version',
    { status: 'complete', expiresAt: '2026-03-09T12:00:00Z', isCurrentVersion: false },
    'Complete',
  ],
  ['past due', { status: 'data', dueAt: '2026-03-09T12:00:00Z' }, 'Urgent'],
  ['past due, but complete', { status: 'complete', dueAt: '2026-03-09T12:00:00Z' }, 'Complete'],
  ['expires within the weeks', { status: 'complete', expiresAt: '2026-03-30T12:00:00Z' }, 'Upcoming'],
  ['due later', { status: 'signature', dueAt: '2026-04-30T12:00:00Z' }, 'Pending Signature'],
  ['of a status that is not known', { status: 'archived' }, 'Not Started'],
])('a document %s stands under its heading', (_, document, group) => {
  expect(getDocumentStatusGroup(record('x', document), 4, now)).toBe(group);
});

it.each([
  [{}, true],
  [{ resident: { statusId: 'active' } }, true],
  [{ resident: { statusId: 'discharged' } }, false],
  [{ resident: { statusId: 'deceased' }, template: { requirement: 'residentDeceased' } }, true],
  [{ facilityUser: { employmentStatus: 'leave' } }, true],
  [{ facilityUser: { employmentStatus: 'resigned' } }, false],
])('a document of %j is tracked: %j', (around, isTracked) => {
  expect(filterTrackedDocuments([record('a', around)])).toHaveLength(isTracked ? 1 : 0);
});

it('lists show the highest version of a document', () => {
  // The versions come as 1, 3, 2, so neither taking the first nor taking the last would pass: 3
  // replaces 1, and 2 is then ignored.
  const versions = [1, 3, 2].map((version) => record(`v${version}`, { batchId: 'one', version }) as DocumentRecord);
  expect(latestDocumentVersions([...versions, record('other')]).map(({ id }) => id)).toEqual(['v3', 'other']);
});
