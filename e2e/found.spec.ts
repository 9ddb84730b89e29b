/*
 * Checks that pages name the reason why a list is short or empty, and that people can be found and
 * recognised. The tests first arrange residents, medications, groups or appointments through the
 * manager, then look at what a page opened in the browser says. Several pick their residents by
 * query, so they rely on the seeded data holding a suitable one. Where a test is about live
 * updates, the page is opened before the data changes and is not reloaded.
 */
import { expect, type Page } from '@playwright/test';
import { button, desktop, expectAccessible, fieldOf, open, phone, test } from './app.ts';

const rows = (page: Page) => page.getByRole('listitem');

test('a chosen group is named beside the counts, and hides nobody once it is deleted', async ({ browser, manager }) => {
  const page = await open(browser, { as: 'admin', path: '/dashboard/medications/tasks', viewport: phone });
  const rounds = page.locator('vrm-routine-medications-page');
  const count = rounds.locator('vrm-count').first();
  // Kept from before the filter is set, to prove at the end that the full count has returned.
  const everybody = (await count.innerText()).trim();
  await button(page, 'Filter').click();
  await page.getByRole('radio', { name: 'Garden table' }).check();
  await button(page, 'FILTER').click();
  await expect(count).toContainText('Garden table');
  await expect(rounds.getByText('Only Garden table')).toBeVisible();
  await expectAccessible(page);

  const area = (name: string) => page.getByRole('link', { name, exact: true }).click();
  await area('Care');
  const care = page.locator('vrm-dashboard-care');
  await expect(care.getByText('Only Garden table')).toBeVisible();
  await expect(care.locator('vrm-count').first()).toContainText('Garden table');

  const [{ id }] = (await manager.find('resident-groups', { name: 'Garden table' })).data;
  // The members go first, while the group still exists: an empty group must be named as the reason
  // for the empty list. Only then is the group itself deleted, which must lift the filter.
  // Deleting the group at once would skip the first case.
  for (const member of (await manager.find('resident-group-members', { residentGroupId: id })).data)
    await manager.remove('resident-group-members', member.id);
  await expect(care.getByText('There are no care tasks in Garden table for today!')).toBeVisible();
  await manager.remove('resident-groups', id);
  await expect(care.locator('vrm-count').first()).toBeVisible();
  await expect(page.getByText('Garden table')).toHaveCount(0);
  await area('Meds');
  // The reference was read with innerText, so the comparison uses it too; textContent can differ
  // through hidden text or styling.
  await expect(count).toHaveText(everybody, { useInnerText: true });
});

test('residents are found by any part of their names, and nobody is said not to exist', async ({
  browser,
  manager,
}) => {
  const { data } = await manager.find('residents', { statusId: 'active', $sort: { firstName: 1 }, $limit: 2 });
  // The double space and the curly apostrophe are deliberate test input: the searches below use a
  // single space and three kinds of apostrophe.
  const name = { firstName: 'Mae  Ann', middleName: 'Ada', lastName: 'O’Neil' };
  // Both residents get the same name, so each search must find two, and the link further down has
  // to tell them apart.
  for (const { id } of data) await manager.patch('residents', id, name);
  const page = await open(browser, { as: 'admin', path: '/residents/list', viewport: desktop });
  const search = page.getByRole('searchbox', { name: 'Search residents' });
  // These cover a straight apostrophe, the last name before the first, a backtick with a single
  // space, and the middle name alone. Each fill replaces the term before it.
  for (const typed of ["o'neil", 'O’Neil Mae', 'mae ann o`neil', 'ada']) {
    await search.fill(typed);
    await expect(rows(page), typed).toHaveCount(2);
  }
  const [former] = (await manager.find('residents', { statusId: { $ne: 'active' }, $limit: 1 })).data;
  await search.fill(former.lastName);
  // The person exists but is no longer active, so the message names the limit of the search
  // instead of denying the person.
  await expect(page.getByText('No matches among active residents')).toBeVisible();

  // the same name twice
  await page.goto('/dashboard/medications/tasks');
  await page.locator('vrm-expander button').first().click();
  // The pattern allows for the doubled space and requires a room number, which is what separates
  // two people of one name.
  await expect(page.getByRole('link', { name: /^Mae\s+Ann O’Neil Room \d+/ }).first()).toBeVisible();
});

test('an open page shows what a colleague enters for somebody who was not on it', async ({ browser, manager }) => {
  const active = (await manager.find('residents', { statusId: 'active', $limit: 50 })).data;
  // The limit must be large enough for the whole list: a resident cut off here would be taken for
  // unlisted, and the check that the name is absent would fail.
  const listed = (await manager.find('medications', { needsOrdering: true, $limit: 50 })).data;
  const isListed = ({ id }: { id: string }) =>
    listed.some(({ residentId }: { residentId: string }) => residentId === id);
  const medications = (await manager.find('medications', { active: true, statusId: 'active', $limit: 200 })).data;
  const unlisted = active.filter((one: { id: string }) => !isListed(one));
  // The medication must belong to an active resident with nothing on the ordering list. If there
  // is none, the destructuring below throws.
  const medication = medications.find(({ residentId }: { residentId: string }) =>
    unlisted.some(({ id }: { id: string }) => id === residentId),
  );
  const { firstName, id: residentId } = active.find(({ id }: { id: string }) => id === medication.residentId);

  const orders = await open(browser, { as: 'medications', path: '/dashboard/ordering/to-order' });
  await expect(orders.getByRole('region').first()).toBeVisible();
  // Text is matched as a substring, so the first name must not occur in any other text on the page
  // either.
  await expect(orders.getByText(firstName)).toHaveCount(0);
  await manager.patch('medications', medication.id, { needsOrdering: true });
  await expect(orders.getByText(firstName).first()).toBeVisible();

  const page = await open(browser, { as: 'caregiver', path: '/dashboard/overview' });
  await expect(page.getByRole('heading', { name: /^Appointments \(\d+\)$/ })).toBeVisible();
  // Starting now puts the appointment on the current day, and the open overview must show it
  // without a reload.
  await manager.create('appointments', { residentId, title: 'Dialysis', startAt: new Date().toISOString() });
  await expect(page.getByText('Dialysis')).toBeVisible();
});

test('without medications of a status, the list names the status', async ({ browser, manager }) => {
  const stopped = (await manager.find('medications', { statusId: { $ne: 'active' }, $limit: 200 })).data;
  // Leaving out everybody with a medication that is not active guarantees that the filter for hold
  // and dc finds nothing for the chosen resident.
  const $nin = stopped.map(({ residentId }: { residentId: string }) => residentId);
  const [{ id }] = (await manager.find('residents', { statusId: 'active', id: { $nin }, $limit: 1 })).data;
  const page = await open(browser, { as: 'caregiver', viewport: phone });
  for (const list of ['medications', 'medications/mar']) {
    await page.goto(`/residents/${id}/${list}?statuses=hold&statuses=dc`);
    await expect(page.getByText('No routine medications with the status Hold or Discontinued')).toBeVisible();
  }
});

test('screen readers hear what a question asks, and whom a form is for', async ({ browser, manager }) => {
  const [{ id, firstName, lastName }] = (await manager.find('residents', { statusId: 'active', $limit: 1 })).data;
  const page = await open(browser, { as: 'admin', path: `/residents/${id}/facesheet`, viewport: phone });
  await button(page, 'Edit Basic Information').click();
  // A string name matches as a substring, so this holds whatever room number follows.
  await expect(page.getByRole('dialog', { name: `${firstName} ${lastName}, Room` })).toBeVisible();
  // The changed field is what makes Escape raise the question instead of simply closing the form.
  await fieldOf(page, 'Last Name').fill('Elsewhere');
  await page.keyboard.press('Escape');
  await expect(page.getByRole('alertdialog', { name: 'Unsaved Changes' })).toHaveAccessibleDescription(
    /Leave without saving\?/,
  );
});
