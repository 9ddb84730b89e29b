import { expect, type Page } from '@playwright/test';
import type { Client } from '../server/test/client.ts';
import { getPermissionGroups } from '../src/core/permissions/permissions.ts';
import { button, open, overview, press, test } from './app.ts';
import { settledText } from './pages.ts';

async function allowOnly(manager: Client, ids: readonly string[]) {
  const [member] = (await manager.find('facility-users', { firstName: 'Dana' })).data;
  const { id: roleId } = await manager.create('roles', { name: `Only ${ids}` });
  for (const permissionId of ids) await manager.create('role-permissions', { roleId, permissionId });
  await manager.patch('facility-users', member.id, {}, { $actions: [{ updateRoles: { roleIds: [roleId] } }] });
}

/** Opens the pages that menus and tabs offer, except those that were `opened` before. Returns what went wrong. */
async function openAll(page: Page, opened: Set<string>) {
  const links = page.locator('nav a[href^="/"]:not([href^="/experiments"]):visible');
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
        const [, message] = /"message":"([^"]*)"[^]*"className":"forbidden"/.exec(String(payload)) ?? [];
        if (message) refused.push(message);
      }),
    );
    /** What everybody may open. */
    const common = new Set<string>();
    for (const id of ['', ...views]) {
      await allowOnly(manager, id ? [id] : []);
      await page.goto('/dashboard/overview');
      await expect(overview(page)).toBeVisible();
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
  const states = async () => {
    const { residentId, scheduledFor } = task;
    const { data } = await manager.find('medication-tasks', { residentId, scheduledFor });
    return [...new Set(data.map((one: any) => one.currentState))];
  };
  const page = await open(browser, { as: 'caregiver' });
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
