/*
 * Checks the configuration of a facility, the administration by the operator and the change
 * between facilities. Input is made in the browser, in places with delayed or refused answers, and
 * often compared with what the server has stored, read through the manager client. Several tests
 * open a second page or write through the client, to see that open screens follow what happens
 * elsewhere. The last two tests go through the history of the browser and, in the final one, other
 * tabs, where address, title and content have to agree on the facility.
 */
import { expect, type Browser, type Page } from '@playwright/test';
import { Client } from '../server/test/client.ts';
import {
  button,
  desktop,
  expectAccessible,
  fieldOf,
  fill,
  goTo,
  keepCaregiversIn,
  modalOf,
  open,
  openMenu,
  overview,
  PASSWORD,
  phone,
  press,
  test,
  testSwitch,
} from './app.ts';

/**
 * Used for the login of a client in the time zone test and for the page on which a facility is
 * created.
 */
const OPERATOR = 'support@operator.example.org';
/**
 * An action fails if several items match, so the text has to be specific enough for one. A count
 * of zero works with any text.
 */
const line = (page: Page, text: string) => page.getByRole('listitem').filter({ hasText: text });
/**
 * Exact, since a name is otherwise compared as a part, and a longer label that contains this one
 * would match as well.
 */
const turn = (page: Page, name: string) => page.getByRole('switch', { name, exact: true });

/**
 * With an empty tab it stays on the page that the menu leads to. The heading of that page is
 * awaited in either case, so the links to the tabs are there when one of them is clicked.
 */
async function configuration(browser: Browser, tab = '', viewport = desktop, who = 'admin') {
  const page = await open(browser, { as: who, viewport });
  await expect(overview(page)).toBeVisible();
  await goTo(page, 'Configuration');
  await expect(page.getByRole('heading', { name: 'Facility Profile' })).toBeVisible();
  if (tab) await page.getByRole('link', { name: tab, exact: true }).click();
  return page;
}
/**
 * Reads what is stored, whatever the page shows. The setting has to exist, because with an empty
 * result there is no first entry to take the value from.
 */
const settingOf = async (manager: Client, code: string) =>
  (await manager.find('facility-settings', { code })).data[0].jsonValue;
/**
 * Only the path of the settings is named, and a delay of 0 ends the slow part again.
 */
const slow = (page: Page, ms: number) => page.request.post(`/test/delay?ms=${ms}&path=facility-settings`);

/**
 * Returns when dialog and loading sign are gone and the overview is there. A step taken earlier
 * could still land on the page of the former facility. The name is matched as a part, so it has to
 * single out one facility.
 */
async function changeFacility(page: Page, name: string) {
  await openMenu(page);
  await page.getByRole('button', { name: /^Change facility, now/ }).click();
  const modal = page.locator('ion-modal');
  await modal.getByRole('radio', { name }).check();
  await modal.getByRole('button', { name: 'Submit' }).click();
  await expect(page.locator('ion-modal, ion-loading')).toHaveCount(0);
  await expect(overview(page)).toBeVisible();
}

test('what a settings page shows is what the facility works with: fast input, a slow server, leaving at once', async ({
  browser,
  manager,
}) => {
  const page = await configuration(browser, 'Settings', phone);
  await expectAccessible(page);
  const given = 'general.medication.givenTimeRestrictions';
  // With 700 ms for an answer, the entries that follow are made while earlier changes may still be
  // on their way.
  await slow(page, 700);
  await turn(page, 'Enable time restrictions for medication given and omitted tasks').click();
  await fill(page, { 'Time before a medication can be given and omitted, Minutes': '45' });
  await fill(page, { 'Time after a medication can be given and omitted, Minutes': '90' });
  // A value that can't be saved, in the middle of others that can. It must not hold them back.
  await fill(page, { 'When To Display Missed Care Tasks on Dashboard, Hours': '-2' });
  await fill(page, { 'Days Considered New, Days': '5' });
  // without a pause
  await goTo(page, 'Residents');
  await button(page.getByRole('alertdialog'), 'Leave').click(); // the negative hours can't be saved
  // Asked repeatedly, because the changes may arrive after the page has been left. The switch and
  // both fields of minutes belong to one setting, so the three entries have to end up in one
  // value; savings that overwrote each other would lose one of them.
  await expect.poll(() => settingOf(manager, given)).toEqual({ enabled: true, minutesBefore: 45, minutesAfter: 90 });
  await expect.poll(() => settingOf(manager, 'general.medication.daysNew')).toEqual({ value: 5 });
  // The -2 was refused, and the 2 hours from before still apply. This is read after the other
  // changes have arrived, so it isn't just too early to see a wrong value.
  expect(await settingOf(manager, 'general.careTask.timeConsideredMissed')).toEqual({ hours: 2 });
  await slow(page, 0);

  // a colleague changes one field of a setting, this page another one
  await goTo(page, 'Configuration');
  await page.getByRole('link', { name: 'Settings', exact: true }).click();
  const before = fieldOf(page, 'Time before a medication can be given and omitted, Minutes');
  await expect(before).toHaveValue('45');
  // The colleague's value differs from the stored one in a single field: 30 instead of 45 minutes
  // before.
  const jsonValue = { enabled: true, minutesBefore: 30, minutesAfter: 90 };
  await manager.patch('facility-settings', null, { jsonValue }, { code: given });
  // The open field must take over the 30 without a reload. Waiting for it also makes sure that the
  // next entry is based on the newer value.
  await expect(before).toHaveValue('30');
  await fill(page, { 'Time after a medication can be given and omitted, Minutes': '120' });
  // Only the 90 becomes 120. Had the page sent its own older copy of the setting, the 45 would be
  // back.
  await expect.poll(() => settingOf(manager, given)).toEqual({ ...jsonValue, minutesAfter: 120 });
});

test('a refused switch moves back, and the medication pass on another device follows the others', async ({
  browser,
  manager,
}) => {
  const page = await configuration(browser, 'Settings');
  const pass = await open(browser, { as: 'caregiver' });
  await expect(overview(pass)).toBeVisible();
  const [{ id: residentId }] = (await manager.find('residents', { lastName: 'Lindqvist' })).data;
  await pass.goto(`/dashboard/medications/resident-tasks?residentId=${residentId}`);
  const bulk = pass.getByRole('button', { name: /^Prepare, give or omit all/ });
  // Seen before the switch is turned, so that their absence afterwards is an effect of the switch
  // and not of a page that is still loading.
  await expect(bulk.first()).toBeVisible();
  const show = turn(page, 'Show Bulk Buttons (Prep All, Give All, Omit All)');
  await show.click();
  await expect(bulk).toHaveCount(0);
  // The first change has to be finished before refusals are set up, which could otherwise hit this
  // one instead of the next.
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();

  // The event is given by name, and its brackets and blanks have to be encoded to be part of an
  // address.
  await page.request.post(
    '/test/refuse?event=' + encodeURIComponent('[General Settings Page] Update Facility Setting'),
  );
  // This would turn the switch on again. Since the server refuses, the switch has to return to
  // off, which is what is stored.
  await show.click();
  await expect(page.getByText('Not saved, still off')).toBeVisible();
  await page.keyboard.press('Escape'); // the reason
  await expect(show).not.toBeChecked();
});

test('the area of the facility stays entered until the server has it', async ({ browser, manager }) => {
  await keepCaregiversIn(manager);
  const page = await configuration(browser, 'Settings');
  await press(page, 'Edit Geofence');
  const form = modalOf(page, 'Configure Geofence');
  await fill(page, { Radius: '85' });
  // An empty event ends the refusals, which is how the second attempt below gets through.
  const refuse = (event: string) => testSwitch(page, `refuse?event=${encodeURIComponent(event)}`);
  await refuse('[Geofence Settings Component] Update Geofence Setting');
  await press(form, 'Save');
  await press(page.getByRole('alertdialog').filter({ hasText: 'Refused for a test' }), 'Ok');
  // The form is still open with the 85 in it, so the second attempt needs no new input.
  await expect(fieldOf(page, 'Radius')).toHaveValue('85');
  await refuse('');
  await press(form, 'Save');
  await expect(form).toHaveCount(0);
  // Compares the radius alone and leaves the other fields of the area out of account.
  expect(await settingOf(manager, 'general.location.geofence')).toMatchObject({ radius: 85 });
});

test('a change that still waits when the user goes to another facility is saved where it was made', async ({
  browser,
  manager,
}) => {
  const page = await configuration(browser, 'Settings');
  // Three seconds leave the two changes below unfinished while the other facility is being chosen.
  await slow(page, 3000);
  await fill(page, { 'Days Considered New, Days': '7' });
  await turn(page, 'Show Bulk Buttons (Prep All, Give All, Omit All)').click();
  await page.getByRole('button', { name: /^Change facility, now/ }).click();
  const modal = page.locator('ion-modal');
  await modal.getByRole('radio', { name: 'Alder Cottage' }).check();
  await modal.getByRole('button', { name: 'Submit' }).click();
  // Once the button names the other facility, the change is over. The values below are read only
  // once, so by then both must have been stored.
  await expect(page.getByRole('button', { name: /^Change facility, now/ })).toContainText('Alder Cottage');
  expect(await settingOf(manager, 'general.medication.daysNew')).toEqual({ value: 7 });
  expect(await settingOf(manager, 'general.medication.showBulkButtons')).toEqual({ value: false });
  // Up to here the client has been reading in the first facility. In the second one the values are
  // still 3 and true, so neither change has ended up in the facility that was entered.
  await manager.changeTo((await manager.find('facilities', { name: 'Alder Cottage' })).data[0].id);
  expect(await settingOf(manager, 'general.medication.daysNew')).toEqual({ value: 3 });
  expect(await settingOf(manager, 'general.medication.showBulkButtons')).toEqual({ value: true });
});

test('an alert names whom both managers chose, also while the roles are still loading', async ({
  browser,
  manager,
}) => {
  const page = await configuration(browser, 'Settings', phone);
  await page.getByRole('link', { name: 'NOTIFICATIONS' }).click();
  await expectAccessible(page);
  // The alert is opened while the roles are still missing. Saving the recipients in this state
  // must not lose the role that the page can't name yet.
  await page.request.post('/test/delay?ms=1500&path=roles');
  await page.getByRole('link', { name: 'Missed Medication Alert' }).click();
  // The minutes may be shown as text or in a field, and either is a sign that the rule has loaded.
  await expect(page.getByText('30', { exact: true }).or(fieldOf(page, 'Minutes of rule 1'))).toBeVisible();
  await page.getByRole('button', { name: 'More options for rule 1' }).click();
  await page.getByRole('menuitem', { name: 'Edit Recipients' }).click();
  const picker = modalOf(page, 'Notification Recipients');
  await picker.getByRole('checkbox', { name: 'Mina Castell' }).check();
  await picker.getByRole('button', { name: 'Save' }).click();
  await expect(line(page, 'minutes after the scheduled time')).toContainText('Mina Castell');
  await page.request.post('/test/delay?ms=0');
  await expectAccessible(page);

  const code = 'notification.medication.missedMedicationAlert';
  // Gives one list of recipient types for each rule. The types are sorted, as their order doesn't
  // matter, while the rules stay in their stored order, which is checked when one is moved.
  const types = async () =>
    (await settingOf(manager, code)).rules.map((rule: any) => rule.recipients.map((one: any) => one.type).sort());
  // The new user stands beside the role and the user that the first rule had already; the second
  // rule is unchanged.
  await expect.poll(types).toEqual([['role', 'user', 'user'], ['role']]);
  const [dana] = (await manager.find('facility-users', { firstName: 'Dana' })).data;
  // Whoever leaves remains a recipient but has to be marked as such on the open page.
  await manager.patch('facility-users', dana.id, { employmentStatus: 'quit' });
  await expect(line(page, 'minutes after the scheduled time')).toContainText('Dana Whitlock (Quit)');
  await button(page, 'Move rule 2 up').click();
  await expect.poll(types).toEqual([['role'], ['role', 'user', 'user']]);

  // what this page has not touched follows the other one
  const stored = await settingOf(manager, code);
  // Without an id, the query finds the setting by its code. The value is sent whole, with only the
  // first of the two rules left in it.
  await manager.patch(
    'facility-settings',
    null,
    { jsonValue: { ...stored, rules: stored.rules.slice(0, 1) } },
    { code },
  );
  await expect(fieldOf(page, 'Minutes of rule 2')).toHaveCount(0);
  // a deleted role goes with the next change
  await manager.remove('roles', stored.rules[0].recipients[0].id);
  await expect(line(page, 'minutes after the scheduled time')).toContainText('Deleted role');
  await page.getByRole('button', { name: 'More options for rule 1' }).click();
  await page.getByRole('menuitem', { name: 'Edit Recipients' }).click();
  await picker.getByRole('checkbox', { name: 'Mina Castell' }).check();
  await picker.getByRole('button', { name: 'Save' }).click();
  // The deleted role was still named up to this change. Saving has dropped it, and the user just
  // ticked is the only recipient left.
  await expect.poll(types).toEqual([['user']]);
  await turn(page, 'Missed Medication Alert').click();
  await expect(page.getByText('Turned Off')).toBeVisible();
  await expect.poll(async () => (await settingOf(manager, code)).enabledOn).toBeNull();
  // Turning the alert off clears the date but keeps its rule, so it is there when the alert is
  // turned on again.
  expect((await settingOf(manager, code)).rules).toHaveLength(1);
});

test('in another time zone, doses keep their time of day on open screens', async ({ browser, baseURL }) => {
  const page = await configuration(browser, 'Settings');
  const pass = await open(browser, { as: 'caregiver', path: '/dashboard/medications/tasks' });
  // Anchored at both ends, so only an element that consists of a time such as 8:00 AM counts, and
  // not a sentence with a time in it.
  const rounds = pass.getByRole('main').getByText(/^\d+:\d\d [AP]M$/);
  await expect(rounds.first()).toBeVisible();
  const before = await rounds.allTextContents();

  // The port comes from the address that the pages use, so this client talks to the same server.
  // It has to log in before it can ask for the facilities.
  const operator = new Client(Number(new URL(baseURL!).port));
  const login = { strategy: 'local', email: OPERATOR, password: PASSWORD };
  await operator.create('authentication', login);
  const change = (adminChangeFacilityTimezone: object) =>
    operator.create('verimo-admin', {}, { $actions: [{ adminChangeFacilityTimezone }] });
  // This action answers with a plain list, not with an object that has the entries under data, and
  // the first facility is the one to change.
  const [facility] = await operator.find('verimo-admin', { $actions: [{ adminFindFacilities: {} }] });
  await change({ facilityId: facility.id, newTimezone: 'America/Denver' });
  // The test has opened this client itself and therefore closes it, too.
  operator.socket.close();
  // Wait until an open screen names the new zone. Otherwise the comparison below could pass simply
  // because nothing had changed yet.
  await expect(page.getByText('Mountain (MT)')).toBeVisible();
  // The same times in the same order. A screen that converted fixed moments into the new zone
  // would show them shifted.
  await expect(rounds).toHaveText(before);
});

test('two entries for one pharmacy become one, which packages and residents name', async ({ browser, manager }) => {
  const page = await configuration(browser, 'Contacts');
  await expectAccessible(page);
  // A limit of 0 brings no packages, just their total. The result is null if there is no pharmacy
  // with this name, which is different from a pharmacy without packages.
  const packagesOf = async (name: string) => {
    const [pharmacy] = (await manager.find('pharmacies', { name })).data;
    return pharmacy
      ? (await manager.find('medication-inventory-items', { pharmacyId: pharmacy.id, $limit: 0 })).total
      : null;
  };
  // Counted before the merge. The remaining pharmacy must have this sum afterwards, so no package
  // is lost or stays with the entry that goes.
  const all = (await packagesOf('Harbor Lane Pharmacy')) + (await packagesOf('Elm Street Pharmacy'));
  for (const name of ['Harbor Lane Pharmacy', 'Elm Street Pharmacy']) {
    await button(page, `More options for ${name}`).click();
    await page.getByRole('menuitem', { name: 'Select Item' }).click();
    // Merging takes two entries. In the first round the name doesn't start with "Elm" and the
    // button has to be disabled; in the second it does, and the button has to be enabled.
    await expect(button(page, 'Merge Records')).toBeEnabled({ enabled: name.startsWith('Elm') });
  }
  await button(page, 'Merge Records').click();
  const dialog = modalOf(page, 'Merge Pharmacies');
  // Nothing can be submitted until it has been chosen which of the two entries stays.
  await expect(dialog.getByRole('button', { name: 'Submit' })).toBeDisabled();
  await dialog.getByText('Elm Street Pharmacy').click();
  await expectAccessible(page);
  await dialog.getByRole('button', { name: 'Submit' }).click();
  await expect(dialog).toHaveCount(0);
  await expect(button(page, 'Harbor Lane Pharmacy')).toHaveCount(0);
  expect(await packagesOf('Elm Street Pharmacy')).toBe(all);

  await button(page, 'More options for Omar Reyes').click();
  await page.getByRole('menuitem', { name: 'Archive Contact' }).click();
  await button(page, 'Yes').click();
  await expect(line(page, 'Omar Reyes')).toHaveCount(0);
});

test('lists are kept on a phone: several entries at once, and a diet that somebody follows is archived', async ({
  browser,
}) => {
  const page = await configuration(browser, 'Lists', phone);
  await expectAccessible(page);
  await page.getByRole('link', { name: 'Activities and Outings' }).click();
  await button(page, 'Add an activity or outing').click();
  await fieldOf(page, 'Name').fill('Museum');
  await button(page, 'Outing').click();
  // Enter in the name opens a further entry instead of sending the form, and the focus moves
  // there, so several can be typed in a row.
  await fieldOf(page, 'Name').press('Enter');
  await expect(fieldOf(page, 'Name')).toHaveCount(2);
  await expect(fieldOf(page, 'Name').last()).toBeFocused();
  await fieldOf(page, 'Name').last().fill('Boat trip');
  await expectAccessible(page);
  await button(page, 'Create').click();
  // "Outing" was chosen for the first entry alone. The second one must have taken it over.
  for (const name of ['Museum', 'Boat trip']) await expect(line(page, name)).toContainText('Outing');
  await page.getByRole('link', { name: 'Back' }).click();

  await page.getByRole('link', { name: 'Diets' }).click();
  await button(page, 'More options for Low sodium').click();
  // The whole menu is compared, so archiving is the only thing offered for a diet that is in use,
  // and deleting is not.
  await expect(page.getByRole('menuitem')).toHaveText(['Archive']);
  await page.getByRole('menuitem', { name: 'Archive' }).click();
  await button(page, 'Yes').click();
  await expect(line(page, 'Low sodium')).toHaveCount(0);
});

test('the operator creates a facility, enters it and sets it up on a phone', async ({ browser, manager }) => {
  const page = await open(browser, { as: OPERATOR, viewport: phone });
  await expect(overview(page)).toBeVisible();
  await goTo(page, 'Admin');
  await expectAccessible(page);
  await button(page, 'Add organization').click();
  await fill(page, { 'Organization Name': 'Birch Homes', 'Display Name': 'Birch' });
  await button(page, 'Create').click();
  await button(page, 'Birch Homes').click();
  await button(page, 'Add Facility').click();
  await fill(page, { 'Facility Name': 'Birch Hall', Capacity: '6' });
  for (const [field, option] of [
    ['Type', 'RCFE'],
    ['State', 'Oregon'],
    ['Timezone', 'Mountain'],
  ] as const) {
    await page.getByRole('combobox', { name: field }).click();
    await page.getByRole('option', { name: option, exact: true }).click();
  }
  await button(page, 'Create').click();
  await expect(line(page, 'Birch Hall')).toContainText('Active');
  await button(page, 'More options for Birch Hall').click();
  await page.getByRole('menuitem', { name: 'Add Setup User' }).click();
  await expect(line(page, 'Birch Hall')).toContainText('Has setup user');
  // Opened and cancelled twice, to show that the first time leaves nothing behind that would keep
  // the dialog from opening or closing again.
  for (let time = 0; time < 2; time++) {
    await button(page, 'More options for Birch Hall').click();
    await page.getByRole('menuitem', { name: 'Change Timezone' }).click();
    await button(page, 'Cancel').click();
    await expect(page.getByRole('heading', { name: 'Change Timezone' })).toHaveCount(0);
  }
  await expectAccessible(page);
  // More than one such button can be on the page while dialogs lie on top of each other, and the
  // last one in the document is taken.
  await button(page, 'Close').last().click();

  await changeFacility(page, 'Birch Hall');
  await goTo(page, 'Configuration');
  await page
    .locator('vrm-facility-logo input[type=file]')
    .first()
    .setInputFiles({
      name: 'logo.svg',
      mimeType: 'image/svg+xml',
      buffer: Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>'),
    });
  await expect(page.getByRole('img', { name: 'Logo of the facility' })).toBeVisible();
  await expectAccessible(page);
  await button(page, 'ROOMS').click();
  await expect(page.getByText('This facility has no rooms')).toBeVisible();
  await button(page, 'Add room').click();
  await fill(page, { Identifier: '1' });
  // One more makes two beds, as the form starts with one. Nobody lives there yet, so the room
  // shows 0/2.
  await button(page, 'One bed more').click();
  await button(page, 'Create').click();
  await expect(line(page, 'Room 1')).toContainText('0/2');

  // "Back" leads to the page that was left, in its facility
  const url = page.url();
  await changeFacility(page, 'Verimo Office');
  await page.goBack();
  // The step back crosses the change of facility. The content has to be that of the facility that
  // was left, and not just the address.
  await expect(page.locator('vrm-info-card').getByText('Birch Hall').first()).toBeVisible();
  await expect(page).toHaveURL(url);
  // The operator has just created a second organization, and the manager must still see no more
  // than one.
  expect((await manager.find('organizations')).total).toBe(1);
});

test('whoever works in two facilities reads where they are, and "Back" leads to the page that they left', async ({
  browser,
}) => {
  const page = await open(browser, { as: 'admin', viewport: phone });
  // Ionic keeps pages that were left in the document and marks them as hidden, so their titles
  // have to be excluded. The parameter makes it usable for the other tab as well; without it, the
  // first page is read.
  const where = (of = page) => of.locator('.ion-page:not(.ion-page-hidden) ion-title p').last();
  await expect(where()).toHaveText('Alder House');
  await expectAccessible(page);
  await goTo(page, 'Residents');
  await expect(page.getByRole('link', { name: 'Ines Calloway' })).toBeVisible();
  await changeFacility(page, 'Alder Cottage');
  await expect(where()).toHaveText('Alder Cottage');
  await goTo(page, 'Configuration');
  await expect(page.getByRole('heading', { name: 'Facility Profile' })).toBeVisible();
  // Taken in the second facility and opened later, while the first one is current. The address
  // itself must therefore tell which facility it belongs to.
  const bookmark = page.url();
  // The first step back stays in the second facility, on the overview that followed the change.
  // The next one crosses the change and must bring back the first facility with its list of
  // residents.
  await page.goBack();
  await expect(overview(page)).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('link', { name: 'Ines Calloway' })).toBeVisible();
  await expect(where()).toHaveText('Alder House');

  // a bookmark leads to its own facility, and other tabs follow
  const other = await page.context().newPage();
  await other.goto(bookmark);
  await expect(other.locator('vrm-info-card').getByText('Alder Cottage').first()).toBeVisible();
  await expect(other).toHaveURL(bookmark);
  await expect(page.getByText('You switched to Alder Cottage in another tab.')).toBeVisible();
  await expect(where()).toHaveText('Alder Cottage');

  // a page that starts again because of another tab stays in the facility of that tab
  await changeFacility(page, 'Alder House');
  await expect(other.getByText('You switched to Alder House in another tab.')).toBeVisible();
  await expect(other.locator('vrm-info-card').getByText('Alder House').first()).toBeVisible();
  // The bookmark belongs to the facility that the tab has just left, so the address must not stay
  // as it was.
  await expect(other).not.toHaveURL(bookmark);

  // after an address was typed, "Back" starts the app again
  await other.goto(bookmark);
  await expect(where(other)).toHaveText('Alder Cottage');
  await other.goBack();
  await expect(other.locator('vrm-info-card').getByText('Alder House').first()).toBeVisible();
  // This tab has changed the facility by its own history, so it must not blame another tab.
  // Checked once the facility is shown, when a message would have had its occasion.
  await expect(other.getByText('in another tab')).toHaveCount(0);
  // The same in the other direction, back to the facility of the bookmark.
  await other.goForward();
  await expect(other.locator('vrm-info-card').getByText('Alder Cottage').first()).toBeVisible();
});
