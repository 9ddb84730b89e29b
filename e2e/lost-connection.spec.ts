/*
 * Opens one page per case, takes them all offline, changes the data as a colleague would, and
 * reconnects them one by one. Each page must lose the text that is no longer true, stop asking the
 * server after a few requests, and read the same as after a reload. The cases supply the data and
 * the changes, and the single test at the end runs them all together.
 */
import { expect, type Page } from '@playwright/test';
import type { Client } from '../server/test/client.ts';
import { expectRest, goOffline, open, test } from './app.ts';
import { content, idsOf, settledText, urlOf } from './pages.ts';

type Ids = Record<string, string>;
const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
/**
 * Gives `undefined` when nothing matches, so callers that read `.id` fail at once instead of
 * removing something else.
 */
const firstOf = async (manager: Client, path: string, query: object = {}) => (await manager.find(path, query)).data[0];

/** Pages, what a colleague does while they have no connection, and what then is gone from each. */
const CASES: {
  /**
   * Names with a colon are filled in from `ids`. `before` runs ahead of opening the page and
   * `meanwhile` while it is offline. `gone` must be on the page first and absent afterwards, so a
   * text that never appeared fails the case early.
   */
  url: string;
  before?(manager: Client, ids: Ids): Promise<unknown>;
  meanwhile(manager: Client, ids: Ids): Promise<unknown>;
  gone: string | RegExp;
}[] = [
  {
    url: '/dashboard/overview/missed-care-tasks',
    async meanwhile(manager) {
      const missed = { currentState: 'scheduled', scheduledFor: { $lt: hoursAgo(24) } };
      // All of them have to be completed: a single one left would still show '1 Task' and match
      // `gone`.
      for (const { id } of (await manager.find('care-tasks', missed)).data)
        await manager.patch('care-tasks', id, { currentState: 'completed' });
    },
    gone: /\d Task/,
  },
  {
    url: '/residents/:residentId/notebook/events',
    before: (manager, { residentId }) =>
      manager.create(
        'incident-reports',
        { summary: 'Dispute', description: 'A push', witnesses: 'Cook', incidentTypes: ['other'] },
        { $relations: { residents: [residentId] } },
      ),
    meanwhile: async (manager) =>
      manager.remove('incident-reports', (await firstOf(manager, 'incident-reports', { summary: 'Dispute' })).id),
    gone: 'Dispute',
  },
  {
    url: '/residents/:residentId/notebook/activity-outings',
    async before(manager, { residentId }) {
      const { id: activityId } = await firstOf(manager, 'activities');
      const $actions = [{ createActivityResidents: { residentIds: [residentId] } }];
      const log = { activityId, startAt: hoursAgo(2), endAt: hoursAgo(1), notes: 'Won twice' };
      await manager.create('activity-logs', [log], { $actions });
    },
    meanwhile: async (manager) =>
      manager.remove('activity-logs', (await firstOf(manager, 'activity-logs', { notes: 'Won twice' })).id),
    gone: 'Won twice',
  },
  {
    url: '/communication/announcements',
    before: (manager) => manager.create('announcements', { subject: 'Soup at noon', body: 'Pea', recipients: [] }),
    meanwhile: async (manager) =>
      manager.remove('announcements', (await firstOf(manager, 'announcements', { subject: 'Soup at noon' })).id),
    gone: 'Soup at noon',
  },
  {
    url: '/dashboard/overview/expired-inventory-items',
    async meanwhile(manager) {
      // `hoursAgo(0)` is simply now, so this finds what has expired and isn't marked as empty yet.
      const expired = { expireDate: { $lt: hoursAgo(0) }, emptyOn: null };
      for (const { id } of (await manager.find('medication-inventory-items', expired)).data)
        await manager.patch('medication-inventory-items', id, { emptyOn: hoursAgo(0) });
    },
    gone: /\d Item/,
  },
  {
    url: '/residents/:residentId/medications/mar/:batchId/tasks/:taskId',
    meanwhile: (manager, { taskId }) => manager.patch('medication-tasks', taskId!, { currentState: 'created' }),
    gone: 'Given By',
  },
];

test('after a lost connection, pages show what colleagues did meanwhile, as fresh ones do, and then rest', async ({
  browser,
  manager,
}) => {
  const ids = await idsOf(manager);
  const tabs = [];
  for (const { url, before, ...rest } of CASES) {
    await before?.(manager, ids);
    const page = await open(browser, { as: 'admin', path: urlOf(url, ids) });
    await expect(content(page), url).toContainText(rest.gone);
    await settledText(page);
    tabs.push({ page, url, ...rest });
  }
  const lose = async ({ page }: { page: Page }) => {
    await goOffline(page);
  };
  // Every page is offline before the first change is made. One still connected could hear of a
  // change as it happens, and would prove nothing about catching up.
  await Promise.all(tabs.map(lose));
  for (const { meanwhile } of tabs) await meanwhile(manager, ids);

  for (const { page, url, gone } of tabs) {
    const requests: string[] = [];
    page.on('websocket', (socket) => {
      // Socket.IO sends an event as 42, an optional number for the reply, and a JSON array, such
      // as `427["find",...`. Only reads are counted. The listener is added before reconnecting,
      // since it sees only sockets opened after it.
      socket.on('framesent', ({ payload }) => /^42\d*\["(get|find)"/.test(`${payload}`) && requests.push(`${payload}`));
    });
    await page.context().setOffline(false);
    await expect(content(page), url).not.toContainText(gone);
    // Read once the text has settled and kept for the comparison with the reloaded page, which has
    // no earlier state to rely on.
    const shown = await settledText(page);
    await expectRest(page, requests);
    expect(requests.length, url).toBeLessThan(10);
    await page.reload();
    await expect.poll(() => settledText(page), url).toBe(shown);
  }
});
