/*
 * Checks that unfinished input outlasts an ended session, a broken connection, another tab, an
 * arriving announcement and a refused save. The disturbance comes from `testSwitch`, from a second
 * tab of the same browser context or from a record changed through `manager`; the tests then
 * answer the dialogs and look whether the text is still there or was saved. `writing` leaves a
 * form open and `send` completes it, so the disturbance goes between the two. A cut also breaks
 * the connection of `manager`, which has to sign in again before its next query.
 */
import { expect, type Page } from '@playwright/test';
import {
  expectAccessible,
  fieldOf,
  fill,
  goTo,
  modalOf,
  open,
  overview,
  PASSWORD,
  signIn,
  startReply,
  test,
  testSwitch,
} from './app.ts';

/**
 * A locator is looked up anew at each use, so this serves for the open form as well as for
 * checking that it has gone.
 */
const newAnnouncement = (page: Page) => modalOf(page, 'New Announcement');

/** The administrator has begun to write. */
async function writing(page: Page) {
  await goTo(page, 'Communication');
  await page.getByRole('button', { name: 'New Announcement' }).click();
  // The recipient is left out, so the form stays unfinished until `send` adds one.
  await fill(page, { Subject: 'Heating', Body: 'Off on Monday.' });
}

/**
 * Needs the form that `writing` left open, and returns when it has closed.
 */
async function send(page: Page) {
  const to = newAnnouncement(page).getByRole('combobox', { name: 'To' });
  await to.fill('Dana');
  // Enter takes a suggestion from the list, so the list has to show Dana first.
  await expect(newAnnouncement(page).getByRole('option', { name: /Dana/ })).toBeVisible();
  await to.press('Enter');
  await newAnnouncement(page).getByRole('button', { name: 'Create' }).click();
  // The closed form is the sign that the announcement was accepted, after which callers look it up
  // without polling.
  await expect(newAnnouncement(page)).toHaveCount(0);
}

test('a session that ends asks for the password above the form, which is then saved', async ({ browser, manager }) => {
  const page = await open(browser, { as: 'admin' });
  await expect(overview(page)).toBeVisible();
  await writing(page);
  // The order matters: when the cut makes the page connect anew, its session has already expired.
  await testSwitch(page, 'expire');
  await testSwitch(page, 'cut');
  const question = modalOf(page, 'Log In Again');
  await expect(question).toBeVisible();
  await expectAccessible(page);
  // A wrong password must leave the same dialog open for a second try.
  await question.getByLabel('Password', { exact: true }).fill('wrong');
  await question.getByRole('button', { name: 'Login' }).click();
  await expect(question.getByRole('alert')).toContainText('Incorrect password');
  await question.getByLabel('Password', { exact: true }).fill(PASSWORD);
  await question.getByRole('button', { name: 'Login' }).click();
  await expect(question).toHaveCount(0);
  await expect(fieldOf(page, 'Subject')).toHaveValue('Heating');
  await send(page);
  await manager.signIn('admin'); // its connection broke, too
  // Exactly one: none would mean that the text was lost, two that it was sent again after the
  // sign-in.
  expect((await manager.find('announcements', { subject: 'Heating' })).total).toBe(1);
});

test('the end of the session asks for the password in every tab, and the pages behind it ask for nothing', async ({
  browser,
}) => {
  const page = await open(browser, { as: 'admin' });
  const other = await page.context().newPage();
  // With its own clock this tab can live through two minutes of timers without the test waiting
  // for them.
  await other.clock.install();
  const sent: string[] = [];
  // Has to be in place before the page opens its connection, as earlier ones are not reported. The
  // event comes for each new connection, so frames sent after the cut are collected, too.
  other.on('websocket', (line) => line.on('framesent', ({ payload }) => void sent.push(String(payload))));
  await other.goto('/');
  for (const tab of [page, other]) await expect(overview(tab)).toBeVisible();
  await testSwitch(page, 'expire');
  await testSwitch(page, 'cut');
  await other.clock.runFor(5000); // it connects anew
  for (const tab of [page, other]) await expect(modalOf(tab, 'Log In Again')).toBeVisible();
  // Gives frames that are still under way time to be reported, so that they fall before the list
  // is emptied.
  await other.waitForTimeout(500);
  // Empties the array in place, since the listener goes on adding to this same one.
  sent.splice(0);
  // Whatever the page would refresh by timer within two minutes would show up as a frame with
  // 'find'.
  await other.clock.runFor(120_000);
  expect(sent.filter((text) => text.includes('find'))).toEqual([]);

  // A sign-in in the first tab does not answer for the second, whose dialog must still be there to
  // be filled in.
  for (const tab of [page, other]) {
    const question = modalOf(tab, 'Log In Again');
    await question.getByLabel('Password', { exact: true }).fill(PASSWORD);
    await question.getByRole('button', { name: 'Login' }).click();
    await expect(question).toHaveCount(0);
  }
  // The counterpart to the silence above: once signed in, the tab asks again, which also shows
  // that the filter recognises its requests.
  await expect.poll(() => sent.some((text) => text.includes('find'))).toBe(true);
});

test('a setting that is changed as the session ends is saved after the sign-in, which alone asks', async ({
  browser,
  manager,
}) => {
  const page = await open(browser, { as: 'admin' });
  await expect(overview(page)).toBeVisible();
  await goTo(page, 'Configuration');
  await page.getByRole('link', { name: 'Settings', exact: true }).click();
  const days = fieldOf(page, 'Days Considered New, Days');
  await expect(days).toBeVisible();
  // The session ends first, while the connection still stands, so both changes below are made
  // without a valid session.
  await testSwitch(page, 'expire');
  await days.fill('5');
  await page.getByRole('switch', { name: 'Enable time restrictions for medication given and omitted tasks' }).click();
  await testSwitch(page, 'cut');
  const question = modalOf(page, 'Log In Again');
  await question.getByLabel('Password', { exact: true }).fill(PASSWORD);
  await question.getByRole('button', { name: 'Login' }).click();
  await expect(question).toHaveCount(0);
  // The failed saves must not raise dialogs of their own beside the question for the password.
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await manager.signIn('admin'); // its connection broke, too
  const valueOf = async (code: string) => (await manager.find('facility-settings', { code })).data[0].jsonValue;
  await expect.poll(() => valueOf('general.medication.daysNew')).toEqual({ value: 5 });
  // This setting may hold more than `enabled`, so only that part is compared, whereas the number
  // above must match as a whole.
  await expect.poll(() => valueOf('general.medication.givenTimeRestrictions')).toMatchObject({ enabled: true });
});

test('another tab that switches the facility or logs out discards nothing here', async ({ browser, manager }) => {
  // Keeps the facility in which the form is begun, because the other tab is about to leave it.
  const { facilityUser } = await manager.signIn('admin');
  const page = await open(browser, { as: 'admin' });
  await expect(overview(page)).toBeVisible();
  const other = await page.context().newPage();
  await other.goto('/');
  await expect(overview(other)).toBeVisible();
  await writing(page);

  await other.getByRole('button', { name: /^Change facility, now/ }).click();
  await modalOf(other, 'Change Facility').getByRole('radio', { name: 'Alder Cottage' }).check();
  await modalOf(other, 'Change Facility').getByRole('button', { name: 'Submit' }).click();
  // The switch in the other tab reaches this one as a question, since a form is open here. This
  // answer keeps both the form and the facility.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Finish Here' }).click();
  // it gives the focus back when it has closed
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  // a new connection belongs to the facility of this tab, too
  await testSwitch(page, 'cut');
  await expect(page.getByText('You are offline.')).toHaveCount(0);
  await send(page);
  await manager.signIn('admin'); // its connection broke, too
  // The count is taken in the facility noted at the start, not in Alder Cottage, which the other
  // tab chose.
  await manager.changeTo(facilityUser.facilityId);
  expect((await manager.find('announcements', { subject: 'Heating' })).total).toBe(1);
  // now nothing is lost by following the other tab
  await expect(page.getByRole('button', { name: /^Change facility, now Alder Cottage/ })).toBeVisible();

  await writing(page);
  await other.getByRole('button', { name: 'Log Out' }).click();
  await expect(fieldOf(other, 'Password')).toBeVisible();
  // With a form open, the logout brings the password dialog above it, while the other tab shows
  // the sign-in page.
  const question = modalOf(page, 'Log In Again');
  await question.getByLabel('Password', { exact: true }).fill(PASSWORD);
  await question.getByRole('button', { name: 'Login' }).click();
  await expect(question).toHaveCount(0);
  await expect(fieldOf(page, 'Subject')).toHaveValue('Heating');
});

test('whoever no longer works here is led to the sign-in page by the next refusal', async ({ browser, manager }) => {
  const page = await open(browser, { as: 'caregiver' });
  await expect(overview(page)).toBeVisible();
  const [dana] = (await manager.find('facility-users', { firstName: 'Dana' })).data;
  await manager.patch('facility-users', dana.id, { employmentStatus: 'quit' });
  // the overview asks by itself, too, and may be refused before the tap
  const menu = page.getByRole('navigation', { name: 'Main menu' });
  // Not awaited, because the link may vanish before it can be clicked.
  const tap = menu.getByRole('link', { name: 'Residents' }).click();
  // Goes on with whichever comes first, the finished tap or the sign-in page. The `catch` keeps a
  // tap that found no link from failing the test.
  await Promise.race([tap.catch(() => undefined), fieldOf(page, 'Password').waitFor()]);
  await expect(fieldOf(page, 'Password')).toBeVisible();
  await expect(page.locator('form').getByRole('alert')).toContainText('Your session has ended');
});

test('an announcement waits until nobody is typing any more, and a reply is not left unasked', async ({
  browser,
  manager,
}) => {
  const page = await open(browser);
  const { facilityUser } = await manager.signIn('admin');
  await signIn(page, 'medications');
  await expect(overview(page)).toBeVisible();
  const reply = await startReply(page, 'Is it locked');
  const [amara] = (await manager.find('facility-users', { firstName: 'Amara' })).data;
  const recipients = [{ type: 'user', id: amara.id }];
  await manager.create('announcements', { subject: 'Soup', body: 'At noon', recipients, createdBy: facilityUser.id });
  // As nothing signals that an announcement is being held back, the test gives it time to arrive
  // before checking that it does not show.
  await page.waitForTimeout(4000);
  await expect(modalOf(page, 'New/Unread Announcements')).toHaveCount(0);

  // Escape with a begun reply raises a question. 'Stay' must keep the text; only after 'Leave' on
  // the second attempt may the announcement appear.
  await page.keyboard.press('Escape');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Stay' }).click();
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await expect(reply).toHaveValue('Is it locked');
  await page.keyboard.press('Escape');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Leave' }).click();
  await expect(modalOf(page, 'New/Unread Announcements')).toContainText('Soup');
});

test('a form takes no input while it is saved, and after a refusal its field has the focus again', async ({
  browser,
  manager,
}) => {
  const [{ id }] = (await manager.find('residents', { lastName: 'Calloway' })).data;
  const page = await open(browser, { as: 'admin' });
  // Applies to connections opened from now on, hence the `goto` below. A handler for the page's
  // messages ends their automatic forwarding, so it has to pass them on itself; the server's
  // answers still flow by themselves.
  await page.routeWebSocket(/./, (line) => {
    const server = line.connectToServer();
    // `latency` is read for each message, so the page loads without delay and only what is sent
    // after the change to 2000 arrives two seconds late.
    line.onMessage((message) => void setTimeout(() => server.send(message), latency));
  });
  let latency = 0;
  await page.goto(`/residents/${id}/facesheet`);
  await page.getByRole('button', { name: 'MEDICAL', exact: true }).click();
  await page.getByRole('button', { name: 'Add to Allergies' }).click();
  const name = fieldOf(page, 'Name');
  await name.fill('Walnuts');
  // The event's name has brackets and spaces, which must be encoded to fit into a query.
  await testSwitch(page, `refuse?event=${encodeURIComponent('[Allergy Form Page] Create Allergy')}`);
  latency = 2000;
  await name.press('Enter');
  await expect(page.getByRole('button', { name: 'Saving...' })).toBeVisible();
  // These keys fall into the two seconds of saving. Had the form taken them, the field would hold
  // 'Walnuts and pecans' at the end.
  await page.keyboard.type(' and pecans');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Ok' }).click();
  // Closing the dialog must return the focus to the field, so that the entry can be corrected
  // without another tap.
  await expect(name).toBeFocused();
  await expect(name).toHaveValue('Walnuts');
});
