/*
 * Tests what can be recorded about an as-needed dose after it was given, and which doses the lists
 * show. The form tests start a fresh world with a fake server, open a form, press and type as a
 * user would, and then compare the last patch with the fields that should have changed. Most of
 * them check an absence too: no patch, no extra field, or a form that stays open. The list tests
 * need no form and call `prnGroups` and `prnHistoryOf` directly with doses placed around a fixed
 * time.
 */
import type { Prn } from '../../../data/entities/records';
import { entitySlices } from '../../../store/slices';
import {
  DashboardPrnMedicationsPageActions as dashboard,
  PrnMarDetailPageActions,
} from '../../../store/medication-administration/prns';
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import { prnHistoryOf } from '../mar/prns/prn-history';
import { PrnGraph, prnGraph } from '../prn/prn';
import { PrnVMSelectors } from '../prn/prn.selectors';
import { prnGroups } from './prn-groups';
import VrmPrnFormPage from './prn.form';
import VrmPrnResponseFormComponent from './response.form';

/**
 * Times in this file are counted back from this moment, so `hoursAgo(5)` is 15:00 UTC on the same
 * day.
 */
const NOW = Date.parse('2024-03-10T20:00:00Z');
const hoursAgo = (hours: number) => new Date(NOW - hours * 3_600_000).toISOString();

/**
 * One tablet of 200 mg makes the expected dose of 200 mg, so a quantity of 1 is right and other
 * quantities are not.
 */
const medication = {
  id: 'm1',
  batchId: 'b1',
  residentId: 'r1',
  genericName: 'Ibuprofen',
  formId: 'tablet',
  isPrn: true,
  measurementId: 'mg',
  strength: '200',
  doseMeasurementId: 'mg',
  dose: { value: '200' },
  doseTypeId: 'value',
  active: true,
  statusId: 'active',
  version: 1,
  createdAt: hoursAgo(99),
};
/**
 * Same strength and dose as the first medication, but with another id, batch and resident, so a
 * value carried over from Harold's medication can be told apart.
 */
const syrup = { ...medication, id: 'm2', batchId: 'b2', residentId: 'r2', genericName: 'Loperamide' };
/**
 * The package in use for the second medication. Its strength carries the unit, '200 mg', and that
 * text and the id `i2` are expected in the new amount later.
 */
const bottle = { id: 'i2', medicationBatchId: 'b2', amountTypeId: 'qty', strength: '200 mg', isCurrent: true };
/**
 * The answer to the request for residents that the edit form makes. Medications are nested in
 * their resident, and the package in its medication.
 */
const residents = [
  { id: 'r1', firstName: 'Harold', lastName: 'Lind', statusId: 'active', medications: [medication] },
  {
    id: 'r2',
    firstName: 'Rosa',
    lastName: 'Diaz',
    statusId: 'active',
    medications: [{ ...syrup, batchInventoryItems: [bottle] }],
  },
];
/**
 * A dose given five hours ago and still without a response. `more` comes last, so a test can
 * replace any field.
 */
const dose = (more: object = {}) => ({
  id: 'p1',
  residentId: 'r1',
  medicationId: 'm1',
  medicationBatchId: 'b1',
  reason: 'Headache',
  givenAt: hoursAgo(5),
  givenBy: 'u1',
  response: null,
  responseNotes: null,
  responseAt: null,
  responseBy: null,
  ...more,
});
/**
 * Joins dose and medication directly, without the store.
 */
const graph = (more?: object) => prnGraph(dose(more) as Prn, { medication: medication as never });
/**
 * A response by `u2`, a colleague, since answers given in these tests are signed `u1`.
 */
const worse = { response: 'worse', responseNotes: 'Dizzy', responseAt: hoursAgo(4), responseBy: 'u2' };

describe('what is said about a dose afterwards', () => {
  let world: ReturnType<typeof startForms>;
  // Reads, such as the request for residents, are left out, so an empty list means that nothing
  // was saved.
  const patches = () => world.server.calls.filter(({ method }) => method === 'patch');
  // Gives `undefined` when there was no patch, which is how tests show that a submit was stopped.
  const sent = () => patches().at(-1)?.data;

  beforeEach(() => {
    // Only `Date` is faked. Timers keep running, so waiting for the forms and the server still
    // works.
    vi.useFakeTimers({ toFake: ['Date'], now: NOW });
    world = startForms(entitySlices);
  });
  afterEach(() => vi.useRealTimers());

  describe('its response', () => {
    // The dose is handed over without being in the store. Tests in which a colleague answers fetch
    // it first.
    const open = (prn: object) =>
      FormScreen.open(VrmPrnResponseFormComponent, { prn: graph(prn), update: dashboard.updatePrn });

    // The suggestion is one hour after the dose. Given 5 hours ago, that is 4 hours ago and is
    // sent. Given half an hour ago, it would lie half an hour ahead, and after 60 hours it would
    // be 59 hours old; in both cases `responseAt` is missing from the patch.
    it.each([
      ['an hour after the dose', 5, hoursAgo(4)],
      ['now, which the server sets, where that is still to come', 0.5, undefined],
      ['now, where nobody asked for days', 60, undefined],
    ])('is thought to be of %s', async (_, hours, responseAt) => {
      const screen = await open({ givenAt: hoursAgo(hours) });
      await screen.press('Effective / Improved');
      await screen.press('Submit');
      const answer = { response: 'improved', responseNotes: null, responseBy: 'u1' };
      expect(sent()).toEqual({ ...answer, ...(responseAt && { responseAt }) });
    });

    // The first submit sends nothing and tells the user once. The second goes through without
    // notes, because "no change" doesn't require any.
    it('has to be described if it is a negative one, and only then', async () => {
      const screen = await open({});
      await screen.press('Negative Effect / Worse');
      await screen.press('Submit');
      expect([sent(), world.told.length]).toEqual([undefined, 1]);
      await screen.press('Ineffective / No Change');
      await screen.press('Submit');
      expect(sent()).toMatchObject({ response: 'nochange' });
    });

    // Only the changed notes are sent. After the failure the form is still open with the typed
    // text; typing the recorded "Dizzy" again leaves nothing to save, so the form closes with the
    // dose and the count stays at one patch.
    it('is corrected where it is wrong, and a failure leaves the form with what was typed', async () => {
      const screen = await open(worse);
      await screen.type('Notes', 'Dizzy and pale');
      await screen.press('Submit');
      expect(sent()).toEqual({ responseNotes: 'Dizzy and pale' });
      await patches()[0]!.fail({ className: 'no-connection', message: 'No line' });
      await screen.stable();
      expect([world.result(), screen.field('Notes').value]).toEqual(['open', 'Dizzy and pale']);
      await screen.type('Notes', 'Dizzy');
      await screen.press('Submit');
      expect([patches().length, world.result()]).toEqual([1, expect.objectContaining({ id: 'p1' })]);
    });

    // Nothing was entered here, so the colleague's notes move into the form. They then equal the
    // stored ones, and submitting sends no patch.
    it('follows what a colleague says meanwhile', async () => {
      world.store.dispatch(PrnMarDetailPageActions.fetchPrn({ id: 'p1' }));
      await world.server.last.answer(dose());
      const screen = await open({});
      world.server.send('prns', 'patched', dose(worse));
      await screen.stable();
      expect(screen.field('Notes').value).toBe('Dizzy');
      await screen.press('Submit');
      expect(patches()).toEqual([]);
    });

    // Here an answer was already chosen, so the colleague's "Dizzy" appears only as a status
    // message. `responseNotes: null` has to be sent although the user left the notes empty;
    // otherwise "improved" would be saved beside the colleague's "Dizzy".
    it('never mixes with the answer of a colleague', async () => {
      world.store.dispatch(PrnMarDetailPageActions.fetchPrn({ id: 'p1' }));
      await world.server.last.answer(dose());
      const screen = await open({});
      await screen.press('Effective / Improved');
      world.server.send('prns', 'patched', dose(worse));
      await screen.stable();
      expect([screen.field('Notes').value, screen.text('[role=status]')]).toEqual([
        '',
        expect.stringContaining('Dizzy'),
      ]);
      await screen.press('Submit');
      expect(sent()).toMatchObject({ response: 'improved', responseNotes: null });
    });

    // The old answer lacks its notes, but it isn't what is being changed. The typed 11:00 is
    // facility time and comes out as 18:00 UTC, two hours before `NOW`.
    it('"worse" without a word does not ask for one when something else is corrected', async () => {
      const screen = await open({ ...worse, responseNotes: null });
      await screen.type('Response Time', '11:00');
      await screen.press('Submit');
      expect(sent()).toEqual({ responseAt: hoursAgo(2) });
    });
  });

  describe('all of it', () => {
    // One tablet of 200, the recorded amount unless a test passes another.
    const amount = { id: 'a1', prnId: 'p1', amountTypeId: 'qty', amount: '1', strength: '200' };
    // The order matters, because `server.last` is the latest request: first the dose is answered,
    // then the form is opened, and only then is its own request for residents the last one.
    async function open(more: object = {}, taken = amount) {
      world.store.dispatch(PrnMarDetailPageActions.fetchPrn({ id: 'p1' }));
      await world.server.last.answer({ ...dose(more), medication, amounts: [taken] });
      const prn = world.store.selectSignal(PrnVMSelectors.selectPrnVMsById)()['p1'];
      const screen = await FormScreen.open(VrmPrnFormPage, { prn, update: PrnMarDetailPageActions.updatePRN });
      await world.server.last.answer(residents);
      await screen.stable();
      return screen;
    }

    // The first patch must not contain empty response fields. It fails, so the reason is still
    // unsaved and goes along with the second. The response time is `NOW` here, not an hour after
    // the dose.
    it('is corrected without a response that nobody gave, and with one that is known now', async () => {
      const screen = await open();
      expect(screen.has('Response Date')).toBe(false);
      await screen.type('Reason', 'Back pain');
      await screen.press('Submit');
      expect(sent()).toEqual({ reason: 'Back pain' });
      await patches()[0]!.fail({ className: 'timeout', message: 'Late' });
      await screen.press('Effective / Improved');
      await screen.press('Submit');
      const response = { response: 'improved', responseAt: hoursAgo(0), responseBy: 'u1' };
      expect(sent()).toEqual({ reason: 'Back pain', ...response });
    });

    // Pressing the chosen answer again takes it back, and notes, time and author are cleared with
    // it.
    it('loses its whole response together', async () => {
      const screen = await open(worse);
      await screen.press('Negative Effect / Worse');
      await screen.press('Submit');
      expect(sent()).toEqual({ response: null, responseNotes: null, responseAt: null, responseBy: null });
    });

    // The answer is taken back and chosen again, and the amount goes from total to quantity and
    // back. Notes and amount must return as recorded, so the form closes without a patch.
    it('is as it was after wrong taps that are taken back', async () => {
      const total = { ...amount, amountTypeId: 'total', amount: '200 mg' };
      const screen = await open(worse, total);
      for (const answer of ['Negative Effect / Worse', 'Negative Effect / Worse', 'Quantity', 'Total'])
        await screen.press(answer);
      expect(screen.field('Notes').value).toBe('Dizzy');
      await screen.press('Submit');
      expect([world.result() !== 'open', patches()]).toEqual([true, []]);
    });

    // Rosa first has no medication, hence no quantity field. Back at Harold, the recorded 1
    // returns. With Loperamide the quantity is empty and required; 1.3 × 200 mg is 260 mg and is
    // refused, and 1 gives the expected 200 mg.
    it('takes no medication and no amount along to another resident', async () => {
      const screen = await open();
      await screen.choose('Resident', 'Rosa Diaz');
      await screen.press('Submit');
      expect([sent(), screen.has('Quantity')]).toEqual([undefined, false]);
      await screen.choose('Resident', 'Harold Lind');
      expect(screen.field('Quantity').value).toBe('1'); // as recorded
      await screen.choose('Resident', 'Rosa Diaz');
      await screen.choose('PRN Medication', 'Loperamide 200 mg v1 · 200 mg');
      await screen.press('Submit');
      expect([sent(), screen.note('Quantity')]).toEqual([undefined, 'Required']);
      await screen.type('Quantity', '1.3');
      await screen.press('Submit');
      expect(screen.text('vrm-form-rows [role=alert]')).toBe('The total amount must equal the expected dose');
      await screen.type('Quantity', '1');
      await screen.press('Submit');
      expect(sent()).toMatchObject({ residentId: 'r2', medicationId: 'm2', medicationBatchId: 'b2' });
      // The new amount needs an id of its own. With `a1` it would pass for the amount recorded for
      // Harold.
      const [{ id, ...taken }, ...others] = (sent() as { amounts: object[] }).amounts as any[];
      const one = { amountTypeId: 'qty', amount: '1', strength: '200 mg', medicationInventoryItemId: 'i2' };
      expect([taken, others]).toEqual([one, []]);
      expect(id).not.toBe('a1');
    });
  });
});

describe('which doses are listed', () => {
  // Given an hour before its response unless `more` says otherwise, and always answered "worse"
  // here, which the filter test relies on.
  const answered = (id: string, hours: number, more = {}) =>
    graph({ ...worse, id, responseAt: hoursAgo(hours), givenAt: hoursAgo(hours + 1), ...more });

  // The limit is 48 hours: answered 49 hours ago is out, 47 is in. The open dose stays although it
  // was given 300 hours ago. Both Anns share a first name, so Yu comes before Zed, and within a
  // resident the newest dose leads.
  it('on the dashboard: open ones, and for two days those with a response, by the names of the residents', () => {
    const resident = (id: string, firstName: string, lastName: string) => ({
      residentId: id,
      resident: { id, firstName, lastName },
    });
    const ann = resident('a', 'Ann', 'Zed');
    const bea = resident('b', 'Ann', 'Yu');
    const cleo = resident('c', 'Cleo', 'Ash');
    const prns = [
      { ...graph({ id: 'open', givenAt: hoursAgo(300) }), ...cleo },
      { ...answered('old', 49), ...ann },
      { ...answered('new', 47), ...ann },
      { ...answered('newest', 1), ...ann },
      { ...answered('other', 2), ...bea },
    ] as PrnGraph[];
    const listed = prnGroups(prns, NOW).map((group) => [group.id, ...group.prns.map(({ id }) => id)]);
    expect(listed).toEqual([
      ['b', 'other'],
      ['a', 'newest', 'new'],
      ['c', 'open'],
    ]);
  });

  // Switching off `noresponse` removes only the silent dose, and switching off `worse` the
  // answered ones. The doses given 1, 2 and 24 hours ago remain in that order.
  it.each([
    [{}, ['first', 'silent', 'last']],
    [{ noresponse: false }, ['first', 'last']],
    [{ worse: false }, ['silent']],
    [{ worse: false, noresponse: false }, []],
  ])('in the record of a medication, with %j', (off, expected) => {
    const prns = [
      answered('last', 23),
      graph({ id: 'silent', givenAt: hoursAgo(2) }),
      answered('first', 0),
      answered('of the next day', -1),
      answered('of the day before', 24),
      answered('of another', 1, { medicationBatchId: 'b2' }),
    ];
    const responses = { improved: true, nochange: true, worse: true, noresponse: true, ...off };
    const dateRange = { startDate: Date.parse(hoursAgo(24)), endDate: NOW };
    expect(prnHistoryOf('b1', prns, { responses, dateRange }).map(({ id }) => id)).toEqual(expected);
  });
});
