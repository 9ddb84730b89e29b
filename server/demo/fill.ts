import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { everywhere } from '../records/access.ts';
import type { Call } from '../records/call.ts';
import type { Work } from '../records/service.ts';
import { sendLink } from '../session/links.ts';
import { opens, sealed } from '../session/passwords.ts';
import { knownPassword, type Settings } from '../settings.ts';
import { House, ids, type Furniture, type Place } from './house.ts';
import { users } from './staff.ts';

const places = (size: Settings['demoSize']): Place[] => [
  {
    id: ids.A,
    name: 'Alder House',
    zone: 'America/Los_Angeles',
    address: { address1: '12 Harbor Lane', city: 'Los Angeles', state: 'US-CA', postalCode: '90012', country: 'US' },
    point: { latitude: 34.05, longitude: -118.24 },
    rooms:
      size === 'large'
        ? Array.from({ length: 80 }, (_, index) => 101 + index)
        : [101, 104, 106, 108, 109, 112, 115, 118],
    residents: size === 'large' ? 150 : 12,
    accounts: ['admin', 'medications', 'caregiver'],
  },
  {
    id: ids.B,
    name: 'Alder Cottage',
    zone: 'America/Chicago',
    address: { address1: '7 Mill Road', city: 'Austin', state: 'US-TX', postalCode: '78701', country: 'US' },
    point: { latitude: 30.27, longitude: -97.74 },
    rooms: [1, 2, 3],
    residents: 3,
    accounts: ['admin', 'caregiver'],
  },
];

/** Every file of this folder that has something to put up, by its name. */
async function allFurniture() {
  const names = readdirSync(import.meta.dirname).map((file) => file.replace('.ts', ''));
  const files = names.map(async (name) => [name, await import(join(import.meta.dirname, `${name}.ts`))] as const);
  return new Map<string, Furniture>((await Promise.all(files)).filter(([, file]) => file.default));
}

/** Each file furnishes the house after those that it needs. */
function furnish(house: House, furniture: Map<string, Furniture>) {
  const done = new Set<string>();
  const bring = (name: string) => {
    if (done.has(name)) return;
    done.add(name);
    const { after = [], default: put } = furniture.get(name)!;
    after.forEach(bring);
    put(house);
    house.call.finish();
  };
  [...furniture.keys()].forEach(bring);
}

/** A password that was set since the data were made has to replace the one that everybody knows. */
function replaceKnown(call: Call, password: string) {
  if (password === knownPassword) return;
  for (const user of call.list('users', { password: { $ne: null } }))
    if (opens(knownPassword, user.password)) call.patch('users', user.id, { password: sealed(password) });
}

/** Fills an empty database; one that holds something stays as it is. */
export async function fillOnce(work: Work, { demoPassword, demoSize, log }: Settings) {
  const furniture = await allFurniture();
  work(everywhere, {}, (call) => {
    if (call.count('organizations')) return replaceKnown(call, demoPassword);
    const names = { name: 'Alder Homes', displayName: 'Alder Homes' };
    call.create('organizations', { id: ids.organization, orgId: ids.organization, ...names });
    users(call, sealed(demoPassword));
    for (const place of places(demoSize)) furnish(new House(call, place), furniture);
    for (const one of call.list('facilityUsers', { isPendingSignup: true }))
      sendLink(call, call.get('users', one.userId), 'signup', one.facilityId);
    log('New demonstration data');
  });
}
