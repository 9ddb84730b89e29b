/*
 * Checks signing in from the user's side: what a refusal says, what the device remembers, how a
 * lost connection or an ended session is explained, and how much the first page loads. The server
 * is steered through requests under `/test/`, which delay replies, cut connections or end
 * sessions. These requests come from the test and not from the page, so they still work while the
 * browser is offline. The order of such steps matters: a request has to be under way before the
 * line is cut, and a listener has to be in place before what it listens for.
 */
import { expect } from '@playwright/test';
import {
  button,
  desktop,
  expectAccessible,
  fieldOf,
  fill,
  modalOf,
  open,
  overview,
  PASSWORD,
  phone,
  signIn,
  signOut,
  test,
} from './app.ts';

test('a refusal says what is wrong with which field, and nothing typed is lost', async ({ browser }) => {
  for (const viewport of [phone, desktop]) {
    const page = await open(browser, { viewport });
    await page.getByRole('button', { name: 'Login' }).click();
    // One for each of the two fields; the focus goes to the first of them.
    await expect(page.getByText('Required')).toHaveCount(2);
    await expect(fieldOf(page, 'Email')).toBeFocused();

    await signIn(page, 'nobody');
    await expect(fieldOf(page, 'Email')).toHaveAccessibleDescription('Email not found');
    await expect(fieldOf(page, 'Password')).toHaveValue(PASSWORD);

    await signIn(page, 'Caregiver', 'wrong');
    await expect(fieldOf(page, 'Password')).toHaveAccessibleDescription('Invalid password');
    // `signIn` completes a short name to an address and leaves the capital letter, so the field
    // must show it just as it was typed.
    await expect(fieldOf(page, 'Email')).toHaveValue('Caregiver@example.org');
    // The complaint of the previous attempt must be gone from the field that is no longer wrong.
    await expect(fieldOf(page, 'Email')).toHaveAccessibleDescription('');
    // the same may be sent again
    const toast = page.getByText('Password is incorrect');
    await expect(toast).toBeVisible();
    // The first message has to disappear before the second attempt, or the old one would pass for
    // the new.
    await expect(toast).toHaveCount(0);
    await page.getByRole('button', { name: 'Login' }).click();
    await expect(toast).toBeVisible();
    await page.getByRole('button', { name: 'Show password' }).click();
    await expect(fieldOf(page, 'Password')).toHaveAttribute('type', 'text');
    await page.getByRole('button', { name: 'Learn How to Get One' }).click();
    await expect(page.getByRole('link', { name: 'support@example.org' })).toBeVisible();
    await expectAccessible(page);
    await page.context().close();
  }
});

test('the device remembers who signed in, and forgets whom the server does not know', async ({ browser }) => {
  const page = await open(browser);
  await fieldOf(page, 'Email').pressSequentially(' Dana@example.org');
  // Leaving the field removes the space in front but keeps the capital letter.
  await fieldOf(page, 'Password').focus();
  await expect(fieldOf(page, 'Email')).toHaveValue('Dana@example.org');
  await signIn(page, ' Caregiver@Example.org ');
  await expect(overview(page)).toBeVisible();
  await signOut(page);
  await expect(fieldOf(page, 'Email')).toHaveValue('caregiver@example.org');
  await expect(fieldOf(page, 'Password')).toHaveValue('');

  const key = 'verimo.EMAILS_ON_THIS_DEVICE';
  // Puts a second address beside the real one, as if someone had signed in here whose account is
  // gone. The reload makes the page read the list again.
  await page.evaluate((name) => localStorage.setItem(name, '["caregiver@example.org","gone@example.org"]'), key);
  await page.reload();
  const suggestions = page.locator('#known-emails option');
  await fill(page, { Email: '' });
  await expect(suggestions).toHaveCount(2);
  await signIn(page, 'gone');
  await expect(page.getByText('Email not found').first()).toBeVisible();
  await fill(page, { Email: '' });
  // The refused address has left the list, which goes from two entries to one.
  await expect(suggestions).toHaveCount(1);
});

test('without a line the page says so soon, and works when the line is back', async ({ browser }) => {
  const page = await open(browser);
  const alert = page.locator('form').getByRole('alert');
  const line = { sent: '', received: 0 };
  // `open` has already loaded the page, so the socket that exists now is not seen here. The reload
  // below makes a new one that is.
  page.on('websocket', (socket) => {
    socket.on('framesent', ({ payload }) => (line.sent += String(payload)));
    socket.on('framereceived', () => line.received++);
  });
  await page.reload({ waitUntil: 'networkidle' });

  await page.request.post('/test/delay?ms=60000');
  await signIn(page, 'caregiver');
  // Waits until the request has really been sent. Cut earlier, the page would have no connection
  // at all, which gives the other message further down.
  await expect.poll(() => line.sent).toContain('"authentication"');
  await page.context().setOffline(true);
  await page.request.post('/test/cut');
  await expect(alert).toContainText('The server did not respond');
  await page.request.post('/test/delay?ms=0');

  await page.getByRole('button', { name: 'Login' }).click();
  await expect(alert).toContainText('No connection to the server');
  await expect(fieldOf(page, 'Email')).toHaveValue('caregiver@example.org');
  await expect(fieldOf(page, 'Password')).toHaveValue(PASSWORD);

  const { received } = line;
  await page.context().setOffline(false);
  // A new frame proves that the socket is back; the login that follows would otherwise race
  // against the reconnection.
  await expect.poll(() => line.received).toBeGreaterThan(received);
  await page.getByRole('button', { name: 'Login' }).click();
  await expect(overview(page)).toBeVisible();

  // a page whose code has not come yet does not just stay away
  await page.context().setOffline(true);
  await page.getByRole('link', { name: 'Meds' }).click();
  await expect(page.getByRole('heading', { name: 'This could not be opened' })).toBeVisible();
  await page.getByRole('button', { name: 'Reload' }).click();
  await expect(page.getByRole('heading', { name: 'No Connection' })).toBeVisible();
  await page.context().setOffline(false);
  // Waiting starts before the click, since the load could be over before a later listener is
  // added.
  const reloaded = page.waitForEvent('load');
  await page.getByRole('button', { name: 'Try Again' }).click();
  await reloaded;
});

test('who has to sign in again is told why', async ({ browser }) => {
  const page = await open(browser);
  const alert = page.locator('form').getByRole('alert');
  const send = (path: string) => page.request.post(`/test/${path}`);
  await signIn(page, 'caregiver');
  await expect(overview(page)).toBeVisible();
  await send('expire');
  await page.reload();
  await expect(alert).toContainText('Your session has ended');
  await expect(fieldOf(page, 'Email')).toHaveValue('caregiver@example.org');

  await signIn(page, 'caregiver');
  await expect(overview(page)).toBeVisible();
  await send('expire');
  // Losing the connection makes the open page present its session again, which has just expired.
  await send('cut');
  // above the page, which stays
  const question = modalOf(page, 'Log In Again');
  await expect(question).toContainText('Your session has ended');
  await question.getByLabel('Password', { exact: true }).fill(PASSWORD);
  await question.getByRole('button', { name: 'Login' }).click();
  await expect(question).toHaveCount(0);
  // without web sockets the connection is made of plain requests, which can be refused here
  await page.addInitScript(() => Reflect.deleteProperty(window, 'WebSocket'));
  let hasLine = false;
  // `hasLine` is read anew for each request, so changing the variable is enough to take the line
  // away or give it back.
  await page.route('**/socket.io/**', (route) => (hasLine ? route.continue() : route.abort()));
  await page.reload();
  await expect(alert).toContainText('You are still logged in');
  // The session ends while the page cannot learn of it. Once the line is back, "You are still
  // logged in" has to give way to the truth.
  await send('expire');
  hasLine = true;
  await expect(alert).toHaveText('Your session has ended. Please log in again.');
  await expect(button(page, 'Try Again')).toHaveCount(0);
  await signIn(page, 'caregiver');
  await expect(overview(page)).toBeVisible();

  hasLine = false;
  await page.reload();
  await expect(alert).toContainText('No connection to the server');
  // still signed in: with the line, the page that was asked for is back
  hasLine = true;
  await expect(overview(page)).toBeVisible();
  await page.goto('/login');
  await expect(overview(page)).toBeVisible();
  await signOut(page);
  // Whoever signs out on purpose gets no explanation about an ended session.
  await expect(alert).toHaveCount(0);
});

test('the app opens although its icons have not come', async ({ browser }) => {
  const page = await open(browser);
  // The handler neither continues nor aborts, so the request stays open for good; the app must not
  // wait for it.
  await page.route('**/icons.svg', () => undefined);
  await signIn(page, 'caregiver');
  await expect(overview(page)).toBeVisible();
});

test('the first page needs at most 150 kB besides its typeface, and nothing of what lies behind it', async ({
  browser,
}) => {
  // A bare page instead of `open`, so that the listeners are there before the first request.
  const page = await browser.newPage({ viewport: phone });
  const scripts: string[] = [];
  const sizes: Promise<number>[] = [];
  page.on('requestfinished', (request) => {
    if (request.resourceType() === 'script') scripts.push(request.url());
    if (request.resourceType() === 'font') return;
    // Sizes come as promises and are added up at the end. Headers count as well as the body, in
    // the size in which they were transferred.
    sizes.push(request.sizes().then((size) => size.responseHeadersSize + size.responseBodySize));
  });
  // what follows while the user types does not count
  await page.route(/\/chunk-/, (route) => route.abort());
  await page.goto('/login');
  await expect(fieldOf(page, 'Password')).toBeVisible();
  await page.evaluate(() => document.fonts.ready);
  const paths = scripts.map((url) => new URL(url).pathname).sort();
  // The paths are sorted, so the order of arrival does not matter. Any third script fails the
  // test.
  expect(paths).toEqual([expect.stringMatching(/^\/main-/), '/start-check.js']);
  const total = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
  // A lower bound, because a sum near zero would mean that the sizes were not measured, and would
  // pass the limit below.
  expect(total).toBeGreaterThan(50_000);
  expect(total).toBeLessThan(150_000);
});
