import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';

test('--reset leaves the database of a server that still runs', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'reset-'));
  const database = join(folder, 'records.sqlite');
  writeFileSync(database, 'records');
  const running = createServer().listen(0, '127.0.0.1');
  await once(running, 'listening');
  const env = {
    ...process.env,
    HOST: '127.0.0.1',
    PORT: `${(running.address() as AddressInfo).port}`,
    DATABASE: database,
  };
  try {
    const { status, stderr } = spawnSync(process.execPath, ['server/main.ts', '--reset'], { env, encoding: 'utf8' });
    assert.equal(status, 1);
    assert.match(stderr, /Port \d+ is in use/);
    assert.equal(readFileSync(database, 'utf8'), 'records');
  } finally {
    running.close();
    rmSync(folder, { recursive: true });
  }
});
