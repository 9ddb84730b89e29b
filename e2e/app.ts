import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { AxeBuilder } from '@axe-core/playwright';
import { expect, test as base, type Browser, type BrowserContext, type Locator, type Page } from '@playwright/test';
import { Client } from '../server/test/client.ts';

export const phone = { width: 390, height: 844 };
export const desktop = { width: 1280, height: 800 };
export const PASSWORD = 'Verimo-demo-1';

/** Every test has a server of its own with fresh data: none finds what another has left behind. */
export const test = base.extend<{ manager: Client }>({
  baseURL: async ({}, use, { parallelIndex }) => {
    const port = String(Number(process.env['PORT'] ?? 3033) + parallelIndex);
    const env = { ...process.env, PORT: port, DATABASE: ':memory:', TEST_SWITCHES: 'on' };
    const server = spawn(process.execPath, ['server/main.ts'], { env, stdio: ['ignore', 'pipe', 'inherit'] });
    let said = '';
    for await (const text of server.stdout.iterator({ destroyOnReturn: false }))
      if ((said += text).includes('Verimo runs on')) break;
    if (server.exitCode !== null) throw new Error(`No server: ${said}`);
    server.stdout.resume();
    await use(`http://127.0.0.1:${port}`);
    server.kill();
    await once(server, 'exit');
  },
  /** An administrator without a browser: says what the server holds, and does what others do meanwhile. */
  manager: async ({ baseURL }, use) => {
    const client = new Client(Number(new URL(baseURL!).port));
    await client.signIn('admin');
    await use(client);
    client.socket.close();
  },
});

const devices = { test: '', contexts: [] as BrowserContext[] };

/**
 * Opens the app on a device of its own. What goes wrong in the browser unnoticed fails the test. Unread announcements
 * open over everything: they are there only where the test is `about` them.
 */
export async function open(browser: Browser, { viewport = desktop, path = '/', about = '' } = {}) {
  const { testId } = test.info();
  if (devices.test !== testId) {
    // those of the last test would go on working beside this one
    for (const context of devices.contexts.splice(0)) await context.close();
    devices.test = testId;
  }
  // an offline cache would answer in the server's place
  const context = await browser.newContext({ viewport, serviceWorkers: 'block' });
  devices.contexts.push(context);
  if (about !== 'announcements') await context.request.post('/test/all-read');
  const page = await context.newPage();
  page.on('pageerror', (error) => expect.soft(error.message).toBe(''));
  page.on('console', (message) => {
    if (/Content Security Policy|\[Ionic/.test(message.text())) expect.soft(message.text()).toBe('');
  });
  await page.goto(path);
  return page;
}

export const modalOf = (page: Page, title: string) =>
  page.locator('ion-modal', { has: page.getByRole('heading', { name: title, exact: true }) });

/** By its label, to which a needed field adds a star. */
export const fieldOf = (page: Page, label: string) =>
  page.getByLabel(new RegExp(`^\\s*${label.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')}(\\s*\\*)?\\s*$`));

/** Fills in what stands in a form, field by field. */
export async function fill(page: Page, fields: Record<string, string>) {
  // an indicator keeps the focus to itself
  await expect(page.locator('ion-loading')).toHaveCount(0);
  for (const [label, value] of Object.entries(fields)) await fieldOf(page, label).fill(value);
}

/** With one of the demonstration accounts, `caregiver`, or with an address. */
export async function signIn(page: Page, who: string, password = PASSWORD) {
  await fill(page, { Email: who.includes('@') ? who : `${who}@example.org`, Password: password });
  await page.getByRole('button', { name: 'Login' }).click();
}

export const overview = (page: Page): Locator => page.getByRole('heading', { name: 'Overview', exact: true });

export async function signOut(page: Page) {
  await openMenu(page);
  await page.getByRole('button', { name: 'Log Out' }).click();
  await expect(fieldOf(page, 'Password')).toBeVisible();
}

export async function openMenu(page: Page) {
  // wide windows have it beside the page
  if (page.viewportSize()!.width >= 992) return;
  const menu = page.getByRole('button', { name: 'Open menu' });
  // for a moment there are two: the page that is being left has one as well
  await expect(() => menu.click({ timeout: 3000 })).toPass({ timeout: 15_000 });
}

export async function goTo(page: Page, area: string) {
  await openMenu(page);
  await page.getByRole('navigation', { name: 'Main menu' }).getByRole('link', { name: area }).click();
}

/** The link in the newest letter that the server wrote to somebody. */
export async function linkFor(page: Page, address: string, subject: RegExp): Promise<string> {
  const letters: Record<string, string>[] = await (await page.request.post('/test/outbox')).json();
  return letters.find((letter) => letter['to'] === address && subject.test(letter['subject']!))!['link']!;
}

/** WCAG 2.2 AA, as far as a machine can tell. */
export async function expectAccessible(page: Page) {
  const tags = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'];
  await page.waitForFunction(() => {
    const overlays = [...document.querySelectorAll('ion-modal, ion-popover')].map(({ shadowRoot }) => shadowRoot!);
    const moving = [document, ...overlays].flatMap((root) => root.getAnimations());
    return moving.every((one) => one.playState !== 'running' || one.effect?.getComputedTiming().endTime === Infinity);
  });
  // toasts come and go while this runs, and half faded they have half their contrast
  const { violations } = await new AxeBuilder({ page }).exclude('ion-toast').withTags(tags).analyze();
  expect(violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`))).toEqual([]);
}
