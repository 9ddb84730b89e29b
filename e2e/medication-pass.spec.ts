/*
 * Carries out medication passes in the browser, often on two devices at once, and compares what
 * they show with what the server holds. start signs a role in, openPass leads to the 8:00 PM doses
 * of one resident, and dose and button address a drug by its name. recorded then reads the stored
 * states, entries and amounts; it takes resident and day from the address of the page, so that
 * page has to be on a pass when it is called. Some tests change data through the manager client
 * while a page is open and expect the page to follow, others move the browser's clock past
 * midnight.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { DateTime } from 'luxon';
import type { Client } from '../server/test/client.ts';
import {
  button,
  dayIn,
  desktop,
  expectAccessible,
  fieldOf,
  fill,
  goOffline,
  modalOf,
  open,
  overview,
  phone,
  test,
  testSwitch,
  topOf,
} from './app.ts';

/** With the time if it isn't due within an hour: "Given at 7:05 AM". */
const GIVEN = /^Given( at .+)?$/;
/**
 * The heading identifies the item, so a drug that is merely mentioned in the text of another dose
 * does not match.
 */
const dose = (page: Page, name: string) =>
  page.getByRole('listitem').filter({ has: page.getByRole('heading', { name }) });

/** From the rounds of the day to the evening doses of one resident. */
async function openPass(page: Page, resident: string) {
  // Starts from a fresh load of the rounds, so it can be called again for the next resident from
  // wherever the page is. It returns once the heading stands, after which callers may rely on
  // page.url().
  await page.goto('/dashboard/medications');
  await page.getByRole('button', { name: '8:00 PM' }).click();
  await page.getByRole('link', { name: resident }).click();
  await expect(page.getByRole('heading', { level: 1, name: resident })).toBeVisible();
}

async function start(browser: Parameters<typeof open>[0], who: string, viewport = phone) {
  const page = await open(browser, { as: who, viewport });
  await expect(overview(page)).toBeVisible();
  return page;
}

/**
 * Gives a day such as 2024-01-05, the form that the date in the address has, so the two can be
 * compared as strings. The fixed zone keeps the result independent of the machine.
 */
const dayOf = (moment: Date) => moment.toLocaleDateString('en-CA', { timeZone: 'America/Los_Angeles' });

/** What the server holds of a resident's doses of today, with the entries of the record. */
async function recorded(page: Page, manager: Client) {
  const { searchParams } = new URL(page.url());
  // 36 hours back covers the whole of today, even when a clock change gives it 25 hours. The day
  // and the hour are narrowed down afterwards, in Los Angeles time.
  const { data } = await manager.find('medication-tasks', {
    residentId: searchParams.get('residentId'),
    scheduledFor: { $gte: new Date(Date.now() - 36 * 3_600_000).toISOString() },
    $eager: { medication: true, mars: true, amounts: true },
    $limit: 100,
  });
  // An address without a date means today.
  const date = searchParams.get('date') ?? dayOf(new Date());
  // Keeps what is due at exactly 8:00 PM on that day; morning or midnight doses of the resident
  // drop out. The entries are sorted, so tests can compare them without regard to the order in
  // which they were recorded.
  return (data as any[])
    .filter(({ scheduledFor }) => dayOf(new Date(scheduledFor)) === date)
    .filter(
      ({ scheduledFor }) =>
        new Date(scheduledFor).toLocaleTimeString('en-US', { timeZone: 'America/Los_Angeles' }) === '8:00:00 PM',
    )
    .map(({ medication, currentState, mars, amounts }) => ({
      name: medication.genericName as string,
      currentState: currentState as string,
      entries: mars.map(({ state }: { state: string }) => state).sort(),
      amounts: amounts.map(({ amount }: { amount: string }) => amount),
    }));
}

for (const [size, viewport] of Object.entries({ phone, desktop })) {
  test(`on a ${size}, a dose is prepared, given, taken back and omitted`, async ({ browser, manager }) => {
    const page = await start(browser, 'caregiver', viewport);
    // Each size works on a resident of its own, so neither run meets doses that the other has
    // changed.
    const [resident, drug] = viewport === phone ? ['Harold Lindqvist', 'Atorvastatin'] : ['Eleanor Voss', 'Donepezil'];
    await openPass(page, resident!);
    await expectAccessible(page);

    await button(page, `Prep ${drug}`).click();
    await expect(dose(page, drug!)).toContainText('Prepared');
    await button(page, `Give ${drug}`).click();
    await expect(dose(page, drug!)).toContainText('Given');
    await expect(button(page, `Prep ${drug}`)).toBeDisabled();

    // The same button takes a given dose back after a question, and by one step: the dose is
    // prepared again, not merely scheduled.
    await button(page, `Give ${drug}`).click();
    await page.getByRole('button', { name: 'Yes' }).click();
    await expect(dose(page, drug!)).toContainText('Prepared');
    await button(page, `Omit ${drug}`).click();
    const form = page.locator('ion-modal');
    await expect(form.getByRole('heading', { name: 'Reason for Omission' })).toBeVisible();
    await expectAccessible(page);
    await form.getByRole('combobox', { name: 'Reason' }).click();
    await page.getByRole('option', { name: 'Refused' }).click();
    await form.getByRole('button', { name: 'Submit' }).click();
    await expect(dose(page, drug!)).toContainText('Refused');
    // The closed form has to be out of the document first, so that the accessibility check looks
    // at the page and not at a dialog on its way out.
    await expect(form).toHaveCount(0);
    await expectAccessible(page);
    if (viewport === phone) {
      const forAll = async (action: string) => {
        await page.getByRole('button', { name: 'Prepare, give or omit all 8:00 PM doses' }).click();
        await page.getByRole('menuitem', { name: action }).click();
      };
      // Metformin was not prepared before, yet undoing leaves it prepared: giving a dose includes
      // preparing it. The drug omitted above is among the 8:00 PM doses too, and the check at the
      // end shows that neither action for all touched its omission.
      await forAll('Give All');
      await expect(dose(page, 'Metformin')).toContainText('Given');
      await forAll('Undo All Given');
      await page.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
      await expect(dose(page, 'Metformin')).toContainText('Prepared');
    }
    // The state tells that the dose was omitted after it had been prepared, so the entry of the
    // preparation stays beside that of the omission. The entry of the giving that was taken back
    // is gone.
    expect((await recorded(page, manager)).find(({ name }) => name === drug)).toMatchObject({
      currentState: 'popOmitted',
      entries: ['omit', 'pop'],
    });
  });
}

test('one or two tablets: two are prepared, and two are given from another device', async ({ browser, manager }) => {
  const page = await start(browser, 'caregiver');
  await openPass(page, 'Rosalind Achterberg');
  await button(page, 'Prep Sennosides').click();
  const form = page.locator('ion-modal');
  // Three tablets are outside the range of one or two. The alert has to be answered first, then
  // the form is still open with the reason and takes another quantity.
  await form.getByRole('textbox', { name: 'Quantity' }).fill('3');
  await form.getByRole('button', { name: 'Ok' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Ok' }).click();
  await expect(form).toContainText('The total amount must be within the expected dose range');
  await form.getByRole('textbox', { name: 'Quantity' }).fill('2');
  await form.getByRole('button', { name: 'Ok' }).click();
  // Two tablets of 8.6 each.
  await expect(dose(page, 'Sennosides')).toContainText('17.2');

  const other = await start(browser, 'medications', desktop);
  await other.goto(page.url());
  // No quantity is asked for here, since the one chosen when preparing is given. The single amount
  // "2" at the end shows that giving added none of its own.
  await button(other, 'Give Sennosides').click();
  await expect(dose(page, 'Sennosides')).toContainText('Given');
  expect((await recorded(page, manager)).find(({ name }) => name === 'Sennosides')).toEqual({
    name: 'Sennosides',
    currentState: 'pass',
    entries: ['pass', 'pop'],
    amounts: ['2'],
  });
});

test('on a slow line, hurried double taps record every dose once, for its resident', async ({ browser, manager }) => {
  const page = await start(browser, 'caregiver');
  const residents = ['Cornelius Adeyemi', 'Mae Okonkwo', 'Wilhelmina Prentice-Okafor'];
  await openPass(page, residents[0]!);
  // With answers two seconds late, the second tap of a pair and the change to the next resident
  // happen while earlier requests are still under way.
  await testSwitch(page, 'delay?ms=2000');
  try {
    for (const resident of residents) {
      // The first resident is open already. The others are reached through the list within the
      // pass and not by a new page load, which would cut off the requests still running.
      if (resident !== residents[0]) {
        await page.getByRole('button', { name: 'Residents', exact: true }).click();
        await page.locator('ion-modal').getByRole('button', { name: resident }).click();
        await expect(page.getByRole('heading', { level: 1, name: resident })).toBeVisible();
      }
      const buttons = page.locator('.step-give.open:enabled');
      await expect(buttons.first()).toBeVisible();
      // by their names: whatever has been given does not count any more
      const names = await buttons.evaluateAll((all) => all.map(({ ariaLabel }) => ariaLabel!));
      // A tap on a dose that counts as given would ask whether to undo it, so the second click of
      // the pair must neither record the dose again nor open that question.
      for (const name of names) await button(page, name).dblclick();
    }
    await expect(page.getByText(GIVEN).first()).toBeVisible();
    // Waits until nothing is busy and no question is open; before that, the stored doses could
    // still change.
    await expect(page.locator('[aria-busy], ion-loading, ion-popover')).toHaveCount(0);
  } finally {
    // Taken back even after a failed expectation, so that the delay does not slow down what runs
    // next.
    await testSwitch(page, 'delay?ms=0');
  }
  for (const resident of residents) {
    await openPass(page, resident);
    // Doses whose button was not open were not tapped and are still created, so they are left out.
    const given = (await recorded(page, manager)).filter(({ currentState }) => currentState !== 'created');
    expect(given.length).toBeGreaterThan(0);
    // One preparation, one giving and one amount for each dose. A tap counted twice would show up
    // as a further entry or amount. The length check above keeps this loop from passing on an
    // empty list.
    for (const { entries, amounts } of given) expect([entries, amounts.length]).toEqual([['pass', 'pop'], 1]);
  }
});

test('"Back" finds the list of rounds as it was left, after the first resident, too', async ({ browser }) => {
  // The low window makes the list longer than the screen, so that reaching its last link takes
  // some scrolling.
  const page = await start(browser, 'caregiver', { width: 390, height: 600 });
  await page.goto('/dashboard/medications');
  await page.getByRole('button', { name: '8:00 PM' }).click();
  const last = page.getByRole('link', { name: 'Wilhelmina Prentice-Okafor' });
  await last.scrollIntoViewIfNeeded();
  // Noted after the time was unfolded, so that "Back" has to restore this address and not the
  // plain one of the list.
  const url = page.url();
  await last.click();
  await expect(page.getByRole('heading', { level: 1, name: 'Wilhelmina' })).toBeVisible();
  await page.getByRole('link', { name: 'Back' }).click();
  // Looks without scrolling. A click would bring the link into view by itself and hide a lost
  // scroll position.
  await expect(last).toBeInViewport();
  expect(page.url()).toBe(url);
});

test('a tap beside an open menu closes it, and gives no dose that lies there', async ({ browser, manager }) => {
  const page = await start(browser, 'caregiver', desktop);
  await openPass(page, 'Harold Lindqvist');
  // Measured while no menu is open; the later click goes to this spot, 9 pixels inside the button.
  const { x, y } = (await button(page, 'Give Metformin').boundingBox())!;
  await button(page, 'More options for Atorvastatin').click();
  await expect(page.getByRole('menu')).toBeVisible();
  // A click through the locator would wait until nothing covers the button. The bare mouse click
  // hits whatever lies on top, as a finger does.
  await page.mouse.click(x + 9, y + 9);
  await expect(page.getByRole('menu')).toHaveCount(0);
  // Giving another dose shows that the page takes taps again, and that the tap beside the menu was
  // spent on closing it.
  await button(page, 'Give Atorvastatin').click();
  await expect(dose(page, 'Atorvastatin')).toContainText('Given');
  const states = (await recorded(page, manager)).map(({ name, currentState }) => `${name} ${currentState}`);
  expect(states.sort()).toEqual(['Atorvastatin pass', 'Metformin created']);
});

test('a device that was offline learns what the other one gave', async ({ browser }) => {
  const one = await start(browser, 'caregiver');
  const other = await start(browser, 'medications', desktop);
  await openPass(one, 'Tomás Iturralde');
  await other.goto(one.url());
  // This name hides the imported helper in the whole test, so the other buttons here are found by
  // role.
  const button = other.getByRole('button', { name: /^Give / }).first();
  await expect(button).toBeVisible();
  await goOffline(one);
  await button.click();
  await expect(other.getByText(GIVEN)).toHaveCount(1);
  // Checked once the other device shows the dose as given, so the offline page has really missed
  // the change and has to catch up later without a reload.
  await expect(one.getByText(GIVEN)).toHaveCount(0);
  await one.context().setOffline(false);
  await expect(one.getByText(GIVEN)).toHaveCount(1);
});

test('who comes too late is told who gave the dose', async ({ browser, manager }) => {
  const one = await start(browser, 'caregiver');
  const other = await start(browser, 'medications', desktop);
  await openPass(one, 'Arthur Nakagawa');
  await other.goto(one.url());
  // Both forms are opened before either is confirmed, so each device still takes the dose for
  // open. The one that confirms second then meets a dose that is already given.
  for (const page of [one, other]) {
    await button(page, 'Give Lorazepam').click();
    await expect(page.locator('ion-modal').getByRole('textbox', { name: 'Quantity' })).toHaveValue('1');
  }
  await other.locator('ion-modal').getByRole('button', { name: 'Ok' }).click();
  await expect(dose(other, 'Lorazepam')).toContainText('Given');
  await one.locator('ion-modal').getByRole('button', { name: 'Ok' }).click();
  await expect(one.getByRole('alertdialog')).toContainText(/gave Lorazepam 0\.5\smg at/);
  const lorazepam = (await recorded(one, manager)).find(({ name }) => name === 'Lorazepam');
  // The late attempt leaves no trace: one preparation, one giving and one amount.
  expect(lorazepam).toMatchObject({ entries: ['pass', 'pop'], amounts: ['1'] });
});

test('a tap in the moment in which a colleague undoes the dose does not give it', async ({ browser, manager }) => {
  const page = await start(browser, 'medications');
  await openPass(page, 'Eleanor Voss');
  await button(page, 'Give Donepezil').click();
  await expect(dose(page, 'Donepezil')).toContainText('Given');
  // The observer sits in the page and clicks as soon as the text has changed, before the browser
  // paints, which a click sent from the test could not manage.
  await page.evaluate(() => {
    const button = document.querySelector<HTMLElement>('[aria-label="Give Donepezil"]')!;
    const changes = new MutationObserver(() => {
      if (!button.closest('li')!.textContent!.includes('Prepared')) return;
      // Disconnected before the click, so that changes caused by the click cannot set off another
      // one.
      changes.disconnect();
      button.click();
    });
    // The item is watched and not just the button, because the state is written elsewhere in it.
    // characterData also catches text that changes in place, without new nodes.
    changes.observe(button.closest('li')!, { subtree: true, childList: true, characterData: true });
  });
  // The filter on the name of the drug needs the joined medication below. The latest update is the
  // dose given a moment ago.
  const query = { currentState: 'pass', 'medication.genericName': 'Donepezil', $sort: { updatedAt: -1 }, $limit: 1 };
  const [{ id }] = (await manager.find('medication-tasks', { ...query, $joinRelation: { medication: true } })).data;
  // Stands in for the colleague: the dose goes from given back to prepared while the page is open.
  await manager.patch('medication-tasks', id, { currentState: 'pop' });
  // The tap counts for what was on the screen before the change, when the button meant undoing.
  // Even after "Yes" the dose stays prepared, and the page tells who was quicker.
  await expect(page.getByRole('alertdialog')).toContainText('Undo given medications?');
  await button(page, 'Yes').click();
  await expect(page.getByRole('alertdialog')).toContainText(/prepared Donepezil at/);
  expect((await manager.get('medication-tasks', id)).currentState).toBe('pop');
});

test('a dose that was prepared before its prescription changed is due as prescribed now', async ({
  browser,
  manager,
}) => {
  const today = DateTime.now().setZone('America/Los_Angeles').startOf('day');
  const [atorvastatin] = (
    await manager.find('medications', { genericName: 'Atorvastatin', active: true, $eager: { schedules: true } })
  ).data;
  const { id: medicationId, residentId, schedules } = atorvastatin;
  // Setting the hour, and not adding 20 hours, hits 8:00 PM on days with a clock change as well.
  const scheduledFor = today.set({ hour: 20 }).toUTC().toISO();
  const [{ id }] = (await manager.find('medication-tasks', { medicationId, scheduledFor })).data;
  // Prepared as one amount of 20 before the prescription rises to 40, so that what is prepared and
  // what is prescribed disagree.
  const amounts = [{ amountTypeId: 'total', amount: '20', strength: '20' }];
  await manager.patch('medication-tasks', id, { currentState: 'pop', amounts });
  // The new dose applies from the start of today and therefore covers the one due this evening.
  const stronger = [{ id: schedules[0].id, dtstart: today.toUTC().toISO(), dose: { value: '40' } }];
  const query = { $actions: [{ updateMedication: true }] };
  await manager.patch('medications', medicationId, { schedules: stronger }, query);

  const page = await start(browser, 'caregiver');
  await page.goto(`/dashboard/medications/resident-tasks?residentId=${residentId}`);
  await expect(dose(page, 'Atorvastatin')).toContainText(/Prepared.*20\smg.*The dose is now 40\smg/);
  await expect(button(page, 'Give Atorvastatin')).toBeDisabled();
  // Giving stays blocked while the prepared 20 mg differ from the prescribed 40 mg. Preparing once
  // more takes the old preparation back after a question, and the dose is due again with the new
  // amount.
  await button(page, 'Prep Atorvastatin').click();
  await button(page, 'Yes').click();
  await expect(dose(page, 'Atorvastatin')).toContainText(/8:00 PM.*40\smg/);
  await button(page, 'Give Atorvastatin').click();
  await expect(dose(page, 'Atorvastatin')).toContainText(/Given.*40\smg/);
});

test('an overdue dose follows its prescription while a phone shows it', async ({ browser, manager }) => {
  const today = DateTime.now().setZone('America/Los_Angeles').startOf('day');
  const [{ id: residentId }] = (await manager.find('residents', { firstName: 'Ines' })).data;
  const schedule = (start: DateTime, time: string, value: string) => ({
    dtstart: start.toISO(),
    frequencyTypeId: 'daily',
    times: [{ time }],
    doseTypeId: 'value',
    doseMeasurementId: 'mg',
    dose: { value },
  });
  // Due at midnight, at the start of today, so the dose is overdue at whatever hour the test runs.
  const prescribe = (genericName: string): Promise<{ id: string }> =>
    manager.create('medications', {
      residentId,
      genericName,
      strength: '5',
      measurementId: 'mg',
      formId: 'tablet',
      schedules: [schedule(today, '00:00', '5')],
    });
  const change = ({ id }: { id: string }, data: object) =>
    manager.patch('medications', id, data, { $actions: [{ updateMedication: true }] });
  // Four prescriptions with the same start, one for each change below: put on hold, discontinued,
  // moved to a later time, and raised from tomorrow on.
  const [warfarin, ended, lorazepam, stronger] = [
    await prescribe('Warfarin'),
    await prescribe('Prednisone'),
    await prescribe('Lorazepam'),
    await prescribe('Gabapentin'),
  ];
  const page = await start(browser, 'caregiver');
  // There is no time in the address, so doses of midnight and of 11:59 PM can appear on the same
  // page.
  await page.goto(`/dashboard/medications/resident-tasks?residentId=${residentId}`);
  // The page has to show the doses as they were before anything changes. Otherwise it might load
  // the changed state at once, and following a change would not be tested.
  for (const name of ['Warfarin', 'Prednisone', 'Lorazepam', 'Gabapentin'])
    await expect(button(page, `Give ${name}`)).toBeEnabled();

  const at = new Date().toISOString();
  await change(warfarin!, { statusId: 'hold', heldAt: at, changeReason: 'INR' });
  await change(ended!, { statusId: 'dc', discontinuedAt: at, changeReason: 'Course completed' });
  // The schedule now begins at 11:59 PM today, so the midnight dose disappears and a single later
  // one takes its place.
  await change(lorazepam!, { schedules: [schedule(today.set({ hour: 23, minute: 59 }), '23:59', '5')] });
  // The new amount begins tomorrow. The dose of today stays as it was, with 5 mg and a note about
  // the change, and can still be given.
  await change(stronger!, { schedules: [schedule(today.plus({ days: 1 }), '00:00', '10')] });
  await expect(dose(page, 'Warfarin')).toContainText('Missed, due 12:00 AM, now on hold');
  await expect(dose(page, 'Prednisone')).toContainText('Missed, due 12:00 AM, now discontinued');
  // Both stay in sight as missed but cannot be given with the button.
  for (const name of ['Warfarin', 'Prednisone']) await expect(button(page, `Give ${name}`)).toBeDisabled();
  await expect(dose(page, 'Lorazepam')).toHaveCount(1);
  await expect(dose(page, 'Lorazepam')).toContainText('Due 11:59 PM');
  await expect(dose(page, 'Gabapentin')).toContainText(/5\smg.*The prescription has changed since this dose was due/);
  await button(page, 'Give Gabapentin').click();
  await expect(dose(page, 'Gabapentin')).toContainText('Given');
});

test('a dose is recorded with its details, by a long press or from its menu', async ({ browser, manager }) => {
  const page = await start(browser, 'medications');
  await openPass(page, 'Beatrix Solano');
  // Holding the button for 700 ms opens the form with all details; a short tap asks for the reason
  // alone.
  await button(page, 'Omit Metoprolol').click({ delay: 700 });
  const omission = modalOf(page, 'Mark Omitted');
  await expectAccessible(page);
  await omission.getByRole('combobox', { name: 'Reason' }).click();
  await page.getByRole('option', { name: 'At Hospital' }).click();
  await omission.getByRole('combobox', { name: 'Employee' }).click();
  await page.getByRole('option', { name: 'Dana Whitlock' }).click();
  await omission.getByRole('button', { name: 'Submit' }).click();
  await expect(dose(page, 'Metoprolol')).toContainText('At Hospital');

  // how much insulin is given follows from the blood sugar, which is measured right there
  await page.getByRole('button', { name: 'More options for Insulin Glargine' }).click();
  await page.getByRole('menuitem', { name: 'Mark Given' }).click();
  const giving = modalOf(page, 'Mark Given');
  await giving.getByRole('button', { name: 'Record Blood Sugar' }).click();
  // A level of 280 leads to a range of 12 to 16 units, and the 14 units entered below lie within
  // it.
  await fill(page, { Level: '280' });
  await modalOf(page, 'Record Blood Sugar').getByRole('button', { name: 'Record', exact: true }).click();
  await expect(giving).toContainText('12 units to 16 units');
  await expectAccessible(page);
  await fieldOf(page, 'Total Dose').fill('14');
  await expect(giving).toContainText('Total Amount: 14 units');
  // Kept so that the right day can be put back after the detour below.
  const day = await fieldOf(giving, 'Date').inputValue();
  // A day long before the prescription began calls up a question. "Go Back" returns to the form
  // with the dose still filled in, so correcting the date is enough.
  await fieldOf(giving, 'Date').fill('2024-01-05');
  await button(giving, 'Submit').click();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText(/You entered .* The prescription of Insulin Glargine began at /);
  await button(question, 'Go Back').click();
  await fieldOf(giving, 'Date').fill(day);
  await giving.getByRole('button', { name: 'Submit' }).click();
  await expect(dose(page, 'Insulin Glargine')).toContainText('Given');
  // 14 units are stored as 0.14 mL, at 100 units to the millilitre. Metoprolol has no entry of a
  // preparation, because it was omitted straight away. arrayContaining leaves room for further
  // 8:00 PM doses of the resident.
  expect(await recorded(page, manager)).toEqual(
    expect.arrayContaining([
      { name: 'Metoprolol', currentState: 'omit', entries: ['omit'], amounts: [] },
      expect.objectContaining({ currentState: 'pass', amounts: ['0.14 mL'] }),
    ]),
  );
});

test('the next doses come out of a new package, until that is empty', async ({ browser, manager }) => {
  const page = await start(browser, 'medications', desktop);
  await openPass(page, 'Harold Lindqvist');
  const atorvastatin = dose(page, 'Atorvastatin');
  const { data: medications } = await manager.find('medications', { genericName: 'Atorvastatin', active: true });
  const { id: medicationId, batchId: medicationBatchId } = medications[0];
  const packaged = { isOTC: true, amountTypeId: 'qty', amount: '30', strength: '20', amountMeasurementId: 'mg' };
  await manager.create('medication-inventory-items', { medicationId, medicationBatchId, ...packaged });
  // Adding a package does not switch to it; the doses keep coming out of the first one until
  // another is chosen.
  await expect(atorvastatin).toContainText('#1');

  await page.getByRole('button', { name: 'Change inventory item of Atorvastatin' }).click();
  const form = modalOf(page, 'Change Current Inventory');
  await form.getByRole('radio', { name: '#2' }).check();
  await expectAccessible(page);
  await form.getByRole('button', { name: 'Change', exact: true }).click();
  await expect(atorvastatin).toContainText('#2');

  const choose = async (option: string) => {
    await page.getByRole('button', { name: 'More options for Atorvastatin' }).click();
    await page.getByRole('menuitem', { name: option }).click();
  };
  await choose('Mark Inventory Empty');
  await page.locator('ion-popover').getByRole('button', { name: 'Submit' }).click();
  // With the second package marked as empty, the first one is current again without being chosen.
  await expect(atorvastatin).toContainText('#1');
  await choose('Flag for Ordering');
  await expect(atorvastatin).toContainText('Needs Ordering');
  await choose('View MAR Details');
  // The address of a single dose: its id follows the path, and the query after it is kept for the
  // way back.
  await expect(page).toHaveURL(/\/tasks\/[\w-]+\?/);
  await page.getByRole('link', { name: 'Back' }).click();
  await expect(page.getByRole('heading', { level: 1, name: 'Harold Lindqvist' })).toBeVisible();
});

test('the last tablet of a narcotic is recorded, although its package was marked as empty', async ({
  browser,
  manager,
}) => {
  const today = DateTime.now().setZone('America/Los_Angeles').startOf('day');
  const [{ id: residentId }] = (await manager.find('residents', { firstName: 'Ines' })).data;
  const drug = { genericName: 'Tramadol', strength: '50', measurementId: 'mg', formId: 'tablet', isNarcotic: true };
  const dosing = { doseTypeId: 'value', doseMeasurementId: 'mg', dose: { value: '50' } };
  const schedules = [{ dtstart: today.toISO(), frequencyTypeId: 'daily', times: [{ time: '00:00' }], ...dosing }];
  const { id: medicationId } = await manager.create('medications', { residentId, ...drug, schedules });
  // A package with a single tablet, which is marked as empty before that tablet is recorded.
  const bottle = { medicationId, amount: '1', amountTypeId: 'qty', strength: '50', isCurrent: true };
  const { id } = await manager.create('medication-inventory-items', bottle);
  await manager.patch('medication-inventory-items', id, { emptyOn: new Date().toISOString(), isEmpty: true });

  const page = await start(browser, 'caregiver');
  await page.goto(`/dashboard/medications/resident-tasks?residentId=${residentId}`);
  // The empty package blocks the quick button. The menu still offers "Mark Given" for a dose that
  // has already been taken out.
  await expect(button(page, 'Give Tramadol')).toBeDisabled();
  await expect(dose(page, 'Tramadol')).toContainText('If this dose was already given, choose "Mark Given"');
  await button(page, 'More options for Tramadol').click();
  await page.getByRole('menuitem', { name: 'Mark Given' }).click();
  await modalOf(page, 'Mark Given').getByRole('button', { name: 'Submit' }).click();
  await expect(dose(page, 'Tramadol')).toContainText('Given');
  const { data } = await manager.find('medication-tasks', {
    medicationId,
    currentState: 'pass',
    $eager: { amounts: true },
  });
  // The tablet is booked on the very package that was marked as empty, so the count of the
  // narcotic stays complete.
  expect(data[0].amounts).toMatchObject([{ amount: '1', medicationInventoryItemId: id }]);
});

test('on phones, the rounds below stay in place when doses of one are both missed and omitted', async ({
  browser,
  manager,
}) => {
  const yesterday = dayIn(-1);
  const evening = DateTime.fromISO(`${yesterday}T20:00`, { zone: 'America/Los_Angeles' });
  // Finds the doses of yesterday evening for any resident, as the query names none.
  const { data: doses } = await manager.find('medication-tasks', { scheduledFor: evening.toUTC().toISO() });
  const all = doses as { id: string; residentId: string }[];
  // True for a dose whose resident came up earlier in the list. For residents A, B, A the last one
  // finds its resident at 0, which is less than 2; the first compares 0 with 0 and fails.
  const isSecond = ({ residentId }: (typeof all)[0], at: number) =>
    all.findIndex((one) => one.residentId === residentId) < at;
  const second = all.find(isSecond)!;
  const first = all.find(({ residentId }) => residentId === second.residentId)!;
  // Open again and a day old, both doses count as missed, so the round begins with one kind of
  // state.
  for (const { id } of [first, second]) await manager.patch('medication-tasks', id, { currentState: 'created' });

  const page = await start(browser, 'caregiver');
  await page.goto(`/dashboard/medications/tasks?date=${yesterday}`);
  const time = page.locator('vrm-expander').filter({ hasText: '8:00 PM' });
  await time.getByRole('button').click();
  const round = time.locator(`a[href*="${first.residentId}"]`);
  await expect(round).toContainText('Missed');
  // Measures the round and the whole time around it, so growth shows up in either.
  const heights = () => Promise.all([round, time].map(async (one) => (await one.boundingBox())!.height));
  const before = await heights();
  await manager.patch('medication-tasks', first.id, {
    currentState: 'omit',
    omission: { reasonId: 'refused', notes: '' },
  });
  // One of the two doses is omitted now and the other still missed. Both are named in the row
  // without making it higher, which would push the rounds below away from a finger.
  await expect(round).toContainText(/Missed\s*1 Omitted/);
  expect(await heights()).toEqual(before);
});

test('the rounds of one group lead to all times of a resident', async ({ browser }) => {
  const page = await start(browser, 'medications');
  await page.goto('/dashboard/medications');
  await page.getByRole('button', { name: 'Resident', exact: true }).click();
  const people = page.getByRole('link', { name: /^All Times of/ });
  await expect(people).toHaveCount(10);
  await page.getByRole('button', { name: 'Filter' }).click();
  await page.getByRole('radio', { name: 'Window table' }).check();
  await page.getByRole('button', { name: 'FILTER', exact: true }).click();
  // An array asks for exactly that many links, in order. The visible text is shorter than the
  // accessible name, which goes on with the resident.
  await expect(people).toHaveText(Array(4).fill('All Times'));
  await expectAccessible(page);
  // the rounds know no names of medications, and a dose without its name could be anything
  await testSwitch(page, 'delay?ms=60000&path=medication-tasks');
  await page.getByRole('link', { name: 'All Times of Eleanor Voss' }).click();
  await expect(page.getByRole('heading', { level: 1, name: 'Eleanor Voss' })).toBeVisible();
  await expect(page.locator('vrm-resident-medication-tasks-page vrm-skeleton')).toBeVisible();
  await expect(page.locator('vrm-dose')).toHaveCount(0);
  await testSwitch(page, 'delay?ms=0');
  await expect(page.getByRole('heading', { level: 2 })).toHaveText(['8:00 AM', '8:00 PM']);
});

test.describe('on a device in Tokyo', () => {
  // Tokyo is 16 or 17 hours ahead of Los Angeles, so shortly before midnight there this device
  // already has the next date. A page that took its day from the device would show the wrong one.
  test.use({ timezoneId: 'Asia/Tokyo' });
  /** On January 1, the day before names its year. */
  const over = (day: string) => new RegExp(`${day}(, \\d{4})? is over`);

  test('after midnight, a round goes on with the doses of its day', async ({ browser }) => {
    const page = await start(browser, 'caregiver');
    const midnight = DateTime.now().setZone('America/Los_Angeles').startOf('day');
    const text = (day: DateTime) => day.toFormat('EEE, MMM d');
    // The list of rounds and the pass of a resident are separate page elements. Each expectation
    // names the one it means, as a page that was left can stay in the document for a while.
    const [rounds, pass] = ['routine-medications', 'resident-medication-tasks'].map((one) =>
      page.locator(`vrm-${one}-page`),
    ) as [Locator, Locator];
    await testSwitch(page, 'clock?of=browser');
    // 90 seconds before midnight; the leap of 120 seconds below ends half a minute into the new
    // day.
    await page.clock.install({ time: midnight.minus({ seconds: 90 }).toJSDate() });
    await openPass(page, 'Mae Okonkwo');
    const yesterday = text(midnight.minus({ days: 1 }));
    await expect(pass).toContainText(yesterday);
    const isOver = (where: Locator) => where.getByText(over(yesterday));
    await expect(isOver(pass)).toHaveCount(0);
    await expect(dose(page, 'Latanoprost')).toBeVisible(); // a leap in time would end the request
    // a tap may be on its way
    const before = await topOf(dose(page, 'Latanoprost'));
    await page.clock.fastForward(120_000);
    await expect(isOver(pass)).toBeVisible();
    // The notice that the day is over must not move the doses.
    expect(await topOf(dose(page, 'Latanoprost'))).toBe(before);

    await page.getByRole('link', { name: 'Back' }).click();
    await expect(pass).toHaveCount(0);
    // The list has to stay on the old day as well, so that the round can be finished for the next
    // resident.
    await expect(isOver(rounds)).toBeVisible();
    const next = rounds.getByRole('link', { name: 'Eleanor Voss' });
    // The time may be folded or unfolded after the way back, so either sign will do. first() is
    // needed because both can be there at once, which Playwright would refuse for a single
    // locator.
    await expect(next.or(button(page, '8:00 PM')).first()).toBeVisible();
    if (!(await next.isVisible())) await page.getByRole('button', { name: '8:00 PM' }).click();
    await next.click();
    await expect(isOver(pass)).toBeVisible();
    // Moves on to the new day by choice; the list of rounds then follows it, too.
    await pass.getByRole('button', { name: 'Show today' }).click();
    await expect(isOver(pass)).toHaveCount(0);
    await expect(pass).toContainText(text(midnight));
    await page.getByRole('link', { name: 'Back' }).click();
    await expect(pass).toHaveCount(0);
    await expect(rounds).toContainText(text(midnight));

    // Shortly after midnight the dose of 8:00 PM is about 20 hours away, or 19 or 21 on a day with
    // a clock change. Giving it that early has to be confirmed.
    await openPass(page, 'Mae Okonkwo');
    await button(page, 'Give Latanoprost').click();
    await expect(
      page.getByText(
        /^Latanoprost 0\.005% for Mae Okonkwo, Room 115 is due in (19|20|21) hours, on .+ at 8:00 PM\. Give now\?$/,
      ),
    ).toBeVisible();
  });

  test('an open list of rounds stays on its day', async ({ browser }) => {
    const page = await start(browser, 'caregiver');
    const midnight = DateTime.now().setZone('America/Los_Angeles').startOf('day');
    await testSwitch(page, 'clock?of=browser');
    await page.clock.install({ time: midnight.minus({ seconds: 90 }).toJSDate() });
    await page.goto('/dashboard/medications');
    const day = page.locator('vrm-date-filter-header');
    const yesterday = midnight.minus({ days: 1 }).toFormat('EEE, MMM d');
    await expect(day).toContainText(yesterday);
    await expect(page.getByRole('button', { name: '8:00 PM' })).toBeVisible(); // a leap in time would end the request
    // Where the filter button lies before the notice appears; it has to be in the same place
    // afterwards.
    const before = await topOf(button(page, 'Filter'));
    await page.clock.fastForward(120_000);
    await expect(page.getByText(over(yesterday))).toBeVisible();
    expect(await topOf(button(page, 'Filter'))).toBe(before);
    await expectAccessible(page);
    // Unfolded and followed after midnight, the list still leads to the doses of the day on which
    // it was opened.
    await page.getByRole('button', { name: '8:00 PM' }).click();
    await page.getByRole('link', { name: 'Mae Okonkwo' }).click();
    await expect(page.locator('vrm-resident-medication-tasks-page')).toContainText(over(yesterday));
  });
});
