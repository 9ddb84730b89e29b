/*
 * Fills a database that has no organization yet with one organization and two facilities. The
 * scripts of this folder are imported first, since the work on the database runs in a synchronous
 * callback. Inside it the users come first, then each facility with its scripts in order of
 * dependency, then the operator's office, and last the links for people who still have to sign up
 * or sign. If an organization exists, only accounts with the default password are touched.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { emailSigningLink } from '../actions/documents/signing-links.ts';
import { everywhere, serverIn } from '../records/access.ts';
import type { Call } from '../records/call.ts';
import type { Work } from '../records/service.ts';
import { sendLink } from '../session/links.ts';
import { opens, sealed } from '../session/passwords.ts';
import { knownPassword, type Settings } from '../settings.ts';
import { DemoFacility, ids, type DemoFile, type Place } from './demo-facility.ts';
import { operatorOffice } from './operator.ts';
import { users } from './staff.ts';

/**
 * Only the first facility grows with the size: large means rooms 101 to 180 and 150 residents.
 * More than 100 residents also makes the logs add their busy month.
 */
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
    accounts: ['theo', 'admin', 'caregiver'],
  },
];

/** All files of this folder that create records, by name. */
async function demoFiles() {
  const scripts = readdirSync(import.meta.dirname).filter((file) => file.endsWith('.ts'));
  // The key is the file name without its ending, which is what `after` lists have to contain.
  const files = scripts.map(
    async (file) => [file.replace('.ts', ''), await import(join(import.meta.dirname, file))] as const,
  );
  // Scripts without a default export, such as this one, are dropped here.
  return new Map<string, DemoFile>((await Promise.all(files)).filter(([, file]) => file.default));
}

/** Runs each file after those that it needs. */
function createIn(facility: DemoFacility, files: Map<string, DemoFile>) {
  // A name is marked before its prerequisites run, so two files that name each other cannot
  // recurse forever. If `events` comes up first, it runs `residents` and `staff` before itself,
  // and the outer loop later skips both. A name in `after` that matches no file throws.
  const done = new Set<string>();
  const run = (name: string) => {
    if (done.has(name)) return;
    done.add(name);
    const { after = [], default: create } = files.get(name)!;
    after.forEach(run);
    create(facility);
    facility.call.finish();
  };
  [...files.keys()].forEach(run);
}

/** Replaces the default password if another one has been set since the data was created. */
function replaceKnown(call: Call, password: string) {
  if (password === knownPassword) return;
  // Stored passwords are sealed, so each is tested with `opens`. Users who chose their own
  // password keep it. Once replaced, an account no longer matches, so a later change of the
  // setting doesn't reach it.
  for (const user of call.list('users', { password: { $ne: null } }))
    if (opens(knownPassword, user.password)) call.patch('users', user.id, { password: sealed(password) });
}

/** Creates the demo data in an empty database. */
export async function fillOnce(work: Work, { demoPassword, demoSize, log }: Settings) {
  const files = await demoFiles();
  work(everywhere, {}, (call) => {
    if (call.count('organizations')) return replaceKnown(call, demoPassword);
    const names = { name: 'Alder Homes', displayName: 'Alder Homes' };
    call.create('organizations', { id: ids.organization, orgId: ids.organization, ...names });
    users(call, sealed(demoPassword));
    for (const place of places(demoSize)) createIn(new DemoFacility(call, place), files);
    operatorOffice(call, sealed(demoPassword));
    // Runs after both facilities are complete, because the scripts may add people who are still
    // waiting to sign up.
    for (const one of call.list('facilityUsers', { isPendingSignup: true }))
      sendLink(call, call.get('users', one.userId), 'signup', one.facilityId);
    // a link to the documents portal, for trying it
    for (const { orgId, facilityId, facilityUserId } of call.list('documentParticipants', {
      role: 'residentRep',
      signedAt: null,
    }))
      emailSigningLink(call.as(serverIn(orgId!, facilityId)), facilityUserId);
    log('New demonstration data');
  });
}
