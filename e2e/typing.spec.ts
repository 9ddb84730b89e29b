/*
 * Types into the running app as people and phones do, and checks that the input survives
 * formatting, redrawing, late saving and lookups. The tests open a page under a role, act through
 * its fields, and then read the field or ask the server through `manager` what was stored. Where
 * timing decides the result, the test either steers the page's clock itself or waits in real time
 * for what the page does on its own.
 */
import { expect, type Page } from '@playwright/test';
import { fieldOf, modalOf, open, phone, press, test, testSwitch } from './app.ts';

/** As many phones type: the text stays open for changes until the next word. */
async function compose(page: Page, text: string) {
  // Playwright's own typing does not compose text, so this speaks the DevTools protocol, which
  // ties the helper to Chromium.
  const keyboard = await page.context().newCDPSession(page);
  for (let length = 1; length <= text.length; length++) {
    // Each step replaces the whole composed text by a prefix that is one character longer, with
    // the caret at its end: '1', then '12', up to all nine digits.
    const end = { selectionStart: length, selectionEnd: length };
    await keyboard.send('Input.imeSetComposition', { text: text.slice(0, length), ...end });
  }
  // Commits the text and so ends the composition, which would otherwise stay open.
  await keyboard.send('Input.insertText', { text });
}

test('phones that compose digits save the numbers that were typed', async ({ browser, manager }) => {
  const [{ id }] = (await manager.find('residents', { lastName: 'Lindqvist' })).data;
  const page = await open(browser, { as: 'admin', viewport: phone, path: `/residents/${id}/facesheet` });
  await press(page, 'Edit Basic Information');
  const field = fieldOf(page, 'SSN');
  await field.fill('');
  await compose(page, '123456789');
  await expect(field).toHaveValue('123-45-6789');
  await press(page, 'Update');
  // The stored number has the dashes, too. It is polled because the press on Update does not wait
  // for the server.
  await expect.poll(async () => (await manager.get('residents', id)).ssn).toBe('123-45-6789');
});

test('an announcement waits until an open list is closed, in which a tap would choose somebody', async ({
  browser,
  manager,
}) => {
  const page = await open(browser, { as: 'medications', viewport: phone, path: '/dashboard/medications/prn' });
  const { facilityUser } = await manager.signIn('admin');
  const [amara] = (await manager.find('facility-users', { firstName: 'Amara' })).data;
  await press(page, 'Give PRN');
  await fieldOf(page, 'Resident').click();
  await expect(page.getByRole('listbox')).toBeVisible();
  const recipients = [{ type: 'user', id: amara.id }];
  await manager.create('announcements', { subject: 'Soup', body: 'At noon', recipients, createdBy: facilityUser.id });
  // Absence proves nothing at once: a count of 0 also holds before the announcement has arrived.
  // The pause gives it time to come and to be held back.
  await page.waitForTimeout(4000);
  await expect(modalOf(page, 'New/Unread Announcements')).toHaveCount(0);
  await page.keyboard.press('Escape');
  await expect(page.getByRole('listbox')).toHaveCount(0);
  await expect(modalOf(page, 'New/Unread Announcements')).toContainText('Soup');
});

test('a reading has the time at which it was typed, however late it is saved', async ({ browser, manager }) => {
  const HOUR = 3_600_000;
  const [{ id: residentId }] = (await manager.find('residents', { lastName: 'Okonkwo' })).data;
  const page = await open(browser, { as: 'caregiver', viewport: phone });
  await testSwitch(page, 'clock?of=browser');
  // The page's clock starts two hours behind and moves on by 15 minutes after each of three
  // fields, so the form is saved about 45 minutes after `begun`. The stored time must lie within
  // 15 minutes of `begun`: the time of saving would miss that by half an hour, the real time by
  // far more.
  const begun = Date.now() - 2 * HOUR;
  // Installed before the notebook is loaded, so that its scripts see the shifted time from their
  // start.
  await page.clock.install({ time: begun });
  await page.goto(`/residents/${residentId}/notebook/blood-pressure`);
  await press(page, 'Record Blood Pressure');
  for (const [label, keys] of Object.entries({ Systolic: '174', Diastolic: '95', Pulse: '80' })) {
    await fieldOf(page, label).click(); // while the form opens, keys would go elsewhere
    await fieldOf(page, label).pressSequentially(keys);
    await page.clock.fastForward(HOUR / 4);
  }
  await press(page, 'Record');
  await expect(modalOf(page, 'Record Blood Pressure')).toHaveCount(0);
  const [log] = (await manager.find('blood-pressure-logs', { systolic: 174 })).data;
  expect(Math.abs(Date.parse(log.recordAt) - begun)).toBeLessThan(HOUR / 4);
});

test('a date can be typed faster than the page is drawn', async ({ browser, manager }) => {
  const [{ id }] = (await manager.find('residents', { lastName: 'Lindqvist' })).data;
  const page = await open(browser, { as: 'admin', path: `/residents/${id}/facesheet` });
  await press(page, 'More options for Facility Information');
  await page.getByRole('menuitem', { name: 'Edit Resident Facility Info' }).click();
  const field = fieldOf(page, 'Admission Date');
  // Waits for the stored date, whose year begins with 2. If it arrived later, it could overwrite
  // what is typed.
  await expect(field).toHaveValue(/^2/);
  await field.click({ position: { x: 20, y: 20 } }); // the month
  // a slow device draws what was typed first while the day is half typed
  await page.clock.install();
  // From here on the page's timers stand still, except while `runFor` moves them.
  await page.clock.pauseAt(Date.now() + 60_000);
  // '010' is month 01 and the first digit of the day; '22025' is the second digit and the year.
  // The page thus draws in the middle of day 02.
  for (const keys of ['010', '22025']) {
    await page.keyboard.type(keys);
    await page.clock.runFor(100);
  }
  await expect(field).toHaveValue('2025-01-02');
});

test('a date is empty as soon as its last part is deleted', async ({ browser, manager }) => {
  // Only a document that has a date will do, since the last check would pass without any deletion
  // if it were null already.
  const [{ id }] = (await manager.find('documents', { code: 'LIC 602A', expiresAt: { $null: false } })).data;
  const page = await open(browser, { as: 'admin', path: `/documents/overview/doc-details/${id}` });
  await fieldOf(page, 'Expiration Date').click({ position: { x: 20, y: 20 } }); // the month
  // Empties month, day and year in turn. No button is pressed afterwards, so the last Backspace
  // itself has to bring about the save.
  for (const key of ['Backspace', 'ArrowRight', 'Backspace', 'ArrowRight', 'Backspace']) await page.keyboard.press(key);
  await expect.poll(async () => (await manager.get('documents', id)).expiresAt).toBeNull();
});

test('a pause between two words keeps the space in a field that saves itself', async ({ browser, manager }) => {
  const [{ facilityId }] = (await manager.find('roles', { name: 'Caregiver' })).data;
  const page = await open(browser, { as: 'admin', path: `/facilities/${facilityId}/roles` });
  await press(page, 'Caregiver');
  const field = fieldOf(page, 'Description');
  await field.fill('');
  let text = '';
  // After 'Ask ' and a pause the field must still end with the space. If saving trimmed it, the
  // next word would give 'Askme '.
  for (const word of ['Ask ', 'me ', 'now ', 'or ', 'then']) {
    await field.pressSequentially(word, { delay: 30 });
    text += word;
    await page.waitForTimeout(900);
    await expect(field).toHaveValue(text);
  }
  await expect.poll(async () => (await manager.find('roles', { description: text })).total).toBe(1);
});

test('the first letter of a name stays while the address of a new colleague is looked up', async ({ browser }) => {
  const page = await open(browser, { as: 'admin' });
  await page.clock.install();
  await page.goto('/staff/list');
  await press(page, 'Add user');
  await fieldOf(page, 'Email Address').pressSequentially('berta@example.org');
  // on a slow phone, a letter is typed between the answer and what follows from it
  await page.clock.pauseAt(Date.now() + 5000);
  await fieldOf(page, 'First Name').click();
  // This pause is real time, which the stopped clock does not affect: answers can arrive, while
  // timers that the page sets afterwards wait for `resume`.
  await page.waitForTimeout(500);
  await page.keyboard.type('B');
  await page.clock.resume();
  await page.waitForTimeout(500);
  // Typed without another click, so the letters reach the field only if it has kept the focus.
  await page.keyboard.type('erta');
  await expect(fieldOf(page, 'First Name')).toHaveValue('Berta');
});
