/*
 * Follows pharmacy messages from the store's view models to the requests that `MessageReview`
 * sends. The first group covers what can be told without a review: why a message can't be
 * accepted, whether it repeats another and where it stands in the list. The second group makes
 * corrections and links, then compares the values on the screen with the calls on the fake server.
 * `start` fills the store for both groups; `open` adds a review under fake timers, and `pause` has
 * to run before delayed saves can be seen.
 */
import { TestBed } from '@angular/core/testing';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { userFeature } from '../../../data/session/user.state';
import { settled } from '../../../data/testing/fake-server';
import { added, startStore } from '../../../data/testing/store';
import { PharmacyApiMessageVM, receivingGroups, selectPharmacyApiMessageVMs } from '../../../store/ordering/receiving';
import { columnOf, dateObstacle } from './columns';
import { MessageReview, obstacleOf } from './message-review';

/**
 * The id is made of the record type, such as "residents of m1". A second change of the same type
 * needs its own id in `more`, and one for another message its own `pharmacyApiMessageId`.
 */
const change = (recordType: string, more: object = {}): any => ({
  id: `${recordType} of m1`,
  pharmacyApiMessageId: 'm1',
  recordType,
  action: 'create',
  status: 'pending',
  createdAt: '1',
  changes: {},
  ...more,
});
/**
 * Linked to a resident, a pharmacy, a prescriber and a medication, so that together with `item`
 * nothing stands in its way. The cases below take one of these away or replace it.
 */
const message = (more: object = {}): any => ({
  id: 'm1',
  type: 'refill',
  status: 'pending',
  payload: { DrugName: 'LISINOPRIL' },
  residentId: 'r1',
  pharmacyId: 'p1',
  medicalProfessionalId: 'd1',
  medicationId: 'a1',
  medicationBatchId: 'a',
  ...more,
});
/**
 * It has no strength, and neither have the medications in `start`. `obstacleOf` asks for a missing
 * strength only if the prescription has one, so this package can be accepted.
 */
const item = change('medicationInventoryItems', {
  changes: { amount: '30', amountTypeId: 'qty', fillDate: '2026-01-01' },
});

/** A reviewer with these messages. */
function start(messages: any[], changes: any[]) {
  const started = startStore();
  const { store, read } = started;
  // One medication for each situation: a1 fits the resident of `message`, b1 belongs to somebody
  // else, and c1 is discontinued.
  const medications: any[] = [
    { id: 'a1', batchId: 'a', residentId: 'r1', active: true, statusId: 'active' },
    { id: 'b1', batchId: 'b', residentId: 'r2', active: true, statusId: 'active' },
    { id: 'c1', batchId: 'c', residentId: 'r1', active: true, statusId: 'dc' },
  ];
  store.dispatch(added('residents', [{ id: 'r3', firstName: 'Otis', statusId: 'discharged' } as any]));
  store.dispatch(added('medications', medications));
  // The reducer has to be in place before the facility is read, because the messages below are
  // given the facility of this user.
  store.addReducer('user', userFeature.reducer as never);
  const facilityId = read(userFeature.selectFacilityId);
  const pharmacyApiMessages = messages.map((one) => ({ ...one, facilityId }));
  store.dispatch(added('pharmacyApiMessages', pharmacyApiMessages));
  store.dispatch(added('proposedChanges', changes));
  // `all` is a function so that each call reads the view models anew, with whatever was dispatched
  // in between.
  return { ...started, all: () => read(selectPharmacyApiMessageVMs) };
}

describe('a message', () => {
  // If several obstacles apply, the first one that `obstacleOf` checks is told. The case with c1
  // has an open change of the medication as well, yet it reads as discontinued, because that check
  // comes earlier.
  it.each<[obstacle: string | undefined, message: object, changes: any[], amount?: string]>([
    [undefined, {}, [item]],
    ['This message contains no package', {}, []],
    ['Choose the resident first', { residentId: null }, [item]],
    ['Review the resident first', {}, [item, change('residents')]],
    [undefined, {}, [item, change('residents', { status: 'rejected' })]],
    ['Choose the pharmacy first', { pharmacyId: null }, [item]],
    ['Choose the prescriber first', { medicalProfessionalId: null }, [item]],
    ['Review the medication first', {}, [item, change('medications')]],
    // an older one can no longer be opened
    [
      undefined,
      {},
      [item, change('medications'), change('medications', { id: '2', createdAt: '2', status: 'accepted' })],
    ],
    ['Choose the medication first', { medicationId: null, medicationBatchId: null }, [item]],
    // it belongs to another resident
    ['Choose the medication first', { medicationId: 'b1', medicationBatchId: 'b' }, [item]],
    ['Nothing was delivered', { payload: { RxStatus: 'fileonly' } }, [item]],
    ['This resident has moved out', { residentId: 'r3' }, [item]],
    ['This medication is discontinued', { medicationId: 'c1', medicationBatchId: 'c' }, [item, change('medications')]],
    ['Choose the amount type first', {}, [{ ...item, changes: { amount: '30' } }]],
    ['Enter the amount first', {}, [item], ''],
    ['Enter the amount first', {}, [item], '0'],
    ['Enter the amount first', {}, [item], '-1'],
  ])('%s', (obstacle, fields, changes, amount = '30') => {
    const { all } = start([message(fields)], changes);
    const [one] = all();
    const { amountTypeId = null, strength = null } = one!.inventoryItem ?? {};
    // The amount comes from the case and the rest from the package. '', '0' and '-1' all fail
    // `isAmount`, so they end in the same request to enter it.
    expect(obstacleOf(one!, (column) => ({ amount, amountTypeId, strength })[column])).toBe(obstacle);
  });

  // A start and an end at the same moment are in order, as the first case shows; an obstacle needs
  // an end that is earlier.
  it.each([
    [undefined, { startDate: '2027-01-02T08:00:00.000Z', endDate: '2027-01-02T08:00:00.000Z' }],
    [
      "The end can't be before the start",
      { startDate: '2027-01-02T08:00:00.000Z', endDate: '2027-01-01T08:00:00.000Z' },
    ],
    [
      "The expiration can't be before the fill date",
      { fillDate: '2027-01-02T08:00:00.000Z', expireDate: '2026-01-02T08:00:00.000Z' },
    ],
    ['Correct the expiration first', { expireDate: '' }],
  ])('with its dates: %s', (obstacle, dates) => {
    // Dates that a case doesn't name must be null, which means not set. With '' they would count
    // as mistyped, and the first case would ask to correct the fill date.
    const valueOf = (column: string) => (dates as Record<string, string>)[column] ?? null;
    expect(dateObstacle(valueOf, 'America/Los_Angeles')).toBe(obstacle);
  });

  it('reports a package that another has reported before', () => {
    // Rx number and fill date are the same throughout, so the refills decide which messages could
    // be about one package. The last argument is the inventory item that an accepted package has
    // become.
    const report = (of: string, refills: string, medicationInventoryItemId: string | null = null) =>
      change('medicationInventoryItems', {
        id: `item of ${of}`,
        medicationInventoryItemId,
        pharmacyApiMessageId: of,
        changes: { rxNumber: '81', fillDate: '2026-01-01', refills },
      });
    const at = (id: string, createdAt: string, status = 'pending') => message({ id, createdAt, status });
    const { all } = start(
      [
        at('m1', '3', 'accepted'),
        at('m2', '1'),
        at('m3', '2'),
        at('m4', '4'),
        at('m5', '5'),
        at('m6', '0', 'rejected'),
        at('m7', '6', 'accepted'), // its package has been deleted
        at('m8', '7'),
        // it was first linked to the wrong resident
        { ...at('m9', '8'), residentId: 'r2' },
      ],
      [
        report('m1', '2', 'i1'),
        report('m2', '2'),
        report('m3', '1'),
        report('m4', '1'),
        report('m5', '0'),
        report('m6', '0'),
        report('m7', '3'),
        report('m8', '3'),
        report('m9', '2'),
      ],
    );
    // m2 repeats the accepted m1, even though m2 is older. m4 repeats m3, the older of two pending
    // ones, so m3 itself stays free. m5 matches only a rejected message, m8 one whose package is
    // gone, and m9 is about another resident.
    expect(all().flatMap(({ id, isRepeated }) => (isRepeated ? id : []))).toEqual(['m2', 'm4']);
  });

  it('stands below older ones about its prescription, whatever the pharmacy calls the medication', () => {
    const named = (id: string, DrugName: string, createdAt: string, batch = 'a') =>
      message({ id, payload: { DrugName }, createdAt, medicationBatchId: batch });
    const { all } = start(
      [
        named('m1', 'WARFARIN 2.5 MG', '2026-03-04T08:00:00.000Z'),
        named('m2', 'WARFARIN 5 MG', '2026-03-01T08:00:00.000Z'),
        named('m3', 'WARFARIN 4 MG', '2026-03-05T08:00:00.000Z', 'c'),
        named('m4', 'ASPIRIN', '2026-03-06T08:00:00.000Z', 'd'),
      ],
      [],
    );
    // By name alone the order would be m1 (2.5 MG), m3 (4 MG), m2 (5 MG), which would part the two
    // messages about batch a. They stay together with the older m2 first, and ASPIRIN precedes
    // them although it came last.
    expect(receivingGroups(all())[0]!.messages.map(({ id }) => id)).toEqual(['m4', 'm2', 'm1', 'm3']);
  });

  it('of an unknown person stands with those of the same name only', () => {
    const named = (id: string, PatientName: string) =>
      message({ id, residentId: null, payload: { Patient: { PatientName } } });
    const { all } = start(
      [
        named('m1', 'STONE, VERA'),
        named('m2', 'MOSS, IDA'),
        named('m3', 'Stone, Vera'),
        named('m4', ''),
        named('m5', ''),
      ],
      [change('residents', { changes: { firstName: 'Vera', lastName: 'Stone' }, status: 'rejected' })],
    );
    const groups = receivingGroups(all().filter(({ status }) => status === 'pending')).map(({ resident, messages }) => [
      resident.lastName,
      messages.map(({ id }) => id),
    ]);
    // Upper and lower case don't matter, so m1 and m3 share a group. It is called "Stone" after
    // the record proposed with m1, even though that was rejected; m2 has no such record and shows
    // the name as it was sent. Two messages without a name could be about two people, so m4 and m5
    // stay apart.
    expect(groups).toEqual([
      ['Stone', ['m1', 'm3']],
      ['MOSS, IDA', ['m2']],
      ['', ['m4']],
      ['', ['m5']],
    ]);
  });
});

describe('a review', () => {
  // Spread over the defaults of `change`, this moves the change to m2. Its earlier correction
  // 'old' is there to show that a later save doesn't drop it.
  const second = {
    pharmacyApiMessageId: 'm2',
    id: 'medicationInventoryItems of m2',
    modifiedChanges: { endDate: 'old' },
  };
  const open = () => {
    // Faked before the review exists, so that its delay runs on this clock. Other timers and the
    // date stay real.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const started = start(
      [message(), message({ id: 'm2' }), message({ id: 'm3', status: 'accepted' })],
      [item, change('medicationInventoryItems', { changes: { amount: '60' }, ...second })],
    );
    // Its fields and constructor call `inject`, which works in an injection context only.
    const review = TestBed.runInInjectionContext(() => new MessageReview());
    const set = (column: 'amount' | 'fillDate' | 'medicationId', value: string, messages: PharmacyApiMessageVM[]) =>
      review.set(messages, columnOf(column), value);
    // One value for each message, in the order m1, m2, m3.
    const shown = (column: 'amount' | 'fillDate' | 'medicationId') =>
      started.all().map((one) => review.valueOf(one, column));
    return { ...started, review, set, shown };
  };
  const pause = async () => {
    // More than the 700 ms that a typed correction waits. Real timers are back afterwards, so
    // another pause needs them faked again first.
    vi.advanceTimersByTime(1000);
    vi.useRealTimers();
    await settled();
  };
  // A test that fails before its `pause` would otherwise leave the fake timers to the next one.
  afterEach(() => vi.useRealTimers());

  it('saves corrections together with earlier ones, and only those of open messages', async () => {
    const { all, server, set, shown } = open();
    set('amount', '28', [all()[0]!]);
    set('fillDate', '2026-02-02', all());
    // m3 is accepted already, so `set` leaves it out and it still shows what is stored.
    expect(shown('fillDate')).toEqual(['2026-02-02', '2026-02-02', null]);
    await pause();
    // The second `set` replaces the timer of the first, while m1 stays marked as unsaved, so one
    // request carries both corrections. `modifiedChanges` is sent as a whole, which is why 'old'
    // has to travel along.
    expect(server.calls.map(({ id, data }) => [id, data])).toEqual([
      [
        null,
        [
          { id: item.id, modifiedChanges: { amount: '28', fillDate: '2026-02-02' } },
          { id: second.id, modifiedChanges: { endDate: 'old', fillDate: '2026-02-02' } },
        ],
      ],
    ]);
    // a colleague was faster with something else
    const outdated = [{ ...item, modifiedChanges: { endDate: '2026-03-03' } }];
    // Needed before the refusal arrives: `onError` answers a conflict with another delayed save,
    // and `pause` has to be able to run that delay.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    void server.last.fail({ className: 'conflict', code: 409, data: { outdated } });
    // Long enough for the failure to be handled, too short for the next save.
    await vi.advanceTimersByTimeAsync(10);
    // Typed values are dropped after a save that succeeded, so the refused 28 is still shown. The
    // 60 is what the pharmacy sent with m2.
    expect(shown('amount')).toEqual(['28', '60', null]);
    await pause();
    expect((server.last.data as any[])[0].modifiedChanges).toEqual({
      amount: '28',
      fillDate: '2026-02-02',
      endDate: '2026-03-03',
    });
  });

  it('is accepted with what its row shows, and with the facility’s days', async () => {
    const { all, server, set, review } = open();
    // The start of a day at the facility, written in UTC. That is the form in which `storedValue`
    // gives a day that was sent without a time.
    const day = (text: string) => TestBed.inject(FacilityTimeService).createDate(text).toUTC().toISO();
    set('amount', '1028', [all()[0]!]);
    // A correction from elsewhere arrives while 1028 isn't saved yet. The row then shows both, and
    // both have to be in what is accepted.
    server.send('proposed-changes', 'patched', { ...item, modifiedChanges: { expireDate: '2027-01-01' } });
    review.accept([all()[0]!]);
    await pause();
    // The acceptance comes first because `accept` takes the message out of `unsaved`: the timer
    // started by `set` finds nothing to send.
    const [accepted] = server.calls;
    expect(accepted).toMatchObject({ id: 'm1', data: { status: 'accepted' } });
    const [{ acceptProposedInventoryItems }] = accepted!.params.query!.$actions as any[];
    expect(acceptProposedInventoryItems.acceptedItems).toMatchObject([
      {
        proposedChangeId: item.id,
        medicationInventoryItem: {
          amount: '1028',
          fillDate: day('2026-01-01'),
          expireDate: day('2027-01-01'),
          pharmacyId: 'p1',
          medicationBatchId: 'a',
          isCurrent: false,
          isEmpty: false,
        },
      },
    ]);
  });

  it('shows what the pharmacy wrote where something else is stored, and asks for a strength that may be another', async () => {
    const { all, review, server, store } = open();
    // Replaces the package's change by one with the same id and another strength, as if the
    // pharmacy had written that.
    const sent = (strength: string | null) =>
      store.dispatch(added('proposedChanges', [{ ...item, changes: { ...item.changes, strength } }]));
    const prescribe = (more: object) => {
      const version = {
        batchId: 'a',
        residentId: 'r1',
        statusId: 'active',
        measurementId: 'mg',
        createdAt: '2026-01-01',
      };
      store.dispatch(added('medications', [{ ...version, ...more } as any]));
    };
    // What the row shows as strength, the note beside it, and what still keeps the message from
    // being accepted.
    const shown = () => {
      const [one] = all();
      return [review.valueOf(one!, 'strength'), review.sentBeside(one!, 'strength'), review.obstacleOf(one!)];
    };
    prescribe({ id: 'a1', version: 1, strength: '5', active: true });
    sent('2.5');
    // 2.5 can be calculated with, so it stands, with the unit of the prescription and no note. The
    // space before the unit is a non-breaking one.
    expect(shown()).toEqual(['2.5\u00a0mg', '', undefined]);
    sent('17 gram/dose');
    // This text can't be calculated with, so the prescribed strength takes its place and the note
    // keeps the pharmacy's words in view.
    expect(shown()).toEqual(['5 mg', 'Pharmacy: 17 gram/dose', undefined]);
    sent(null);
    expect(shown()).toEqual(['5 mg', 'Pharmacy: none', undefined]);

    // A second strength of the same prescription, 10 mg, starts in a week (7 × 86,400,000 ms). The
    // package may be of either, so nothing is filled in and the reviewer has to enter the
    // strength.
    const dtstart = new Date(Date.now() + 7 * 864e5).toISOString();
    store.dispatch(added('medicationSchedules', [{ id: 's2', medicationId: 'a2', isActive: true, dtstart } as any]));
    prescribe({ id: 'a2', version: 2, strength: '10', active: true });
    expect(shown()).toEqual([null, 'Pharmacy: none', 'Enter the strength first']);
    review.set([all()[0]!], columnOf('strength'), '10');
    review.set([all()[0]!], columnOf('amount'), '20');
    // The typed 10 is shown as it was entered, still without a unit, and settles the obstacle. The
    // notes remain, since they compare with what was sent: 20 against 30 for the amount.
    expect([...shown(), review.sentBeside(all()[0]!, 'amount')]).toEqual([
      ...['10', 'Pharmacy: none', undefined],
      'Pharmacy: 30',
    ]);
    review.accept([all()[0]!]);
    await pause();
    const [{ acceptProposedInventoryItems }] = server.calls[0]!.params.query!.$actions as any[];
    // `strengthWithUnit` adds the unit on the way out, so the typed 10 is stored as 10 mg.
    expect(acceptProposedInventoryItems.acceptedItems[0].medicationInventoryItem).toMatchObject({
      strength: '10 mg',
      amount: '20',
    });
  });

  it('shows the stored link again if the server refuses another one', async () => {
    const { all, server, set, shown } = open();
    set('medicationId', 'b1', [all()[0]!]);
    // A link counts as soon as it is chosen, before the server has answered.
    expect(shown('medicationId')[0]).toBe('b1');
    await pause();
    // The batch is looked up from the chosen medication and sent with it, so that the two can't
    // contradict each other.
    expect(server.last).toMatchObject({ id: 'm1', data: { medicationId: 'b1', medicationBatchId: 'b' } });
    await server.last.fail({ className: 'conflict', message: 'Accepted already' });
    await settled();
    // `onComplete` also runs after a failure and forgets the chosen link, so the row falls back to
    // the stored one.
    expect(shown('medicationId')[0]).toBe('a1');
  });
});
