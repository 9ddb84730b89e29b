/*
 * Enters a medication list line by line in the app's own forms, then compares what the server has
 * planned with what the paper says. Each line holds both sides: the values that are typed, and a
 * function that states the doses of a day without looking at those values. All lines are entered
 * first, then one drug is put on hold, and only then are the tasks fetched, once for all
 * comparisons. Days are numbers counted from a fixed today, in one time zone, on both sides.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { DateTime } from 'luxon';
import { doseInForce } from '../src/core/doses/dose-in-force.ts';
import { isHeldAt } from '../src/core/doses/pauses.ts';
import type { Client } from '../server/test/client.ts';
import { choose, desktop, fill, open, press, test } from './app.ts';

/** Days are counted from tomorrow, which is 1. */
interface Schedule {
  /**
   * As typed into the form, in the unit of the dose: '2.5' is half a tablet of 5 mg. Left out
   * where rules give the amount.
   */
  dose?: string;
  /** The dose, or to hold it, comes last. Without conditions, that is for all else. */
  rules?: readonly (readonly [field: string, operator: string, value: string, dose?: string] | readonly [string])[];
  times: readonly string[];
  /**
   * Part of the labels of the checkboxes in the form, unlike the full names that due is given.
   */
  weekdays?: readonly string[];
  /**
   * Days from one dose to the next: '3' from day 1 gives days 1, 4, 7, 10 and 13.
   */
  every?: string;
  from?: number;
  /**
   * The last day with a dose, itself included: 3 means days 1, 2 and 3.
   */
  until?: number;
}
interface Line {
  /** As the hospital writes it. */
  paper: string;
  /**
   * Also the key by which the planned tasks are found again, so no two lines may share it.
   */
  drug: string;
  form: string;
  /** Of the strength, and of the dose if it isn't the one that follows. */
  units?: readonly [string | RegExp, (string | RegExp)?];
  strength?: string;
  isNarcotic?: true;
  /**
   * Needed as soon as a schedule has rules, since enterRules relies on it being there.
   */
  log?: string;
  schedules: readonly Schedule[];
  /** What the paper says for a day, by time. */
  due(day: number, weekday: string): Record<string, string>;
  /** Readings of a log, and the dose for each. */
  byLog?: readonly (readonly [object, string])[];
}

/**
 * One dose for several times: all('25 mg', '08:00', '20:00') gives { '08:00': '25 mg', '20:00':
 * '25 mg' }.
 */
const all = (dose: string, ...times: string[]) => Object.fromEntries(times.map((time) => [time, dose]));
const meals = ['07:30', '11:30', '17:30'];
/**
 * What a dose reads as long as there is no reading to choose it by.
 */
const byLog = 'Record log for dose';

const list: readonly Line[] = [
  {
    paper: 'Lisinopril 10 mg, 1 tablet every morning',
    drug: 'Lisinopril',
    form: 'Tablet',
    strength: '10',
    schedules: [{ dose: '10', times: ['08:00'] }],
    due: () => all('10 mg', '08:00'),
  },
  {
    paper: 'Metoprolol 25 mg, 1 tablet twice a day. Hold for systolic under 100 or pulse under 55',
    drug: 'Metoprolol',
    form: 'Tablet',
    strength: '25',
    log: 'Blood Pressure',
    schedules: [
      {
        rules: [['Systolic', 'Less Than ( < )', '100'], ['Pulse', 'Less Than ( < )', '55'], ['25']],
        times: ['08:00', '20:00'],
      },
    ],
    // The day only shows that a reading is needed; the amounts are checked below. A systolic of
    // 100 with a pulse of 55 lies exactly on both limits and still gets 25 mg, because 'under'
    // leaves the limit out.
    due: () => all(byLog, '08:00', '20:00'),
    byLog: [
      [{ systolic: 99, diastolic: 60, pulse: 70 }, 'HOLD'],
      [{ systolic: 130, diastolic: 80, pulse: 46 }, 'HOLD'],
      [{ systolic: 100, diastolic: 60, pulse: 55 }, '25 mg'],
    ],
  },
  {
    paper: 'Warfarin 5 mg, 1 tablet on Mo, We, Fr, half a tablet on other days. Hold on days 4 and 5',
    drug: 'Warfarin',
    form: 'Tablet',
    strength: '5',
    schedules: [
      { dose: '5', times: ['17:00'], weekdays: ['Mo', 'We', 'Fr'] },
      { dose: '2.5', times: ['17:00'], weekdays: ['Su', 'Tu', 'Th', 'Sa'] },
    ],
    // The hold is asked first, as it overrides both schedules. These share 17:00 but no weekday,
    // so a day never gets two doses.
    due: (day, weekday) =>
      all([4, 5].includes(day) ? 'HOLD' : /Mon|Wed|Fri/.test(weekday) ? '5 mg' : '2.5 mg', '17:00'),
  },
  {
    paper: 'Prednisone 5 mg, 4 tablets for 3 days, then 2 for 3 days, then 1 for 3 days, then stop',
    drug: 'Prednisone',
    form: 'Tablet',
    strength: '5',
    schedules: [
      { dose: '20', times: ['08:00'], until: 3 },
      { dose: '10', times: ['08:00'], until: 6 },
      { dose: '5', times: ['08:00'], until: 9 },
    ],
    // Read from the end: day 10 has nothing, day 7 is over 6 and gets 5 mg, day 4 is over 3 and
    // gets 10 mg, day 3 gets 20 mg.
    due: (day): Record<string, string> => (day > 9 ? {} : all(day > 6 ? '5 mg' : day > 3 ? '10 mg' : '20 mg', '08:00')),
  },
  {
    paper:
      'Insulin lispro 100 units/mL before meals. Hold under 70. Over 150: 2 units, over 200: 4, over 250: 6, over 300: 8',
    drug: 'Insulin lispro',
    form: 'Injection',
    units: [/^Units to Milliliters/],
    strength: '100/1',
    log: 'Blood Sugar',
    schedules: [
      {
        rules: [
          ['Level', 'Greater Than ( > )', '300', '8'],
          ['Level', 'Greater Than ( > )', '250', '6'],
          ['Level', 'Greater Than ( > )', '200', '4'],
          ['Level', 'Greater Than ( > )', '150', '2'],
          ['hold'],
        ],
        times: meals,
      },
    ],
    // The rules above start with the highest limit: 320 is over all four and must get 8 units, not
    // 2. 250 isn't over 250, so it falls to the next rule and gets 4. 110 meets no condition and
    // ends at the last rule, which holds.
    due: () => all(byLog, ...meals),
    byLog: [
      [{ level: 64 }, 'HOLD'],
      [{ level: 110 }, 'HOLD'],
      [{ level: 151 }, '2 units'],
      [{ level: 250 }, '4 units'],
      [{ level: 251 }, '6 units'],
      [{ level: 320 }, '8 units'],
    ],
  },
  {
    paper: 'Fentanyl patch 25 mcg/h, 1 every 3 days',
    drug: 'Fentanyl 25 mcg/h',
    form: 'Patch',
    units: [/^Units Generic/],
    isNarcotic: true,
    schedules: [{ dose: '1', times: ['09:00'], every: '3' }],
    // Days 1, 4, 7, 10 and 13 leave a remainder of 1. On the others an empty object says that
    // nothing may be planned.
    due: (day): Record<string, string> => (day % 3 === 1 ? all('1 Patch', '09:00') : {}),
  },
  {
    paper: 'Alendronate 70 mg, 1 tablet every Sunday',
    drug: 'Alendronate',
    form: 'Tablet',
    strength: '70',
    schedules: [{ dose: '70', times: ['06:30'], weekdays: ['Su'] }],
    due: (_, weekday): Record<string, string> => (weekday === 'Sunday' ? all('70 mg', '06:30') : {}),
  },
  {
    paper: 'Nystatin 100,000 units/mL, 5 mL four times a day for 10 days',
    drug: 'Nystatin',
    form: 'Suspension',
    units: [/^Units to Milliliters/, /^Milliliters/],
    strength: '100,000/1',
    schedules: [{ dose: '5', times: ['08:00', '12:00', '17:00', '21:00'], until: 10 }],
    // 5 mL at 100,000 units each make the 500,000 units in brackets. Day 10 still has its four
    // doses, day 11 has none.
    due: (day): Record<string, string> =>
      day > 10 ? {} : all('5 mL (500,000 units)', '08:00', '12:00', '17:00', '21:00'),
  },
  {
    paper: 'Amoxicillin 500 mg, 1 capsule three times a day for 7 days',
    drug: 'Amoxicillin',
    form: 'Capsule',
    strength: '500',
    schedules: [{ dose: '500', times: ['08:00', '14:00', '20:00'], until: 7 }],
    due: (day): Record<string, string> => (day > 7 ? {} : all('500 mg', '08:00', '14:00', '20:00')),
  },
  {
    paper: 'Furosemide 40 mg, half a tablet every other day',
    drug: 'Furosemide',
    form: 'Tablet',
    strength: '40',
    schedules: [{ dose: '20', times: ['08:00'], every: '2' }],
    // Odd days, as counting starts with a dose on day 1.
    due: (day): Record<string, string> => (day % 2 ? all('20 mg', '08:00') : {}),
  },
];

/**
 * Tasks are sorted into days and read as clock times in this zone. In UTC, the dose of 21:00 would
 * already belong to the next day.
 */
const zone = 'America/Los_Angeles';
/**
 * Taken once when the file is loaded, so that typing and comparing count from the same day even if
 * midnight passes in between.
 */
const today = DateTime.now().setZone(zone).startOf('day');
const dayOf = (day: number) => today.plus({ days: day });

/**
 * Expects the group of the schedule to be on the page already. The rules are entered in the order
 * of the list, which matters because several can fit one reading.
 */
async function enterRules(page: Page, schedule: Locator, { log }: Line, rules: NonNullable<Schedule['rules']>) {
  await choose(page, 'Dose Type', /^Log Dependency/);
  await choose(page, 'Log Type', log!);
  for (const [at, [field, operator, value, dose]] of rules.entries()) {
    // The first rule is there as soon as the dose type is chosen; only the later ones have to be
    // added.
    if (at) await schedule.getByRole('button', { name: 'Rule', exact: true }).click();
    const rule = schedule.getByRole('group', { name: `Rule ${at + 1}`, exact: true });
    await expect(rule).toBeVisible();
    // A rule with a single entry applies to all else, so the condition that the form starts with
    // has to go.
    if (!operator) await press(rule, 'Remove Condition 1');
    else {
      await choose(page, 'Field', field);
      await choose(page, 'Operator', operator);
      await fill(rule, { Value: value! });
    }
    // With a condition, the dose is the fourth entry, and a missing one means hold. Without one,
    // the only entry sits in the place of the field: ['25'] gives '25' and ['hold'] gives 'hold'.
    const given = operator ? (dose ?? 'hold') : field;
    if (given === 'hold') await press(rule, 'Hold');
    else await fill(rule, { 'Dose Amount': given });
  }
}

async function enter(page: Page, line: Line) {
  // Without units, both names are undefined and the form keeps the measurements it starts with.
  const { drug, form, units: [unit, ofDose] = [], strength, isNarcotic, paper } = line;
  await press(page, 'Add medication');
  await fill(page, { 'Generic Name': drug, Instructions: paper });
  await choose(page, 'Dosage Form', form);
  if (unit) await choose(page, 'Strength Measurement', unit);
  if (strength) await fill(page, { Strength: strength });
  if (isNarcotic) await page.getByRole('checkbox', { name: 'Narcotic' }).check();
  for (const [at, { dose, rules, times, weekdays, every, until }] of line.schedules.entries()) {
    await press(page, 'Add Schedule');
    const schedule = page.getByRole('group', { name: `Schedule ${at + 1}`, exact: true });
    await expect(schedule).toBeVisible();
    // Only needed where the dose is counted differently from the strength, as with a suspension of
    // units per milliliter that is given in milliliters.
    if (ofDose) await choose(page, 'Dose Measurement', ofDose);
    if (dose) await fill(schedule, { 'Dose Amount': dose });
    for (const [place, time] of times.entries()) {
      // The form starts with one time. For 07:30, 11:30 and 17:30 it is therefore pressed twice.
      if (place) await press(schedule, 'Add Time');
      await fill(schedule, { [`Time ${place + 1}`]: time });
    }
    if (weekdays) await schedule.getByText('Weekdays', { exact: true }).click();
    for (const day of weekdays ?? []) await schedule.getByRole('checkbox', { name: day }).check();
    if (every) {
      await schedule.getByText('Interval', { exact: true }).click();
      await fill(schedule, { Every: every });
    }
    // the next one continues where this one ends
    if (!at || weekdays) await fill(schedule, { 'Start Date': dayOf(1).toISODate()! });
    // The following schedule of a taper gets no start date here and takes it from this end: until
    // 3 lets the second one begin on day 4.
    if (until) await fill(schedule, { 'End Date': dayOf(until).toISODate()! });
    if (rules) await enterRules(page, schedule, line, rules);
  }
  await choose(page, 'Prescriber', 'June Adler');
  await press(page, 'Create');
  // The dialog closing shows that the medication was accepted, and leaves the page free for the
  // next line.
  await expect(page.getByRole('dialog')).toHaveCount(0);
}

/**
 * The hold runs from midnight of day 4 to midnight of day 6, so it covers the 17:00 doses of days
 * 4 and 5 and no other. It takes two forms, one for the start and one for the end.
 */
async function holdForTwoDays(page: Page, drug: string) {
  await page.getByRole('link', { name: new RegExp(drug) }).click();
  await press(page, 'Hold');
  await expect(page.getByText('To end the hold on a certain day')).toBeVisible();
  await fill(page, { 'Hold Date': dayOf(4).toISODate()!, 'Hold Time': '00:00', 'Hold Reason': 'Before a procedure' });
  await press(page, 'Submit');
  await press(page, 'Resume');
  await fill(page, { 'Activate Date': dayOf(6).toISODate()!, 'Activate Time': '00:00' });
  await press(page, 'Submit');
  // Waits until the end of the hold has arrived, because the tasks are fetched right after this.
  await expect(page.getByText('Resumes On')).toBeVisible();
}

/** What the server has planned for two weeks: by drug, day and time. */
async function planned(manager: Client, residentId: string) {
  // The end is left out: midnight of day 15 closes day 14, which makes exactly two weeks.
  const scheduledFor = { $gte: dayOf(1).toISO(), $lt: dayOf(15).toISO() };
  // Each task has to bring its medication and its schedule, as the dose is worked out from these
  // two.
  const $eager = { medication: true, medicationSchedule: true };
  // The list alone makes 182 tasks in two weeks. An answer cut short by a lower limit would look
  // like missing doses.
  const { data } = await manager.find('medication-tasks', { residentId, scheduledFor, $eager, $limit: 1000 });
  return data as any[];
}

test('a hospital’s list is entered line by line, and each dose of two weeks is the one on paper', async ({
  browser,
  manager,
}) => {
  const [{ id: residentId }] = (await manager.find('residents', { lastName: 'Calloway' })).data;
  const page = await open(browser, { as: 'admin', viewport: desktop, path: `/residents/${residentId}/medications` });
  for (const line of list) await enter(page, line);
  await holdForTwoDays(page, 'Warfarin');

  const tasks = await planned(manager, residentId);
  // No-break spaces become plain ones and zero-width spaces vanish, so that the texts can be
  // compared with those typed in the list.
  const textOf = (text: string) => text.replace(/[\u00a0\u200b]/g, (sign) => (sign === '\u00a0' ? ' ' : ''));
  for (const { drug, paper, due, byLog } of list) {
    const own = tasks.filter(({ medication }) => medication.genericName === drug);
    // The hold of a medication comes before its schedule, which would still name a dose. A hold
    // that follows from a rule comes out of doseInForce instead, with the same word.
    const doseOf = ({ medication, medicationSchedule, scheduledFor }: any, log?: object) =>
      isHeldAt(medication, scheduledFor) ? 'HOLD' : textOf(doseInForce(medicationSchedule, medication, log).text);
    for (let day = 1; day <= 14; day++) {
      const date = dayOf(day);
      const of = own.filter((task) => DateTime.fromISO(task.scheduledFor, { zone }).hasSame(date, 'day'));
      const doses = of.map((task) => [DateTime.fromISO(task.scheduledFor, { zone }).toFormat('HH:mm'), doseOf(task)]);
      expect(Object.fromEntries(doses), `${paper}, day ${day}`).toEqual(due(day, date.toFormat('EEEE')));
      // As an object, two doses at 08:00 would melt into one key and pass the comparison above.
      // The array still has both, so its length tells.
      expect(doses, 'no dose is due twice').toHaveLength(Object.keys(due(day, date.toFormat('EEEE'))).length);
    }
    // The first task will do, since these lines have a single schedule and the reading alone
    // decides. The days compared above have shown that there is one.
    for (const [log, dose] of byLog ?? []) expect(doseOf(own[0], log), `${paper}: ${JSON.stringify(log)}`).toBe(dose);
  }
});
