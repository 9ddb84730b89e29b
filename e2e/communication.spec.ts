/*
 * Follows announcements, notifications, a tapped push message, the profile page and the location
 * check as users meet them in the browser. Several tests keep pages of different users open side
 * by side, so that what one does has to appear on the page of another, mostly without a reload.
 * `manager` creates and reads records beside the pages. The steps within a test build on each
 * other: counts such as 1/2 or five notifications hold only after the steps before them, so moving
 * a step changes what later ones expect.
 */
import { expect, type Browser, type Page } from '@playwright/test';
import {
  desktop,
  expectAccessible,
  fieldOf,
  fill,
  goOffline,
  goOnline,
  goTo,
  keepCaregiversIn,
  modalOf,
  open,
  openMenu,
  overview,
  phone,
  signIn,
  test,
} from './app.ts';
import { actAsPhone } from './act-as-phone.ts';

/**
 * A locator is resolved anew at each use, so this one can be built before the modal opens and
 * still serve after it has closed.
 */
const news = (page: Page) => modalOf(page, 'New/Unread Announcements');
const close = (page: Page, name: string) =>
  modalOf(page, name).getByRole('button', { name: 'Close', exact: true }).click();
/**
 * Matches part of the text and ignores case, so a piece of the subject is enough, but "Menu 11"
 * would also find "Menu 119".
 */
const row = (page: Page, subject: string) => page.getByRole('listitem').filter({ hasText: subject });
/**
 * Only the start of the name is fixed, so whatever follows it may change.
 */
const bell = (page: Page) => page.getByRole('button', { name: /^Notifications/ });
const notifications = (page: Page) => page.getByRole('list', { name: 'Notifications' });

/**
 * Returns once the dashboard overview is reached. A test that navigated earlier could be overtaken
 * by the redirect after signing in.
 */
async function enter(browser: Browser, who: string, { about = '', viewport = desktop } = {}) {
  const page = await open(browser, { as: who, viewport, about });
  await page.waitForURL('**/dashboard/overview');
  return page;
}

// Both readers belong to the one group that is addressed, which is why the counts on the author's
// row are out of 2.
test('an announcement reaches a group, is confirmed and answered, and its author sees by whom', async ({
  browser,
  manager,
}) => {
  const group = await manager.create('facility-user-groups', { name: 'Front desk', description: '' });
  // A group without members, which the list of recipients has to show as disabled.
  await manager.create('facility-user-groups', { name: 'Nobody yet', description: '' });
  const { data: staff } = await manager.find('facility-users', { firstName: { $in: ['Dana', 'Amara'] } });
  for (const { id } of staff)
    await manager.create('facility-user-group-members', { facilityUserGroupId: group.id, facilityUserId: id });

  // `Promise.all` keeps the order of its list, whichever page is ready first, so the names fit the
  // users.
  const [author, dana, amara] = await Promise.all([
    enter(browser, 'admin', { about: 'announcements' }),
    enter(browser, 'caregiver', { about: 'announcements', viewport: phone }),
    enter(browser, 'medications', { about: 'announcements' }),
  ]);
  // what was left unread opens over the first page, and once more when the app comes back to the front
  await expect(news(dana)).toContainText('Fire drill on Friday');
  // she has read another text than the one that she would confirm
  const [drill] = (await manager.find('announcements', { subject: 'Fire drill on Friday' })).data;
  // The text changes while the modal is open on the caregiver's page, and one announcement in it
  // is marked as changed.
  await manager.patch('announcements', drill.id, { body: 'We meet at eleven.' });
  await expect(news(dana)).toContainText('We meet at eleven.');
  await expect(news(dana).getByText('Changed since you opened this')).toHaveCount(1);
  await expectAccessible(dana);
  await close(dana, 'New/Unread Announcements');
  await expect(news(dana)).toHaveCount(0);
  // The page did not really leave the front, so its visibility still reads "visible" and the app
  // takes the event for a return. The announcement was closed without being confirmed, so it has
  // to open again.
  await dana.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await news(dana).getByRole('button', { name: 'Confirm Fire drill on Friday' }).click();
  await expect(news(dana)).toContainText("Great job! You've read all your announcements!");
  await close(dana, 'New/Unread Announcements');

  await goTo(author, 'Communication');
  await author.getByRole('button', { name: 'New Announcement' }).click();
  const form = modalOf(author, 'New Announcement');
  // Submitting without recipients brings the message and leaves the form open; the steps below go
  // on in it.
  await form.getByRole('button', { name: 'Create' }).click();
  await expect(author.getByText('Add at least one recipient.')).toBeVisible();
  const to = form.getByRole('combobox', { name: 'To' });
  await to.click();
  await expect(form.getByRole('option', { name: 'Nobody yet (No Members)' })).toBeDisabled();
  await expect(form.getByRole('option', { name: 'Robin Vega' })).toHaveCount(0);
  // The capitals have to find "Front desk", so the search ignores case, and Enter takes the match
  // without a click.
  await to.fill('FRONT');
  await expectAccessible(author);
  await to.press('Enter');
  await fill(author, { Subject: 'Stairs blocked', Body: 'Until noon.\nPlease take the lift.' });
  await form.getByRole('button', { name: 'Create' }).click();
  await expect(author.getByText('Announcement created successfully!')).toBeVisible();
  await expect(row(author, 'Stairs blocked')).toContainText('0/2');

  // it opens unasked
  for (const reader of [dana, amara]) await expect(news(reader)).toContainText('Please take the lift.');
  await news(dana).getByRole('button', { name: 'Confirm Stairs blocked' }).click();
  await expect(row(author, 'Stairs blocked')).toContainText('1/2');
  await row(author, 'Stairs blocked').getByRole('button', { name: '1 of 2 have confirmed' }).click();
  const readers = modalOf(author, 'Acknowledgements').getByRole('listitem');
  // An array compares number, order and full text, so both members have to be listed although one
  // of them has confirmed.
  await expect(readers).toHaveText(['Amara Okafor', 'Dana Whitlock']);
  await expectAccessible(author);
  await close(author, 'Acknowledgements');

  // who looks up the readers of one announcement can still confirm another
  await close(amara, 'New/Unread Announcements');
  // what doesn't concern her brings it back over nothing
  await manager.create('announcements', { subject: 'Parking', body: 'Full.', recipients: [] });
  await goTo(amara, 'Communication');
  // A count of zero passes at once while nothing has arrived yet. Waiting for the new row first
  // shows that the announcement is there, so the missing modal below means something.
  await expect(row(amara, 'Parking')).toBeVisible();
  await expect(news(amara)).toHaveCount(0);
  await row(amara, 'garden door')
    .getByRole('button', { name: /have confirmed/ })
    .click();
  // Asks for at least one reader, as the number depends on the seeded data.
  await expect(modalOf(amara, 'Acknowledgements').getByRole('listitem')).not.toHaveCount(0);
  await close(amara, 'Acknowledgements');
  await row(amara, 'Stairs blocked').getByRole('button', { name: 'Confirm Stairs blocked' }).click();
  await expect(row(author, 'Stairs blocked')).toContainText('2/2');

  // a correction has to be confirmed anew, also by who no longer has the earlier text
  await dana.reload();
  await dana.waitForURL('**/dashboard/overview');
  await row(author, 'Stairs blocked').getByRole('button', { name: 'More options for Stairs blocked' }).click();
  await author.getByRole('menuitem', { name: 'Edit' }).click();
  await fill(author, { Body: 'Until six.' });
  await modalOf(author, 'Edit Announcement').getByRole('button', { name: 'Save' }).click();
  // Saving the new text takes the count from 2/2 back to 0/2. The loop below then has both readers
  // confirm again, one after the other.
  await expect(row(author, 'Stairs blocked')).toContainText('0/2');
  for (const reader of [dana, amara]) {
    await expect(news(reader)).toContainText('Until six.');
    await news(reader).getByRole('button', { name: 'Confirm Stairs blocked' }).click();
    await close(reader, 'New/Unread Announcements');
  }
  await expect(row(author, 'Stairs blocked')).toContainText('2/2');

  // a reply that was not sent stays where it was typed
  const detail = modalOf(amara, 'Stairs blocked');
  // No click opens this modal here; it is already on the page from the steps above. Its button now
  // says "Confirmed" and is disabled.
  await expect(detail.getByRole('button', { name: 'Confirmed Stairs blocked' })).toBeDisabled();
  await expect(detail).toContainText('No replies yet. Be the first to reply!');
  await expectAccessible(amara);
  const reply = detail.getByRole('textbox', { name: 'Add Reply' });
  await reply.fill('And the wheelchairs?');
  // The connection has to be cut before Send, so that the request fails with the text still in the
  // box.
  await goOffline(amara);
  await detail.getByRole('button', { name: 'Send' }).click();
  await expect(amara.getByRole('alertdialog')).toContainText('Your reply was not sent');
  await amara.getByRole('alertdialog').getByRole('button', { name: 'Ok' }).click();
  await expect(reply).toHaveValue('And the wheelchairs?');
  await goOnline(amara);
  await detail.getByRole('button', { name: 'Send' }).click();
  // The box empties only after the second Send, which goes through; after the failed one it kept
  // the text.
  await expect(reply).toHaveValue('');
  await expect(detail.getByRole('listitem')).toContainText('And the wheelchairs?');

  // The other buttons of the row also contain the subject, hence the exact name.
  await row(author, 'Stairs blocked').getByRole('button', { name: 'Stairs blocked', exact: true }).click();
  await expect(modalOf(author, 'Stairs blocked').getByRole('listitem')).toContainText('And the wheelchairs?');
  // The pattern covers both "Confirm" and "Confirmed": the author is offered neither.
  await expect(modalOf(author, 'Stairs blocked').getByRole('button', { name: /^Confirm/ })).toHaveCount(0);
  await close(author, 'Stairs blocked');
  await row(author, 'Stairs blocked').getByRole('button', { name: 'More options for Stairs blocked' }).click();
  await author.getByRole('menuitem', { name: 'Delete' }).click();
  await author.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
  await expect(row(author, 'Stairs blocked')).toHaveCount(0);
});

// Both users begin with five notifications, three of them unread. What the caregiver archives must
// leave the other user's list and the caregiver's own list in a second facility as they were.
test('notifications lead to what they speak of, and only those of the user in this facility go away', async ({
  browser,
  manager,
}) => {
  const [dana, amara] = await Promise.all([
    enter(browser, 'caregiver', { viewport: phone }),
    enter(browser, 'medications'),
  ]);
  for (const page of [dana, amara]) {
    await goTo(page, 'Communication');
    await expect(bell(page)).toContainText('3');
  }

  await bell(dana).click();
  await expect(notifications(dana).getByRole('listitem')).toHaveCount(5);
  await expectAccessible(dana);
  await dana.getByRole('button', { name: 'Archive Refused Water' }).click();
  await expect(notifications(dana).getByRole('listitem')).toHaveCount(4);
  // The archive button of the same entry has the title in its name too, so the match is exact.
  await notifications(dana).getByRole('button', { name: 'No Bowel Movement', exact: true }).click();
  // 36 characters is the length of a UUID, since the test doesn't know the resident. Following the
  // notification also closes the list.
  await expect(dana).toHaveURL(/\/residents\/[\w-]{36}\/notebook\/bowel-movements$/);
  await expect(notifications(dana)).toBeHidden();

  // what was on the screen is read, and the rest as soon as it has been there
  await amara.setViewportSize({ ...desktop, height: 360 });
  await bell(amara).click();
  const unread = notifications(amara).getByText('Unread:');
  // Has to come before `allInnerTexts`, which doesn't wait and would return an empty list if the
  // entries were not there yet.
  await expect(unread).toHaveCount(3);
  const listed = notifications(amara).getByRole('listitem').filter({ hasText: 'Unread:' });
  const last = (await listed.allInnerTexts()).at(-1)!;
  await amara.waitForTimeout(4000); // longer than it takes to read one
  // The lowest unread entry lies below the edge of the low window, so it has to be unread still
  // after the wait. Entries above it may have left the filtered list, which is why the last text
  // is compared and not the count.
  expect((await listed.allInnerTexts()).at(-1)).toBe(last);
  // The full height brings the remaining entries into view, after which they count as read and the
  // badge disappears altogether.
  await amara.setViewportSize(desktop);
  await expect(unread).toHaveCount(0);
  await expect(amara.locator('vrm-notification-button .badge')).toHaveCount(0);
  await amara.getByRole('button', { name: 'Help', exact: true }).click();
  await expect(amara.getByRole('heading', { name: 'Notifications Help Guide' })).toBeVisible();
  await expectAccessible(amara);
  await amara.getByRole('button', { name: 'Help', exact: true }).click();

  await dana.goto('/communication');
  await bell(dana).click();
  // Uses the keyboard, as does Escape below, which has to close the list and give the focus back
  // to the bell.
  await dana.getByRole('button', { name: 'Archive All' }).press('Enter');
  await expect(notifications(dana)).toContainText('No Notifications');
  await dana.keyboard.press('Escape');
  await expect(bell(dana)).toBeFocused();
  await expect(notifications(amara).getByRole('listitem')).toHaveCount(5);
  // From here on `manager` acts as the caregiver. It then moves to the first facility that is not
  // the current one, where five notifications must still be unarchived.
  const { facilityUser, facilityList } = await manager.signIn('caregiver');
  const other = facilityList.find(({ id }: { id: string }) => id !== facilityUser.facilityId);
  await manager.changeTo(other.id);
  expect((await manager.find('notifications', { status: { $ne: 'archived' } })).total).toBe(5);
});

test('a message tapped on a phone leads to its facility first', async ({ browser, manager }) => {
  const { facilityUser, facilityList } = await manager.signIn('admin');
  const other = facilityList.find(({ id }: { id: string }) => id !== facilityUser.facilityId);
  // The notifications are looked up in the facility that `manager` is in, so it moves there for
  // the query and back afterwards.
  await manager.changeTo(other.id);
  const [notification] = (await manager.find('notifications', { status: 'unread' })).data;
  await manager.changeTo(facilityUser.facilityId);

  const page = await open(browser, { viewport: phone, path: '/login' });
  // An init script takes effect from the next load of a document. The login page is already there,
  // hence the reload; later reloads run the script again.
  await page.addInitScript(actAsPhone);
  await page.reload();
  await signIn(page, 'admin');
  await expect(overview(page)).toBeVisible();
  // Signing in has to be finished, or its own navigation could compete with the one that the
  // message starts.
  await expect(page.locator('ion-loading')).toHaveCount(0);
  const data = { id: notification.id, facilityId: other.id, url: '/communication/announcements' };
  // The function runs in the browser and can't see the variables of the test, so the data is
  // handed over as an argument.
  await page.evaluate(
    (tapped) => (window as any).phone.tell('pushNotificationActionPerformed', { notification: { data: tapped } }),
    data,
  );
  await expect(page.getByRole('heading', { name: 'Announcements', exact: true })).toBeVisible();
  await openMenu(page);
  await expect(page.getByRole('button', { name: /^Change facility, now/ })).toContainText('Alder Cottage');
  await manager.changeTo(other.id);
  // Nothing on the screen tells when the status has been stored, so the record is asked for
  // repeatedly until it says "read".
  await expect.poll(async () => (await manager.get('notifications', notification.id)).status).toBe('read');

  await page.getByRole('link', { name: 'Profile' }).click();
  await page.getByRole('switch', { name: 'Push Notifications (beta)' }).click();
  await expect(page.getByText('This device is registered for push notifications')).toBeVisible();
  await page.reload();
  await expect(page.getByText('This device is registered for push notifications')).toBeVisible();
  await expectAccessible(page);
});

// The 120 new announcements are younger than the seeded one about the garden door, which therefore
// ends up at the bottom.
test('scrolling down leads to the oldest announcement', async ({ browser, manager }) => {
  for (let count = 0; count < 120; count++)
    await manager.create('announcements', { subject: `Menu ${count}`, body: 'Soup', recipients: [] });
  const page = await enter(browser, 'medications', { viewport: phone });
  await goTo(page, 'Communication');
  await expect(row(page, 'Menu 119')).toBeVisible();
  // One turn of the wheel gets no further than the rows present at that moment. The block is
  // repeated until the oldest row is in view, and the short timeout lets a failed attempt scroll
  // on quickly. The mouse has to be over the list for the wheel to move it.
  await expect(async () => {
    await page.mouse.move(200, 400);
    await page.mouse.wheel(0, 20_000);
    await expect(row(page, 'garden door')).toBeInViewport({ timeout: 300 });
  }).toPass();
});

test('the own page keeps every change, and a new password opens the door', async ({ browser }) => {
  const page = await enter(browser, 'medications', { viewport: phone });
  await goTo(page, 'Profile');
  await expect(page.getByRole('heading', { name: 'User Profile' })).toBeVisible();
  await expectAccessible(page);
  // Slows down saving, so that the next field changes while the previous request is still on its
  // way.
  await page.request.post('/test/delay?ms=500&path=users');
  // The empty last name is refused as required, while the other two fields and the switch are
  // saved. After the reload it shows the stored name again.
  await fill(page, { 'First Name': 'Mara', 'Middle Name': 'Jo', 'Last Name': '' });
  await page.getByRole('switch', { name: 'Push Notifications (beta)' }).click();
  await expect(page.getByText('Required')).toBeVisible();
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();
  await page.request.post('/test/delay?ms=0');
  await page.reload();
  await expect(fieldOf(page, 'First Name')).toHaveValue('Mara');
  await expect(fieldOf(page, 'Middle Name')).toHaveValue('Jo');
  await expect(fieldOf(page, 'Last Name')).toHaveValue('Okafor');
  await expect(page.getByRole('switch', { name: 'Push Notifications (beta)' })).toBeChecked();

  // one change fails while the next name is being typed
  const alert = page.getByRole('alertdialog');
  await goOffline(page);
  await fill(page, { 'Last Name': 'Adeyemi', 'First Name': 'Amar' });
  await expect(alert).toContainText('Your change was not saved');
  await alert.getByRole('button', { name: 'Ok' }).click();
  await expect(alert).toHaveCount(0);
  // The field whose change failed goes back to the stored value, but the name typed meanwhile
  // stays. Refreshing the whole form after the failure would lose it.
  await expect(fieldOf(page, 'Last Name')).toHaveValue('Okafor');
  await expect(fieldOf(page, 'First Name')).toHaveValue('Amar');
  await goOnline(page);

  // `repeated` equals `next` unless given, so just the case with two different passwords passes
  // it.
  const changePassword = async (current: string, next: string, repeated = next) => {
    await fill(page, { 'Current Password': current, 'New Password': next, 'Confirm Password': repeated });
    await fieldOf(page, 'Confirm Password').press('Enter');
  };
  await page.getByRole('button', { name: 'Change Password' }).click();
  await expect(fieldOf(page, 'New Password')).toBeVisible();
  await expectAccessible(page);
  // The two new passwords differ, which the form reports as invalid fields. The next attempt is
  // well formed but has a wrong current password and gets another message.
  await changePassword('Verimo-demo-1', 'Lanterns5', 'Lanterns6');
  await expect(alert).toContainText('Form fields invalid');
  await alert.getByRole('button', { name: 'Ok' }).click();
  // The old alert has to be gone, or the next check could look at it instead of the new one.
  await expect(alert).toHaveCount(0);
  await changePassword('wrong', 'Lanterns5');
  await expect(alert).toContainText('Password Change Failed');
  await alert.getByRole('button', { name: 'Ok' }).click();
  await expect(alert).toHaveCount(0);
  await changePassword('Verimo-demo-1', 'Lanterns5');
  await expect(page.getByText('Password Changed Successfully!')).toBeVisible();
  await expect(modalOf(page, 'Change Password')).toHaveCount(0);
});

test('outside the premises the app says how far away, and what to do', async ({ browser, manager }) => {
  const { jsonValue } = await keepCaregiversIn(manager);
  const page = await open(browser);
  const { latitude, longitude } = jsonValue.point;
  await page.context().grantPermissions(['geolocation']);
  // Only the latitude moves, so the distance doesn't depend on where the point lies: 0.01 degrees
  // on a sphere with a radius of 6,371 km is about 1,112 meters. The accuracy of 40 returns in the
  // message as the margin.
  await page.context().setGeolocation({ latitude: latitude + 0.01, longitude, accuracy: 40 });
  await signIn(page, 'caregiver');
  await expect(page.getByText('You are too far from your care community.')).toBeVisible();
  await expect(page.getByText('1,112 meters away, give or take 40 meters')).toBeVisible();
  await expectAccessible(page);
  // Now the device is at the point itself. Trying again has to read the position anew and let the
  // user in without another sign-in.
  await page.context().setGeolocation({ latitude, longitude, accuracy: 40 });
  await page.getByRole('button', { name: 'Try Again' }).click();
  await expect(overview(page)).toBeVisible();
});
