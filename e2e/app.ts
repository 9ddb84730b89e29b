import { readFileSync } from 'node:fs';
import { expect, test as base, type Browser, type BrowserContext, type Locator, type Page } from '@playwright/test';
import type axeCore from 'axe-core';
import { DateTime } from 'luxon';
import { Client, startServer, type Server } from '../server/test/client.ts';
import { translate } from './translator.ts';

declare const axe: typeof axeCore; // in the browser
const axeSource = readFileSync('node_modules/axe-core/axe.min.js', 'utf8');

export const phone = { width: 390, height: 844 };
export const desktop = { width: 1280, height: 800 };
export const PASSWORD = 'Verimo-demo-1';

const devices: BrowserContext[] = [];
let server: Server;

/** Every test has a server of its own with fresh data: none finds what another has left behind. */
export const test = base.extend<{ manager: Client }>({
  baseURL: async ({}, use) => {
    server = await startServer({ TEST_SWITCHES: 'on' });
    await use(`http://127.0.0.1:${server.port}`);
    for (const device of devices.splice(0)) await device.close();
    await server.stop();
  },
  /** An administrator without a browser: says what the server holds, and does what others do meanwhile. */
  manager: async ({ baseURL }, use) => {
    const client = new Client(Number(new URL(baseURL!).port));
    await client.signIn('admin');
    await use(client);
    client.socket.close();
  },
});

/** Creates what no client can create by itself, such as a pharmacy's message. */
export const put: Server['put'] = (key, fields) => server.put(key, fields);

/** What a browser stores after somebody, `caregiver`, has signed in. */
async function storedSession(who: string) {
  const client = server.connect();
  const { accessToken } = await client.signIn(who);
  client.socket.close();
  const token = { name: 'verimo.ACCESS_TOKEN', value: JSON.stringify(accessToken) };
  return { cookies: [], origins: [{ origin: `http://127.0.0.1:${server.port}`, localStorage: [token] }] };
}

/**
 * Opens the app on a device of its own, on which somebody may have signed in before (`as`). What goes wrong in the
 * browser unnoticed fails the test. Unread announcements open over everything: they are there only where the test is
 * `about` them. `TRANSLATED=yes npm run e2e` tests all pages as a browser translates them.
 */
export async function open(browser: Browser, { viewport = desktop, path = '/', as = '', about = '' } = {}) {
  const storageState = as ? await storedSession(as) : undefined;
  // an offline cache would answer in the server's place
  const context = await browser.newContext({ viewport, storageState, serviceWorkers: 'block' });
  devices.push(context);
  if (about !== 'announcements') await context.request.post('/test/all-read');
  const page = await context.newPage();
  if (process.env['TRANSLATED']) await translate(page);
  page.on('pageerror', (error) => expect.soft(error.message).toBe(''));
  page.on('console', (message) => {
    if (/Content Security Policy|\[Ionic/.test(message.text())) expect.soft(message.text()).toBe('');
  });
  // in the early morning, the evening's doses are far ahead
  const question = page.getByRole('alertdialog').filter({ hasText: 'Due Later Today' });
  const confirm = (): Promise<void> =>
    button(question, 'Yes')
      .dispatchEvent('click', {}, { timeout: 0 }) // the mouse may be in use
      .then(confirm, () => undefined);
  void confirm();
  await page.goto(path);
  return page;
}

/** By its whole name. */
export const button = (where: Page | Locator, name: string) => where.getByRole('button', { name, exact: true });
export const press = (where: Page | Locator, name: string) => button(where, name).click();

/** Taps "Try Again", unless it is gone: pages with counted numbers ask again by themselves, twice a minute. */
export const tryAgain = (failure: Locator) =>
  button(failure, 'Try Again').evaluateAll((buttons: HTMLElement[]) => buttons.forEach((one) => one.click()));

/** A day at the facility, counted from today, as fields take it. */
export const dayIn = (days: number) => DateTime.now().setZone('America/Los_Angeles').plus({ days }).toISODate()!;

/** Simulates a failure, as `server/transport/test-switches.ts` lists them: `delay?ms=2000`. */
export const testSwitch = (page: Page, path: string) => page.request.post(`/test/${path}`);

/**
 * Takes away a browser's network, until `goOnline`, and waits until the app knows. What is sent before that may have been
 * saved, and is answered differently.
 */
export async function goOffline(page: Page) {
  // the code of messages and questions comes last
  await page.waitForFunction(() => customElements.get('ion-popover'));
  await page.context().setOffline(true);
  await expect(page.getByText('You are offline.')).toBeVisible();
}

/** Waits until the app is connected again: what is sent before that may be refused. */
export async function goOnline(page: Page) {
  await page.context().setOffline(false);
  await expect(page.getByText('You are offline.')).toHaveCount(0);
}

/** A page that asks again and again would never be quiet for so long. */
export const expectRest = (page: Page, requests: readonly string[]) =>
  expect
    .poll(async () => {
      const before = requests.length;
      await page.waitForTimeout(1500);
      return requests.slice(before);
    })
    .toEqual([]);

/** A user who goes on tapping, so that rows stay in place until the returned function is called. */
export async function keepTapping(page: Page) {
  const taps = await page.evaluateHandle(() =>
    setInterval(() => document.dispatchEvent(new PointerEvent('pointerdown', { pointerType: 'mouse' })), 500),
  );
  return () => taps.evaluate((id) => clearInterval(id));
}

/** Where it is on the screen, in pixels. */
export const topOf = async (what: Locator) => (await what.boundingBox())!.y;

export const modalOf = (page: Page, title: string) =>
  page.locator('ion-modal', { has: page.getByRole('heading', { name: title, exact: true }) });

/** By its label, to which a needed field adds a star. */
export const fieldOf = (page: Page | Locator, label: string) =>
  page.getByLabel(new RegExp(`^\\s*${label.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')}(\\s*\\*)?\\s*$`));

/** Opens a list of options by its label, and chooses one. */
export async function choose(page: Page, list: string, option: string | RegExp) {
  await fieldOf(page, list).last().click();
  await page.getByRole('option', { name: option, exact: true }).first().click();
}

/** Fills in what stands in a form, field by field. */
export async function fill(page: Page | Locator, fields: Record<string, string>) {
  for (const [label, value] of Object.entries(fields)) {
    const field = fieldOf(page, label);
    // an indicator keeps the focus to itself, and so does a message until it has closed
    await expect(page.locator('ion-loading, ion-popover').filter({ hasNot: field })).toHaveCount(0);
    await field.fill(value);
  }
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

/** Opens an announcement and types an answer, without sending it. */
export async function startReply(page: Page, text: string) {
  await goTo(page, 'Communication');
  await page
    .getByRole('button', { name: /garden door/ })
    .first()
    .click();
  const reply = page.getByRole('textbox', { name: 'Add Reply' });
  await reply.fill(text);
  return reply;
}

/** The emails that the server wrote to somebody, the newest first. */
export async function emailsTo(page: Page, address: string): Promise<Record<string, string>[]> {
  const emails: Record<string, string>[] = await (await testSwitch(page, 'outbox')).json();
  return emails.filter((email) => email['to'] === address);
}

/** The link in the newest of them with such a subject. */
export async function linkFor(page: Page, address: string, subject: RegExp): Promise<string> {
  return (await emailsTo(page, address)).find((email) => subject.test(email['subject']!))!['link']!;
}

/** From now on, caregivers can use the app only at the facility. Returns the setting with its place. */
export async function keepCaregiversIn(manager: Client) {
  const [fence] = (await manager.find('facility-settings', { code: 'general.location.geofence' })).data;
  const [role] = (await manager.find('roles', { name: 'Caregiver' })).data;
  await manager.patch('roles', role.id, { geofence: true });
  const jsonValue = { ...fence.jsonValue, enabledOn: new Date().toISOString() };
  return manager.patch('facility-settings', fence.id, { jsonValue });
}

/** WCAG 2.2 AA, as far as a machine can tell. */
export async function expectAccessible(page: Page) {
  const tags = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'];
  await page.waitForFunction(() => {
    const overlays = [...document.querySelectorAll('ion-modal, ion-popover')].map(({ shadowRoot }) => shadowRoot!);
    const moving = [document, ...overlays].flatMap((root) => root.getAnimations());
    return moving.every((one) => one.playState !== 'running' || one.effect?.getComputedTiming().endTime === Infinity);
  });
  await page.evaluate(axeSource);
  // it covers what is scrolled below it
  await page.addStyleTag({ content: '.stays-on-top { position: static !important }' });
  // toasts come and go while this runs, and half faded they have half their contrast
  const { violations } = await page.evaluate(
    (tags) => axe.run({ exclude: ['ion-toast'] }, { runOnly: tags, resultTypes: ['violations'] }),
    tags,
  );
  expect(violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`))).toEqual([]);
}
