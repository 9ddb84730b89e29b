/*
 * Checks the permissions of all record types that aren't internal, on one server that both tests
 * share. The first compares what `checkRight` allows with the writes found in the source of the
 * app. The second sends requests for records of another facility, and with conditions or nothing
 * in place of an id, and expects refusals.
 */
import assert from 'node:assert/strict';
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { everywhere } from '../records/access.ts';
import { pathOf } from '../records/names.ts';
import { internal, keys } from '../records/table.ts';
import { allRights, checkRight } from '../session/rights.ts';
import { ids } from '../demo/demo-facility.ts';
import { startServer, type Client } from './client.ts';

// not a static import, because it uses files of the app: see app-files.ts
const { logKeys } = await import('../actions/logs.ts');

const server = await startServer();
after(() => server.stop());
const types = keys.filter((key) => !internal.includes(key));

test('with all permissions, clients can write by themselves what screens write, and nothing else', () => {
  const asked = new Set(logKeys.flatMap((key) => ['create', 'update', 'delete'].map((verb) => `${key} ${verb}`)));
  const app = join(import.meta.dirname, '../../src');
  // The sources are searched as text: `ask.create<Room>('rooms'` counts as `rooms create`, but a
  // key from a variable isn't found.
  for (const file of globSync('**/!(*.spec).ts', { cwd: app }))
    for (const [, verb, key] of readFileSync(join(app, file), 'utf8').matchAll(
      /ask\.(create|update|delete)(?:<[^(]*>)?\(\s*'(\w+)'/g,
    ))
      asked.add(`${key} ${verb}`);
  // own records, for which the server has rules
  for (const own of ['users update', 'announcementReplies update', 'announcementReplies delete']) asked.add(own);

  // With `isServer`, `checkRight` would let everything pass.
  const session = { ...everywhere, isServer: undefined, rights: new Set(allRights) };
  const isAllowed = (method: string, key: (typeof types)[number]) => {
    try {
      // `checkRight` returns nothing if it allows a call, and throws otherwise.
      return checkRight(session, method, key) ?? true;
    } catch {
      return false;
    }
  };
  const methods = { create: 'create', update: 'patch', delete: 'remove' };
  const allowed = types.flatMap((key) =>
    Object.entries(methods).flatMap(([verb, method]) => (isAllowed(method, key) ? `${key} ${verb}` : [])),
  );
  // Equality works both ways: a screen whose write is refused fails here, and so does a permitted
  // write that no screen makes.
  assert.deepEqual(allowed.sort(), [...asked].sort());
});

test('no service reaches another facility, takes a condition for an id, or changes everything', async () => {
  // Two connections of one account: the first one stays where it signed in, while the second moves
  // to the other facility to find ids there.
  const [admin, abroad] = (await server.signedIn('admin', 'admin')) as [Client, Client];
  await abroad.changeTo(ids.B);
  const any = { $ne: null } as unknown as string;
  const attempts = types.map(pathOf).flatMap((path) => [
    { path, id: any, query: {} },
    { path, id: null, query: {} },
    { path, id: null, query: { $and: [] } },
  ]);
  for (const path of types.map(pathOf)) {
    const { data } = await abroad.find(path, { $limit: 1, facilityId: ids.B }).catch(() => ({ data: [] }));
    if (data[0] && path !== 'facilities') attempts.push({ path, id: data[0].id, query: {} });
  }
  // Each type has three attempts without a real id, so this needs more than 50 foreign records.
  // Otherwise, failed searches could make the test pass with nothing to reach.
  assert.ok(attempts.length > types.length * 3 + 50, 'the other facility has records of most types');
  const own = ['notifications', 'acknowledgements']; // without an id, all of the user's own
  await Promise.all(
    attempts.flatMap(({ path, id, query }) => {
      const calls = [admin.remove(path, id, query), admin.patch(path, id, {}, query)];
      if (id) calls.push(admin.get(path, id));
      // These calls may succeed, so either outcome is fine.
      if (id === null && own.includes(path)) return calls.map((call) => call.catch(() => undefined));
      return calls.map((call) =>
        assert.rejects(call, ({ code }) => [400, 403, 404].includes(code), `${path} ${JSON.stringify([id, query])}`),
      );
    }),
  );
});
