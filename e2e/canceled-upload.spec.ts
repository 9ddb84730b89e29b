/*
 * Cancels two uploads on a phone-sized page, one while its bytes are still on the way and one
 * after the document was already patched, and checks that the message tells these cases apart. The
 * page talks to the server through `slowLine`, a TCP relay, while `manager` reads the stored
 * document directly. The order counts: the second upload needs a document that the first one left
 * without a file.
 */
import { randomBytes } from 'node:crypto';
import { connect, createServer, type AddressInfo } from 'node:net';
import { expect } from '@playwright/test';
import { open, overview, phone, press, signIn, test, testSwitch } from './app.ts';

/** Another address of the server, behind a line that carries this many bytes a millisecond to it. */
async function slowLine(port: number, speed: number) {
  const line = createServer((client) => {
    const server = connect(port, '127.0.0.1');
    server.pipe(client);
    client.on('data', (bytes) => {
      server.write(bytes);
      client.pause();
      setTimeout(() => client.resume(), bytes.length / speed);
    });
    // Without a listener, an `error` event would be thrown and end the test run. `close` follows
    // an error too, so either end takes the other down with it.
    for (const [one, other] of [
      [client, server],
      [server, client],
    ] as const)
      one.on('error', () => {}).on('close', () => other.destroy());
  });
  await new Promise<void>((ready) => line.listen(0, '127.0.0.1', ready));
  return { url: `http://127.0.0.1:${(line.address() as AddressInfo).port}`, end: () => line.close() };
}

test('whoever has no time for a slow upload cancels it, and reads whether it was saved', async ({
  browser,
  baseURL,
  manager,
}) => {
  const line = await slowLine(Number(new URL(baseURL!).port), 125);
  const query = { fileId: null, status: 'new', residentId: { $ne: null } };
  const [{ id }] = (await manager.find('documents', query)).data;
  const page = await open(browser, { viewport: phone, path: line.url });
  await signIn(page, 'admin');
  await expect(overview(page)).toBeVisible();
  await page.goto(`${line.url}/documents/overview/doc-details/${id}/info`);
  const upload = async (bytes: number) => {
    // The wait starts before the press, or the event could be missed.
    const chooser = page.waitForEvent('filechooser');
    await press(page, 'Browse Files');
    // nothing that the connection could compress
    const file = { name: 'scan.pdf', mimeType: 'application/pdf', buffer: randomBytes(bytes) };
    await (await chooser).setFiles(file);
    await press(page, 'Submit');
    const cancel = page.locator('ion-loading').getByRole('button', { name: 'Cancel' });
    await expect(cancel).toBeVisible();
    return cancel;
  };
  // At 125 bytes a millisecond, 5,000,000 bytes take about 40 seconds, enough for the keyboard
  // steps below.
  const cancel = await upload(5_000_000);
  await expect(cancel).not.toBeFocused(); // a second Enter must not cancel it
  await page.keyboard.press('Tab');
  await expect(cancel).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page.getByText('The upload was canceled.')).toBeVisible();
  await expect(page.getByText('You are offline')).toHaveCount(0);
  await press(page, 'Cancel');
  expect((await manager.get('documents', id)).fileId).toBe(null);

  // The reply is held for 20 seconds, so the dialog is still open when `manager` hears of the
  // patch.
  await testSwitch(page, 'delay?ms=20000&path=documents');
  const late = await upload(1000);
  await manager.hears('documents patched');
  await late.click();
  await expect(page.getByText('This was already saved when you canceled.')).toBeVisible();
  await testSwitch(page, 'delay?ms=0');
  await expect(page.getByText('scan.pdf')).toBeVisible();
  line.end();
});
