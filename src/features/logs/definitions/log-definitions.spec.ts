/*
 * Checks the texts and figures of the log types through `factsOf` and `figuresOf`, the functions
 * that treat all types alike. Each table row gives a type, its input and the whole expected output
 * as one string, so a changed label, unit, order or mark fails the row. The logs hold just the
 * fields that their type reads, and the types of the tables accept this because they ask for no
 * more than an object.
 */
import { LogTypeId } from '../../../core/logs/log-types';
import { FacilityTime } from '../../../core/time/facility-time';
import type { Fact } from './facts';
import { factsOf, figuresOf } from './log-definitions';

/**
 * Has no size, severity or `isNew`, so on its own it shows which parts are left out. Rows that
 * need these spread it and add them.
 */
const observation = { bodyAbnormalityId: 'bruise', bodyPlaneId: 'front-left', bodyPartId: 'knee' };

/**
 * Writes a fact as one text: the label, the text, the tag in brackets and "(!)" for an alarm.
 * Parts that are not set are dropped, so a row without "(!)" also proves that nothing was marked.
 */
const told = ({ label, text, tag, isAlarming }: Fact) =>
  [label, text, tag && `(${tag})`, isAlarming && '(!)'].filter(Boolean).join(' ');

// With 'card' as the place, a type's `onCard` is used if it has one, otherwise its `reads`.
describe('a card says what happened', () => {
  // Several rows hold a limit: oxygen is marked at 89 but not at 90, an amount of 0% is shown
  // while a missing pulse is not, and a refusal replaces the amount. A body check without
  // observations must give an empty text instead of an error.
  it.each<[LogTypeId, object, string]>([
    ['activity', { activity: { name: 'Bingo', type: 'outing' } }, 'Bingo (Outing)'],
    ['activity', { otherValue: 'Sack race' }, 'Sack race'],
    ['behavior', { behavior: { name: 'Wandering' }, notes: 'At night' }, 'Wandering, Notes At night'],
    ['bp', { systolic: 120, diastolic: 80, pulse: null }, 'Sys: 120, Dia: 80'],
    ['bs', { level: 95.5 }, '95.5 mg/dL'],
    [
      'bodyCheck',
      { observations: [{ ...observation, size: '2', severityLevelId: 1, isNew: true }, observation] },
      '2" Negligible Bruise (New), Front Left Knee, Bruise, Front Left Knee',
    ],
    ['bm', { bmSizeId: 'sm', bmTextureId: 'soft' }, 'Size: Small, Texture: Soft'],
    ['food', { mealTypeId: 'lunch', amount: 0 }, 'Lunch, Amount: 0%'],
    ['food', { mealTypeId: 'lunch', amount: 0, refused: true }, 'Lunch, Refused (!)'],
    ['mood', { mood: 'sad' }, 'Sad'],
    ['oxygen', { level: 90, pulse: 61 }, '90% SpO2, Pulse: 61'],
    ['oxygen', { level: 89, pulse: 61 }, '89% SpO2 (!), Pulse: 61 (!)'],
    ['position', { fromPositionId: 'sit', toPositionId: 'lie', toSideId: 'left' }, 'Lying Left'],
    ['seizure', { duration: '01:30', symptoms: [{}] }, '01:30, 1 Symptom'],
    ['seizure', { duration: null, symptoms: [{}, {}] }, '2 Symptoms'],
    // as the server answers a new one, without what belongs to it
    ['seizure', { duration: '00:40' }, '00:40'],
    ['bodyCheck', {}, ''],
    ['shower', { wasGiven: false }, 'No'],
    ['sleep', { hoursAsleep: 0, hoursAwake: null, timesUp: null }, 'Asleep: 0 hr'],
    ['temp', { temperature: 98.6 }, '98.6 °F'],
    ['sleep', { sleepCheck: 'awake', hoursAsleep: null }, 'Awake'],
    ['urine', { typeId: 'catheter', amount: 300, measurementId: 'ml', color: 'dark' }, '300 ml Dark Yellow (Catheter)'],
    ['urine', { typeId: 'didNotUrinate', amount: 300 }, 'Did Not Urinate'],
    ['urine', { typeId: 'urinated', amount: 0, color: null }, 'Urinated'],
    ['water', { amount: 8 }, '8 oz.'],
    ['water', { amount: 0, refused: true }, 'Refused (!)'],
    ['weight', { weight: 150 }, '150 lbs.'],
    ['note', { notes: 'Slept well' }, 'Slept well'],
  ])('%s %o: "%s"', (type, log, summary) => {
    expect(factsOf(type, log, 'card').map(told).join(', ')).toBe(summary);
  });
});

// Without a place, `reads` is used even where a type has a text for cards. Blood pressure is
// therefore one short text here and three labelled facts on a card.
describe('a row of a history', () => {
  // The two rows with size 'no' differ in texture: only together with 'none' do they become "No
  // Bowel Movement".
  it.each<[LogTypeId, object, string]>([
    ['bp', { systolic: 120, diastolic: 80, pulse: 72 }, '120/80 : 72'],
    ['bm', { bmSizeId: 'no', bmTextureId: 'none' }, 'No Bowel Movement'],
    ['bm', { bmSizeId: 'no', bmTextureId: 'solid' }, 'None Solid'],
    ['bodyCheck', { observations: [] }, 'No abnormalities observed'],
    ['bodyCheck', { observations: [observation] }, 'Bruise'],
    ['bodyCheck', { observations: [observation, { ...observation, isNew: true }] }, '2 Observations (New)'],
    ['food', { mealTypeId: 'breakfast', amount: 75 }, 'Breakfast: 75%'],
    ['water', { amount: 8 }, '8 Oz'],
  ])('%s %o: "%s"', (type, log, text) => expect(factsOf(type, log).map(told).join(', ')).toBe(text));
});

/**
 * A fixed time zone, so that the days of the water logs don't depend on the machine that runs the
 * tests.
 */
const ft = new FacilityTime('America/Los_Angeles');
/**
 * An observation with nothing but what the counts need. The cast to `never` lets it stand wherever
 * a full observation is expected.
 */
const seen = (severityLevelId: number, isNew = false) => ({ severityLevelId, isNew }) as never;

describe('the figures of a log type', () => {
  // Logs are listed newest first, which matters for weight: 147.5 before 150 is a loss of 2.5.
  // Averages leave out missing values instead of counting them as 0, so pulses of 70 and null give
  // 70. For water, the first two logs fall on one day in the facility and add up to 16; with 10 on
  // the next day the average is 13.
  it.each<[LogTypeId, logs: object[], figures: string]>([
    ['mood', [{}], 'Records 1'],
    ['bp', [], 'Records 0, Avg. Systolic -, Avg. Diastolic -, Avg. Pulse -'],
    [
      'bp',
      [
        { systolic: 121, diastolic: 80, pulse: 70 },
        { systolic: 130, diastolic: 81, pulse: null },
      ],
      'Records 2, Avg. Systolic 126, Avg. Diastolic 81, Avg. Pulse 70',
    ],
    ['bs', [{ level: 90 }, { level: 151 }], 'Records 2, Avg. 121, Low 90, High 151'],
    [
      'bodyCheck',
      [{ observations: [seen(1, true), seen(3), seen(5)] }, { observations: [] }],
      'Records 2, Observes 3, New 1, Moderate+ 2',
    ],
    ['bm', [{ bmTextureId: 'liquid' }, { bmTextureId: 'soft' }], 'Records 2, Diarrhea 1'],
    [
      'food',
      [
        { mealTypeId: 'breakfast', amount: 50 },
        { mealTypeId: 'breakfast', amount: 75 },
      ],
      'Records 2, Avg. Breakfast 63%, Avg. Lunch -, Avg. Dinner -',
    ],
    ['oxygen', [{ level: 95, pulse: 61 }, { level: 96 }], 'Records 2, Avg. Level 96.0, Avg. Pulse 61'],
    ['shower', [{ wasGiven: true }, { wasGiven: false }, {}], 'Records 3, Given 1, Not Given 2'],
    [
      'sleep',
      [{ hoursAsleep: 7, timesUp: 2 }, { hoursAsleep: null }],
      'Records 2, Avg. Asleep 7.0hr, Avg. Awake -, Avg. Times Up 2.0',
    ],
    ['temp', [], 'Records 0, Avg. -, Low -, High -'],
    ['temp', [{ temperature: 98.6 }, { temperature: 99.5 }], 'Records 2, Avg. 99.1, Low 98.6, High 99.5'],
    [
      'water',
      [
        // still the first day in the facility, where it is 23:00
        { recordAt: '2027-03-02T07:00:00.000Z', amount: 8 },
        { recordAt: '2027-03-01T16:00:00.000Z', amount: 8 },
        { recordAt: '2027-03-02T16:00:00.000Z', amount: 10 },
      ],
      'Records 3, Avg. Daily 13oz',
    ],
    ['weight', [], 'Records 0, Diff -, First -, Last -'],
    ['weight', [{ weight: 150 }], 'Records 1, Diff -, First 150lbs, Last 150lbs'],
    ['weight', [{ weight: 147.5 }, { weight: 150 }], 'Records 2, Loss 2.5lbs, First 150lbs, Last 147.5lbs'],
  ])('%s of %o: %s', (type, logs, figures) => {
    // The unit is optional in a figure, and without the default a missing one would be printed as
    // "undefined".
    const shown = figuresOf(type, logs, ft);
    expect(shown.map(({ label, value, unit = '' }) => `${label} ${value}${unit}`).join(', ')).toBe(figures);
  });
});
