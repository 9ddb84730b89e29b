/*
 * Drives a resident's notebook in browser pages and checks what the server stored through
 * `manager`, which queries it directly. A table of log types is turned into one test per entry,
 * all running the same steps: record, correct, delete. The tests after it cover two people editing
 * at once, devices in other time zones, notes, outings recorded step by step, behaviors, and the
 * choice of log types. Requests to `/test/delay` and `/test/refuse` make the server slow or
 * unwilling beforehand, so they have to come before the tap they are meant for.
 */
import { expect, type Page } from '@playwright/test';
import type { Client } from '../server/test/client.ts';
import { dayIn, expectAccessible, fieldOf, fill, modalOf, open, overview, phone, press, test } from './app.ts';

/** The notebook of a resident whose behaviors are watched, and who has logs of most types. */
async function notebookOf(manager: Client) {
  // Takes the resident of whichever behavior the server lists first. Without a behavior in the
  // data, the destructuring throws and the test ends here.
  const { residentId } = (await manager.find('behaviors')).data[0];
  return { residentId: residentId as string, url: `/residents/${residentId}/notebook` };
}

/**
 * Several fields can share a label, so `at` picks one of them, counted from 0. Option names match
 * as substrings: 'Small' would also fit a longer name that contains it, and `first()` then takes
 * the one listed first.
 */
async function choose(page: Page, label: string, option: string, at = 0) {
  await page.getByRole('combobox', { name: label }).nth(at).click();
  await page.getByRole('option', { name: option }).first().click();
}

/**
 * `page` ends the address below the notebook, and `service` names both what is queried and what is
 * delayed. `answer` fills in only what is special to the type, since the shared test writes the
 * notes. `saved` is a subset of the stored log and is compared twice, so it also shows that
 * correcting the notes leaves the other values alone.
 */
interface Type {
  page: string;
  service: string;
  answer: (page: Page) => Promise<unknown>;
  saved: object;
}
/**
 * The keys are part of the interface's wording: 'Oxygen' is looked up as 'Record Oxygen' and
 * 'Update Oxygen'. A new entry gets its test from the loop below, with no other change.
 */
const TYPES: Record<string, Type> = {
  'Blood Pressure': {
    page: 'blood-pressure',
    service: 'blood-pressure-logs',
    // Typed as text, expected as numbers: '120' has to be stored as 120.
    answer: (page) => fill(page, { Systolic: '120', Diastolic: '80', Pulse: '70' }),
    saved: { systolic: 120, diastolic: 80, pulse: 70 },
  },
  'Blood Sugar': {
    page: 'blood-sugar',
    service: 'blood-sugar-logs',
    answer: (page) => fill(page, { Level: '95.5' }),
    saved: { level: 95.5 },
  },
  Oxygen: {
    page: 'oxygen',
    service: 'oxygen-logs',
    answer: (page) => fill(page, { Level: '89', Pulse: '70' }),
    saved: { level: 89, pulse: 70 },
  },
  Temperature: {
    page: 'temperature',
    service: 'temperature-logs',
    // The unit isn't chosen here, yet the stored log must have one: fahrenheit, as lbs for a
    // weight.
    answer: (page) => fill(page, { Temperature: '98.6' }),
    saved: { temperature: 98.6, temperatureUnit: 'fahrenheit' },
  },
  Weight: {
    page: 'weight',
    service: 'weight-logs',
    answer: (page) => fill(page, { Weight: '150.5' }),
    saved: { weight: 150.5, weightUnitId: 'lbs' },
  },
  Water: {
    page: 'water',
    service: 'water-logs',
    // A refusal is the whole answer. No amount is entered, and 0 is expected rather than a missing
    // value.
    answer: (page) => page.getByLabel('Refused Water').check(),
    saved: { refused: true, amount: 0 },
  },
  Food: {
    page: 'food',
    service: 'food-logs',
    // Nothing touches a refusal here, so the log must say `refused: false` by itself.
    answer: async (page) => {
      await choose(page, 'Meal Type', 'Lunch');
      await fill(page, { Amount: '75' });
    },
    saved: { refused: false, mealTypeId: 'lunch', amount: 75 },
  },
  Mood: {
    page: 'mood',
    service: 'mood-logs',
    answer: (page) => choose(page, 'Mood', 'Happy'),
    saved: { mood: 'happy' },
  },
  Shower: { page: 'shower', service: 'shower-logs', answer: (page) => press(page, 'No'), saved: { wasGiven: false } },
  'Bowel Movement': {
    page: 'bowel-movements',
    service: 'bm-logs',
    answer: async (page) => {
      await choose(page, 'Size', 'Small');
      await choose(page, 'Texture', 'Soft');
    },
    saved: { bmSizeId: 'sm', bmTextureId: 'soft' },
  },
  Position: {
    page: 'position',
    service: 'position-logs',
    answer: async (page) => {
      // Both ends of the move have the same two labels, so the index tells them apart: 0 fills the
      // "from" fields and 1 the "to" fields. The position is the same at both ends and only the
      // side differs, so sides that were swapped would show in `saved`.
      for (const [at, side] of ['Left', 'Right'].entries()) {
        await choose(page, 'Position', 'Lying', at);
        await choose(page, 'Side', side, at);
      }
    },
    saved: { fromPositionId: 'lie', fromSideId: 'left', toPositionId: 'lie', toSideId: 'right' },
  },
  Seizure: {
    page: 'seizure',
    service: 'seizure-logs',
    answer: async (page) => {
      // 1 minute and 5 seconds are stored as one padded text, '01:05'.
      await fill(page, { Minutes: '1', Seconds: '5' });
      await choose(page, 'Symptoms', 'Staring');
      await press(page, 'Done');
    },
    saved: { duration: '01:05' },
  },
  'Body Check': {
    page: 'body-checks',
    service: 'body-check-logs',
    answer: async (page) => {
      await press(page, 'Add Observation');
      await choose(page, 'Body Plane', 'Front Left');
      await choose(page, 'Body Part', 'Knee');
      await choose(page, 'Abnormality', 'Bruise');
      await choose(page, 'Severity', '1 - Minor');
      await fill(page, { Size: '0.5' });
      // An observation has notes of its own, which come before those of the log. This takes the
      // first field, and the shared test fills the last one, so neither overwrites the other.
      await page.getByLabel('Notes').first().fill('Yellow already');
    },
    saved: {},
  },
  Sleep: {
    page: 'sleep',
    service: 'sleep-logs',
    answer: (page) => press(page, 'Asleep'),
    saved: { sleepCheck: 'asleep', hoursAsleep: null },
  },
  Urine: {
    page: 'urine',
    service: 'urine-logs',
    answer: (page) => press(page, 'Did Not Urinate'),
    saved: { typeId: 'didNotUrinate', amount: null },
  },
  Behavior: {
    page: 'behaviors/logs',
    service: 'behavior-logs',
    answer: async (page) => {
      await choose(page, 'Behavior', 'Calling out');
      await fill(page, { Occurrences: '2' });
    },
    saved: { occurrences: 2 },
  },
};

// Runs while the file is loaded, so every entry becomes a separate test that can fail or be run
// alone.
for (const [name, { page: path, service, answer, saved }] of Object.entries(TYPES))
  test(`${name}: recorded, corrected and deleted on a phone, with late replies and double taps`, async ({
    browser,
    manager,
  }) => {
    const { residentId, url } = await notebookOf(manager);
    const page = await open(browser, { as: 'admin', viewport: phone, path: `${url}/${path}` });
    // Asks for both texts at once. A second log left behind by a double tap, or an old one still
    // there after the correction, comes back as an extra entry. Logs with other notes don't count.
    const logs = async () => (await manager.find(service, { residentId, notes: { $in: ['First', 'Second'] } })).data;
    await page.getByRole('button', { name: `Record ${name}` }).click();
    // Set once the page has loaded, so loading isn't slowed down. With a second between request
    // and reply, the second tap of a double click lands while the first is still unanswered.
    await page.request.post(`/test/delay?ms=1000&path=${service}`);

    const form = modalOf(page, `Record ${name}`);
    await expect(form).toBeVisible();
    await answer(page);
    await form.getByLabel('Notes').last().fill('First');
    await form.getByRole('button', { name: 'Record' }).dblclick();
    await expect(form).toHaveCount(0);
    // This query doesn't retry as `expect` on a locator does, so it has to wait until the form is
    // gone. Anything in `others` would be a log from the second tap.
    const [log, ...others] = await logs();
    expect(others).toEqual([]);
    expect(log).toMatchObject({ ...saved, notes: 'First', recordedBy: expect.any(String) });

    const row = page.locator('vrm-log-row', { hasText: 'First' });
    await row.getByRole('button', { name: /^More options for/ }).click();
    await page.getByRole('menuitem', { name: 'Edit' }).click();
    const correction = modalOf(page, `Update ${name}`);
    await correction.getByLabel('Notes').last().fill('Second');
    await correction.getByRole('button', { name: 'Update' }).dblclick();
    await expect(correction).toHaveCount(0);
    const [corrected, ...more] = await logs();
    expect(more).toEqual([]);
    // A correction changes the notes but neither the time of the log nor who recorded it, so both
    // are compared with the values read before.
    expect(corrected).toMatchObject({ ...saved, notes: 'Second', recordAt: log.recordAt, recordedBy: log.recordedBy });

    // A locator is evaluated anew at each use, and `row` looks for 'First', which the correction
    // has replaced. The same row needs a new locator from here on.
    const changed = page.locator('vrm-log-row', { hasText: 'Second' });
    await changed.getByRole('button', { name: /^More options for/ }).click();
    await page.getByRole('menuitem', { name: 'Delete' }).click();
    await page.getByRole('button', { name: 'Yes' }).click();
    await expect(changed).toHaveCount(0);
    expect(await logs()).toEqual([]);
    await expectAccessible(page);
  });

test('two colleagues change an afternoon and a body check: both see the same, also after a reload', async ({
  browser,
  manager,
}) => {
  const { residentId, url } = await notebookOf(manager);
  const { data: activities } = await manager.find('activities', { type: 'activity', $sort: { name: 1 } });
  // The notebook's resident is left out, so the roles can't overlap: `others[0]` takes part from
  // the start, and `others[1]` is added later by the second colleague.
  const { data: others } = await manager.find('residents', { statusId: 'active', id: { $ne: residentId } });
  const startAt = new Date(Date.now() - 3_600_000).toISOString();
  const $actions = [{ createActivityResidents: { residentIds: [residentId, others[0].id] } }];
  // One log stands for one activity, and `batchId` is what the logs of the same afternoon share.
  // It starts with a single log, an hour ago, for two residents.
  const batch = { startAt, endAt: startAt, batchId: crypto.randomUUID(), activityId: activities[0].id };
  await manager.create('activity-logs', [batch], { $actions });

  const path = `${url}/activity-outings`;
  const pages = [
    await open(browser, { as: 'admin', path, viewport: phone }),
    await open(browser, { as: 'medications', path }),
  ] as const;
  // Both forms are open before either is saved, so both start from the same state and neither has
  // seen the other's change.
  for (const page of pages) {
    await page.getByRole('button', { name: `More options for ${activities[0].name}` }).click();
    await page.getByRole('menuitem', { name: 'Edit' }).click();
    await expect(modalOf(page, 'Update Activities/Outings')).toBeVisible();
  }
  // one adds an activity, the other a resident and a note
  const [mine, theirs] = pages;
  await mine.getByRole('button', { name: 'Select Activities' }).click();
  await mine.getByLabel(activities[1].name).check();
  const name = `${others[1].firstName} ${others[1].lastName}`;
  await theirs.getByRole('button', { name: 'Select Residents' }).click();
  await theirs.getByLabel(name).check();
  await theirs.getByRole('button', { name: 'Finish' }).click();
  await fill(theirs, { Notes: 'In the garden' });
  // `mine` saves first, then `theirs` from a form opened before that. If the second save wrote
  // back everything its form had been opened with, the added activity would be lost.
  for (const page of pages) {
    const form = modalOf(page, 'Update Activities/Outings');
    await form.getByRole('button', { name: 'Update', exact: true }).click();
    await expect(form).toHaveCount(0);
  }
  // The first round checks what reached the open pages by themselves, the second what the server
  // returns after a reload.
  for (const isReloaded of [false, true])
    for (const page of pages) {
      if (isReloaded) await page.reload();
      const rows = page.locator('vrm-log-row', { hasText: 'In the garden' });
      // Two activities make two rows, and both carry the note although it was typed once, by the
      // colleague who didn't add the activity.
      await expect(rows).toHaveCount(2);
      await rows.filter({ hasText: activities[1].name }).getByRole('button').first().click();
      const details = modalOf(page, 'Activity Details');
      // Two residents from the start and one added make three, also for the activity that was
      // added in the other form.
      await expect(details.locator('li')).toHaveCount(3);
      await expect(details).toContainText(name);
      await details.getByRole('button', { name: 'Close' }).click();
      await expect(details).toHaveCount(0);
    }
  await mine.getByRole('button', { name: `More options for ${activities[1].name}` }).click();
  await mine.getByRole('menuitem', { name: 'Delete' }).click();
  // Deleting a row removes the activity for everybody who took part, so the question has to name
  // all 3, not just the resident whose notebook is open.
  await expect(mine.getByRole('alertdialog')).toContainText('recorded for 3 residents');
  await press(mine, 'Yes');
  // Only one activity of the batch goes. The other one keeps its row, and the colleague's page
  // shows this without a reload.
  await expect(theirs.locator('vrm-log-row', { hasText: 'In the garden' })).toHaveCount(1);

  // a finding that one of them corrects is the same for the other
  const seen = {
    bodyPlaneId: 'back-left',
    bodyPartId: 'heel',
    bodyAbnormalityId: 'ulcer',
    severityLevelId: 4,
    isNew: true,
  };
  await manager.create('body-check-logs', {
    residentId,
    notes: 'Left heel',
    observations: [{ ...seen, notes: 'Open' }],
  });
  for (const page of pages) await page.goto(`${url}/body-checks`);
  // Found by the notes of the log, which stay the same while the severity changes, so the locator
  // holds before and after the correction.
  const check = (page: Page) => page.locator('vrm-log-row', { hasText: 'Left heel' });
  await check(mine)
    .getByRole('button', { name: /^More options/ })
    .click();
  await mine.getByRole('menuitem', { name: 'Edit' }).click();
  await choose(mine, 'Severity', '1 - Minor');
  await modalOf(mine, 'Update Body Check').getByRole('button', { name: 'Update', exact: true }).click();
  for (const page of [...pages, theirs]) await expect(check(page)).toContainText('Minor Ulcer');
  await theirs.reload();
  await expect(check(theirs)).toContainText('Minor Ulcer');
});

// One zone is ahead of Los Angeles and one behind it. The March meal, 06:30 UTC on the 9th, is at
// 15:30 on the 9th in Tokyo but at 20:30 on the 8th in Honolulu, and both devices must show 11:30
// PM on the 8th.
for (const timezoneId of ['Asia/Tokyo', 'Pacific/Honolulu'])
  test.describe(`on a device in ${timezoneId}`, () => {
    test.use({ timezoneId });
    test("a late meal belongs to the facility's day", async ({ browser, manager }) => {
      const { residentId, url } = await notebookOf(manager);
      // at 11:30 PM in Los Angeles, on the days on which the clocks change
      const meals = { '2026-03-08': '2026-03-09T06:30:00Z', '2026-11-01': '2026-11-02T07:30:00Z' };
      const page = await open(browser, { as: 'admin' });
      await expect(overview(page)).toBeVisible();
      // In the evening of March 8 the offset is already 7 hours, on November 1 already 8, so 06:30
      // and 07:30 UTC are both 11:30 PM. November 1 lasts 25 hours: it begins at 07:00 UTC, and a
      // day reckoned as 24 hours would end at 11 PM and miss the meal.
      for (const [day, recordAt] of Object.entries(meals)) {
        await manager.create('food-logs', { residentId, recordAt, mealTypeId: 'eveSnack', amount: 50, notes: day });
        // The same date as start and end means that one whole day, so the end date is included.
        const range = `?type=custom&startDate=${day}&endDate=${day}`;
        await page.goto(`${url}/food${range}`);
        await expect(page.locator('vrm-log-row')).toHaveCount(1);
        await expect(page.locator('vrm-log-row')).toContainText('11:30 PM');
        await page.goto(`${url}/logs${range}`);
        await expect(page.locator('vrm-log-type-card', { hasText: 'Food' })).toContainText(/1\s*Records|Records\s*1/);
        // The first ten characters of `recordAt` are its date in UTC, for example 2026-03-09 for
        // the meal of the 8th. That day must be empty, or the meal would be counted by the wrong
        // calendar.
        const next = `?type=custom&startDate=${recordAt.slice(0, 10)}&endDate=${recordAt.slice(0, 10)}`;
        await page.goto(`${url}/food${next}`);
        await expect(page.getByText('There are no food logs for the selected date range')).toBeVisible();
      }
    });
  });

test('a note stays until the server has it, and what is typed for the next one is kept', async ({
  browser,
  manager,
}) => {
  const { url } = await notebookOf(manager);
  const page = await open(browser, { as: 'admin', viewport: phone, path: `${url}/notes` });
  const field = page.getByRole('textbox', { name: 'Notes' });
  // The event's name contains brackets and spaces, so it has to be encoded to arrive as one
  // parameter.
  await page.request.post(`/test/refuse?event=${encodeURIComponent('[Shift Notes List Page] Create Shift Note')}`);
  await field.fill('Slept until nine');
  await press(page, 'Save note');
  await press(page, 'Ok');
  // The refused text is still in the field, so the next attempt needs no typing.
  await expect(field).toHaveValue('Slept until nine');
  // Without an event nothing is refused any more, and the next save goes through, only late.
  await page.request.post('/test/refuse');
  await page.request.post('/test/delay?ms=1500&path=shift-notes');
  await page.getByRole('button', { name: 'Save note' }).dblclick();
  // The delay of 1.5 seconds keeps this state on the page long enough to be seen, and to type the
  // next note meanwhile.
  await expect(page.getByRole('status').filter({ hasText: 'Slept until nine' })).toContainText('Saving...');
  await field.fill('Then');
  // Stops before the last word on purpose: it fits 'Slept until nine' as well as 'Slept until
  // ten', so it still finds the note after the edit. The count of one also rules out a second note
  // from the double tap.
  const note = page.locator('article', { hasText: 'Slept until' });
  await expect(note).toHaveCount(1);
  await expect(field).toHaveValue('Then');
  await expectAccessible(page);

  const option = async (name: string) => {
    await note.getByRole('button', { name: /^More options/ }).click();
    await page.getByRole('menuitem', { name }).click();
  };
  await option('Edit');
  const form = modalOf(page, 'Update Note');
  await form.getByLabel('Notes').fill('Slept until ten');
  await form.getByRole('button', { name: 'Update' }).dblclick();
  await expect(form).toHaveCount(0);
  await expect(note).toContainText('Slept until ten');
  await option('Delete');
  await press(page, 'No');
  await expect(note).toHaveCount(1);
  await option('Delete');
  await press(page, 'Yes');
  await expect(note).toHaveCount(0);
});

test('an afternoon is recorded step by step, and counts for everybody who took part', async ({ browser, manager }) => {
  const { residentId, url } = await notebookOf(manager);
  const picnic = await manager.create('activities', { name: 'Picnic', type: 'outing' });
  const page = await open(browser, { as: 'admin', viewport: phone, path: `${url}/logs` });
  const card = page.locator('vrm-log-type-card', { hasText: 'Activity / Outing' });
  await expect(card.locator('dd')).toHaveText('0');
  await expectAccessible(page);
  await card.getByRole('button', { name: 'Record' }).click();

  const form = modalOf(page, 'Record Activities/Outings');
  await form.getByRole('radio', { name: /^Outing/ }).check();
  await press(page, 'Next');
  for (const name of ['Farmers market', 'Picnic', 'Walk to the harbor']) await form.getByLabel(name).check();
  // Deleted after it was checked, while the form is open. The choice must not vanish silently: the
  // form names it and asks the user to uncheck it.
  await manager.remove('activities', picnic.id);
  await expect(form).toContainText('"Picnic" was deleted. Uncheck it.');
  // A plain click, because `uncheck()` would verify the state of the box afterwards, and this one
  // disappears as soon as it is cleared.
  await form.getByLabel('Picnic').click();
  await expect(form.getByLabel('Picnic')).toHaveCount(0);
  await expectAccessible(page);
  await press(page, 'Next');
  await page.getByRole('searchbox', { name: 'Search residents' }).fill('lind');
  await form.getByLabel('Harold Lindqvist').check();
  await expectAccessible(page);
  await press(page, 'Next');
  const yesterday = dayIn(-1);
  await fill(page, { 'Activity Start Date': dayIn(30), 'Activity Start Time': '14:00' });
  // Moves the focus out of the start fields before the message is looked for, with nothing
  // submitted yet.
  await fieldOf(page, 'Activity End Date').focus();
  await expect(form).toContainText("Date and time can't be in the future");
  await fill(page, {
    'Activity Start Date': yesterday,
    'Activity Start Time': '14:00',
    'Activity End Date': yesterday,
    'Activity End Time': '13:00',
  });
  // An end at 13:00 for a start at 14:00 on the same day is turned down on recording. The form
  // stays open with its values, so correcting the end time alone is enough below.
  await form.getByRole('button', { name: 'Record', exact: true }).click();
  await press(page, 'Ok');
  await expect(form).toContainText("The end can't be before the start");
  await fill(page, { 'Activity End Time': '16:00' });
  // Taken just before saving, so that the query further down leaves out activity logs that existed
  // earlier.
  const begun = new Date().toISOString();
  await page.request.post('/test/delay?ms=1000&path=activity-logs');
  await form.getByRole('button', { name: 'Record', exact: true }).dblclick();
  await expect(form).toHaveCount(0);
  // Two activities are left after 'Picnic' was unchecked, so the card counts 2: neither one for
  // each resident nor one for each tap.
  await expect(card.locator('dd')).toHaveText('2');

  const $eager = { activityResidents: true };
  const { data } = await manager.find('activity-logs', { createdAt: { $gte: begun }, $eager });
  const both = data.map((log: any) => [log.batchId, log.activityResidents.map((one: any) => one.residentId).length]);
  // Exactly two logs with the same batch and two residents each. A batch created by the second tap
  // would add entries. The notebook's resident was never picked in the form, yet has to be one of
  // the two.
  expect(both).toEqual([
    [data[0].batchId, 2],
    [data[0].batchId, 2],
  ]);
  expect(data[0].activityResidents.map((one: any) => one.residentId)).toContain(residentId);
});

test('behaviors: watched, archived, and deleted with their logs only by who says so', async ({ browser, manager }) => {
  const { url } = await notebookOf(manager);
  const page = await open(browser, { as: 'admin', path: `${url}/behaviors` });
  const striking = page.getByRole('listitem').filter({ hasText: 'Striking' });
  await expect(striking).toContainText('out of 5');
  await expectAccessible(page);
  // Hides the `choose` of this file inside this test: here it picks from the menu of the behavior,
  // not from a combobox.
  const choose = async (option: string) => {
    await striking.getByRole('button', { name: /^More/ }).click();
    await page.getByRole('menuitem', { name: option }).click();
  };
  await choose('Archive');
  await expect(striking).toHaveCount(0);
  await press(page, 'Filter');
  await page.getByLabel('Show Archived').check();
  await press(page, 'FILTER');
  await expect(striking).toContainText('Archived');
  await expect(page.getByRole('listitem').filter({ hasText: 'Calling out' })).toBeVisible();
  await choose('Delete');
  await press(page, 'Yes');
  // The first 'Yes' isn't enough for a behavior that has logs. Their number is shown, and a phrase
  // has to be typed before the second 'Yes' deletes anything.
  await expect(page.getByRole('alertdialog')).toContainText('There are 5 logs');
  await page.getByRole('alertdialog').getByRole('textbox').fill('DELETE ALL LOGS');
  await press(page, 'Yes');
  // Polls, because the tap returns before the server has necessarily finished deleting.
  await expect.poll(async () => (await manager.find('behaviors', { name: 'Striking' })).data).toEqual([]);
  await expect(striking).toHaveCount(0);
});

test('which types are offered is decided for each resident, by who may', async ({ browser, manager }) => {
  const { residentId, url } = await notebookOf(manager);
  // Clears the resident's types before either page is opened, so both start with nothing offered.
  for (const { id } of (await manager.find('resident-log-types', { residentId })).data)
    await manager.remove('resident-log-types', id);
  const colleague = await open(browser, { as: 'caregiver', viewport: phone, path: `${url}/logs` });
  const page = await open(browser, { as: 'admin', path: `${url}/logs` });
  for (const device of [colleague, page]) await expect(device.getByText('No logs added')).toBeVisible();
  // Comes after the wait for 'No logs added': on a page still loading, a count of zero would prove
  // nothing.
  await expect(colleague.getByRole('button', { name: 'Click here to add logs!' })).toHaveCount(0);
  await press(page, 'Click here to add logs!');
  const modal = modalOf(page, 'Manage Log Visibility');
  await modal.getByRole('switch', { name: 'Mood' }).click();
  await modal.getByRole('switch', { name: 'Weight' }).click();
  await expectAccessible(page);
  await press(page, 'Finish');
  // The list demands exactly these two cards in this order. The colleague's page has to show them
  // without a reload.
  for (const device of [page, colleague])
    await expect(device.locator('vrm-log-type-card')).toHaveText([/^\s*Mood/, /^\s*Weight/]);
});
