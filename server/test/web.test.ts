/*
 * Starts one server on a temporary folder that holds a tiny built client, and checks its answers
 * over HTTP: compression, content policy, cache headers, refused paths and the socket upgrade. The
 * tests share that server and folder, so their order matters: the caching test replaces
 * index.html, whose first title an earlier test expects.
 */
import assert from 'node:assert/strict';
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { startServer, type Server } from './client.ts';

const folder = mkdtempSync(join(tmpdir(), 'client-'));
const tiles = 'https://tiles.example.org';
let server: Server;
before(async () => {
  mkdirSync(join(folder, 'browser'));
  writeFileSync(join(folder, 'secret.txt'), 'not for the web');
  for (const [name, text] of Object.entries({
    'index.html': '<title>The app</title>',
    'main-ABCDEF12.js': 'console.log("hello");'.repeat(1000),
    'rolldown-runtime-ABCDEF12.js': '1',
    'ngsw.json': '{}',
    'ngsw-worker.js': '1',
  }))
    writeFileSync(join(folder, 'browser', name), text);
  // Both origins go in as one string separated by a space, and the policy has to list them in that
  // form. The folder is filled before this.
  server = await startServer({ CLIENT: join(folder, 'browser'), OUTSIDE: `${tiles} wss://log.example.org` });
});
after(async () => {
  // The server stops first, so that it no longer serves from the folder when that is deleted.
  await server.stop();
  rmSync(folder, { recursive: true });
});
const get = (path: string, headers = {}) => server.fetch(path, { headers });

test('the built app is served compressed, with a strict policy, for all its pages', async () => {
  for (const encoding of ['br', 'gzip']) {
    const script = await get('/main-ABCDEF12.js', { 'accept-encoding': encoding });
    assert.equal(script.headers.get('content-encoding'), encoding);
    // The script is 21 characters repeated 1000 times, so 21,000 bytes shrink to under 1000.
    assert.ok(Number(script.headers.get('content-length')) < 1000);
    assert.match(await script.text(), /^(console.log\("hello"\);){1000}$/);
  }
  // No file has this path, yet it gets index.html, while the missing script below gets 404.
  const page = await get('/residents/list?tab=1');
  assert.equal(await page.text(), '<title>The app</title>');
  const policy = page.headers.get('content-security-policy')!;
  assert.match(policy, /script-src 'self';/);
  // A null means that the header is absent: the worker carries the page's policy, a plain script
  // none.
  for (const [path, expected] of Object.entries({ '/ngsw-worker.js': policy, '/main-ABCDEF12.js': null }))
    assert.equal((await get(path)).headers.get('content-security-policy'), expected, path);
  assert.match(policy, new RegExp(`img-src 'self' data: blob: ${tiles} wss://log.example.org; connect-src .*${tiles}`));
  // Decoded, `/..%2fsecret.txt` points at the file next to `browser`. A lone `%` is an incomplete
  // escape and cannot be decoded.
  for (const path of ['/missing.js', '/..%2fsecret.txt', '/%2e%2e/secret.txt', '/%'])
    assert.equal((await get(path)).status, 404, path);
});

test('browsers are offered a compressed socket', async () => {
  const headers = {
    Connection: 'Upgrade',
    Upgrade: 'websocket',
    'Sec-WebSocket-Version': '13',
    'Sec-WebSocket-Key': randomBytes(16).toString('base64'),
    'Sec-WebSocket-Extensions': 'permessage-deflate; client_max_window_bits',
  };
  const path = '/socket.io/?EIO=3&transport=websocket';
  // The `upgrade` event passes the response and the raw socket, which from then on belongs to the
  // test and has to be destroyed here.
  const [response, socket] = await once(request({ port: server.port, path, headers }).end(), 'upgrade');
  socket.destroy();
  assert.match(response.headers['sec-websocket-extensions'], /permessage-deflate/);
});

test('browsers cache only files that never change', async () => {
  const kept = {
    '/main-ABCDEF12.js': /immutable/,
    '/rolldown-runtime-ABCDEF12.js': /immutable/,
    '/': /^no-cache$/,
    '/ngsw.json': /^no-store$/,
    '/ngsw-worker.js': /^no-store$/,
  };
  for (const [path, expected] of Object.entries(kept))
    assert.match((await get(path)).headers.get('cache-control')!, expected, path);
  const tag = (await get('/')).headers.get('etag')!;
  assert.equal((await get('/', { 'if-none-match': tag })).status, 304);

  // another content with the same time is not taken for the same
  const page = join(folder, 'browser', 'index.html');
  const { atime, mtime } = statSync(page);
  // Both titles have the same length, so with the time restored neither size nor time tells the
  // pages apart. A tag built from those two alone would answer 304 here.
  writeFileSync(page, '<title>New app</title>');
  utimesSync(page, atime, mtime);
  assert.equal(await (await get('/', { 'if-none-match': tag })).text(), '<title>New app</title>');
});

test('test switches exist only if the server was started with them', async () => {
  // The server was started with just CLIENT and OUTSIDE, so a POST to these paths has to be
  // refused.
  for (const path of ['/test/cut', '/test/delay?ms=1000', '/test/outbox'])
    assert.equal((await server.fetch(path, { method: 'POST' })).status, 405);
});
