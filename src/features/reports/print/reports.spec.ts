/*
 * Runs whole reports on records held in memory and compares the texts they would print. A test
 * hands its records to `contentOf`, which sets up a source, a configuration and a context and has
 * the sheet built; `printed` then reduces the result to table rows, and `linesOf` to the texts
 * outside of tables. The source ignores queries, so whatever a test leaves out of the output must
 * be left out by the code that builds the sheet. The tests share one time zone, resident, staff,
 * prescription and daily schedule, and vary these by spreading them into new objects.
 */
import { DateTime } from 'luxon';
import { stateConfigOf } from '../../../core/states/state-configs';
import { FacilityTime } from '../../../core/time/facility-time';
import { defaultResidentReportConfigs } from '../template/report-configs';
import { ResidentReportConfigVM } from '../template/resident-report-vm';
import { Block, textOf } from './blocks';
import { ReportContext, Source } from './report-context';
import { residentSheet, withoutEmpty } from './resident-sheet';

/**
 * A zone with clock changes and far from UTC: 9:30 PM here on January 5 is already 5:30 AM on
 * January 6 in UTC. Tests of day borders rely on both.
 */
const ft = new FacilityTime('America/Los_Angeles');
/**
 * Reads a time on the facility's clock and gives it in UTC, as the records have it:
 * "2026-01-05T08:00" becomes "2026-01-05T16:00:00.000Z".
 */
const at = (time: string) => DateTime.fromISO(time, { zone: ft.timezone }).toUTC().toISO()!;

const person = (id: string, firstName: string, lastName: string) => ({ id, firstName, lastName });
/**
 * Dana Whitlock and Derek Wong share the initials DW on purpose, while Priya Raman's PR is unique.
 * The test of initials needs both cases.
 */
const staff: any[] = [person('dw', 'Dana', 'Whitlock'), person('dw2', 'Derek', 'Wong'), person('pr', 'Priya', 'Raman')];
const resident: any = { id: 'r', firstName: 'Harold', lastName: 'Lindqvist', birthDate: '1941-08-03T07:00:00.000Z' };

/**
 * One tablet has 5 mg, so an amount of 2 in a test means 10 mg. The batch id ties versions of the
 * prescription and its packages together; a new version in a test keeps "b" but gets its own id.
 */
const lisinopril = {
  id: 'm',
  batchId: 'b',
  residentId: 'r',
  version: 1,
  active: true,
  statusId: 'active',
  isPrn: false,
  brandName: 'Lisinopril',
  strength: '5',
  measurementId: 'mg',
  formId: 'tablet',
  createdAt: '2026-01-01',
};
/**
 * A dose of 5 mg is one tablet of the prescription above. Tests that expect other times, starts or
 * doses replace those fields.
 */
const daily = {
  id: 's',
  medicationId: 'm',
  isActive: true,
  frequencyTypeId: 'daily',
  dtstart: at('2026-01-01'),
  until: null,
  dose: { value: '5' },
  doseMeasurementId: 'mg',
  times: [{ time: '02:30' }, { time: '20:00' }],
};

/** Prints one report of these records for some days, and returns its rows: the texts of all tables, cell by cell. */
const printed = async (...report: Parameters<typeof contentOf>) => rowsOf(await contentOf(...report));

async function contentOf(
  id: string,
  records: Record<string, any[]>,
  days: [start: string, end: string],
  sections?: string[],
) {
  const source: Source = {
    // The query is not applied: a report gets all records under the key, also those outside of its
    // dates, and an empty list for a key that the test didn't fill. The clone keeps changes a
    // report makes to its records out of the test's objects, which several reports may share.
    find: async (key) => structuredClone(records[key] ?? []),
    picture: async () => undefined,
  };
  // The id must be one of the default configurations, so the reports run with the options and
  // sections that these define.
  const usual = defaultResidentReportConfigs().find((config) => config.id === id)!;
  const config = new ResidentReportConfigVM({ residentReportConfig: usual, ft });
  config.isActive = true;
  // Each option that holds a value gets the same range. The last day is extended to its end, so
  // equal start and end dates cover one whole day rather than a single moment.
  for (const option of config.options ?? [])
    if (option.type === 'value')
      option.value = {
        type: 'custom',
        startDate: ft.createDate(days[0]),
        endDate: ft.createDate(days[1]).endOf('day'),
      };
  // Without a list the sections keep their defaults. With one, exactly the named sections are on,
  // and an empty list would turn all of them off.
  for (const section of config.subReports ?? []) section.isActive = sections?.includes(section.id) ?? section.isActive;
  const context = new ReportContext({ source, ft, stateConfig: stateConfigOf('US-CA'), staff, resident });
  return (await residentSheet(context, [config])).content;
}

/**
 * Walks down through arrays, stacks and columns until it meets a table, and takes each of its
 * cells as one text. Captions and heading rows of a table come along as rows, which is why many
 * tests skip two rows before the first record.
 */
const rowsOf = (block: Block): string[][] => {
  if (Array.isArray(block)) return block.flatMap(rowsOf);
  if (block?.table) return block.table.body.map((row: Block[]) => row.map(textOf));
  return rowsOf([...(block?.stack ?? []), ...(block?.columns ?? [])].filter((one) => typeof one === 'object'));
};

/** What stands outside of tables, a line for each text. */
const linesOf = (block: Block): string[] => {
  if (Array.isArray(block)) return block.flatMap(linesOf);
  // Non-breaking spaces become plain ones so that tests can write expected lines as usual, and
  // empty texts are dropped. Only stacks and columns are followed further down, so the cells of a
  // table don't show up here.
  if (typeof block !== 'object' || block.text) return [textOf(block).replaceAll('\u00a0', ' ')].filter(Boolean);
  return linesOf([...(block.stack ?? []), ...(block.columns ?? [])]);
};

describe('administration record', () => {
  // The entries for "pop", "pass" and "omit" are there whatever the current state is, so a printed
  // letter can't come from their mere presence. The additions in `more` go into each of the three
  // and can replace the person or the time.
  const task = (scheduledFor: string, currentState = 'created', by = 'dw', more = {}) => ({
    id: scheduledFor,
    medicationId: 'm',
    medicationScheduleId: 's',
    scheduledFor,
    currentState,
    amounts: [],
    mars: ['pop', 'pass', 'omit'].map((state) => ({ state, performedBy: by, performedAt: scheduledFor, ...more })),
  });
  // Keeps the rows whose first cell has a time of day, which drops headings and the lists below
  // the grid.
  const record = async (tasks: object[], days: [string, string], schedules = [daily]) =>
    (
      await printed('mar', { medicationTasks: tasks, medications: [lisinopril], medicationSchedules: schedules }, days)
    ).filter(([first]) => /[AP]M/.test(first!));

  // On March 8 there is no 2:30 AM, and on November 1 there are two moments that read 1:30 AM.
  // Either could move a dose to a row of its own or count it twice. Three days with two doses each
  // must give exactly two rows of three filled cells.
  it('has a cell for each dose and no others, also where the clock skips or repeats its time', async () => {
    // the clocks go forward on March 8 and back on November 1
    for (const [first, last, time, text] of [
      ['2026-03-07', '2026-03-09', '02:30', '2:30 AM'],
      ['2026-10-31', '2026-11-02', '01:30', '1:30 AM'],
    ] as const) {
      const days = [0, 1, 2].map((count) => ft.createDate(first).plus({ days: count }));
      const tasks = days.flatMap((day) =>
        [time, '20:00'].map((at) => task(ft.parseTime(at, day).toUTC().toISO()!, 'pass')),
      );
      // The schedule gets the same times as the tasks, so an additional row could only come from
      // the change of the clocks.
      const rows = await record(tasks, [first, last], [{ ...daily, times: [{ time }, { time: '20:00' }] }]);
      expect(rows.map((cells) => [cells[0]!.split('\n')[0], ...cells.slice(1)])).toEqual([
        [text, 'G\nDW', 'G\nDW', 'G\nDW'],
        ['8:00 PM', 'G\nDW', 'G\nDW', 'G\nDW'],
      ]);
    }
  });

  // The schedule has 2:30 AM and 8:00 PM, the task 8:00 AM. The dose that was given makes its own
  // row, and the scheduled times, for which there are no tasks on that past day, make none.
  it('keeps doses whose time is no longer in the schedule', async () => {
    const rows = await record([task(at('2026-01-05T08:00'), 'pass')], ['2026-01-05', '2026-01-05']);
    expect(rows.map((cells) => [cells[0]!.split('\n')[0], cells[1]])).toEqual([['8:00 AM', 'G\nDW']]);
  });

  // Doses are planned for tomorrow and the third day, and the record runs to the fifth. The second
  // day lies between planned doses and is crossed out as a day without one. The fourth and fifth
  // come after the last planned dose, so nothing is known of them and they stay blank.
  it('leaves days blank whose doses are not planned yet', async () => {
    const day = (days: number) => ft.createDate().plus({ days });
    const dose = (days: number) => task(day(days).set({ hour: 20 }).toUTC().toISO()!);
    const [cells] = await record([dose(1), dose(3)], [day(1).toISODate()!, day(5).toISODate()!]);
    expect(cells!.slice(1, 6)).toEqual(['', 'X', '', '', '']);
  });

  // The hold begins on January 2 at 9 AM. The dose on the evening of January 1 came before it and
  // counts as missed; those of January 2 and 3 fall into it.
  it('says of doses that nobody gave during a hold that they were withheld', async () => {
    const held = { ...lisinopril, statusId: 'hold', heldAt: at('2026-01-02T09:00') };
    const tasks = ['01', '02', '03'].map((day) => task(at(`2026-01-${day}T20:00`)));
    const records = { medicationTasks: tasks, medications: [held], medicationSchedules: [daily] };
    const [cells] = (await printed('mar', records, ['2026-01-01', '2026-01-03'])).filter(([one]) => /PM/.test(one!));
    expect(cells!.slice(1, 4)).toEqual(['M', 'H', 'H']);
  });

  // Ten tablets of 5 mg are 50 mg, which the prescribed 5 mg doesn't explain, so that dose is
  // listed. One tablet on the next day is just what is prescribed and must not appear.
  it('lists what was given if the prescription says something else by now', async () => {
    const given = (day: string, amount: string) => ({
      ...task(at(`2026-01-${day}T20:00`), 'pass'),
      amounts: [{ amountTypeId: 'qty', amount, strength: '5 mg' }],
    });
    const tasks = [given('01', '10'), given('02', '1')];
    const records = { medicationTasks: tasks, medications: [lisinopril], medicationSchedules: [daily] };
    const rows = await printed('mar', records, ['2026-01-01', '2026-01-02']);
    // Two rows are skipped, the caption and the column headings.
    const listed = rows.slice(rows.findIndex(([first]) => first === 'Given at Another Time or Amount') + 2);
    expect(listed.filter(([first]) => first!.startsWith('Jan')).map((cells) => cells[4])).toEqual(['50\u00a0mg']);
  });

  // Sorts five doses into two lists. The range allows 5 to 10 mg: two tablets fit, one tablet is
  // within it but came two hours late, and three make 15 mg. For readings, 250 asks for 10 mg,
  // which two tablets are. The other reading is now 150 and asks for 5 mg, so four tablets, or 20
  // mg, no longer match.
  it('lists amounts by range or reading apart from those that nobody prescribed', async () => {
    // Makes one rule: if the level compares to the value in this way, give that dose. The two
    // rules below meet at 200, which belongs to the lower dose.
    const level = (operator: string, value: number, dose: string) => ({
      conditions: [{ field: 'level', operator, value }],
      action: { type: 'give', dose: { value: dose } },
    });
    const byLevel = { type: 'bs', rules: [level('>', 200, '10'), level('<=', 200, '5')] };
    const schedules = [
      { ...daily, id: 'range', dose: { min: '5', max: '10' } },
      { ...daily, id: 'reading', dose: byLevel },
    ];
    // A late dose keeps 8 PM as its scheduled time and gets 10 PM as the time it was performed, so
    // only the difference between them sets it apart.
    const given = (id: string, medicationScheduleId: string, amount: string, late = false) => ({
      ...task(at('2026-01-01T20:00'), 'pass', 'dw', late ? { performedAt: at('2026-01-01T22:00') } : {}),
      id,
      medicationScheduleId,
      amounts: [{ amountTypeId: 'qty', amount, strength: '5 mg' }],
    });
    const tasks = [
      given('fits', 'range', '2'),
      given('late', 'range', '1', true),
      given('too much', 'range', '3'),
      given('high', 'reading', '2'),
      // the reading was corrected since
      given('corrected', 'reading', '4'),
    ];
    const reading = (medicationTaskId: string, value: number) => ({ medicationTaskId, level: value });
    const logs = [reading('high', 250), reading('corrected', 150)];
    const records = {
      medicationTasks: tasks,
      medications: [lisinopril],
      medicationSchedules: schedules,
      bloodSugarLogs: logs,
    };
    const rows = await printed('mar', records, ['2026-01-01', '2026-01-01']);
    // Takes the amounts from one list only: it starts after the caption and headings and ends at
    // the first row that doesn't begin with a January date. Some other row has to follow the list,
    // or its end isn't found and the result is empty.
    const below = (caption: string) => {
      const start = rows.findIndex(([first]) => first === caption) + 2;
      const length = rows.slice(start).findIndex(([first]) => !first!.startsWith('Jan'));
      return rows.slice(start, start + length).map((cells) => cells[4]!.replaceAll('\u00a0', ' '));
    };
    expect(below('Given at Another Time or Amount')).toEqual(['5 mg', '15 mg', '20 mg']);
    expect(below('Amounts Given by Range or Reading')).toEqual(['10 mg', '10 mg']);
  });

  // One tablet of 5 mg was taken out, and half of one was refused: 0.5 times 5 mg gives 2.5 mg of
  // 5 mg. The amounts of the task are the whole dose, those in the omission just the part not
  // taken.
  it('says how much of a dose was refused after the rest was swallowed', async () => {
    const half = [{ amountTypeId: 'qty', amount: '0.5', strength: '5 mg' }];
    const omission = { omittedMedication: { reasonId: 'refused', amounts: half } };
    const whole = [{ amountTypeId: 'qty', amount: '1', strength: '5 mg' }];
    const tasks = [{ ...task(at('2026-01-01T20:00'), 'passOmitted', 'dw', omission), amounts: whole }];
    const records = { medicationTasks: tasks, medications: [lisinopril], medicationSchedules: [daily] };
    const rows = await printed('mar', records, ['2026-01-01', '2026-01-01']);
    expect(rows.at(-1)![5]!.replaceAll('\u00a0', ' ')).toBe('2.5 mg of 5 mg');
  });

  // Both people with the initials DW act here, so they become DW1 and DW2, while PR needs no
  // number. In the tests above only one DW signs, and the plain initials suffice although the
  // other is on the staff too.
  it('tells states apart by letters, and people with the same initials by numbers', async () => {
    const held = { omittedMedication: { reasonId: 'held', amounts: [] } };
    const refused = { omittedMedication: { reasonId: 'refused', amounts: [] } };
    // The reason matters as well as the state: a dose left out because it was held reads H, one
    // refused after it was passed reads O. A past dose still in the state "created" reads M
    // without initials, even though its entries name a person.
    const cases: [string, string, object, string][] = [
      ['pass', 'dw', {}, 'G\nDW1'],
      ['pop', 'dw2', {}, 'P\nDW2'],
      ['omit', 'pr', held, 'H\nPR'],
      ['passOmitted', 'pr', refused, 'O\nPR'],
      ['created', 'pr', {}, 'M'],
    ];
    // Each case falls on its own day from January 1 to 5, so the cells stand in the order of the
    // cases.
    const tasks = cases.map(([state, by, more], index) => task(at(`2026-01-0${index + 1}T20:00`), state, by, more));
    const [cells] = await record(tasks, ['2026-01-01', '2026-01-05']);
    expect(cells!.slice(1, 6)).toEqual(cases.map(([, , , text]) => text));
  });
});

// The first check has a note of its own and two findings, which makes three rows, and the general
// note must not be repeated beside the findings. The second has neither and still gets a row, or
// it would look as if no check had taken place.
it('a body check has a row for each observation, with its own note', async () => {
  const observation = (bodyPartId: string, notes: string) => ({
    id: bodyPartId,
    bodyPlaneId: 'frontal',
    bodyPartId,
    bodyAbnormalityId: 'bruise',
    isNew: true,
    notes,
  });
  const check = (notes: string, observations: object[]) => ({ recordAt: at('2026-01-05T08:00'), notes, observations });
  const observations = [observation('chest', 'Red'), observation('head', 'Old')];
  const logs = [check('After the bath', observations), check('', [])];
  const rows = await printed('logs', { bodyCheckLogs: logs }, ['2026-01-05', '2026-01-05'], ['bodyCheck']);
  // Caption and headings are skipped, and so is the first cell of each row, which this test leaves
  // unchecked.
  expect(rows.slice(2).map((cells) => cells.slice(1))).toEqual([
    ['General notes', 'N/A', 'N/A', 'After the bath'],
    ['Bruise', 'Chest', 'Yes', 'Red'],
    ['Bruise', 'Head', 'Yes', 'Old'],
    ['No Issues', 'N/A', 'N/A', ''],
  ]);
});

// Today's task is scheduled for midnight, a moment that has already passed, yet it can be done
// until the day ends. The last task is due at 11:59 PM yesterday, at a set time, and is missed as
// soon as that is over.
it('a care task of a whole day is missed only once the day is over', async () => {
  const today = ft.createDate();
  const task = (scheduledFor: DateTime, typeId: string) => ({
    carePlanItemId: 'i',
    currentState: 'scheduled',
    scheduledFor: scheduledFor.toUTC().toISO(),
    carePlanItemSchedule: { typeId },
  });
  const careTasks = [
    task(today.minus({ days: 1 }), 'allday'),
    task(today, 'allday'),
    task(today.minus({ minutes: 1 }), 'time'),
  ];
  const records = { carePlanItems: [{ id: 'i', name: 'Walk' }], careTasks };
  const days: [string, string] = [today.minus({ days: 1 }).toISODate()!, today.toISODate()!];
  const rows = await printed('car', records, days);
  expect(rows.slice(2).map(([state]) => state)).toEqual(['Missed', 'Scheduled', 'Missed']);
});

// A log that is absent differs from one that is null. The second task has a null shower log and a
// meal, so the meal is printed. The third is completed, and its item calls for a shower log, but
// the field is missing altogether, which is printed as not permitted. The fourth isn't completed,
// so its log stays out.
it('a completed care task is printed with what was recorded for it, or that this is not permitted', async () => {
  // The hour is written after a zero, so it has to be a single digit.
  const task = (hour: number, more: object) => ({
    carePlanItemId: 'i',
    currentState: 'completed',
    scheduledFor: at(`2026-01-05T0${hour}:00`),
    ...more,
  });
  // The amount of 0 must not be printed as such: the refusal takes its place.
  const refused = { mealTypeId: 'dinner', refused: true, amount: 0, notes: 'Felt sick' };
  const records = {
    carePlanItems: [{ id: 'i', name: 'Shower', logDependency: 'shower' }],
    careTasks: [
      task(1, { showerLog: { wasGiven: false } }),
      task(2, { showerLog: null, foodLog: refused }),
      task(3, {}),
      task(4, { showerLog: { wasGiven: true }, currentState: 'scheduled' }),
    ],
  };
  const rows = await printed('car', records, ['2026-01-05', '2026-01-05']);
  const meal = 'Meal Type: Dinner, Amount: Refused\nFelt sick';
  expect(rows.slice(2).map((cells) => cells[3])).toEqual(['Was Given: No', meal, 'not permitted', '']);
});

// Three months ahead and without any tasks, the grid can only come from the schedule. A dose every
// second day from the first leaves days one and three blank to be filled in and crosses out days
// two and four.
it('the sheet to fill in follows the prescriptions, not the planned doses', async () => {
  const far = ft.createDate().plus({ months: 3 }).startOf('month');
  const days: [string, string] = [far.toISODate()!, far.plus({ days: 3 }).toISODate()!];
  const everyOther = {
    ...daily,
    frequencyTypeId: 'interval',
    dayInterval: 2,
    dtstart: far.toISO()!,
    times: [{ time: '08:00' }],
  };
  const rows = await printed('manualMedSheet', { medications: [lisinopril], medicationSchedules: [everyOther] }, days);
  const [cells] = rows.filter(([first]) => first!.startsWith('8:00 AM'));
  // The texts are trimmed because only the difference between a blank cell and a marked one
  // matters here.
  expect(cells!.slice(1, 5).map((text) => text.trim())).toEqual(['', 'X', '', 'X']);

  // what was given already can't be given again
  const given = {
    id: 't',
    medicationId: 'm',
    medicationScheduleId: 's',
    currentState: 'pass',
    amounts: [],
    scheduledFor: far.set({ hour: 8 }).toUTC().toISO()!,
    mars: [{ state: 'pass', performedBy: 'dw', performedAt: far.toISO()! }],
  };
  // A single given dose joins the same schedule. Its cell shows who gave it, and the other three
  // must stay as they were.
  const half = { medications: [lisinopril], medicationSchedules: [everyOther], medicationTasks: [given] };
  const [marked] = (await printed('manualMedSheet', half, days)).filter(([first]) => first!.startsWith('8:00 AM'));
  expect(marked!.slice(1, 5).map((text) => text.trim())).toEqual(['G\nDW', 'X', '', 'X']);

  // a change that is planned for the third day
  const next = { ...lisinopril, id: 'next', version: 2, createdAt: ft.createDate().toISO() };
  // The new version exists since today, but its schedule begins on the third day. Until then the
  // old 8 AM dose has to stay open, so the change follows the start of the schedule and not the
  // creation of the version. The new version's row at 9 PM comes first.
  const times = [{ time: '21:00' }];
  const changed = { ...daily, id: 'later', medicationId: 'next', times, dtstart: far.plus({ days: 2 }).toISO()! };
  const before = { ...everyOther, frequencyTypeId: 'daily' };
  const records = { medications: [lisinopril, next], medicationSchedules: [before, changed] };
  const both = (await printed('manualMedSheet', records, days)).filter(([first]) => /^\d+:00/.test(first!));
  expect(both.map(([, ...days]) => days.slice(0, 4).map((text) => text.trim()))).toEqual([
    ['X', 'X', '', ''],
    ['', '', 'X', 'X'],
  ]);
});

describe('the sheet to fill in', () => {
  const today = ft.createDate();
  // Everything here is relative to today, because the sheet depends on what has passed already.
  // The time is read on the facility's clock before it is turned into UTC.
  const moment = (days: number, time: string) => ft.parseTime(time, today.plus({ days })).toUTC().toISO()!;
  const dayOf = (days: number) => today.plus({ days }).toISODate()!;
  // The schedule's id is the medication's with an "s" appended, and `task` below builds the same
  // id. Both must change together, or tasks would point to schedules that don't exist.
  const once = (id: string, time: string, days = -9) => ({
    ...daily,
    id: `${id}s`,
    medicationId: id,
    times: [{ time }],
    dtstart: moment(days, '00:00'),
  });
  const task = (medicationId: string, scheduledFor: string, currentState = 'created') => ({
    id: scheduledFor,
    medicationId,
    medicationScheduleId: `${medicationId}s`,
    scheduledFor,
    currentState,
    amounts: [],
    mars: currentState === 'pass' ? [{ state: 'pass', performedBy: 'dw', performedAt: scheduledFor }] : [],
  });

  // The time moved today from 2:28 PM to 11:58 PM, after today's dose was given. Today is
  // therefore crossed out in the new row, or the resident would get a second dose. Yesterday has
  // no task at the old time, as during an absence, and is crossed out too. Tomorrow is open
  // through its task, the day after through the schedule alone.
  it('asks for no dose again that was given before its time changed, nor for those of an absence', async () => {
    const next = { ...lisinopril, id: 'next', version: 2, createdAt: moment(0, '00:01') };
    const schedules = [once('m', '14:28'), { ...once('next', '23:58', 0), dtstart: moment(0, '00:01') }];
    const tasks = [
      task('m', moment(-2, '14:28'), 'pass'),
      task('m', moment(0, '14:28'), 'pass'),
      task('next', moment(1, '23:58')),
    ];
    const records = { medications: [lisinopril, next], medicationSchedules: schedules, medicationTasks: tasks };
    const rows = (await printed('manualMedSheet', records, [dayOf(-2), dayOf(2)])).filter(([one]) => /PM/.test(one!));
    expect(rows.map((cells) => cells.slice(1, 6).map((text) => text.trim()))).toEqual([
      ['X', 'X', 'X', '', ''],
      ['G\nDW', 'X', 'G\nDW', 'X', 'X'],
    ]);
  });

  it('has the rules of a dose that follows from a reading, once for all its times', async () => {
    const rule = (conditions: object[], action: object) => ({ conditions, action });
    // The order counts: a level of 90 meets the first rule and holds the dose. The second has no
    // conditions, so it takes every other level and is printed as "Otherwise".
    const rules = [
      rule([{ field: 'level', operator: '<', value: 100 }], { type: 'hold' }),
      rule([], { type: 'give', dose: { value: '5' } }),
    ];
    const schedule = { ...once('m', '08:00'), times: [{ time: '08:00' }, { time: '20:00' }] };
    const records = {
      medications: [{ ...lisinopril, isCrush: true, foodRequirementId: 'with' }],
      medicationSchedules: [{ ...schedule, dose: { type: 'bs', rules } }],
    };
    const content = await contentOf('manualMedSheet', records, [dayOf(1), dayOf(2)]);
    const lines = linesOf(content);
    expect(lines).toContain('Lisinopril  5 mg [Crush] [With Meal]');
    // The rules are the same for both times and stand above the grid once, with the times in
    // front. The rows of the grid only refer to them.
    expect(lines.filter((line) => line.includes('By Blood Sugar'))).toEqual([
      '8:00 AM, 8:00 PM By Blood Sugar. The first line that applies counts:\nHold if Level < 100\nOtherwise 5 mg (1 x 5 mg)',
    ]);
    const cells = rowsOf(content).flatMap(([first]) => (/M\n/.test(first!) ? first! : []));
    expect(cells).toEqual(['8:00 AM\nBy Blood Sugar, see above', '8:00 PM\nBy Blood Sugar, see above']);
  });

  // Held, held later, ending and replaced medications are on one sheet that starts three days ago.
  // Holds are printed even if they begin or end after today. Only the 5 mg of the newer version
  // may appear, although the 10 mg version was in force when the sheet begins.
  it('has what may be given as needed from now on, its holds, and all doses that count for the maximum', async () => {
    // The batch id equals the id, so each is a medication of its own. The replaced one overrides
    // this: its second version keeps the batch of the first.
    const asNeeded = (id: string, more: object = {}) => ({
      ...lisinopril,
      id,
      batchId: id,
      isPrn: true,
      brandName: id,
      dose: { value: '5' },
      doseMeasurementId: 'mg',
      createdAt: moment(-30, '08:00'),
      ...more,
    });
    const old = asNeeded('Replaced', { dose: { value: '10' } });
    const medications = [
      asNeeded('Held', { statusId: 'hold', heldAt: moment(-1, '08:00'), holdTill: moment(9, '08:00') }),
      asNeeded('Held later', { heldAt: moment(2, '06:00') }),
      asNeeded('Ending', { discontinuedAt: moment(1, '08:00') }),
      { ...old, version: 2, id: 'new', dose: { value: '5' }, createdAt: moment(-1, '08:00') },
      old,
    ];
    const lines = async (all: object[], from: number, prns: object[] = []) =>
      linesOf(
        await contentOf('manualMedSheet', { medications: all, prns }, [dayOf(from), dayOf(5)], ['prnManualMeds']),
      );
    const day = (days: number) => today.plus({ days }).toFormat('MMM d');
    const soon = await lines(medications, -3);
    expect(soon.filter((line) => line.startsWith('ON HOLD'))).toEqual([
      `ON HOLD from ${day(-1)} at 8:00 AM until ${day(9)} at 8:00 AM`,
      `ON HOLD from ${day(2)} at 6:00 AM`,
    ]);
    // Four entries remain of five, all with 5 mg. The old version with 10 mg would show up here as
    // a "10" or as a fifth entry.
    expect(soon.filter((line) => /^\d+ mg as needed/.test(line)).map((line) => line.split(' ')[0])).toEqual(
      Array(4).fill('5'),
    );
    // This sheet starts on the day after the medication ends.
    expect((await lines(medications, 2)).join()).not.toContain('Ending');

    const given = (hoursAgo: number) => ({
      medicationId: 'm',
      givenAt: ft.createDateTime().minus({ hours: hoursAgo }).toUTC().toISO()!,
      amounts: [{ amountTypeId: 'qty', amount: '1', strength: '5 mg' }],
    });
    // The maximum is 15 mg in 24 hours. Of doses given 30, 20, 10 and 1 hours ago, the last three
    // count for it. If all are older, as with 50 and 30 hours, one is still listed.
    const limited = [asNeeded('m', { maxDose: '15', maxDosePeriodHours: 24 })];
    const counted = async (...hours: number[]) =>
      (await lines(limited, 0, hours.map(given))).join('\n').match(/M: 5 mg/g)?.length;
    expect(await counted(30, 20, 10, 1)).toBe(3);
    expect(await counted(50, 30)).toBe(1);
  });

  // The package in use has tablets of 2.5 mg, so the present dose of 5 mg takes two. The version
  // that begins on the fifth day is counted in its own tablets of 10 mg, one for each dose.
  it('counts in the tablets of each version', async () => {
    const next = { ...lisinopril, id: 'next', version: 2, strength: '10', createdAt: moment(-1, '08:00') };
    const item = { id: 'i', medicationBatchId: 'b', itemNumber: 1, isCurrent: true, strength: '2.5 mg' };
    const schedules = [once('m', '08:00'), { ...once('next', '08:00', 5), dose: { value: '10' } }];
    const records = { medications: [lisinopril, next], medicationSchedules: schedules };
    const days: [string, string] = [dayOf(3), dayOf(6)];
    const rows = await printed('manualMedSheet', { ...records, medicationInventoryItems: [item] }, days);
    const doses = rows.flatMap(([first]) => /AM\n(.+)/.exec(first!.replaceAll('\u00a0', ' '))?.[1] ?? []);
    expect(doses).toEqual(['10 mg (1 x 10 mg)', '5 mg (2 x 2.5 mg)']);

    // The package marked as current was emptied two days ago, so the unopened one with 5 mg
    // counts: one tablet instead of two.
    const stock = [
      { ...item, emptyOn: moment(-2, '08:00') },
      { ...item, id: 'full', itemNumber: 2, isCurrent: false, strength: '5 mg' },
    ];
    const instructed = { ...lisinopril, instructions: 'Half a tablet' };
    const [[first] = []] = (
      await printed('manualMedSheet', { ...records, medicationInventoryItems: stock }, [dayOf(1), dayOf(2)])
    ).filter(([cell]) => cell!.startsWith('8:00 AM'));
    expect(first!.replaceAll('\u00a0', ' ')).toBe('8:00 AM\n5 mg (1 x 5 mg)');

    // "Half a tablet" was written for tablets of 5 mg. With packages of 2.5 mg at hand it would
    // mean half the dose, so the strength it refers to is printed with it.
    const other = { medications: [instructed], medicationSchedules: schedules, medicationInventoryItems: [item] };
    expect(linesOf(await contentOf('manualMedSheet', other, [dayOf(1), dayOf(2)]))).toContain(
      'With packages of 5 mg: Half a tablet',
    );
  });
});

describe('a planned change', () => {
  const today = ft.createDate();
  const inDays = (days: number, hour = 8) => today.plus({ days }).set({ hour }).toUTC().toISO()!;
  const dayName = (days: number) => today.plus({ days }).toFormat('MMM d');
  const morning = { ...daily, times: [{ time: '08:00' }], dtstart: inDays(-9) };
  const next = { ...lisinopril, id: 'next', version: 2, strength: '10', createdAt: inDays(-1) };
  const later = { ...morning, id: 'later', medicationId: 'next', dose: { value: '10' }, dtstart: inDays(6) };
  const days: [string, string] = [today.minus({ days: 3 }).toISODate()!, today.toISODate()!];
  // Prints the same records as three different reports. The results keep the order of the ids:
  // medication list, central storage, narcotic count.
  const lists = (records: Record<string, any[]>) =>
    Promise.all(['medicationList', 'centrallyStored', 'narcoticCount'].map((id) => printed(id, records, days)));
  const item = {
    id: 'i',
    medicationBatchId: 'b',
    itemNumber: 1,
    amount: '30',
    amountTypeId: 'qty',
    createdAt: inDays(-9),
  };
  const count = { medicationBatchId: 'b', medicationInventoryItemId: 'i', countedAt: inDays(-1), countedBy: 'dw' };
  // The package has 2.5 mg while the prescriptions say 5 and 10, so a test can tell which of them
  // a report prints.
  const stock = { medicationInventoryItems: [{ ...item, strength: '2.5' }], medicationInventoryItemCounts: [count] };
  const seen = (text: string | undefined) => text?.replaceAll('\u00a0', ' ');

  // The change begins in six days, so the present dose ends on the fifth and both are printed with
  // their days. The strength of the prescription stays 5 mg in the list, while storage and count
  // show the 2.5 mg of the package.
  it("doesn't stand on paper as today's dose, and packages have their own strength", async () => {
    const records = { medications: [lisinopril, next], medicationSchedules: [morning, later], ...stock };
    const [list, stored, counted] = await lists(records);
    const doses = `5 mg daily at 8:00 AM until ${dayName(5)}\nfrom ${dayName(6)}: 10 mg daily at 8:00 AM`;
    expect(list![2]!.slice(0, 3).map(seen)).toEqual(['Lisinopril', '5 mg', doses]);
    expect(seen(stored![0]![0])).toBe(`Lisinopril\n${doses}`);
    expect(seen(stored![2]![1])).toBe('2.5 mg');
    expect(seen(counted![0]![0])).toMatch(/^Lisinopril {2}2\.5 mg\n/);
  });

  // Only the version that starts in six days is left, so nothing is taken today. The second check
  // on the caption is needed: if it were missing, its index would be -1 and the comparison would
  // pass anyway.
  it('of a stopped medication stands apart from what is taken', async () => {
    const records = { medications: [next], medicationSchedules: [later], ...stock };
    const [list] = await lists(records);
    const captions = list!.map(([first]) => first);
    expect(captions.indexOf('Lisinopril')).toBeGreaterThan(captions.indexOf('Beginning Later'));
    expect(captions).toContain('Beginning Later');
    expect(seen(list!.at(-1)![2])).toBe(`Not taken today\nfrom ${dayName(6)}: 10 mg daily at 8:00 AM`);
  });

  // Two ways to recognize a medication that is taken already although its schedule starts later:
  // the start is tomorrow, or `givenElsewhere` is set, if only to an empty list, and the start may
  // be six days off. Both read "No dose due today" instead of "Not taken today".
  it.each([
    ['on the day of an admission', 1, null],
    ['after a move', 6, []],
  ])('is none %s: the resident takes the medication already', async (_, days, givenElsewhere) => {
    const medication = { ...lisinopril, givenElsewhere };
    const begins = { ...morning, dtstart: today.plus({ days }).toUTC().toISO()! };
    const [list] = await lists({ medications: [medication], medicationSchedules: [begins] });
    expect(list!.map(([first]) => first)).not.toContain('Beginning Later');
    expect(seen(list![2]![2])).toBe(`No dose due today\nfrom ${dayName(days)}: 5 mg daily at 8:00 AM`);
  });
});

// The count of January 1 is before the range and isn't printed, but the first printed one builds
// on it: 40 less 2 scheduled and 1 as needed is 37. By the next count one more was given and one
// set aside, so 35 are expected. The witness found 0, which is a real result and makes 35 fewer,
// not a missing one.
it('a narcotic count shows what was given since the one before, and a witness who found nothing', async () => {
  const item = { id: 'i', medicationBatchId: 'b', itemNumber: 1, isCurrent: true, amount: '60', amountTypeId: 'qty' };
  const count = (countedAt: string, countedQuantity: number, witnessedQuantity: number | null, more = {}) => ({
    id: countedAt,
    medicationId: 'm',
    medicationBatchId: 'b',
    medicationInventoryItemId: 'i',
    countedAt,
    countedBy: 'dw',
    countedQuantity,
    witnessedBy: 'pr',
    witnessedQuantity,
    resolvedQuantity: null,
    ...more,
  });
  const taken = (createdAt: string, amount: string) => ({
    createdAt,
    amount,
    strength: '5',
    amountTypeId: 'qty',
    medicationInventoryItemId: 'i',
  });
  const rows = await printed(
    'narcoticCount',
    {
      medications: [lisinopril],
      medicationInventoryItems: [item],
      medicationInventoryItemCounts: [
        count(at('2026-01-01T08:00'), 40, 40),
        // one was given before the witness came
        count(at('2026-01-05T08:00'), 37, 36, { expectedQuantity: 36, witnessedAt: at('2026-01-05T09:30') }),
        count(at('2026-01-05T20:00'), 30, 0),
        count(at('2026-01-06T08:00'), 30, null),
      ],
      medicationTaskAmounts: [
        taken(at('2025-12-01'), '20'),
        taken(at('2026-01-03'), '2'),
        taken(at('2026-01-05T09:00'), '1'),
      ],
      prnAmounts: [taken(at('2026-01-04'), '1')],
      medicationDestructionItems: [taken(at('2026-01-05T10:00'), '1')],
      medicationInventoryMovements: [],
    },
    ['2026-01-05', '2026-01-06'],
  );
  // Rows with a second cell are counts, reduced to the given amounts and the quantities found. The
  // others are remarks below a count, with their text in the first cell. In the last count nobody
  // witnessed, so the 30 counted are compared to 35, which the disputed count before it has left
  // unchanged.
  expect(
    rows.slice(2).map((cells) => (cells.length > 1 && cells[1] ? [...cells.slice(1, 4), ...cells.slice(6)] : cells[0])),
  ).toEqual([
    ['2', '1', '3', '37', '36'],
    ['1', '0', '1', '30', '0'],
    'Set Aside for Destruction: 1',
    '35 fewer than expected',
    expect.stringContaining('Discrepancy'),
    ['0', '0', '0', '30', ''],
    '5 fewer than expected',
  ]);
});

// Both items have the same status, person and time. Only the status of the destruction itself
// decides under which caption they stand.
it('what waits for its witness is not destroyed yet', async () => {
  const item = (name: string, status: string) => ({
    status: 'to-be-destroyed',
    createdAt: at('2026-01-05'),
    medicationDetails: { nameOrDescription: name },
    medicationDestruction: { status, performedBy: 'dw', performedAt: at('2026-01-05T21:30') },
  });
  const items = [item('Waiting', 'waiting-for-witness'), item('Gone', 'destroyed')];
  const rows = await printed('destructions', { medicationDestructionItems: items }, ['2026-01-05', '2026-01-05']);
  const below = (caption: string) => rows[rows.findIndex(([first]) => first === caption) + 2]!;
  expect(below('Waiting for Witness')[0]).toContain('Waiting');
  expect(below('Destroyed Medications')[0]).toContain('Gone');
  // an evening in the facility is the next day in UTC
  expect(below('Destroyed Medications')[6]).toBe('Dana Whitlock\nJan 5, 2026 at 9:30\u00a0PM');
});

// One resident with an appointment and eight without any records, each from a different kind of
// report, so all eight kinds must be recognized as empty even though they print headings. The
// shared page names their owners in the order of the sheets.
it('residents without records share one page that names them', async () => {
  const days = ['2026-01-05', '2026-01-06'] as [string, string];
  const sheetOf = async (owner: string, id: string, records = {}) => ({
    owner,
    content: await contentOf(id, records, days),
  });
  const visit = { appointments: [{ title: 'Eye doctor', startAt: at('2026-01-05T14:00') }] };
  const content = await contentOf('events', visit, days, ['appointments']);
  const empty = ['events', 'logs', 'mar', 'prn', 'car', 'narcoticCount', 'destructions', 'centrallyStored'];
  const sheets = [{ owner: 'Harold', content }, ...(await Promise.all(empty.map((id) => sheetOf(`No ${id}`, id))))];
  const printed = withoutEmpty(sheets, []);
  expect(printed.map(({ owner }) => owner)).toEqual(['Harold', '8 residents']);
  expect(JSON.stringify(printed[1])).toContain(JSON.stringify(empty.map((id) => `No ${id}`)));
  // who was chosen alone gets a page that says so
  expect(withoutEmpty(sheets.slice(0, 2), [])).toEqual(sheets.slice(0, 2));
});
