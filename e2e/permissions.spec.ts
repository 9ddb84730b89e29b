/*
 * Checks what a user with few permissions gets to see: offered pages open, refusals are explained,
 * and records that may not be viewed are not reported as nonexistent. allowOnly changes the role
 * behind the caregiver's account, after which a page is opened, loaded again or left to notice by
 * itself. Web socket frames are a second source: received ones reveal refusals, sent ones tell
 * which services a page asks for. The last test reads pages with full permissions first, as the
 * standard for reading them with one taken away.
 */
import { expect, type Page } from '@playwright/test';
import type { Client } from '../server/test/client.ts';
import { getPermissionGroups } from '../src/core/permissions/permissions.ts';
import { pathOf } from '../server/records/names.ts';
import { relation, type Fields } from '../server/records/relations.ts';
import type { Key } from '../server/records/record-types.ts';
import { keys } from '../server/records/table.ts';
import { button, fieldOf, fill, modalOf, open, overview, press, test } from './app.ts';
import { content, idsOf, PAGES, settledText, urlOf } from './pages.ts';

/**
 * Puts the member into a new role that holds just these permissions; an empty list makes a role
 * without any. Each call leaves one more role in the database.
 */
async function allowOnly(manager: Client, ids: readonly string[]) {
  const [member] = (await manager.find('facility-users', { firstName: 'Dana' })).data;
  const { id: roleId } = await manager.create('roles', { name: `Only ${ids}` });
  // The role is filled before the member gets it, so an open page sees one change and not a role
  // that grows step by step.
  for (const permissionId of ids) await manager.create('role-permissions', { roleId, permissionId });
  await manager.patch('facility-users', member.id, {}, { $actions: [{ updateRoles: { roleIds: [roleId] } }] });
}

/** Opens the pages that menus and tabs offer, except those that were `opened` before. Returns what went wrong. */
async function openAll(page: Page, opened: Set<string>) {
  const links = page.locator('nav a[href^="/"]:not([href^="/experiments"]):visible');
  // Asks again after each page, because opening one can bring further tabs into view. The search
  // ends once every offered link is in opened, a set that the caller shares.
  const next = async () => {
    const offered = await links.evaluateAll((all) => all.map((link) => link.getAttribute('href')!));
    return offered.find((link) => !opened.has(link));
  };
  const wrong: string[] = [];
  for (let link = await next(); link; link = await next()) {
    opened.add(link);
    await page.locator(`nav a[href="${link}"]:visible`).first().click();
    // until then the tabs of the page before are still there
    await expect(page).toHaveURL(({ pathname }) => pathname.startsWith(link!) || pathname === '/access-denied');
    const text = await settledText(page);
    if (/access-denied/.test(page.url()) || /could not be loaded/.test(text)) wrong.push(link);
  }
  return wrong;
}

for (const { label, subGroups } of getPermissionGroups().filter(({ isHidden }) => !isHidden)) {
  // Of the ids that are not hidden, medication.tasks.view would stay, while
  // medication.tasks.delete would become an empty list, which flatMap drops.
  const views = subGroups.flatMap(({ permissions }) =>
    permissions.flatMap(({ id, isHidden }) => (id.endsWith('.view') && !isHidden ? id : [])),
  );
  if (!views.length) continue;
  test(`${label}: with each one to view alone, all that menus and tabs offer opens`, async ({ browser, manager }) => {
    await allowOnly(manager, []);
    const page = await open(browser, { as: 'caregiver' });
    const refused: string[] = [];
    page.on('websocket', (socket) =>
      socket.on('framereceived', ({ payload }) => {
        // The pattern [^] also matches line breaks, so the class name may come anywhere after the
        // message. A frame without a refusal gives null, and the empty list then leaves message
        // undefined.
        const [, message] = /"message":"([^"]*)"[^]*"className":"forbidden"/.exec(String(payload)) ?? [];
        if (message) refused.push(message);
      }),
    );
    /** What everybody may open. */
    const common = new Set<string>();
    // The first round runs without any permission and fills common. Later rounds get a copy, so
    // they skip those pages but not the ones that an earlier permission opened.
    for (const id of ['', ...views]) {
      await allowOnly(manager, id ? [id] : []);
      await page.goto('/dashboard/overview');
      await expect(overview(page)).toBeVisible();
      // openAll finishes before splice takes and empties refused, so refusals count for the
      // permission of this round. The soft expectation lets the remaining permissions run after a
      // failure.
      expect.soft([...(await openAll(page, id ? new Set(common) : common)), ...refused.splice(0)], id).toEqual([]);
    }
  });
}

test('whoever may only undo doses undoes them, and reads why nothing else works', async ({ browser, manager }) => {
  const views = ['resident.residents.view', 'medication.medications.view', 'medication.tasks.view'];
  await allowOnly(manager, [...views, 'medication.tasks.delete']);
  const given = { currentState: 'pass', $sort: { scheduledFor: -1 }, $limit: 1 };
  const [task] = (await manager.find('medication-tasks', { ...given, $eager: { medication: true } })).data;
  const { genericName: name } = task.medication;
  // Undoing concerns everything given at that time, so this gathers the distinct states of all the
  // resident's doses due at the same moment.
  const states = async () => {
    const { residentId, scheduledFor } = task;
    const { data } = await manager.find('medication-tasks', { residentId, scheduledFor });
    return [...new Set(data.map((one: any) => one.currentState))];
  };
  const page = await open(browser, { as: 'caregiver' });
  // The en-CA format gives year, month and day with hyphens. The time zone matters: in summer,
  // 03:00 UTC is 8 PM of the day before in Los Angeles, so the UTC date would open another day.
  const day = new Intl.DateTimeFormat('en-CA', { timeZone: 'America/Los_Angeles' }).format(new Date(task.scheduledFor));
  await page.goto(`/dashboard/medications/resident-tasks?residentId=${task.residentId}&date=${day}`);
  const time = page.getByRole('region').filter({ has: button(page, `More options for ${name}`) });
  await time
    .getByRole('button', { name: /^Prepare, give or omit all/ })
    .last()
    .click();
  await expect(page.getByRole('menuitem')).toHaveText(['Undo All Given']);
  await page.getByRole('menuitem').click();
  await press(page, 'Yes');
  // prepared, or still to be measured
  await expect.poll(states).not.toContain('pass');
  const undone = await states();
  await button(page, `Omit ${name}`).last().click();
  await expect(page.getByText('None of your roles have permission to prep, give, or omit')).toBeVisible();
  expect(await states()).toEqual(undone);
});

test('a form keeps a pharmacy that its user may not view, and does not say that there are none', async ({
  browser,
  manager,
}) => {
  const [{ id, preferredPharmacyId }] = (await manager.find('residents', { lastName: 'Voss' })).data;
  await allowOnly(manager, ['resident.residents.view', 'resident.residents.update']);
  const page = await open(browser, { as: 'caregiver', path: `/residents/${id}/facesheet` });
  await press(page, 'Edit Medical Services');
  const pharmacy = fieldOf(page, 'Preferred Pharmacy');
  await expect(pharmacy).toHaveText('No permission to view');
  await pharmacy.click();
  await expect(page.getByRole('listbox')).toContainText("You don't have permission to view these records");
  await page.keyboard.press('Escape');
  await fill(page, { 'Preferred Hospital': 'St. Anne' });
  await press(page, 'Update');
  await expect(page.getByText('Resident updated successfully')).toBeVisible();
  // Without a pharmacy to begin with, the comparison after this would say nothing about keeping
  // it.
  expect(preferredPharmacyId).toBeTruthy();
  expect(await manager.get('residents', id)).toMatchObject({ preferredPharmacyId, preferredHospital: 'St. Anne' });
});

test('an open page follows the permissions of its user', async ({ browser, manager }) => {
  const views = ['resident.residents', 'resident.medical', 'medication.medications', 'medication.prn'];
  const ids = [...views, 'medication.tasks', 'medication.destructions', 'medication.narcotic'].map(
    (id) => `${id}.view`,
  );
  await allowOnly(manager, [...ids, 'medication.narcotic.create']);
  // allowOnly doesn't return the role it created, so the newest one is taken.
  const [{ id: roleId }] = (await manager.find('roles', { $sort: { createdAt: -1 }, $limit: 1 })).data;
  const page = await open(browser, { as: 'caregiver', path: '/dashboard/medications/narcotics' });
  const refused = page.getByText("You can't count this package: you don't have permission to view all of its records");
  await expect(page.locator('vrm-narcotic-item').first()).toBeVisible();
  await expect(refused).toHaveCount(0);
  // from now on it would not hear of the doses that colleagues give
  const doses = { roleId, permissionId: 'medication.tasks.view' };
  // With null as id, the query selects what to remove: the row that joins this role and
  // permission. The page is not loaded again, so the notice has to come, and go once the row is
  // back, by itself.
  await manager.remove('role-permissions', null, doses);
  await expect(refused.first()).toBeVisible();
  await manager.create('role-permissions', doses);
  await expect(refused).toHaveCount(0);
});

test('nobody signs for a care task without seeing what it is', async ({ browser, manager }) => {
  const ids = ['resident.residents.view', 'care.tasks.view', 'care.tasks.update'];
  await allowOnly(manager, ids);
  const page = await open(browser, { as: 'caregiver', path: '/dashboard/care' });
  // late in the evening, all of them are completed
  const complete = page.getByRole('button', { name: /^(Complete|Undo) / });
  await page
    .getByRole('button', { name: /tasks done/ })
    .last()
    .click();
  // The general name shows that the group is open, so the lack of buttons after this is not due to
  // a closed one.
  await expect(page.getByText('Care Task', { exact: true }).first()).toBeVisible();
  await expect(complete).toHaveCount(0);
  await allowOnly(manager, [...ids, 'care.items.view']);
  await expect(complete.first()).toBeVisible();
});

/** Collects the services that a page asks for records, and those whose records come nested in them. */
function requestsOf(page: Page) {
  const seen = { own: new Set<string>(), nested: new Set<string>() };
  // Walks down an $eager tree. On care tasks, { resident: true, carePlanItem: true } adds the
  // services of both relations; true has no entries and ends the descent. Names that start with $
  // are options of the query, not relations.
  const visit = (key: Key, tree: unknown) => {
    for (const [name, inner] of Object.entries(tree && typeof tree === 'object' ? tree : {})) {
      if (name.startsWith('$')) continue;
      const found = relation(key, name);
      if (typeof found === 'string') continue;
      seen.nested.add(pathOf(found.to));
      visit(found.to, inner);
    }
  };
  page.on('websocket', (socket) =>
    socket.on('framesent', ({ payload }) => {
      // A Socket.IO event is sent as 42, perhaps an acknowledgement number, and a JSON array:
      // 427["find","residents",{}] gives find and residents. Other frames yield an empty list and
      // are dropped for want of a key.
      const [method, path, ...rest] = JSON.parse(/^42\d*(\[.*)/s.exec(String(payload))?.[1] ?? '[]');
      const key = keys.find((one) => pathOf(one) === path);
      if (!key || !['find', 'get'].includes(method)) return;
      seen.own.add(path);
      visit(key, rest.find((one: Fields | null) => one?.$eager)?.$eager);
    }),
  );
  return () => {
    const { own, nested } = seen;
    // New sets instead of emptied ones, because the caller keeps those that are returned.
    seen.own = new Set();
    seen.nested = new Set();
    return { own, nested };
  };
}

/**
 * Whole words count: "No notes" matches, "Notes" does not. So does a line that is nothing but a
 * dash.
 */
const DENIAL = /\b(no|none|not yet|never|nobody|nothing|unassigned|unknown|congratulations|prior to)\b|^-$/i;
/**
 * Runs of digits become #, so "3 of 12 done" and "4 of 12 done" are the same line, and a number
 * that moved between two readings doesn't look new.
 */
const linesOf = (text: string) => text.split('\n').map((line) => line.trim().replace(/\d+/g, '#'));

test('without one permission, no page says that there is none of what the user may not view', async ({
  browser,
  manager,
}) => {
  const all = getPermissionGroups()
    .filter(({ isHidden }) => !isHidden)
    .flatMap(({ subGroups }) => subGroups.flatMap(({ permissions }) => permissions))
    .filter(({ isHidden }) => !isHidden);
  const ids = await idsOf(manager);
  await allowOnly(
    manager,
    all.map(({ id }) => id),
  );
  const page = await open(browser, { as: 'caregiver' });
  const requests = requestsOf(page);
  const read = async (url: string) => {
    await page.goto(urlOf(url, ids));
    // settledText would accept a page that is still empty, so some content has to be there first.
    await expect(content(page)).not.toBeEmpty();
    let text = await settledText(page);
    for (const part of url.endsWith('facesheet') ? ['MEDICAL', 'CONTACTS'] : []) {
      await page.getByText(part, { exact: true }).click();
      text += await settledText(page);
    }
    if (url === '/residents/groups') {
      await press(page, 'Garden table');
      const group = modalOf(page, 'Edit Resident Group');
      await expect(group).toBeVisible();
      await expect(group.getByRole('status', { name: /^Loading/ })).toHaveCount(0);
      text += await group.innerText();
    }
    return linesOf(text);
  };
  const pages = [];
  // requests() is evaluated after read has finished, so it returns what this page asked for and
  // starts afresh for the next one.
  for (const url of Object.values(PAGES).flat()) pages.push({ url, lines: new Set(await read(url)), ...requests() });

  for (const { id } of all.filter((one) => one.id.endsWith('.view'))) {
    const others = all.filter((one) => one.id !== id && one.id !== `${id}Private`);
    // Hidden means that some permission allows find on the service but none of the remaining ones
    // does. A service that no permission lists is not hidden.
    const isHidden = (path: string) =>
      all.some(({ services }) => services[path]?.includes('find')) &&
      !others.some(({ services }) => services[path]?.includes('find'));
    // Keeps pages where hidden records would come nested in others, and leaves out those that ask
    // for a hidden service directly.
    const concerned = pages.filter(({ own, nested }) => [...nested].some(isHidden) && ![...own].some(isHidden));
    if (!concerned.length) continue;
    await allowOnly(
      manager,
      others.map((one) => one.id),
    );
    for (const { url, lines } of concerned) {
      const now = await read(url);
      // If a page named a pharmacy before, "No pharmacy" is a new line that denies it and is
      // reported, while "No permission to view" passes because it gives the reason.
      const denied = now.filter((line) => !lines.has(line) && DENIAL.test(line) && !/permission/.test(line));
      expect.soft(denied, `${url} without ${id}`).toEqual([]);
      // Silence is not enough either: the page also has to say that a permission is lacking.
      expect.soft(now.join(), `${url} without ${id}`).toMatch(/You don['’]t have permission to|Your role may not view/);
    }
  }

  // with few permissions, most of what could be an issue is not even counted
  await allowOnly(manager, ['resident.residents.view']);
  expect((await read('/dashboard/overview')).join()).toContain('No issues among the records that you have permission');
});
