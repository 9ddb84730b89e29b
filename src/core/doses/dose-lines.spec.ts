/*
 * Checks the sentences that tell a resident's doses, word for word, at noon on January 2, 2027
 * unless a test passes another time. One base schedule and one base version are spread into every
 * variant, so a test states only what differs. `shown` sends the versions through `doseLines` and
 * returns today's lines and the later ones as a pair. Instructions are tested through
 * `dosesByInstructions`, which groups the same lines.
 */
import { DateTime } from 'luxon';
import { doseLines, dosesByInstructions } from './dose-lines';

const zone = 'America/Los_Angeles';
const at = (time: string) => DateTime.fromISO(`2027-${time}`, { zone });
const iso = (time: string) => at(time).toUTC().toISO()!;
const noon = at('01-02T12:00');
beforeEach(() => vi.useFakeTimers({ now: noon.toMillis(), toFake: ['Date'] }));
afterEach(() => vi.useRealTimers());

const daily = {
  id: 's',
  isActive: true,
  dtstart: iso('01-01T08:00'),
  until: null as string | null,
  frequencyTypeId: 'daily' as const,
  times: [{ time: '08:00' }],
  dose: { value: '5' } as object,
  doseMeasurementId: 'mg' as const,
};
const schedule = (more: object = {}) => ({ ...daily, ...more });
const lisinopril = {
  version: 1,
  isPrn: false,
  createdAt: iso('01-01T07:00'),
  statusId: 'active',
  strength: '5',
  measurementId: 'mg',
  formId: 'tablet',
  dose: null as object | null,
  schedules: [daily] as object[],
};
const version = (more: object = {}) => ({ ...lisinopril, ...more });
/**
 * Made after the 8:00 AM dose of January 2 and before `noon`, so it exists by then even if its
 * schedules begin later.
 */
const change = (more: object) => version({ version: 2, createdAt: iso('01-02T09:00'), ...more });

/**
 * The lines hold no-break spaces, replaced here so that expected texts can be typed with ordinary
 * ones. `as never` lets the loosely typed fixtures pass, also the unreadable ones.
 */
const shown = (versions: object[], now = noon) => {
  const { today, later } = doseLines(versions as never, now);
  return [today, later].map((lines) => lines.map((line) => line.replaceAll('\u00a0', ' ')));
};
const ofSchedule = (more: object) => shown([version({ schedules: [schedule(more)] })]);

const twice = [{ time: '08:00' }, { time: '20:00' }];
// An end is told by the last dose before it, not by `until` itself. January 4 at 7:00 AM comes
// before that day's 8:00 AM dose, so the line says January 3. With a second dose at 8:00 PM, an
// end at noon leaves one of two on January 4, and such a part of a day needs its time.
it.each<[object, string]>([
  [{}, '5 mg daily at 8:00 AM'],
  [{ times: twice, until: iso('01-04T23:59:59.999') }, '5 mg daily at 8:00 AM, 8:00 PM until Jan 4'],
  [{ until: iso('01-04T07:00') }, '5 mg daily at 8:00 AM until Jan 3'],
  [{ times: twice, until: iso('01-04T12:00') }, '5 mg daily at 8:00 AM, 8:00 PM until Jan 4 at 8:00 AM'],
  [{ until: at('01-04T09:00').plus({ years: 1 }).toISO() }, '5 mg daily at 8:00 AM until Jan 4, 2028'],
  [{ frequencyTypeId: 'interval', dayInterval: 3 }, '5 mg every 3 days at 8:00 AM'],
  [{ frequencyTypeId: 'weekdays', mo: true, th: true }, '5 mg every Monday, Thursday at 8:00 AM'],
  [{ frequencyTypeId: 'weekdays', mo: true, weekInterval: 2 }, '5 mg every 2 weeks on Monday at 8:00 AM'],
  // what is left from another kind of schedule
  [{ dayInterval: 3, weekInterval: 2, mo: true }, '5 mg daily at 8:00 AM'],
])('names the dose of a schedule: %o', (more, line) => expect(ofSchedule(more)).toEqual([[line], []]));

it('names the rules of a dose that depends on a log', () => {
  const rule = (conditions: object[], action: object) => ({ conditions, action });
  // The rule without conditions becomes the "otherwise". The rules name no unit: it comes from the
  // schedule, which is merged with each rule's dose.
  const rules = [
    rule([{ field: 'level', operator: '<=', value: 100 }], { type: 'hold' }),
    rule([{ field: 'level', operator: '>', value: 250 }], { type: 'give', dose: { min: '12', max: '16' } }),
    rule([], { type: 'give', dose: { value: '10' } }),
  ];
  expect(ofSchedule({ dose: { type: 'bs', rules } })[0]).toEqual([
    'Dose by Blood Sugar Log daily at 8:00 AM (hold if Level ≤ 100; 12 mg to 16 mg if Level > 250; otherwise 10 mg)',
  ]);
});

it('leaves out what has ended, and tells what is planned apart from today', () => {
  // The last dose of `ended` was before today, which drops its line, and `removed` is filtered out
  // as inactive. `next` is a later line because its first dose is on a day after today.
  const steps = [
    schedule({ id: 'ended', until: iso('01-01T23:59') }),
    schedule({ id: 'now', dose: { value: '20' }, until: iso('01-04T23:59') }),
    schedule({ id: 'next', dose: { value: '10' }, dtstart: iso('01-05T08:00'), until: iso('01-07T23:59') }),
    schedule({ id: 'removed', isActive: false }),
  ];
  expect(shown([version({ schedules: steps })])).toEqual([
    ['20 mg daily at 8:00 AM until Jan 4'],
    ['from Jan 5: 10 mg daily at 8:00 AM until Jan 7'],
  ]);
  // it has begun, even if its first dose is tomorrow's
  const changed = change({ schedules: [schedule({ dtstart: iso('01-02T11:00'), dose: { value: '10' } })] });
  expect(shown([version(), changed])).toEqual([['10 mg daily at 8:00 AM'], []]);
  expect(shown([version({ statusId: 'dc', discontinuedAt: iso('01-02T09:00') })])).toEqual([[], []]);
  // The medication stops at 9:00 AM, an hour after the only dose of January 7, so that day is
  // complete and needs no time.
  expect(shown([version({ discontinuedAt: iso('01-07T09:00') })])).toEqual([['5 mg daily at 8:00 AM until Jan 7'], []]);
});

// A schedule that can't be read still gets a line among today's, so that its dose isn't missing
// from the list unnoticed.
it.each([{ times: [{ time: '8 AM' }] }, { times: [{}] }, { times: null }, { dtstart: null }, { dtstart: '3/5/2026' }])(
  'an unreadable schedule hides no other: %o',
  (unreadable) =>
    expect(shown([version({ schedules: [schedule(unreadable), schedule({ id: 'other' })] })])).toEqual([
      ["Dose can't be determined", '5 mg daily at 8:00 AM'],
      [],
    ]),
);

it('names the dose of an as-needed medication', () => {
  const asNeeded = { isPrn: true, dose: ['5', '10'], doseMeasurementId: 'mg', schedules: [] };
  expect(shown([version(asNeeded)])).toEqual([['5 mg or 10 mg as needed'], []]);
  // The end is exclusive: a millisecond before midnight on January 8 is the very end of January 7,
  // so that day is named without a time.
  const ends = { ...asNeeded, discontinuedAt: iso('01-08T00:00') };
  expect(shown([version(ends)])).toEqual([['5 mg or 10 mg as needed until Jan 7'], []]);
});

describe('a planned change', () => {
  const from8 = (more: object) => [schedule({ dtstart: iso('01-08T08:00'), ...more })];
  const asNeeded = { isPrn: true, dose: { value: '5' }, doseMeasurementId: 'mg', schedules: [] };

  // Each row has the versions, the lines of today and later at noon on January 2, and the one line
  // left on January 9. Scheduled lines end with their last dose. An as-needed medication has no
  // such dose, so its line ends at the moment of the change, January 8 at 8:00 AM.
  it.each<[string, object[], string[], string[], string]>([
    [
      'of the dose',
      [version(), change({ schedules: from8({ dose: { value: '10' } }) })],
      ['5 mg daily at 8:00 AM until Jan 7'],
      ['from Jan 8: 10 mg daily at 8:00 AM'],
      '10 mg daily at 8:00 AM',
    ],
    [
      // on that day, the dose of 8:00 AM is given at 9:00 AM
      'of the times',
      [version(), change({ schedules: from8({ dtstart: iso('01-08T09:00'), times: [{ time: '09:00' }] }) })],
      ['5 mg daily at 8:00 AM until Jan 7'],
      ['from Jan 8: 5 mg daily at 9:00 AM'],
      '5 mg daily at 9:00 AM',
    ],
    [
      'in the middle of a day',
      [
        version({ schedules: [schedule({ times: twice })] }),
        change({ schedules: from8({ times: twice, dtstart: iso('01-08T20:00') }) }),
      ],
      ['5 mg daily at 8:00 AM, 8:00 PM until Jan 8 at 8:00 AM'],
      ['from Jan 8 at 8:00 PM: 5 mg daily at 8:00 AM, 8:00 PM'],
      '5 mg daily at 8:00 AM, 8:00 PM',
    ],
    [
      'from as needed to daily',
      [version(asNeeded), change({ schedules: from8({}) })],
      ['5 mg as needed until Jan 8 at 8:00 AM'],
      ['from Jan 8: 5 mg daily at 8:00 AM'],
      '5 mg daily at 8:00 AM',
    ],
    [
      'that prescribes a stopped medication again',
      [version({ statusId: 'dc', discontinuedAt: iso('01-01T12:00') }), change({ schedules: from8({}) })],
      [],
      ['from Jan 8: 5 mg daily at 8:00 AM'],
      '5 mg daily at 8:00 AM',
    ],
  ])('%s', (_, versions, today, later, afterwards) => {
    expect(shown(versions)).toEqual([today, later]);
    expect(shown(versions, at('01-09T12:00'))).toEqual([[afterwards], []]);
  });

  // One tablet or 0.5 mL means another amount once the strength changes, though its text stays the
  // same. So the planned line names the new strength while the heading still has the old one. A
  // dose in mg reads the same at either strength and needs no addition.
  it.each([
    ['tablet', 'mg', '2', '5', 'unit', '1', '1 Tablet', ' of 5 mg'],
    ['solution', 'mgml', '10/5', '20', 'ml', '0.5', '0.5 mL', ' of 20 mg/mL'],
    ['tablet', 'mg', '5', '10', 'mg', '10', '10 mg', ''],
  ])('of a %s in %s from %s to %s', (formId, measurementId, strength, next, unit, value, dose, strengthText) => {
    const dosed = { doseMeasurementId: unit, dose: { value } };
    const of = { formId, measurementId };
    const versions = [
      version({ ...of, strength, schedules: [schedule(dosed)] }),
      change({ ...of, strength: next, schedules: from8(dosed) }),
    ];
    expect(shown(versions)).toEqual([
      [`${dose} daily at 8:00 AM until Jan 7`],
      [`from Jan 8: ${dose}${strengthText} daily at 8:00 AM`],
    ]);
    expect(shown(versions, at('01-09T12:00'))).toEqual([[`${dose} daily at 8:00 AM`], []]);
  });

  it('of today is one until it begins', () => {
    const versions = [version(), change({ schedules: from8({ dose: { value: '10' } }) })];
    // At 6:00 AM the change is due today and stands among today's lines, but keeps its "from"
    // until it begins. The old line is gone, as its last dose was on January 7. At exactly 8:00 AM
    // the change counts as begun.
    expect(shown(versions, at('01-08T06:00'))).toEqual([['from Jan 8: 10 mg daily at 8:00 AM'], []]);
    expect(shown(versions, at('01-08T08:00'))).toEqual([['10 mg daily at 8:00 AM'], []]);
  });

  it('that begins this evening does not double the dose of this morning', () => {
    // The new schedule has an 8:00 AM dose too, which first applies tomorrow. Without the times,
    // both lines would seem to cover this morning.
    const tonight = [schedule({ dtstart: iso('01-02T20:00'), times: twice, dose: { value: '10' } })];
    expect(shown([version({ schedules: [schedule({ times: twice })] }), change({ schedules: tonight })])).toEqual([
      [
        '5 mg daily at 8:00 AM, 8:00 PM until Jan 2 at 8:00 AM',
        'from Jan 2 at 8:00 PM: 10 mg daily at 8:00 AM, 8:00 PM',
      ],
      [],
    ]);
  });
});

it('shows the dose of tonight above its own instructions', () => {
  const evening = { id: 's2', dtstart: iso('01-02T20:00'), times: twice, dose: { value: '10' } };
  const versions = (instructions: string) => [
    version({ instructions: 'One tablet.', schedules: [schedule({ times: twice })] }),
    change({ instructions, schedules: [schedule(evening)] }),
  ];
  // Puts the instructions after the lines of each part. Passing the current ones turns on the
  // grouping; without them, all lines come back in one part.
  const told = (instructions: string) =>
    dosesByInstructions(versions(instructions) as never, noon, 'One tablet.').map((part) => [
      ...part.lines.map(({ text }) => text.replaceAll('\u00a0', ' ')),
      part.instructions,
    ]);
  const morning = '5 mg daily at 8:00 AM, 8:00 PM until Jan 2 at 8:00 AM';
  const tonight = 'from Jan 2 at 8:00 PM: 10 mg daily at 8:00 AM, 8:00 PM';
  expect(told('Two tablets.')).toEqual([
    [morning, 'One tablet.'],
    [tonight, 'Two tablets.'],
  ]);
  // Instructions are compared after trimming, so the trailing space doesn't split the lines.
  expect(told('One tablet. ')).toEqual([[morning, tonight, 'One tablet.']]);
});

it('names a planned hold, and no longer once it has begun: its state says so', () => {
  // The hold is a line of its own and gives the dose line no end. On January 22 `heldAt` has
  // passed, which removes it although the hold runs until January 23.
  const held = { heldAt: iso('01-21T06:00'), holdTill: iso('01-23T08:00') };
  const dose = '5 mg daily at 8:00 AM';
  expect(shown([version(held)])).toEqual([[dose], ['on hold from Jan 21 at 6:00 AM until Jan 23 at 8:00 AM']]);
  expect(shown([version({ ...held, holdTill: null })])[1]).toEqual(['on hold from Jan 21 at 6:00 AM']);
  expect(shown([version(held)], at('01-22T12:00'))).toEqual([[dose], []]);
});
