/*
 * These browser tests cover inviting and hiring staff, their roles and permissions, what stays
 * private, and what happens when somebody leaves. A test drives one or more signed-in pages, while
 * `manager`, a client of the server, prepares records, changes them behind the open pages and
 * reads back what was stored. Where two pages are open, a change made on one has to show on the
 * other without a reload. Posts to `/test/delay` slow the server down on purpose; the delay stays
 * in force until a test sets it to another value, so it goes back to 0 before the test moves on.
 */
import { expect, type Browser, type Page } from '@playwright/test';
import type { Client } from '../server/test/client.ts';
import {
  button,
  desktop,
  expectAccessible,
  fieldOf,
  fill,
  goTo,
  linkFor,
  modalOf,
  open,
  overview,
  PASSWORD,
  phone,
  signIn,
  test,
} from './app.ts';

/**
 * Matches part of the text and ignores case, so the name has to fit a single item: a text check on
 * two matches fails in Playwright's strict mode.
 */
const row = (page: Page, name: string) => page.getByRole('listitem').filter({ hasText: name });
/**
 * Takes the first match and ignores the rest. Without a match it gives undefined, and the test
 * fails where a field of the record is read.
 */
const one = async (manager: Client, path: string, query: object) => (await manager.find(path, query)).data[0];

const openPage = (browser: Browser, who: string, path: string, viewport = desktop) =>
  open(browser, { as: who, viewport, path });

test('a colleague is invited on a phone, signs up, and finds the menu of their roles', async ({ browser }) => {
  const page = await openPage(browser, 'admin', '/staff', phone);
  // Opened before anybody is invited, so the new row has to reach this list by itself.
  const other = await openPage(browser, 'admin', '/staff');
  await expect(row(page, 'Lena Sorbello')).toContainText('No role');
  await expectAccessible(page);

  await button(page, 'Add user').click();
  const form = modalOf(page, 'Add New User');
  await expectAccessible(page);
  await fill(page, { 'Email Address': 'caregiver@example.org' });
  // Moving the focus ends the entry of the address; what the form knows about it is expected after
  // that, not while it is typed.
  await fieldOf(page, 'First Name').focus();
  await expect(form.getByText('Email already in use for this facility')).toBeVisible();
  await fill(page, { 'Email Address': 'carl@example.org' });
  await fieldOf(page, 'First Name').focus();
  await expect(form.getByText('Carl Ostrow worked here before.')).toBeVisible();
  // somebody from the other facility, whose names are known
  const enter = async (address: string) => {
    // Leaves the address through Display Name, so that First Name and Last Name stay untouched and
    // can be filled from a known record.
    await fill(page, { 'Email Address': address });
    await fieldOf(page, 'Display Name').focus();
  };
  await enter('theo@example.org');
  await expect(fieldOf(page, 'Last Name')).toHaveValue('Marchetti');
  // Nobody is known here. The last name that came with Theo's address has to go again, or the new
  // colleague would be invited as a Marchetti.
  await enter('odessa@example.org');
  await expect(fieldOf(page, 'Last Name')).toHaveValue('');
  // names that arrive while others are typed
  await page.request.post('/test/delay?ms=1500&path=users');
  await fill(page, { 'Email Address': 'theo@example.org' });
  // Typing here also leaves the address field, so this name stands long before the answer comes
  // 1.5 seconds later. The answer may fill the untouched Last Name, but not replace Mina.
  await fill(page, { 'First Name': 'Mina' });
  await expect(fieldOf(page, 'Last Name')).toHaveValue('Marchetti');
  await expect(fieldOf(page, 'First Name')).toHaveValue('Mina');
  await fill(page, { 'First Name': '' });
  // what is known of a mistyped address comes too late
  await page.request.post('/test/delay?ms=20000&path=users');
  await enter('theo@example.org');
  await enter('odessa@example.org');
  // Differs from Theo's names in both fields, so the row checked after the invitation would betray
  // an answer for his address that overwrote the form.
  await fill(page, { 'First Name': 'Odessa', 'Last Name': 'Marchbank' });
  await page.request.post('/test/delay?ms=0');
  await button(page, 'Add Phone').click();
  await fill(page, { 'Phone Number': '2135550188' });
  await button(page, 'Manage Roles').click();
  for (const role of ['Caregiver', 'On site only']) await page.getByRole('checkbox', { name: role }).check();
  await button(page, 'Save').click();
  // With an array, the count and the order are compared too: these two roles and no third.
  await expect(form.getByRole('listitem')).toHaveText(['Caregiver', 'On site only']);
  await button(page, 'Create & Invite').click();
  await expect(form).toBeHidden();
  await expect(row(other, 'Odessa Marchbank')).toContainText('Pending Signup');

  // a corrected address gets the invitation
  await row(other, 'Odessa Marchbank').getByRole('link').click();
  await button(other, 'Edit Basic Information').click();
  await fill(other, { Email: 'marchbank@example.org' });
  await button(other, 'Update').click();
  await expect(modalOf(other, 'Edit User Info')).toBeHidden();
  // Back to the list, where the row is looked for again once the colleague has signed up.
  await other.goBack();

  // No `as` is given: the link alone brings the colleague in. It is searched under the corrected
  // address, so an invitation that went only to the old one would stop the test here.
  const colleague = await open(browser, { path: await linkFor(page, 'marchbank@example.org', /invitation/) });
  await fill(colleague, { Password: PASSWORD, 'Confirm Password': PASSWORD });
  await colleague.getByRole('button', { name: 'Sign Up' }).click();
  await expect(overview(colleague)).toBeVisible();
  const menu = colleague.getByRole('navigation', { name: 'Main menu' });
  await expect(menu.getByRole('link', { name: 'Residents' })).toBeVisible();
  await expect(row(other, 'Odessa Marchbank')).not.toContainText('Pending Signup');
  await goTo(colleague, 'Users');
  await expect(row(colleague, 'Alex Brandt')).toBeVisible();
  // A count of 0 would also pass on a page that has not loaded, which is why the row of Alex is
  // awaited first. These roles show the list but do not let the colleague add to it.
  await expect(button(colleague, 'Add user')).toHaveCount(0);
});

test('a relative who was invited to sign can be hired, and keeps one record', async ({ browser, manager }) => {
  // Somebody who is known so far as a signer of documents and not as staff.
  const relative = await one(manager, 'facility-users', { userTypeId: 'documentParticipant' });
  const page = await openPage(browser, 'admin', '/staff', phone);
  await button(page, 'Add user').click();
  await fill(page, { 'Email Address': relative.email });
  await fieldOf(page, 'Display Name').focus();
  await expect(fieldOf(page, 'Last Name')).toHaveValue(relative.lastName);
  await button(page, 'Create & Invite').click();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText('was invited to sign documents with this address. Make their record a staff');
  // Yes leads to a second question. `question` is a locator and looks for the dialog anew at each
  // use, so it fits both.
  await button(question, 'Yes').click();
  await expect(question).toContainText('Continue without roles?');
  await button(question, 'Yes').click();
  await expect(row(page, relative.lastName)).toContainText('Pending Signup');
  // An array in `toMatchObject` has to match in length as well: one record has this address, and
  // it is the one from before, so hiring changed it instead of adding another.
  expect((await manager.find('facility-users', { email: relative.email })).data).toMatchObject([{ id: relative.id }]);
});

test('what a role newly permits is offered to its holders at once', async ({ browser, manager }) => {
  const role = await one(manager, 'roles', { name: 'Caregiver' });
  const page = await openPage(browser, 'caregiver', '/staff/list');
  await expect(row(page, 'Alex Brandt')).toBeVisible();
  await expect(button(page, 'Add user')).toHaveCount(0);
  const { id: residentId } = await one(manager, 'residents', { lastName: 'Calloway' });
  const writing = await openPage(browser, 'caregiver', `/residents/${residentId}/notebook`);
  await button(writing, 'Record Mood').click();
  const notes = writing.getByRole('textbox', { name: 'Notes' });
  // Unsaved text on a second page of the same user. New permissions reach this page too, and must
  // not rebuild the dialog and empty it.
  await notes.fill('Sang at breakfast');
  const { id } = await manager.create('role-permissions', {
    roleId: role.id,
    permissionId: 'facilityUser.facilityUsers.create',
  });
  await expect(button(page, 'Add user')).toBeVisible();
  // Taken back only after the button has been seen. Otherwise the count of 0 that follows could
  // pass before the grant had arrived at all.
  await manager.remove('role-permissions', id);
  await expect(button(page, 'Add user')).toHaveCount(0);
  // meanwhile, another page of theirs was given the new permissions twice
  await expect(notes).toHaveValue('Sang at breakfast');
});

test("a role's switches end as they look, however fast they are moved", async ({ browser, manager }) => {
  const role = await one(manager, 'roles', { name: 'Caregiver' });
  // Writes every grant as a line such as `Caregiver resident.contacts.view`. Other roles keep
  // their id, so a switch that changed the wrong role would show up as well. With `$paginate:
  // false` the client gives a bare array, without `data` around it.
  const granted = async () => {
    const all = await manager.find('role-permissions', { $paginate: false });
    return all.map((link: any) => `${link.roleId === role.id ? 'Caregiver' : link.roleId} ${link.permissionId}`).sort();
  };
  const before = await granted();
  const url = `/facilities/${role.facilityId}/roles`;
  const page = await openPage(browser, 'admin', url);
  await expectAccessible(page);
  await button(page, 'Caregiver').click();
  const other = await openPage(browser, 'admin', `${url}/${role.id}`, phone);
  // Needs the exact name, since a partial match could also hit a switch whose longer name contains
  // this one.
  const switchIn = (one: Page, name: string) => one.getByRole('switch', { name, exact: true });
  await expect(switchIn(other, 'Add Residents')).not.toBeChecked();
  await expectAccessible(other);

  // Each answer now takes longer than the next press, so answers to earlier presses come in while
  // later ones are already made.
  await page.request.post('/test/delay?ms=2000');
  // An odd count flips a switch and an even one brings it back. Add Residents goes from off to on,
  // off and on; Update Resident Info from off to on; View Resident Contacts from on to off; View
  // Logs from on to off and on again.
  const presses = { 'Add Residents': 3, 'Update Resident Info': 1, 'View Resident Contacts': 1, 'View Logs': 2 };
  for (const [name, count] of Object.entries(presses))
    for (let press = 0; press < count; press++) await switchIn(page, name).press('Space');
  const looks = {
    'Add Residents': true,
    'Update Resident Info': true,
    'View Resident Contacts': false,
    'View Logs': true,
  };
  const expectLooks = async (one: Page) => {
    for (const [name, checked] of Object.entries(looks)) await expect(switchIn(one, name)).toBeChecked({ checked });
  };
  await expectLooks(page);
  await expectLooks(other);
  await page.request.post('/test/delay?ms=0');
  // View Logs is missing from this calculation because two presses leave its grant as it was.
  const after = before
    .filter((grant: string) => grant !== 'Caregiver resident.contacts.view')
    .concat('Caregiver resident.residents.create', 'Caregiver resident.residents.update');
  // Polled, because the last changes may still be on their way to the server. `concat` puts the
  // new lines at the end, so they are sorted in as `granted` does.
  await expect.poll(granted).toEqual(after.sort());
  // Looked at again after everything is stored: a late answer to an earlier press must not move a
  // switch back.
  await expectLooks(page);

  // No button is pressed after this; the name is saved by itself and reaches the other page.
  await fill(page, { 'Role Name': 'Care team' });
  await expect(other.getByRole('heading', { name: 'Care team' })).toBeVisible();
});

test('of two managers who change one person’s roles, both are right', async ({ browser, manager }) => {
  const alex = await one(manager, 'facility-users', { firstName: 'Alex' });
  const pages = await Promise.all([1, 2].map(() => openPage(browser, 'admin', `/staff/${alex.id}/profile`)));
  const [page, other] = pages as [Page, Page];
  // Created when both pages are already open, so the new role has to turn up in their dialogs
  // without a reload.
  const cook = await manager.create('roles', { name: 'Cook' });
  await expect(row(page, 'Caregiver')).toBeVisible();
  await expectAccessible(page);
  // Both dialogs are open on the same roles before either is changed, which is what makes the two
  // saves compete.
  for (const one of pages) {
    await button(one, 'Manage Roles').click();
    await expect(one.getByRole('checkbox', { name: 'Caregiver' })).toBeChecked();
  }
  // One page adds a role and the other takes one away. If a save sent the whole list as its dialog
  // shows it, the later save would undo the other manager's change.
  await page.getByRole('checkbox', { name: 'Medication manager' }).check();
  await other.getByRole('checkbox', { name: 'Caregiver' }).uncheck();
  await page.getByRole('checkbox', { name: 'Cook' }).check();
  // Deleted while it is ticked. Its box has to vanish, and Save must still work although the
  // choice included it.
  await manager.remove('roles', cook.id);
  await expect(page.getByRole('checkbox', { name: 'Cook' })).toHaveCount(0);
  await Promise.all(pages.map((one) => button(one, 'Save').click()));
  for (const one of pages) {
    await expect(modalOf(one, 'Assign Roles to User')).toBeHidden();
    await expect(row(one, 'Medication manager')).toBeVisible();
    await expect(button(one, 'Remove role Caregiver')).toHaveCount(0);
  }
});

test('who loses a permission or the job is told at the next tap', async ({ browser, manager }) => {
  const permissionId = 'facilityUser.facilityUsers.update';
  const role = await one(manager, 'roles', { name: 'Caregiver' });
  const dana = await one(manager, 'facility-users', { firstName: 'Dana' });
  const alex = await one(manager, 'facility-users', { firstName: 'Alex' });
  // Lets caregivers edit colleagues for the first half of the test, until it is taken away with
  // the page still open.
  const grant = await manager.create('role-permissions', { roleId: role.id, permissionId });
  const page = await openPage(browser, 'caregiver', `/staff/${alex.id}/profile`);
  // more than she may do herself, she can't give
  await button(page, 'Manage Roles').click();
  await expect(page.getByRole('checkbox', { name: /Medication manager/ })).toBeDisabled();
  await expect(page.getByRole('checkbox', { name: /On site only/ })).toBeEnabled();
  await button(page, 'Cancel').click();

  await manager.remove('role-permissions', grant.id);
  await button(page, 'Edit Address').click();
  await fill(page, { City: 'Pasadena' });
  await button(page, 'Update').click();
  await expect(page.getByRole('alertdialog')).toContainText("You don't have permission to update");
  await page.keyboard.press('Escape');
  // The refusal must not cost the entry: once the message is closed, the typed city is still
  // there.
  await expect(fieldOf(page, 'City')).toHaveValue('Pasadena');

  await expect(button(page, 'Update')).toBeDisabled();
  await button(page, 'Cancel').click();
  // The city is still unsaved, so Cancel asks before it drops the change.
  await button(page, 'Leave').click();
  await expect(button(page, 'Edit Address')).toHaveCount(0);

  // Dana is the person signed in as `caregiver`, so this takes the facility away from the open
  // page.
  await manager.patch('facility-users', dana.id, { employmentStatus: 'terminated' });
  // the page may leave by itself before the tap
  const told = page.getByText('You no longer have access to this facility.');
  // Started without waiting, because the link may vanish before it is hit. A failed click is
  // swallowed, and whichever comes first, the finished click or the message, lets the test go on.
  const tap = page.getByRole('link', { name: 'Back' }).click();
  await Promise.race([tap.catch(() => undefined), told.waitFor()]);
  await expect(told).toBeVisible();
  await expect(fieldOf(page, 'Password')).toBeVisible();
  await expectAccessible(page);
});

test('what is private reaches no browser whose user may not see it', async ({ browser, manager }) => {
  const alex = await one(manager, 'facility-users', { firstName: 'Alex' });
  const page = await open(browser);
  const received: string[] = [];
  page.on('websocket', (socket) => socket.on('framereceived', ({ payload }) => received.push(String(payload))));
  // Playwright reports a socket when it opens, so the page is loaded again with the listener in
  // place, and before signing in, to record what arrives from the start.
  await page.reload();
  await signIn(page, 'caregiver');
  await expect(overview(page)).toBeVisible();
  await page.goto(`/staff/${alex.id}/profile`);
  await expect(page.getByText('***-**-****')).toBeVisible();
  // One update holds a field that a caregiver may see and one that they may not, so the server has
  // to part them.
  await manager.patch('facility-users', alex.id, { jobTitle: 'Night nurse', licensingId: 'RN-4711' });
  await expect(page.getByText('Night nurse')).toBeVisible();
  const all = received.join();
  // Shows that the recorded frames hold readable text and include this update. Without it, the
  // checks for secrets would pass on an empty recording.
  expect(all).toContain('Night nurse');
  for (const secret of [alex.ssn, alex.birthDate, alex.hireDate, 'RN-4711']) expect(all).not.toContain(secret);
  for (const name of ['Edit Basic Information', 'Add Phone', 'Manage Roles', 'Manage Groups', 'Change profile picture'])
    await expect(button(page, name)).toHaveCount(0);
});

test('somebody leaves: found by the filter, and removed from a group for good', async ({ browser, manager }) => {
  const mina = await one(manager, 'facility-users', { firstName: 'Mina' });
  // Makes Mina the sole recipient of this alert, which the warning about nobody else getting it
  // depends on.
  const jsonValue = { enabledOn: new Date().toISOString(), recipients: [{ id: mina.id, type: 'user' }] };
  const code = 'notification.medication.omittedMedicationAlert';
  await manager.patch('facility-settings', null, { jsonValue }, { code });
  const page = await openPage(browser, 'admin', `/staff/${mina.id}/profile`, phone);
  // by keyboard alone
  await button(page, 'Edit Basic Information').press('Enter');
  await page.getByRole('combobox', { name: 'Employment Status' }).press('Enter');
  // The letters choose an option only while the list is open, so it has to be on screen before
  // they are typed.
  await page.getByRole('option', { name: 'Resigned' }).waitFor();
  await page.keyboard.type('res');
  await page.keyboard.press('Enter');
  // Enter in a text field submits the form, so no Update button is needed.
  await fieldOf(page, 'First Name').press('Enter');
  await expect(page.getByText('Nobody else gets: Omitted Medication Alert.')).toBeVisible();
  // Space toggles the box. Mina has to stay in Day shift after this, because the end of the test
  // takes her out there by hand.
  await page.getByRole('checkbox', { name: 'Remove from all groups' }).press('Space');
  await button(page, 'Ok').press('Enter');
  await expect(modalOf(page, 'Edit User Info')).toBeHidden();
  await expect(page.getByText('Resigned')).toBeVisible();

  await page.getByRole('link', { name: 'Back' }).click();
  await button(page, 'Filter').click();
  await page.getByRole('radio', { name: 'Resigned' }).check();
  await button(page, 'FILTER').click();
  await expect(page.getByText('1 resigned')).toBeVisible();
  await page.getByRole('link', { name: 'Groups' }).click();
  await expect(row(page, 'Day shift')).toContainText('3 members');
  await expect(page.locator('ion-toast')).toHaveCount(0); // it lies over the round button
  await expectAccessible(page);
  await button(page, 'Day shift').click();
  await button(page, 'Manage members').click();
  await expect(page.getByRole('heading', { name: 'Inactive Users' })).toBeVisible();
  await expectAccessible(page);
  await page.getByRole('switch', { name: 'Mina Castell' }).click();
  // Somebody inactive is listed as long as they are a member. Once switched off, Mina is no longer
  // offered, so she can't be put back; Carl, who left earlier, isn't offered either.
  await expect(page.getByRole('switch', { name: 'Mina Castell' })).toHaveCount(0);
  await expect(page.getByRole('switch', { name: 'Carl Ostrow' })).toHaveCount(0);
});
