/*
 * Runs `server/main.ts` as a process of its own, on database files in a temporary folder. Both
 * tests expect it to give up with status 1 and to leave the file as it was.
 */
import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { after, test } from 'node:test';

const folder = mkdtempSync(join(tmpdir(), 'start-'));
after(() => rmSync(folder, { recursive: true }));

/**
 * Blocks until the process ends. The timeout stops a server that has started against expectation.
 */
function run(database: string, port: number, ...options: string[]) {
  const env = { ...process.env, HOST: '127.0.0.1', PORT: `${port}`, DATABASE: database };
  return spawnSync(process.execPath, ['server/main.ts', ...options], { env, encoding: 'utf8', timeout: 60_000 });
}

test('--reset leaves the database of a server that still runs', async () => {
  const database = join(folder, 'records.sqlite');
  // No real database: the text only shows whether the file was touched.
  writeFileSync(database, 'records');
  // Any listener will do to occupy the port, and 0 picks a free one.
  const running = createServer().listen(0, '127.0.0.1');
  await once(running, 'listening');
  try {
    const { status, stderr } = run(database, (running.address() as AddressInfo).port, '--reset');
    assert.equal(status, 1);
    assert.match(stderr, /Port \d+ is in use/);
    assert.equal(readFileSync(database, 'utf8'), 'records');
  } finally {
    running.close();
  }
});

test('a database that is too old stays as it is, and the server says how to replace it', () => {
  const database = join(folder, 'old.sqlite');
  const old = new DatabaseSync(database);
  old.exec('create table "rooms" (id text)');
  old.close();
  // Read after closing, when SQLite has written everything.
  const before = readFileSync(database);
  const { status, stderr } = run(database, 0);
  assert.equal(status, 1);
  // The dot matches no line break, so `--reset` has to be on the line after the complaint.
  assert.match(stderr, /old\.sqlite are too old.*\n.*--reset/);
  assert.deepEqual(readFileSync(database), before);
});
