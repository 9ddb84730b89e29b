/*
 * Covers what surrounds the pages: navigation, the choice of facility, the connection and the
 * session. Several tests cut the connection through a test switch or take the browser context
 * offline, then check that the page recovers without a reload or needless requests. Others use two
 * tabs of one context, which share a session, to see that both stay in step. Observers and
 * listeners are attached before the event that they are meant to catch, and that order matters.
 */
import { expect, type Page } from '@playwright/test';
import {
  desktop,
  expectAccessible,
  expectRest,
  goTo,
  open,
  openMenu,
  overview,
  phone,
  test,
  testSwitch,
} from './app.ts';

/**
 * Only the start of the name is matched, so the locator keeps working when the facility changes.
 */
const facilityButton = (page: Page) => page.getByRole('button', { name: /^Change facility, now/ });

/** Counts the pages that can be seen and read out: while one follows another, Ionic has both in the document. */
const watchPages = (page: Page) =>
  page.evaluate(() => {
    const count = () => {
      for (const { children } of document.querySelectorAll('ion-router-outlet')) {
        const visible = [...children].filter((one) => one.checkVisibility({ visibilityProperty: true }));
        // Nothing is written while at most one page is visible, so undefined means that there was
        // no overlap. Two visible pages leave a 2 behind, even if they overlapped only briefly.
        if (visible.length > 1) Object.assign(window, { pagesAtOnce: visible.length });
      }
    };
    // The observer runs after each batch of changes, where polling could miss a short overlap.
    // Attributes are included because a page can be hidden without being removed.
    new MutationObserver(count).observe(document.body, { subtree: true, childList: true, attributes: true });
  });

for (const [size, viewport] of Object.entries({ phone, desktop })) {
  test(`the frame on a ${size}: every area has its place, and a deep link is still there after a reload`, async ({
    browser,
  }) => {
    const page = await open(browser, { as: 'caregiver', viewport });
    await expect(overview(page)).toBeVisible();
    await expectAccessible(page);

    await watchPages(page);
    await goTo(page, 'Communication');
    await expect(page).toHaveURL(/\/communication/);
    await expect(overview(page)).toBeHidden();
    // This has to be read before the reload, which discards the window property and the observer.
    expect(await page.evaluate('window.pagesAtOnce')).toBeUndefined();
    await page.reload();
    await expect(page).toHaveURL(/\/communication/);
    await expect(page.getByRole('heading', { level: 1 }).first()).toBeVisible();

    await openMenu(page);
    await expect(page.getByRole('link', { name: 'Communication' })).toHaveAttribute('aria-current', 'true');
    await expectAccessible(page);
  });
}

test('a switch of the facility leaves nothing of the old one, and leads back', async ({ browser }) => {
  const page = await open(browser, { as: 'caregiver' });
  await expect(facilityButton(page)).toContainText('Alder House');
  // The way back comes second, so the test ends in Alder House, which the reload below then
  // expects.
  for (const name of ['Alder Cottage', 'Alder House']) {
    await facilityButton(page).click();
    await expect(page.getByRole('dialog', { name: 'Change Facility' })).toBeVisible();
    const modal = page.locator('ion-modal');
    // Nothing can be submitted until a facility has been chosen.
    await expect(modal.getByRole('button', { name: 'Submit' })).toBeDisabled();
    await modal.getByRole('radio', { name }).check();
    await modal.getByRole('button', { name: 'Submit' }).click();
    await expect(facilityButton(page)).toContainText(name);
    await expect(page.locator('ion-loading')).toHaveCount(0);
    await expect(overview(page)).toBeVisible();
  }
  await page.reload();
  await expect(facilityButton(page)).toContainText('Alder House');
});

test('a facility that is renamed has its new name in the menu of others at once', async ({ browser, manager }) => {
  const page = await open(browser, { as: 'caregiver' });
  await expect(facilityButton(page)).toContainText('Alder House');
  const { facilityUser } = await manager.signIn('admin');
  // The second round restores the name that other tests look for.
  for (const displayName of ['Alder Court', 'Alder House']) {
    await manager.patch('facilities', facilityUser.facilityId, { displayName });
    await expect(facilityButton(page)).toContainText(displayName);
  }
});

test('two tabs on a line that breaks ten times: no reload, no second sign-in, nothing left spinning', async ({
  browser,
}) => {
  const page = await open(browser, { as: 'caregiver' });
  await expect(overview(page)).toBeVisible();
  const other = await page.context().newPage();
  await other.goto('/communication');
  await expect(facilityButton(other)).toContainText('Alder House');

  // The listeners are added once both tabs have loaded, so any entry is a reload caused by the
  // cuts.
  const loads: string[] = [];
  for (const tab of [page, other]) tab.on('load', () => loads.push(tab.url()));
  for (let cut = 0; cut < 10; cut++) {
    await testSwitch(page, 'cut');
    // The pause is short, so ten cuts fall within a few seconds and a new one may arrive while the
    // tabs are still recovering.
    await page.waitForTimeout(150);
  }
  for (const tab of [page, other]) {
    await expect(tab.getByText('You are offline.')).toHaveCount(0);
    await expect(facilityButton(tab)).toContainText('Alder House');
    // A loading overlay left behind by one of the interrupted attempts would show up here.
    await expect(tab.locator('ion-loading')).toHaveCount(0);
  }
  expect(loads).toEqual([]);
});

test('after a lost connection, a page asks for what has changed once, then rests', async ({ browser }) => {
  // the overview counts again every half minute
  const page = await open(browser, { as: 'caregiver', path: '/residents/list' });
  const requests: string[] = [];
  page.on('websocket', (socket) => {
    // Keeps only reads: 4213["find",… is counted, 42["patch",… is not. The digits after 42 are
    // optional.
    socket.on('framesent', ({ payload }) => /^42\d*\["(get|find)"/.test(`${payload}`) && requests.push(`${payload}`));
  });
  // The websocket event fires only for sockets opened after the listener was added, so the page
  // has to connect anew.
  await page.reload();
  await expect(page.getByRole('link', { name: 'Harold Lindqvist' })).toBeVisible();
  await page.waitForLoadState('networkidle');
  const initializations = () => requests.filter((request) => request.includes('"initialization"')).length;
  const before = initializations();
  await testSwitch(page, 'cut');
  // With one initialization before, this passes at two, but a needless third could still follow.
  // The exact count is therefore taken only after the page has come to rest.
  await expect.poll(initializations).toBeGreaterThan(before);
  await expectRest(page, requests);
  expect(initializations()).toBe(before + 1);
});

test('signed out in one tab, nobody reads on in the other', async ({ browser }) => {
  const page = await open(browser, { as: 'caregiver' });
  await expect(overview(page)).toBeVisible();
  const other = await page.context().newPage();
  await other.goto('/residents');
  await expect(facilityButton(other)).toBeVisible();
  await page.getByRole('button', { name: 'Log Out' }).click();
  // The address stays filled in for the next sign-in.
  await expect(page.getByLabel('Email')).toHaveValue('caregiver@example.org');
  // Nothing is done in this tab: it must leave its page by itself when the other one signs out.
  await expect(other.getByLabel('Password', { exact: true })).toBeVisible();
});

test('a device without a network says so at once, and is back as soon as the network is', async ({ browser }) => {
  const page = await open(browser, { as: 'caregiver', viewport: phone });
  await expect(overview(page)).toBeVisible();
  const offline = page.getByText('You are offline.');
  // Only the browser's network state changes here, with no cut from the server, so the page has to
  // notice the loss and the return itself.
  await page.context().setOffline(true);
  await expect(offline).toBeVisible({ timeout: 10_000 });
  await page.context().setOffline(false);
  await expect(offline).toHaveCount(0, { timeout: 10_000 });
});
