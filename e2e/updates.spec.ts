/*
 * Checks how the app starts when its main script fails, and how a new build reaches a browser with
 * an offline cache. For the latter, `withOfflineCache` runs a server on a copy of `dist/browser`,
 * which has to be built beforehand, and `deploy` rewrites the start page and the manifest in that
 * copy. Pages are told apart by an attribute that `deploy` puts on the html element; null means
 * the build as it was copied. The test calls `close` at its end to stop the server and delete the
 * copy.
 */
import { createHash } from 'node:crypto';
import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, type Browser, type Page } from '@playwright/test';
import { startServer } from '../server/test/client.ts';
import { fieldOf, fill, goTo, open, overview, signIn, test } from './app.ts';

test('a start that gets stuck offers to try again', async ({ browser }) => {
  const page = await open(browser, { path: '/login' });
  const again = page.getByRole('button', { name: 'Try again' });
  await page.clock.install();
  let hasLine = false;
  // The flag is read at each request, so the same route blocks the first start and lets the second
  // through.
  await page.route('**/main-*.js', (route) => (hasLine ? route.continue() : route.abort()));
  await page.reload({ waitUntil: 'domcontentloaded' });
  // Nothing is offered after 14 seconds, but the button must be there after 16, so the limit lies
  // between the two.
  await page.clock.runFor(14_000);
  await expect(again).toBeHidden();
  await page.clock.runFor(2000);
  hasLine = true;
  await again.click();
  await expect(fieldOf(page, 'Password')).toBeVisible();
  // Longer than that limit: a start that succeeded must not bring the offer back.
  await page.clock.runFor(16_000);
  await expect(again).toHaveCount(0);
});

test('a browser that is too old is told so', async ({ browser }) => {
  const page = await open(browser, { path: '/login' });
  // Runs before the page's own scripts at each load, so the browser seems to lack this method from
  // the beginning.
  await page.addInitScript(() => delete (Array.prototype as any).findLast);
  // Without the main script, the message has to come from the start page itself.
  await page.route('**/main-*.js', (route) => route.abort());
  await page.reload();
  await expect(page.getByText('Please update your browser')).toBeVisible();
});

/** A server whose build can be replaced while it runs, and a browser with the offline cache. */
async function withOfflineCache(browser: Browser) {
  const folder = mkdtempSync(join(tmpdir(), 'client-'));
  cpSync('dist/browser', folder, { recursive: true });
  const server = await startServer({ TEST_SWITCHES: 'on', CLIENT: folder });
  const context = await browser.newContext({ baseURL: `http://127.0.0.1:${server.port}` });
  await context.request.post('/test/all-read');
  const manifest = JSON.parse(readFileSync(join(folder, 'ngsw.json'), 'utf8'));
  // only what a test opens: to download everything takes longer than the rest
  for (const group of manifest.assetGroups) group.installMode = 'lazy';
  // Written before the worker is registered, so that the first manifest it reads is already the
  // lazy one.
  writeFileSync(join(folder, 'ngsw.json'), JSON.stringify(manifest));
  const page = await context.newPage();
  await page.goto('/login');
  // the app itself takes its time
  await page.evaluate(async () => {
    await navigator.serviceWorker.register('/offline-cache.js');
    await navigator.serviceWorker.ready;
  });
  // The page was loaded before there was a worker. Loaded again, it comes through the cache, which
  // the next line waits for.
  await page.reload();
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  return {
    page,
    server,
    /** Replaces the start page. An incomplete version names a file that is not there. */
    deploy(version: string, { isComplete = true, hasScript = true } = {}) {
      // Read from the build and not from the copy, so that each version starts afresh and does not
      // carry the marks of the one before.
      const built = readFileSync('dist/browser/index.html', 'utf8');
      const named = built.replace('<html', `<html data-version="${version}"`);
      // Such a version is complete for the cache, as its hash is right, but the app in it cannot
      // start.
      const index = hasScript ? named : named.replace(/main-[\w-]+\.js/g, 'missing.js');
      writeFileSync(join(folder, 'index.html'), index);
      // The worker compares a file with its SHA-1 hash in the manifest, so a changed start page
      // needs a new entry.
      const hash = createHash('sha1').update(index).digest('hex');
      const hashTable = { ...manifest.hashTable, '/index.html': hash };
      // 'prefetch' makes the worker fetch the file while it installs the version, which therefore
      // fails. In a lazy group the gap would go unnoticed until somebody asked for the file.
      const missing = { ...manifest.assetGroups[0], name: 'missing', installMode: 'prefetch', urls: ['/missing.js'] };
      const assetGroups = [...(isComplete ? [] : [missing]), ...manifest.assetGroups];
      // The manifest comes after the start page, so whoever reads the new hash finds the matching
      // file.
      writeFileSync(join(folder, 'ngsw.json'), JSON.stringify({ ...manifest, hashTable, assetGroups }));
    },
    async close() {
      await context.close();
      await server.stop();
      // Last, because the server delivers its files from this folder.
      rmSync(folder, { recursive: true });
    },
  };
}

const expectVersion = (page: Page, version: string | null) =>
  expect.poll(() => page.locator('html').getAttribute('data-version')).toBe(version);

test('a new version reaches an open tab, keeps what is typed, and comes with the next reload', async ({ browser }) => {
  const { page, deploy, close } = await withOfflineCache(browser);
  // Cuts the connection after a deploy, so that the open page connects anew and the new version is
  // noticed.
  const reconnect = () => page.request.post('/test/cut');
  await signIn(page, 'admin');
  await expect(overview(page)).toBeVisible();
  await goTo(page, 'Communication');
  await page.getByRole('button', { name: 'New Announcement' }).click();
  await fill(page, { Subject: 'Heating' });

  await test.step('a version that did not arrive whole leaves the old one, and is fetched again', async () => {
    // Angular's service worker answers this address itself with a report on its state.
    const state = () => page.evaluate(() => fetch('/ngsw/state').then((response) => response.text()));
    deploy('Incomplete', { isComplete: false });
    await reconnect();
    await expect.poll(state).toContain('Error occurred while updating');
    // Offline, the new tab can only come from the cache, so the missing attribute shows that the
    // old version is still whole.
    await page.context().setOffline(true);
    const other = await page.context().newPage();
    await other.goto('/');
    await expect(overview(other)).toBeVisible();
    await expectVersion(other, null);
    await other.close();
    await page.context().setOffline(false);
    deploy('Version 2');
    await reconnect();
  });

  await expect(page.locator('ion-toast')).toContainText('A new version is ready');
  await expect(page.locator('ion-popover')).toHaveCount(0);
  await fill(page, { Body: 'Off on Monday.' });
  await expect(fieldOf(page, 'Subject')).toHaveValue('Heating');
  const to = page.getByRole('combobox', { name: 'To' });
  await to.fill('Dana');
  await to.press('Enter');
  await page.getByRole('button', { name: 'Create' }).click();
  await expect(page.locator('ion-modal')).toHaveCount(0);
  // Even with the form sent, the page stays on the old version until the button is pressed.
  await expectVersion(page, null);
  await page.getByRole('button', { name: 'Update Available' }).click();
  await expectVersion(page, 'Version 2');
  await expect(page.getByText('Heating').first()).toBeVisible();
  // A reload without a network shows that the new version is in the cache, too.
  await page.context().setOffline(true);
  await page.reload();
  await expectVersion(page, 'Version 2');
  await close();
});

test('a version that fails at the start is gone two reloads after it was taken back', async ({ browser }) => {
  const { page, deploy, close } = await withOfflineCache(browser);
  /** The offline cache looks for a new version some seconds after a page was opened. */
  const reloadTwice = async () => {
    const versions = () =>
      page.evaluate(async () => (await (await fetch('/ngsw/state')).text()).match(/Latest manifest hash: \w+/)?.[0]);
    // Read before the reload that sets off the search. The first reload may still show the old
    // version; once the hash has changed, the second gets the new one.
    const before = await versions();
    await page.reload();
    await expect.poll(versions).not.toBe(before);
    await page.reload();
  };
  deploy('Broken', { hasScript: false });
  await reloadTwice();
  // The attribute stands in the start page itself, so it can be read although the app does not
  // start.
  await expectVersion(page, 'Broken');
  await expect(fieldOf(page, 'Password')).toHaveCount(0);
  // The app's own code never ran in the broken version, so the worker alone has to bring the
  // replacement.
  deploy('Taken back');
  await reloadTwice();
  await expect(fieldOf(page, 'Password')).toBeVisible();
  await close();
});
