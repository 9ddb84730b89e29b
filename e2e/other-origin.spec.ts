/*
 * Serves the app from a second port, points it at the server under baseURL, and gives a dose after
 * three disturbed reconnections. A route handler refuses requests that match the current pattern,
 * while an injected class diverts web sockets. Both have to be in place before the page goes
 * offline, because the refusals concern how it connects again.
 */
import { expect } from '@playwright/test';
import { startServer } from '../server/test/client.ts';
import { button, goOffline, goOnline, open, overview, phone, signIn, test } from './app.ts';

/** What the network or the server refuses while the app connects again. */
const REFUSED = {
  'plain requests': /transport=polling/,
  // several processes without sticky sessions
  'all but the first plain request': /transport=polling.*&sid=/,
  'web sockets': /^ws:/,
};

test('a page from another origin than its server gives a dose after lost connections', async ({ browser, baseURL }) => {
  // Replacing the first http turns http into ws and https into wss, so plain requests and web
  // sockets to the server are both listed.
  const pages = await startServer({ OUTSIDE: `${baseURL} ${baseURL!.replace('http', 'ws')}` });
  const page = await open(browser, { viewport: phone });
  await page.route('**/main-*.js', async (route) => {
    const built = await (await route.fetch()).text();
    const body = built.replace(/\bapiUrl:(``|"")/, `apiUrl:"${baseURL}"`);
    await route.fulfill({ contentType: 'text/javascript', body });
  });
  // the test can't refuse a web socket itself, but the server has none at another path
  await page.addInitScript(() => {
    const { WebSocket } = window;
    const pathOf = (url: string) => (Reflect.has(window, 'noSockets') ? url.replace('socket.io', 'none') : url);
    window.WebSocket = class extends WebSocket {
      constructor(url: string | URL) {
        super(pathOf(`${url}`));
      }
    };
  });
  await page.goto(`http://127.0.0.1:${pages.port}/login`);
  await signIn(page, 'caregiver');
  await expect(overview(page)).toBeVisible();
  await page.goto(`http://127.0.0.1:${pages.port}/dashboard/medications`);
  await page.getByRole('button', { name: '8:00 PM' }).click();
  await page.getByRole('link', { name: 'Harold Lindqvist' }).click();
  await expect(button(page, 'Give Atorvastatin')).toBeVisible();

  let refused: RegExp | undefined;
  // Registered once, this handler reads refused anew at each request, so a step switches the
  // refusal by assigning the variable; undefined lets requests through.
  await page.route(/socket\.io/, (route, request) =>
    refused?.test(request.url()) ? route.fulfill({ status: 400 }) : route.continue(),
  );
  for (const [what, urls] of Object.entries(REFUSED))
    await test.step(`without ${what}`, async () => {
      refused = urls;
      // Has to be set before the connection is lost, as the class looks at it whenever a socket is
      // created.
      if (what === 'web sockets') await page.evaluate(() => Object.assign(window, { noSockets: true }));
      await goOffline(page);
      await goOnline(page);
      refused = undefined;
    });
  await button(page, 'Give Atorvastatin').click();
  await expect(page.getByRole('listitem').filter({ hasText: 'Atorvastatin' })).toContainText('Given');
  await pages.stop();
});
