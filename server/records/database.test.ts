/*
 * Fills an in-memory database up to a page limit to check that a failed transaction leaves the
 * connection usable.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { Database } from './database.ts';

test('a full disk is reported as such, and the next transaction works', () => {
  const database = new Database(':memory:');
  const [{ page_count: pages }] = database.read('pragma page_count') as [{ page_count: number }];
  // Twenty more pages have room for ten bytes, but not for a million.
  database.read(`pragma max_page_count = ${pages + 20}`);
  const keep = (size: number) => database.transaction(() => database.keepContents(`${size}`, new Uint8Array(size)));
  assert.throws(() => keep(1_000_000), /full/);
  keep(10);
  assert.equal(database.contents('10')?.length, 10);
  database.close();
});
