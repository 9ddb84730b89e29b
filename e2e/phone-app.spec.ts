/*
 * Runs the app in a phone-sized page and checks Android's Back button, a start with failing
 * storage and the way into the phone's settings. The object at window.phone connects test and
 * page: it lists what the app asked of the phone, passes events to the app and holds plugins that
 * a test may override. A page has to be loaded again after the script that creates this object is
 * added.
 */
import { expect, type Browser, type Page } from '@playwright/test';
import { actAsPhone } from './act-as-phone.ts';
import { button, fieldOf, goTo, open, openMenu, overview, phone, signIn, test } from './app.ts';

async function openOnPhone(browser: Browser, path = '/login') {
  const page = await open(browser, { viewport: phone, path: '/login' });
  // Init scripts run only in documents that load after they are added. The first load at /login
  // went without window.phone, and the goto below brings it in.
  await page.addInitScript(actAsPhone);
  await page.goto(path);
  return page;
}

const asked = (page: Page) => page.evaluate((): string[] => (window as any).phone.asked);

/** Android's button, which the bridge also reports to Ionic. */
const goBack = (page: Page) =>
  page.evaluate(() => {
    // With one history entry canGoBack is false, with two or more it is true.
    (window as any).phone.tell('backButton', { canGoBack: history.length > 1 });
    document.dispatchEvent(new Event('backbutton'));
  });

test('"Back" leads through the pages of an area, and puts the app into the background on the first', async ({
  browser,
}) => {
  const page = await openOnPhone(browser);
  await signIn(page, 'caregiver');
  await expect(overview(page)).toBeVisible();
  await goTo(page, 'Residents');
  await page.getByRole('link', { name: 'Ines Calloway' }).click();
  await expect(page.getByRole('heading', { level: 1, name: 'Ines Calloway' })).toBeVisible();
  await goBack(page);
  await expect(page.getByRole('heading', { level: 1, name: 'Resident List' })).toBeVisible();
  // Checked between the two presses, so that the request found below must come from the second.
  expect(await asked(page)).not.toContain('App.minimizeApp');
  await goBack(page);
  await expect.poll(() => asked(page)).toContain('App.minimizeApp');
  await expect(page.getByRole('heading', { level: 1, name: 'Resident List' })).toBeVisible();
});

test('after a switch to another facility, "Back" leads to the page that was left, in its facility', async ({
  browser,
}) => {
  const page = await openOnPhone(browser);
  await signIn(page, 'caregiver');
  await expect(overview(page)).toBeVisible();
  await goTo(page, 'Residents');
  const resident = page.getByRole('link', { name: 'Ines Calloway' });
  await expect(resident).toBeVisible();
  await openMenu(page);
  await page.getByRole('button', { name: /^Change facility, now/ }).click();
  await page.locator('ion-modal').getByRole('radio', { name: 'Alder Cottage' }).check();
  await button(page, 'Submit').click();
  await expect(overview(page)).toBeVisible();
  await goBack(page);
  await expect(resident).toBeVisible();
});

test('the app starts although the storage of the phone can not be read', async ({ browser }) => {
  const page = await openOnPhone(browser);
  await page.addInitScript(() => {
    const { Device, Preferences } = (window as any).phone.plugins;
    // Both calls reject from now on. The script needs window.phone to exist when it runs, and it
    // takes effect with the reload below.
    Device.getId = Preferences.keys = () => Promise.reject(new Error('locked'));
  });
  await page.reload();
  await expect(fieldOf(page, 'Password')).toBeVisible();
});

test('the settings of the phone open, or the user reads where to find them', async ({ browser }) => {
  const page = await openOnPhone(browser, '/geofence-violation');
  const failure = page.getByText('On your phone, go to Settings > Location.');
  await button(page, 'Location Settings').click();
  await expect.poll(() => asked(page)).toContain('NativeSettings.open');
  await expect(failure).toHaveCount(0);
  // Changed in the live page, because a reload would run actAsPhone again and could undo it. The
  // same button now meets a status of false and has to show the text instead.
  await page.evaluate(() => ((window as any).phone.plugins.NativeSettings.open = () => ({ status: false })));
  await button(page, 'Location Settings').click();
  await expect(failure).toBeVisible();
});
