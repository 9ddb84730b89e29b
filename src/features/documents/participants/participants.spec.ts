/*
 * Checks the rules for participant lists and the actions derived from them, without any component.
 * Lists are built from small made-up people and documents, changed through addPerson, changeItem
 * or followStored, and then compared directly or turned into actions. A long run of random edits
 * plays those actions back through a small imitation of the server, and the other tests pin down
 * single rules such as who counts as the same person. Results are mostly compared as sorted "name
 * role" texts, so the order of participants does not matter.
 */
import { getDigitalFormConfig } from '../../../core/documents/digital-forms';
import type { DocumentVM } from '../../../store/documents/document-views';
import { participantActions } from './participant-changes';
import {
  addPerson,
  changeItem,
  consolidated,
  followStored,
  isSameItem,
  nextRole,
  ParticipantItem,
  ParticipantLists,
  ParticipantRole,
} from './participant-lists';

const documentWith = (id: string, form?: string) =>
  ({ id, formConfig: getDigitalFormConfig(`US-CA/LIC ${form}`) }) as DocumentVM;
const consent = documentWith('consent', '627C - Consent for Emergency Medical Treatment'); // residentRep
const report = documentWith('report', '602A - Physicians Report'); // residentRep, physician
/**
 * No form is named here. The tests below expect that nobody joins this document as a signer, while
 * an editor does.
 */
const plain = documentWith('plain');

const person = (name: string, facilityUserId: string | null = null) => ({
  firstName: name,
  lastName: 'Test',
  email: `${name}@example.org`,
  facilityUserId,
});
let count = 0;
/**
 * The running number gives each stored item its own id, even when name and role are the same. The
 * facilityUserId depends on the name alone, so two items made for "ann" are the same person.
 */
const stored = (name: string, role: ParticipantRole, more: Partial<ParticipantItem> = {}): ParticipantItem => ({
  ...person(name, `user ${name}`),
  id: `stored ${++count}`,
  role,
  hasSigned: false,
  notify: false,
  renewSigningToken: null,
  ...more,
});
const whoIn = (items: readonly ParticipantItem[] = []) =>
  items.map(({ firstName, role }) => `${firstName} ${role}`).sort();
const shown = (lists: ParticipantLists) =>
  Object.fromEntries(Object.entries(lists).map(([id, items]) => [id, whoIn(items)]));

/** Does what the server does with the actions. */
function saved(before: ParticipantLists, actions: object[]): ParticipantLists {
  // The actions are merged into one object first, because manageParticipants may be in any of them
  // or missing. Without it all three lists are empty and the result equals what was there before.
  const { create = [], patch = [], remove = [] } = Object.assign({}, ...actions).manageParticipants ?? {};
  // Removes first, then patches what is left, then appends what is created for this document.
  // Created entries carry just what whoIn reads, the first name and the role.
  const after = Object.entries(before).map(([id, items]) => [
    id,
    [
      ...items
        .filter((item) => !remove.includes(item.id))
        .map((item) => ({ ...item, ...patch.find((one: any) => one.id === item.id)?.documentParticipant })),
      ...create
        .filter(({ documentId }: any) => documentId === id)
        .map(({ role, signerIdentity }: any) => ({ ...person(signerIdentity.firstName), role })),
    ],
  ]);
  return Object.fromEntries(after);
}

it('whatever is changed in any order, each document gets the people and roles shown', () => {
  let seed = 11;
  // A generator with a fixed start, so a failing round fails again in the same way. The first call
  // turns 11 into 530981, which is odd and so picks the second entry of a list of two. An empty
  // list yields undefined, in spite of the exclamation mark.
  const random = <T>(list: readonly T[]) => list[(seed = (seed * 48271) % 2147483647) % list.length]!;
  const roles = ['residentRep', 'physician', 'editor'] as const;
  for (let round = 0; round < 300; round++) {
    const before: ParticipantLists = {
      consent: [stored('ann', 'residentRep', { hasSigned: random([true, false]) }), stored('bo', 'editor')],
      report: [stored('ann', 'residentRep'), stored('cy', 'physician'), stored('bo', 'physician')],
    };
    // Both names refer to the same object at first. The helpers must return new lists and leave
    // their argument alone, or the comparison with before would find no differences.
    let lists = before;
    for (let step = 0; step < 6; step++) {
      const documents = random([[consent], [report], [consent, report]]);
      // Drawn from all lists, whichever documents were drawn, so changeItem also meets people who
      // are not in the documents it is given.
      const item = random(Object.values(lists).flat());
      const change = random(['add', 'remove', 'role', 'notify'] as const);
      if (change === 'add') lists = addPerson(lists, documents, person(random(['ann', 'bo', 'di'])), random(roles));
      else if (item)
        lists = changeItem(
          lists,
          documents,
          item,
          change === 'remove' ? change : change === 'role' ? { role: random(roles) } : { notify: !item.notify },
        );
    }
    const actions = participantActions(before, lists, { entityId: 'r' });
    // The core check: the stored state plus the actions must give what the user saw on the screen.
    expect(shown(saved(before, actions))).toEqual(shown(lists));
    const { notifyParticipants = { participants: [] } } = Object.assign({}, ...actions);
    const emails = notifyParticipants.participants.map(({ email }: any) => email);
    // Somebody with several roles or documents may be named only once in the notification.
    expect(new Set(emails).size).toBe(emails.length);
    // A signed participant must come through all six steps with the same id and role, whatever
    // removals and role changes were tried.
    for (const { id, hasSigned, role } of before['consent']!)
      if (hasSigned) expect(lists['consent']!.find((item) => item.id === id)?.role).toBe(role);
  }
});

it('a person joins the documents that ask for the role and have nobody in it', () => {
  const before = { consent: [stored('ann', 'residentRep')], report: [], plain: [] };
  const documents = [consent, report, plain];
  // Ann already has the role in consent and must not be doubled there; report lacks it and gets
  // her, and plain does not ask for it.
  const withRep = addPerson(before, documents, person('ann', 'user ann'), 'residentRep');
  expect(shown(withRep)).toEqual({ consent: ['ann residentRep'], report: ['ann residentRep'], plain: [] });
  expect(consolidated(withRep)).toMatchObject([{ firstName: 'ann', participationCount: 2 }]);
  const withEditor = addPerson(withRep, documents, person('ed'), 'editor');
  expect(Object.values(withEditor).every((items) => items.some(({ role }) => role === 'editor'))).toBe(true);
  // somebody new is named once, however many documents they join
  const [{ createFacilityUsers }] = participantActions(before, withEditor, { entityId: 'r' }) as any[];
  // Ed joins three documents but is listed once. Only the first action is looked at, so new users
  // have to be created in that one.
  expect(createFacilityUsers.facilityUsers).toEqual([{ firstName: 'ed', lastName: 'Test', email: 'ed@example.org' }]);
});

it('two people with one address are two people', () => {
  const [alice, boris] = ['Alice', 'Boris'].map((name) => ({ ...person(name), email: 'front@clinic.org' }));
  const withAlice = addPerson({ report: [] }, [report], alice!, 'physician');
  const withBoth = addPerson(withAlice, [report], boris!, 'physician');
  // Capitals and a trailing space in the address do not make a new person, so this third call adds
  // nobody. The differing names are what keeps Alice and Boris apart.
  const again = addPerson(withBoth, [report], { ...boris!, email: 'Front@Clinic.org ' }, 'physician');
  expect(shown(again)).toEqual({ report: ['Alice physician', 'Boris physician'] });
  const [{ createFacilityUsers }] = participantActions({ report: [] }, again, { entityId: 'r' }) as any[];
  expect(createFacilityUsers.facilityUsers).toHaveLength(2);
});

it('a role is proposed only while nobody fills its place for a signature', () => {
  const plan = documentWith('plan', '625 - Appraisal - Needs and Services Plan');
  // The lists also hold an entry for consent, which is not among the documents passed, so its
  // empty place must not affect the answer.
  const after = (...roles: ParticipantRole[]) =>
    nextRole({ plan: roles.map((role) => stored('ann', role)), consent: [] }, [plan]);
  expect(after()).toBe('residentRep');
  // the resident may sign in the same place
  expect(after('residentRep')).toBe('facilityRep');
  expect(after('resident', 'facilityRep')).toBe('editor');
  // There is no entry for report at all, which has to be read as nobody taking part.
  expect(nextRole({ plan: [], consent: [] }, [consent, report])).toBe('residentRep');
  // The representative's place is filled in both documents, so the physician, whom only report
  // asks for, comes next.
  expect(
    nextRole({ consent: [stored('ann', 'residentRep')], report: [stored('ann', 'residentRep')] }, [consent, report]),
  ).toBe('physician');
});

it('nothing is sent for a person who was removed and added again', () => {
  const before = { consent: [stored('ann', 'residentRep')] };
  const without = changeItem(before, [consent], before.consent[0]!, 'remove');
  const again = addPerson(without, [consent], person('ann', 'user ann'), 'residentRep');
  // Notification is turned off so that only the removal and the new addition could still cause an
  // action. The empty result shows that the added person was matched with the stored one.
  const silent = changeItem(again, [consent], again['consent']![0]!, { notify: false });
  expect(participantActions(before, silent, { entityId: 'r' })).toEqual([]);
});

it('what colleagues change meanwhile stands beside the own changes', () => {
  const ann = stored('ann', 'residentRep');
  const bo = stored('bo', 'editor');
  const cy = stored('cy', 'physician');
  const own = [{ ...ann, role: 'editor' as const }, stored('di', 'editor', { id: null })];
  // bo was removed here; a colleague has removed nobody, added cy, and ann has signed
  const now = [{ ...ann, hasSigned: true }, bo, cy];
  // The arguments are the user's list, the stored list it started from and the stored list now.
  // Ann was made an editor here, but her signature puts her back to residentRep; di, who is not
  // stored yet, stays.
  const followed = followStored(own, [ann, bo], now);
  expect(whoIn(followed)).toEqual(['ann residentRep', 'cy physician', 'di editor']);
  expect(followed.some((item) => isSameItem(item, bo))).toBe(false);
  // In a second round bo has signed. That outweighs the removal made here, so he returns.
  expect(whoIn(followStored(followed, now, [...now.slice(0, 1), { ...bo, hasSigned: true }, cy]))).toContain(
    'bo editor',
  );
});

it('a name or an address that is corrected meanwhile changes nothing about who takes part', () => {
  const ann = stored('ann', 'residentRep', { hasSigned: true });
  const corrected = { ...ann, lastName: 'Tester', email: 'right@example.org' };
  const own = [{ ...ann, notify: true }];
  const lists = { consent: followStored(own, [ann], [corrected]) };
  const actions = participantActions({ consent: [corrected] }, lists, { entityId: 'r' });
  // The corrected person is neither created, patched nor removed; the ticked notification is all
  // that remains, and it goes to the new address.
  expect(actions.map((action) => Object.keys(action))).toEqual([['notifyParticipants']]);
  expect(JSON.stringify(actions)).toContain('right@example.org');
});
