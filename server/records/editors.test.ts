/*
 * Runs signed-in clients against one server to check whom `editedBy` names when somebody changes
 * or takes over the words of another, and that a text saved over a newer one is refused. The
 * server, the resident and the people are set up once for all tests, and the server is stopped
 * after them. Each test creates the records that it changes.
 */
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { DateTime } from 'luxon';
import type { Client } from '../test/client.ts';
import { threePeople } from '../test/three-people.ts';

const { server, admin, dana, amara, residentId, people } = await threePeople();
after(() => server.stop());

/**
 * Two of strength 10 make up the 20 of the dose in `twentyMilligrams`.
 */
const tablets = [{ id: null, amountTypeId: 'qty', amount: '2', strength: '10' }];
const twentyMilligrams = {
  residentId,
  genericName: 'Example',
  strength: '10',
  measurementId: 'mg',
  dose: { value: '20' },
};

/**
 * Creates a care plan item and returns the id of a task that the server has made from its
 * schedule. The schedule starts a day ago, so at whatever hour the test runs, one 00:01 already
 * lies between its start and now.
 */
async function careTask() {
  const schedule = { frequencyTypeId: 'daily', typeId: 'allday', interval: 1, times: [{ time: '00:01' }] };
  const schedules = [{ ...schedule, dtstart: DateTime.now().minus({ days: 1 }).toISO() }];
  const { id: carePlanItemId } = await admin.create('care-plan-items', { residentId, name: 'Mouth care', schedules });
  return (await admin.find('care-tasks', { carePlanItemId })).data[0].id as string;
}

test('whoever changes what somebody else is named for is named, too', async () => {
  const { id: medicationId } = await admin.create('medications', { ...twentyMilligrams, isPrn: true });
  const taskId = await careTask();
  const omitted = { currentState: 'omitted', careTaskOmittedReasonId: 'ref', omittedNotes: 'Bruise on left hip' };
  const report = {
    incidentTypes: ['unauthorized-absence'],
    description: 'I was in the kitchen when he fell',
    status: 'new',
  };
  const item = { residentId, medicationId, amountTypeId: 'qty', amount: '2', strength: '10', reason: 'expired' };
  const given = { residentId, medicationId, reason: 'Pain', amounts: tablets };
  // who begins, what is nobody else's, and what is
  const kinds: [path: string, by: string, start: () => Promise<any>, free: object, edit: object][] = [
    [
      'care-tasks',
      'amara',
      () => amara.patch('care-tasks', taskId, omitted),
      {},
      { omittedNotes: 'Was not in her room' },
    ],
    ['prns', 'amara', () => amara.create('prns', given), { response: 'improved' }, { reason: 'Headache' }],
    [
      'incident-reports',
      'dana',
      () => dana.create('incident-reports', report, { $relations: { residents: [residentId] } }),
      { approvedBy: people.alex, licenseeComments: 'Seen', notes: 'Call the son', notificationRecipients: [] },
      { description: 'I had left the bed rail down' },
    ],
    [
      'announcements',
      'amara',
      () => amara.create('announcements', { subject: 'Garden', body: 'The door is repaired', recipients: [] }),
      {},
      { body: 'It is broken again' },
    ],
    [
      'medication-inventory-items',
      'amara',
      () =>
        amara.create('medication-inventory-items', { medicationId, amountTypeId: 'qty', amount: '30', strength: '10' }),
      { isCurrent: true },
      { amount: '28' },
    ],
    [
      'medication-destruction-items',
      'amara',
      () => amara.create('medication-destruction-items', item),
      {},
      { amount: '1' },
    ],
  ];
  // Amara creates and corrects an announcement in the loop, so this role gets both rights first.
  const [{ id: roleId }] = (await admin.find('roles', { name: 'Medication manager' })).data;
  for (const right of ['create', 'update'])
    await admin.create('role-permissions', { roleId, permissionId: `communication.announcements.${right}` });
  const { id: editor } = (await admin.signIn('admin')).facilityUser;
  const authors: Record<string, Client> = { dana, amara };
  // The order of the steps matters: the author's correction and the free fields have to leave
  // `editedBy` null before the edit sets it.
  for (const [path, by, start, free, edit] of kinds) {
    const { id, editedBy, ...stored } = await start();
    assert.equal(editedBy, null, path);
    // The first field of `edit` is the one that the author corrects, so both people change the
    // same words. An amount stays a number, as '30' becomes '300'; a text gets an exclamation
    // mark.
    const [[field]] = Object.entries(edit) as [[string, unknown]];
    const corrected = await authors[by]!.patch(path, id, {
      [field]: `${stored[field]}${field === 'amount' ? 0 : '!'}`,
    });
    assert.equal(corrected.editedBy, null, `${path}: their own words`);
    assert.equal((await admin.patch(path, id, free)).editedBy, null, `${path}: nobody else's words`);
    const edited = await admin.patch(path, id, edit);
    assert.equal(edited.editedBy, editor, path);
    // Times are compared as text. A comparison with null would be false, so the author's own
    // correction must have set `editedAt` too, although it named nobody.
    if ('editedAt' in edited)
      assert.deepEqual([stored.editedAt, edited.editedAt > corrected.editedAt], [null, true], path);
    // `writable` counts `editedBy` among the fixed fields, and null differs from the name stored
    // by now.
    await assert.rejects(admin.patch(path, id, { editedBy: null }), { code: 403 });
  }
});

test('whoever records something in the name of a colleague is named, and so is whose words somebody takes over', async () => {
  const write = (recordedBy: string | undefined) =>
    admin.create('shift-notes', { residentId, notes: 'Slept well', recordedBy });
  const { id: editor } = (await admin.signIn('admin')).facilityUser;
  const note = await write(people.dana);
  assert.deepEqual([note.recordedBy, note.editedBy], [people.dana, editor]);
  const own = await dana.create('shift-notes', { residentId, notes: 'Slept well' });
  // Taking over swaps the two: dana, who was in `recordedBy`, moves to `editedBy`, although admin
  // sent the change.
  const taken = await admin.patch('shift-notes', own.id, { recordedBy: editor });
  assert.deepEqual([taken.recordedBy, taken.editedBy], [editor, people.dana]);
  assert.equal((await admin.patch('shift-notes', own.id, { recordedBy: people.amara })).editedBy, editor);

  // a task that is done again has nobody else's words
  const id = await careTask();
  const step = (client: Client, currentState: string, more: object = {}) =>
    client.patch('care-tasks', id, { currentState, ...more });
  const omitted = { careTaskOmittedReasonId: 'ref', omittedNotes: 'Asleep' };
  // These four steps change the same task. The first leaves a name, so that the second can show
  // that going back to scheduled clears it. After that, another person at each step is no reason
  // for a name.
  assert.equal((await step(admin, 'omitted', { ...omitted, completedBy: people.amara })).editedBy, editor);
  assert.equal((await step(amara, 'scheduled')).editedBy, null);
  assert.equal((await step(dana, 'omitted', omitted)).editedBy, null);
  assert.equal((await step(amara, 'completed')).editedBy, null);
});

test('a text that two people change at the same moment is not replaced unread', async () => {
  const item = await admin.create('care-plan-items', { residentId, name: 'Turning', instructions: '', schedules: [] });
  const involved = { $relations: { residents: [residentId] } };
  const report = await admin.create('incident-reports', { description: '', incidentTypes: ['other'] }, involved);
  for (const [path, id, field] of [
    ['care-plan-items', item.id, 'instructions'],
    ['incident-reports', report.id, 'description'],
  ] as const) {
    // `$was` tells which text the sender started from. It fits for amara, as both texts begin
    // empty, but when admin saves, her warning is stored already: the answer is a 409 that carries
    // the current text.
    const save = (client: Client, text: string) => client.patch(path, id, { [field]: text }, { $was: { [field]: '' } });
    await save(amara, 'NEVER on the left side: hip operated');
    await assert.rejects(save(admin, 'Left side only'), ({ code, data }) => {
      assert.deepEqual([code, data.outdated[0][field]], [409, 'NEVER on the left side: hip operated']);
      return true;
    });
  }
});
