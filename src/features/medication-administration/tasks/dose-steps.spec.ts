/*
 * Checks which steps a dose offers, why others are refused, and how its status, states and tags
 * read. Each test builds a dose with the `dose` helper and a facility with `rules`, changing just
 * the parts it is about, and passes both to the functions under test. The current time is part of
 * the rules, so no clock has to be faked. Buttons are mostly compared as one short string, which
 * shows the look and the refusal of the whole row at once.
 */
import { describe, expect, it } from 'vitest';
import { byPressure, dose, DUE, rules } from '../testing/doses';
import { doseStatusOf, tagsOf } from './dose-status';
import { isAhead, refusalOf, refusalOfDetails, statesOf, stepsOf } from './dose-steps';

/**
 * The time in milliseconds, so many minutes after the dose is due; negative numbers lie before it.
 */
const minutes = (from: number) => Date.parse(DUE) + from * 60_000;
/** "prep! give omit-hold": the next step, a possible step, and one that is refused with its reason. */
const told = (...[task, facility = rules()]: [ReturnType<typeof dose>, ReturnType<typeof rules>?]) =>
  stepsOf(task, facility)
    .map(
      ({ id, look, refusal }) =>
        id + { done: '*', past: '+', next: '!', open: '' }[look] + (refusal ? `-${refusal}` : ''),
    )
    .join(' ');

describe('the buttons of a dose', () => {
  // The three omitted states give the same row: once a dose is omitted, the steps before that no
  // longer look past, and both are refused as done.
  it.each([
    ['created', 'prep! give omit'],
    ['pop', 'prep* give! omit'],
    ['pass', 'prep+-done give* omit'],
    ['omit', 'prep-done give-done omit*'],
    ['popOmitted', 'prep-done give-done omit*'],
    ['passOmitted', 'prep-done give-done omit*'],
  ] as const)('%s: %s', (currentState, buttons) => expect(told(dose({ task: { currentState } }))).toBe(buttons));

  it('what was given can be taken back, whatever has changed since; a held or uncounted dose can be omitted', () => {
    const held = { medication: { statusId: 'hold' as const } };
    const uncounted = { medication: { isNarcotic: true }, items: [] };
    // No button is marked as next: preparing would be, but it is refused. Omitting stays possible
    // because it skips the checks of prescription, log and inventory.
    expect(told(dose(held))).toBe('prep-hold give-hold omit');
    // The latest step is let through before any obstacle is looked at, so the hold doesn't block
    // the undo.
    expect(told(dose({ ...held, task: { currentState: 'pass' } }))).toBe('prep+-done give* omit');
    expect(told(dose(uncounted))).toBe('prep-inventory give-inventory omit');
    // The missing package matters just where the facility counts narcotics.
    expect(told(dose(uncounted), rules({ countsNarcotics: false }))).toBe('prep! give omit');
    expect(told(dose({ schedule: { dose: null } }))).toBe('prep-dose give-dose omit');
    // A start that can't be read must end as an unknown dose and not as an exception.
    const unreadable = dose({ schedule: { dtstart: 'soon' } });
    expect([told(unreadable), unreadable.doseString]).toEqual(['prep-dose give-dose omit', "Dose can't be determined"]);
  });

  it('what was prepared is not given once its medication has ended or its dose was corrected', () => {
    const amounts = [{ id: 'a1', amountTypeId: 'total', amount: '10', strength: '10' }];
    // `parts` comes after the default amounts and can replace them, while the state stays "pop"
    // whatever is passed.
    const prepared = (parts: Parameters<typeof dose>[0] = {}, amountNotes: string | null = null) =>
      told(dose({ amounts, ...parts, task: { currentState: 'pop', amountNotes } }));
    const corrected = { schedule: { dose: { value: '5' } } };
    // a moment after the time on the screen, which is some seconds old
    const discontinuedAt = '2024-03-10T15:01:00.000Z';
    const ending = (statusId: 'dc' | 'active') => prepared({ medication: { statusId, discontinuedAt } });
    expect(prepared()).toBe('prep* give! omit');
    // 10 was prepared and the prescription now says 5, which blocks giving. With a note, the
    // difference counts as intended.
    expect([prepared(corrected), prepared(corrected, 'Doctor called')]).toEqual([
      'prep* give-changed omit',
      'prep* give! omit',
    ]);
    // a correction also applies to what differed on purpose
    const [createdAt, correctedAt] = ['2024-03-10T14:00:00.000Z', '2024-03-10T14:30:00.000Z'];
    const noted = (item: object, more: object = {}) =>
      prepared({ amounts: [{ ...amounts[0]!, createdAt, ...item }], ...more }, 'One tablet fell');
    const ofPackage = { medicationInventoryItemId: 'i1' };
    // The amount dates from 14:00. A correction of its package or its schedule at 14:30 is later
    // and blocks giving despite the note. In the last case the amount dates from 14:30 and the
    // correction from 14:00, so it was already taken into account.
    expect([
      noted(ofPackage),
      noted(ofPackage, { items: [{ id: 'i1', correctedAt }] }),
      noted({}, { schedule: { correctedAt } }),
      noted({ createdAt: correctedAt }, { schedule: { correctedAt: createdAt } }),
    ]).toEqual(['prep* give! omit', 'prep* give-changed omit', 'prep* give-changed omit', 'prep* give! omit']);
    // the last tablet of its package
    const narcotic = { medication: { isNarcotic: true }, items: [] };
    const taken = [{ ...amounts[0]!, medicationInventoryItemId: 'i1' }];
    // No package is left in either case, but an amount that names its package proves where the
    // tablet came from.
    expect([prepared(narcotic), prepared({ ...narcotic, amounts: taken })]).toEqual([
      'prep* give-inventory omit',
      'prep* give! omit',
    ]);
    // The status decides: the same date ends a medication that is "dc" and has no effect on an
    // active one.
    expect([ending('dc'), ending('active')]).toEqual(['prep* give-ended omit', 'prep* give! omit']);
  });

  it('a narcotic is recorded late from a package that was emptied since it was due, and not given from it', () => {
    const refusals = (emptyOn: string) => {
      const task = dose({ medication: { isNarcotic: true }, items: [{ emptyOn }] });
      const later = rules({ now: minutes(120) });
      // The first asks about giving now, two hours late, when the package is empty. The second
      // asks about the last millisecond before it was emptied, as the form lets the user enter an
      // earlier time.
      return [refusalOf(task, 'give', later), refusalOfDetails(task, 'give', later)];
    };
    expect(refusals('2024-03-10T16:00:00.000Z')).toEqual(['inventory', undefined]);
    // given a little early, as the last one of its package
    expect(refusals('2024-03-10T14:50:00.000Z')).toEqual(['inventory', undefined]);
    // Emptied too long before the dose was due to have supplied it, so recording it late is
    // refused as well.
    expect(refusals('2024-03-10T10:00:00.000Z')).toEqual(['inventory', 'inventory']);
    // only the day is known
    expect(refusals('2024-03-10T00:00:00.000Z')).toEqual(['inventory', undefined]);
  });

  it('a dose that depends on a log waits for it, and then follows its rules', () => {
    const after = (log?: object) => dose({ schedule: { dose: byPressure }, log });
    expect(told(after())).toBe('log! give-log omit');
    expect(doseStatusOf(after(), '8:00 AM', rules({ now: 0 })).text).toBe('Due 8:00 AM, waiting for blood pressure');
    // A systolic value of 92 is below the limit of 100, so the log holds the dose and omitting
    // becomes the next step. A hold on the medication itself doesn't mark it like that.
    expect(told(after({ systolic: 92 }))).toBe('log+ give-hold omit!');
    expect(told(after({ systolic: 120 }))).toBe('log+ give! omit');
    // Preparing is refused even with the log in place, because the log button takes its place in
    // the row.
    expect(refusalOf(after({ systolic: 120 }), 'prep', rules())).toBe('log');
    expect(after({ systolic: 120 }).doseString).toBe('25\u00a0mg');
    const given = dose({ schedule: { dose: byPressure }, log: { systolic: 120 }, task: { currentState: 'pass' } });
    expect(told(given)).toBe('log+-done give* omit');
    const corrected = dose({ schedule: { dose: byPressure }, log: { systolic: 92 }, task: { currentState: 'pass' } });
    // Once given, the dose keeps its row although the corrected log would now hold it, and the log
    // can no longer be removed.
    expect(told(corrected)).toBe('log+-done give* omit');
    expect(doseStatusOf(after({ systolic: 92 }), '8:00 AM', rules({ now: 0 })).text).toBe(
      'Hold. Blood Pressure Log: Systolic < 100',
    );
  });

  it('whoever may not view the log that decides a dose is not told that there is none', () => {
    const hidden = rules({ now: 0, seesLogs: false });
    const task = dose({ schedule: { dose: byPressure } });
    const text = 'Due 8:00 AM, depends on the blood pressure, which you may not view';
    expect(doseStatusOf(task, '8:00 AM', hidden).text).toBe(text);
    // Omitting needs no log, so it stays open to users who can't see one.
    expect([refusalOf(task, 'give', hidden), refusalOf(task, 'omit', hidden)]).toEqual(['hiddenLog', undefined]);
  });

  // Both ends of the window belong to it: 60 minutes before and 30 after are still in time.
  // Omitting follows the window for giving.
  it.each([
    [-61, true, true],
    [-60, false, false],
    [30, false, false],
    [31, true, true],
  ])('%i minutes after its time, in a window of 60 before and 30 after', (after, give, omit) => {
    const window = { enabled: true, minutesBefore: 60, minutesAfter: 30 };
    const facility = rules({ now: minutes(after), give: window });
    const isRestricted = (step: 'give' | 'omit') => refusalOf(dose(), step, facility) === 'time';
    expect([isRestricted('give'), isRestricted('omit')]).toEqual([give, omit]);
    // Giving is the latest step here, so it can be undone outside the window too.
    expect(refusalOf(dose({ task: { currentState: 'pass' } }), 'give', facility)).toBeUndefined();
  });

  it('waits for its log as long as it may be given, whatever has become of the time for preparing', () => {
    const waiting = dose({ schedule: { dose: byPressure } });
    const prep = { enabled: true, minutesBefore: 60, minutesAfter: 30 };
    const late = (give: object) => told(waiting, rules({ now: minutes(31), prep, give }));
    // At 31 minutes the window for preparing is over. The log stays open while giving has no
    // limit, and closes once giving has the same window. Giving still reports the log, which is
    // checked before the time.
    expect([late({}), late(prep)]).toEqual(['log! give-log omit', 'log-time give-log omit-time']);
  });

  it('may be prepared from the start of its day, not on another one', () => {
    const prep = { enabled: true, minutesAfter: 24 * 60, startOfDay: true };
    const at = (now: string) => refusalOf(dose(), 'prep', rules({ now: Date.parse(now), prep }));
    expect([at('2024-03-09T23:59:00Z'), at('2024-03-10T00:00:00Z')]).toEqual(['time', undefined]);
    // Although 24 * 60 minutes are allowed afterwards, the window closes at midnight.
    expect([at('2024-03-10T23:59:00Z'), at('2024-03-11T00:00:00Z')]).toEqual([undefined, 'time']);
  });
});

it.each([
  ['on hold since', { statusId: 'hold', heldAt: '2024-03-10T15:30:00.000Z' }, 'Missed, due 3:00 PM, now on hold'],
  ['on hold by then', { statusId: 'hold', heldAt: '2024-03-10T14:30:00.000Z' }, 'On Hold'],
  [
    'ended since',
    { statusId: 'dc', discontinuedAt: '2024-03-10T15:30:00.000Z' },
    'Missed, due 3:00 PM, now discontinued',
  ],
] as const)('what was not given before its medication was %s', (_, medication, text) => {
  // Seen an hour after the due time. What counts is whether the medication was already stopped
  // when the dose was due.
  expect(doseStatusOf(dose({ medication }), '3:00 PM', rules({ now: minutes(60) })).text).toBe(text);
});

// A state is ahead if its last step isn't behind the current one. "created" has no step, so going
// back to it is always an undo, and after "passOmitted" every step is already behind.
it.each([
  ['created', 'pop pass omit'],
  ['pop', 'pass omit'],
  ['pass', 'omit'],
  ['omit', 'pop pass'],
  ['popOmitted', 'pass'],
  ['passOmitted', ''],
] as const)('from %s, somebody has to say how a dose became: %s', (current, ahead) => {
  const states = ['created', 'pop', 'pass', 'omit'] as const;
  expect(states.filter((state) => isAhead(state, current)).join(' ')).toBe(ahead);
});

it('the states to choose from say which one is not to be had, and offer the log that a dose depends on', () => {
  const offered = (...args: Parameters<typeof dose>) =>
    statesOf(dose(...args), rules()).map(
      ({ label, isCurrent, refusal }) => label + (isCurrent ? '*' : '') + (refusal ? `-${refusal}` : ''),
    );
  // Going back to an earlier state is an undo and carries no refusal.
  expect(offered({ task: { currentState: 'pass' } })).toEqual(['Scheduled', 'Prepared', 'Given*', 'Omitted']);
  const schedule = { dose: byPressure };
  expect(offered({ schedule })).toEqual(['Scheduled*', 'Record Log', 'Given-log', 'Omitted']);
  // The button for giving is refused with this log, but here "Given" can be chosen: a form
  // follows, and a dose given before the log was corrected must still be recordable.
  expect(offered({ schedule, log: { systolic: 92 } })).toEqual(['Scheduled', 'Remove Log*', 'Given', 'Omitted']);
});

it('a prescription is new from its first day to the end of the days that the facility has set, and changed after a correction', () => {
  const day = (days: number) => Date.parse(DUE) + days * 86_400_000;
  const tags = (days: number, schedule = {}) =>
    tagsOf(dose({ schedule }), rules({ now: day(days) })).map(({ label }) => label);
  // Day 3 is the last one with the mark, which pins the limit to whole days.
  expect([tags(0), tags(3), tags(4)]).toEqual([['New'], ['New'], []]);
  const correctedAt = new Date(day(30)).toISOString();
  // The prescription itself stopped being new long before day 30, so the mark comes from the
  // correction alone and lasts equally long.
  expect([30, 33, 34].map((days) => tags(days, { correctedAt }))).toEqual([['Changed'], ['Changed'], []]);
});
