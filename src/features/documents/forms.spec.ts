/*
 * Drives the template, completion and packet forms the way a user does, by label, and checks what
 * they hand over. Each test starts with a new world, opens a form with its inputs, types or
 * chooses, and presses a button. Template and packet tests then look at the last request that
 * reached the test server, while completion tests look at the form's result. The packet tests fill
 * the world's store first, because the form finds its documents and templates there.
 */
import { FormScreen, startForms } from '../../ui/forms/testing/form-screen';
import VrmDocumentCompletionForm from './completion/completion.form';
import VrmDocumentTemplateForm from './library/template.form';
import VrmPacketForm from './packets/packet.form';
import { documentOwner } from './person/person-frame';
import { added } from '../../data/testing/store';

let world: ReturnType<typeof startForms>;
beforeEach(() => (world = startForms()));
/**
 * A function, since the world is replaced before each test and the last request changes within
 * one.
 */
const last = () => world.server.last;

describe('a template', () => {
  // The first two choices are made while the form still has its default scope, residents. The
  // change to Employee must then undo both: the requirement goes back to 'always', and the anchor
  // and the resident stage to null.
  it('has nothing that is not offered for whom it is intended', async () => {
    const screen = await FormScreen.open(VrmDocumentTemplateForm);
    await screen.type('Name', 'Badge');
    await screen.choose('Auto-create For', 'Residents with PRNs');
    await screen.choose('Based On', 'Admission Date');
    await screen.choose('Intended For', 'Employee');
    await screen.press('Create');
    expect(last().data).toMatchObject({
      name: 'Badge',
      scope: 'emp',
      level: 'fac',
      requirement: 'always',
      residentStage: null,
      schedule: { renewalInterval: 'never', deadlineInterval: 'noDeadline', anchor: null },
    });
  });

  // Going to Employee and back must leave no trace. Requirement, stage and anchor are all specific
  // to residents, so each of them is reset on the way and has to return to its stored value.
  it('keeps who gets it after a wrong tap', async () => {
    const schedule = { renewalInterval: 'annually', deadlineInterval: 'week', anchor: 'residentBirthDate' };
    const rest = { level: 'fac', type: 'lic', residentStage: 'residentAdmission', schedule };
    const template = { id: 't', name: 'Wishes', scope: 'res', requirement: 'residentPrn', ...rest };
    const screen = await FormScreen.open(VrmDocumentTemplateForm, { template });
    await screen.choose('Intended For', 'Employee');
    await screen.choose('Intended For', 'Resident');
    await screen.type('Name', 'Last wishes');
    await screen.press('Update');
    // Unlike toMatchObject, toEqual fails when a further field with a value is sent, so this also
    // proves that nothing else counts as changed.
    expect(last().data).toEqual({ name: 'Last wishes' });
  });

  // The stored deadline 'numDays' stays on offer because this template has it already. The same
  // option is missing from How Often, where the stored value is 'annually', and from the deadlines
  // of a new template.
  it('offers no days that it has no field for, except those it has, and keeps an emptied stage', async () => {
    const schedule = { renewalInterval: 'annually', deadlineInterval: 'numDays', anchor: null };
    const rest = { level: 'fac', type: 'lic', residentStage: null, requirement: 'always' };
    const template = { id: 't', name: 'Wishes', scope: 'res', ...rest };
    const old = await FormScreen.open(VrmDocumentTemplateForm, { template: { ...template, schedule } });
    expect(await old.options('Deadline Interval')).toContain('A specific number of days');
    expect(await old.options('How Often')).not.toContain('A specific number of days');
    expect(await old.options('Based On')).not.toContain('Custom Date');
    await old.type('Name', 'Last wishes');
    await old.press('Update');
    // The stored stage is null. If the default for new templates were applied here too,
    // residentStage would be sent along with the name.
    expect(last().data).toEqual({ name: 'Last wishes' });
    const fresh = await FormScreen.open(VrmDocumentTemplateForm);
    expect(await fresh.options('Deadline Interval')).not.toContain('A specific number of days');
    await fresh.type('Name', 'Badge');
    await fresh.press('Create');
    expect(last().data).toMatchObject({ residentStage: 'residentResident' });
  });

  // Going from 'always' to 'optional' needs a confirmation. The first press is answered with no
  // and must send nothing; the form stays usable, so the second press sends both changes.
  it('asks before a new rule removes documents, and keeps the rest of its schedule', async () => {
    const schedule = { renewalInterval: 'annually', deadlineInterval: 'week', anchor: 'residentBirthDate' };
    const rest = { level: 'fac', type: 'lic', residentStage: 'residentResident', schedule };
    const template = { id: 't', name: 'Wishes', scope: 'res', requirement: 'always', ...rest };
    const screen = await FormScreen.open(VrmDocumentTemplateForm, { template });
    await screen.choose('How Often', 'Monthly (Every Month)');
    await screen.choose('Auto-create For', 'Nobody (Optional)');
    world.answers.yes = false;
    await screen.press('Update');
    expect(world.told.at(-1)).toContain('from <b>Everyone</b> to <b>Nobody (Optional)</b>');
    expect(world.server.calls).toEqual([]);
    world.answers.yes = true;
    await screen.press('Update');
    // Only the interval was changed, yet the whole schedule is expected, with its deadline and
    // anchor as they were.
    expect(last().data).toEqual({ requirement: 'optional', schedule: { ...schedule, renewalInterval: 'monthly' } });
  });
});

it('the date of completion can be typed key by key, also after midnight', async () => {
  // Only Date is faked; timers keep running, so that whatever the screen waits for can still
  // happen. The expected values take local time to be US Pacific: 06:58 UTC is 23:58 on March 10
  // there.
  vi.useFakeTimers({ now: new Date('2025-03-11T06:58:00Z'), toFake: ['Date'] });
  const template = { schedule: { renewalInterval: 'annually', anchor: 'documentCompletion' } };
  const document = { id: 'd', displayName: 'Flu shot', status: 'new', template };
  const screen = await FormScreen.open(VrmDocumentCompletionForm, { document });
  // Four minutes later it is 00:02 on March 11 locally. The typed day was still tomorrow when the
  // form was opened, and has to be accepted as today.
  vi.setSystemTime(new Date('2025-03-11T07:02:00Z'));
  await screen.type('Completion Date', ''); // half typed
  await screen.type('Completion Date', '2025-03-11');
  await screen.press('Submit');
  vi.useRealTimers();
  expect(world.result()).toMatchObject({
    expirationStrategy: 'completion',
    statusChangedAt: '2025-03-11T07:00:00.000Z',
  });
});

// Completion was on January 14, 2025, 11:00 local time. The first row expires at the last
// millisecond of January 14, 2026, exactly one renewal later, so it is recognized as following
// from completion. The second expires at the end of June 30, 2025, which no yearly renewal gives,
// so it counts as custom and must survive the correction.
it.each([
  ['2026-01-15T07:59:59.999Z', 'completion', null],
  ['2025-07-01T06:59:59.999Z', 'custom', '2025-07-01T06:59:59.999Z'],
])(
  'who corrects the day of completion finds the expiration as it was chosen: %s (%s)',
  async (expiresAt, expirationStrategy, kept) => {
    const template = { schedule: { renewalInterval: 'annually', anchor: 'documentCompletion' } };
    const completed = { status: 'complete', statusChangedAt: '2025-01-14T19:00:00.000Z', expiresAt };
    const screen = await FormScreen.open(VrmDocumentCompletionForm, { document: { id: 'd', template, ...completed } });
    expect(screen.field('Completion Date').value).toBe('2025-01-14');
    await screen.type('Completion Date', '2025-01-12');
    await screen.press('Submit');
    const statusChangedAt = '2025-01-12T08:00:00.000Z';
    // Spreading null adds nothing, so the first row checks only the strategy and leaves the date
    // open.
    expect(world.result()).toMatchObject({ statusChangedAt, expirationStrategy, ...(kept && { expiresAt: kept }) });
  },
);

describe('a packet', () => {
  // Batch ids differ from document ids on purpose: the packet's actions have to name batches, and
  // a mix-up of the two would show.
  const documents = ['a', 'b', 'c'].map(
    (id) => ({ id, batchId: `batch ${id}`, name: id.toUpperCase(), residentId: 'r', isCurrentVersion: true }) as any,
  );
  const owner = documentOwner({ residentId: 'r' });

  it('of a person gets the documents that are chosen, and loses the others', async () => {
    world.store.dispatch(added('documents', documents));
    const links = ['a', 'b'].map(
      (documentId) => ({ id: `link ${documentId}`, documentPacketId: 'p', documentId }) as any,
    );
    world.store.dispatch(added('documentPacketDocuments', links));
    const screen = await FormScreen.open(VrmPacketForm, {
      owner,
      packet: { id: 'p', name: 'Move-in', residentId: 'r' },
    });
    // A and B are linked already, so choosing B takes it out again. Arrays are compared in full,
    // so a further action, for A or for C, would fail the test.
    await screen.choose('Documents', 'B');
    await screen.press('Save');
    expect(last()).toMatchObject({
      method: 'patch',
      path: 'document-packets',
      id: 'p',
      data: {},
      params: { query: { $actions: [{ unlinkDocumentsFromPacket: { documentBatchIds: ['batch b'] } }] } },
    });
  });

  it('of templates is for one scope, and starts with what was chosen', async () => {
    const templates = [
      { id: 't', name: 'Badge', scope: 'emp' },
      { id: 'u', name: 'Wishes', scope: 'res' },
    ] as any[];
    world.store.dispatch(added('documentTemplates', templates));
    const screen = await FormScreen.open(VrmPacketForm, { scope: 'emp' });
    await screen.type('Packet Name', 'First day');
    await screen.choose('Document Templates', 'Badge');
    await screen.press('Create');
    expect(last()).toMatchObject({
      data: { name: 'First day', scope: 'emp', creationRule: 'optional' },
      params: { query: { $actions: [{ linkDocumentTemplatesToPacket: { documentTemplateIds: ['t'] } }] } },
    });
    // The choice is held in a field of the form called itemIds. It has to travel as a link action
    // and must not end up in the packet's own data.
    expect(last().data).not.toHaveProperty('itemIds');
  });
});
