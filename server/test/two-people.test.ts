/*
 * Plays random edits by two signed-in clients against a running server and compares what a list
 * then holds with a simple model of what both meant. A List says how it is read and saved and what
 * its rows may contain. In a round, steps() invents what a person does, formOf() keeps their view
 * and sends it, and meant() applies the saved steps to the start for comparison. The rounds of a
 * list run one after another on the same data, so a round begins with what the one before it left.
 */
import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { after, before, test } from 'node:test';
import type { RecordTypes } from '../../src/data/entities/records.ts';
import type { lists } from '../records/parts.ts';
import type { Key } from '../records/record-types.ts';
import type { Client } from './client.ts';
import { threePeople } from './three-people.ts';

// not static imports, because they use files of the app: see app-files.ts
const { identified, isSame, merged } = await import('../../src/core/helpers/merged.ts');
const { incidentTypes } = await import('../../src/core/lookups/care.ts');
const { specials } = await import('../records/areas.ts');
const { keys } = await import('../records/table.ts');

/*
 * Two people add, change, remove and move rows of one list at once, one of them offline or without an answer. Afterwards the
 * record has to hold what both meant. `ROUNDS=50` runs more of them, and `SEED=17` others.
 */
const { SEED = '1', ROUNDS = '8' } = process.env;
let seed = Number(SEED) * 7919;
/**
 * A xorshift generator with 32 bits, so that the same seed makes the same choices again. The tests
 * share its state, so running one of them alone draws other numbers. The state must not be 0,
 * because the shifts would leave it there. The unsigned shift at the end keeps the result from 0
 * up to, but not including, 1.
 */
function random() {
  seed ^= seed << 13;
  seed ^= seed >>> 17;
  seed ^= seed << 5;
  return (seed >>> 0) / 2 ** 32;
}
const isLucky = (chance: number) => random() < chance;
/**
 * An empty list gives undefined in spite of the type. steps() relies on that for lists without
 * sets or fields.
 */
const anyOf = <T>(all: readonly T[]) => all[Math.floor(random() * all.length)]!;

/** A row as its form knows it. Without other fields, its id is sent alone. */
type Row = { id: string } & Record<string, any>;
type Rows = readonly Row[];
type Values = Readonly<Record<string, readonly unknown[]>>;

interface List {
  read(): Promise<readonly any[]>;
  /**
   * Sends what the form holds now together with what it held before, so that this person's changes
   * can be told from what somebody else has done. A repeated save has the same requestId.
   */
  save(client: Client, now: Rows, was: Rows, requestId: string): Promise<unknown>;
  /** What each field of a row can be. */
  fields?: Values;
  /** Fields that are lists, with what they can contain. */
  sets?: Values;
  /** What else a new row needs. */
  newRow?: object;
  /** All that a list of ids can contain. */
  ids?: readonly string[];
  /**
   * The order of the rows counts as well, and a row can be moved to the end.
   */
  isMovable?: true;
  /** Its rows are always the same ones. */
  isFixed?: true;
  /** It is never empty. */
  isNeeded?: true;
  /** The later one of two is refused if both change the same value or add the same, or change anything at all. */
  refuses?: 'rivals' | 'everything';
}

/** What somebody does in their form. */
type Step =
  | { add: Row }
  | { remove: string }
  | { change: string; field: string; value: unknown }
  | { change: string; set: string; entry: unknown; isIn: boolean }
  | { toEnd: string };

const changes = (step: Step, id: string) => 'change' in step && step.change === id;
const idsOf = (rows: readonly { id: string }[]) => rows.map(({ id }) => id);

function done(rows: Rows, step: Step): Rows {
  if ('add' in step) return idsOf(rows).includes(step.add.id) ? rows : [...rows, step.add];
  if ('remove' in step) return rows.filter(({ id }) => id !== step.remove);
  // The sort is stable and gives 1 to the moved row and 0 to the others: a, b, c with a moved
  // becomes b, c, a.
  if ('toEnd' in step) return rows.toSorted((a, b) => Number(a.id === step.toEnd) - Number(b.id === step.toEnd));
  const changed = (row: Row) => {
    if ('field' in step) return { ...row, [step.field]: step.value };
    const others = row[step.set].filter((one: unknown) => !isSame(one, step.entry));
    return { ...row, [step.set]: step.isIn ? [...others, step.entry] : others };
  };
  return rows.map((row) => (row.id === step.change ? changed(row) : row));
}

/** Steps that don't undo each other: one for each row at most. */
function steps(rows: Rows, { fields = {}, sets = {}, newRow, ids, ...list }: List): Step[] {
  // Where rows are mere ids, new ones have to come from those not in the list yet. Without ids
  // this is undefined, and one row with a random id is added instead.
  const fresh = ids?.filter((id) => !idsOf(rows).includes(id)).map((id) => ({ id }));
  const entered = () => Object.fromEntries(Object.entries(fields).map(([name, values]) => [name, anyOf(values)]));
  // A new row begins with the first entry of a set, the one that the steps below leave alone.
  const chosen = () => Object.fromEntries(Object.entries(sets).map(([name, [first]]) => [name, [first]]));
  const added = fresh ? fresh.filter(() => isLucky(0.3)) : [{ id: randomUUID(), ...newRow, ...entered(), ...chosen() }];
  const edited = rows.flatMap((row, at): Step[] => {
    const { id } = row;
    // About three rows in ten are left alone. Of the rest, four in ten are removed, unless the
    // list is fixed or this is the first row of one that must not be empty: both people spare the
    // same row, so they can't empty the list between them.
    if (isLucky(0.3)) return [];
    if (!list.isFixed && !(list.isNeeded && !at) && isLucky(0.4)) return [{ remove: id }];
    const set = anyOf(Object.keys(sets));
    if (set && isLucky(0.5)) {
      // the last one stays: a schedule without times is none
      const entry = anyOf(sets[set]!.slice(1));
      return [{ change: id, set, entry, isIn: !row[set].some((one: unknown) => isSame(one, entry)) }];
    }
    const field = anyOf(Object.keys(fields));
    // The value differs from the present one, so the step is a real change. For that, a field
    // needs at least two values; a list of mere ids has no fields and gets no step.
    return field ? [{ change: id, field, value: anyOf(fields[field]!.filter((one) => !isSame(one, row[field]))) }] : [];
  });
  const kept = rows.filter(({ id }) => !edited.some((step) => 'remove' in step && step.remove === id));
  // With more than four rows nothing is added, or the list would grow from round to round. The
  // last kept row isn't a choice for moving, since it already stands behind the others.
  return [
    ...edited,
    ...(list.isFixed || rows.length > 4 ? [] : added.map((add) => ({ add }))),
    ...(list.isMovable && kept.length > 1 && isLucky(0.4) ? [{ toEnd: anyOf(kept.slice(0, -1)).id }] : []),
  ];
}

/** What a list should hold after these steps, in the order in which they were saved. */
function meant(start: Rows, saved: readonly Step[]) {
  // nobody means to remove what another has just written
  const isWanted = (step: Step) => !('remove' in step && saved.some((other) => changes(other, step.remove)));
  // A removal is dropped if a saved step changes the same row, whichever came first: if one
  // removes a phone and the other gives it a label, the phone stays with its new label. What is
  // left is applied in the order of saving.
  return saved.filter(isWanted).reduce(done, start);
}

/** What the form shows, in an order that doesn't count. */
function shown(rows: Rows, { fields = {}, sets = {} }: List) {
  // An empty text, false, 0 and a missing value all become null and so count as equal. Sorting the
  // rows, and the entries of a set, takes their order out of the comparison.
  const text = (value: unknown) => JSON.stringify(value || null);
  const told = rows.map((row) => [
    row.id,
    ...Object.keys(fields).map((name) => text(row[name])),
    ...Object.keys(sets).map((name) => row[name].map(text).sort().join()),
  ]);
  return told.sort();
}

/** One person's form. It knows what the server held when it was opened, or when it last heard of it. */
function formOf(client: Client, list: List, start: Rows) {
  // The id stays the same for repeated saves, as if the first answer had got lost, and changes
  // once the server has said that it was already used.
  let requestId = randomUUID();
  let [was, now] = [start, start];
  async function hear() {
    const stored = await opened(list);
    // The merge needs the old state to find this person's own changes and carry them over to the
    // stored rows. It therefore comes before that state is replaced; the other way round, those
    // changes would be lost.
    now = merged(was, now, stored);
    was = stored;
  }
  const send = () => list.save(client, now, was, requestId);
  return {
    do: (steps: readonly Step[]) => void (now = steps.reduce(done, now)),
    hear,
    save: () =>
      send().catch(async (error) => {
        // This refusal means that an earlier save with this id has arrived. The form then takes a
        // new id, hears what is stored, and sends what is still its own. Any other error goes on
        // to the caller, and so does a second refusal.
        if (!/already saved/.test(error.message)) throw error;
        requestId = randomUUID();
        await hear();
        return send();
      }),
  };
}

/**
 * Keeps the fields that the form knows and leaves out whatever else the server returns. Mere ids
 * come as strings and become rows with nothing but an id, so that the rest of the code deals with
 * one shape.
 */
const opened = async ({ read, fields = {}, sets = {}, newRow }: List): Promise<Rows> => {
  const names = ['id', ...Object.keys({ ...newRow, ...fields, ...sets })];
  return identified(await read()).map((row) =>
    typeof row === 'string' ? { id: row } : (Object.fromEntries(names.map((name) => [name, row[name]])) as Row),
  );
};

/**
 * Two additions are rivals whatever they add, and so is the same entry even in different rows. A
 * field has to be the same one in the same row.
 */
function areRivals(one: Step, other: Step, { refuses }: List) {
  if (refuses === 'everything' || ('add' in one && 'add' in other)) return true;
  if ('entry' in one && 'entry' in other) return isSame(one.entry, other.entry); // the same time twice
  return 'field' in one && 'field' in other && one.change === other.change;
}

/**
 * In all of these the first person saves last. Offline, they send changes based on the start;
 * having heard, they first merge the second person's. Without an answer, their save arrived before
 * the second's and is sent again, in the last case with further changes made in between.
 */
const ways = ['offline', 'has heard', 'no answer', 'no answer, then more'] as const;

async function round(list: List, [mine, theirs]: readonly [Client, Client]) {
  const way = anyOf(ways);
  const start = await opened(list);
  const [a, b] = [formOf(mine, list, start), formOf(theirs, list, start)];
  const [first, second] = [steps(start, list), steps(start, list)];
  // For a list that refuses rivals, the second person leaves out what would clash, so that no save
  // is refused. With 'everything', nothing is left for them as soon as the first person has a
  // step.
  const others = list.refuses ? second.filter((step) => !first.some((one) => areRivals(one, step, list))) : second;
  const early = way === 'no answer, then more' ? first.filter(() => isLucky(0.5)) : first;
  a.do(early);
  b.do(others);
  const saved: Step[][] = [];
  if (way.startsWith('no answer')) {
    await a.save();
    saved.push(early);
  }
  await b.save();
  saved.push(others);
  if (way === 'has heard') await a.hear();
  if (early !== first) a.do(first.filter((step) => !early.includes(step)));
  await a.save();
  // Sending the same save again adds no step. In the other ways, what the first person's last save
  // brings is added here; steps are compared by identity, so the objects must not be copied on the
  // way.
  if (way !== 'no answer') saved.push(first.filter((step) => !saved.flat().includes(step)));
  const moved = saved.findLast((all) => all.some((step) => 'toEnd' in step)) ?? [];
  const end = await opened(list);
  const expected = meant(start, saved.flat());
  const told = `${way}: ${JSON.stringify({ start, first: saved[0], second: saved[1], third: saved[2] }, null, 1)}`;
  assert.deepEqual(shown(end, list), shown(expected, list), told);
  if (!list.isMovable) return;
  // whoever has moved something last is right, apart from what somebody wanted to remove
  const gone = saved.flat().flatMap((step) => ('remove' in step ? step.remove : []));
  // A row that somebody wanted to remove is left out, even if it was kept because of a change.
  // With a, b, c, one moving a to the end and the other removing b, the order to find is c, a.
  // Rows added by the other person aren't compared.
  const order = idsOf(moved.reduce(done, start)).filter((id) => !gone.includes(id));
  assert.deepEqual(
    idsOf(end).filter((id) => order.includes(id)),
    order,
    told,
  );
}

let all: Awaited<ReturnType<typeof threePeople>>;
before(async () => void (all = await threePeople()));
after(() => all.server.stop());

const first = async (path: string, query = {}) => (await all.admin.find(path, query)).data[0];
const idsIn = async (path: string, query = {}): Promise<string[]> =>
  idsOf((await all.admin.find(path, query)).data).slice(0, 5);
/**
 * Ids that are in the second list and not in the first: with the old rows first it tells what was
 * added, with the new rows first what was removed.
 */
const missingIn = (others: Rows, rows: Rows) => idsOf(rows).filter((id) => !idsOf(others).includes(id));

/** A list that is sent with its record. It comes back in it, or as records of their own: the `relation`. */
async function within(
  path: string,
  name: string,
  record: object,
  { relation, query, ...list }: Omit<List, 'read' | 'save'> & { relation?: string; query?: object },
): Promise<List> {
  const id: string = 'id' in record ? record.id : (await all.admin.create(path, record)).id;
  const sent = (rows: Rows) => (list.ids ? idsOf(rows) : rows);
  // Makes the field of a link from its relation: 'symptoms' becomes 'symptomId'.
  const linked = list.ids && relation && `${relation.replace(/s$/, '')}Id`;
  return {
    ...list,
    async read() {
      const found = await all.admin.get(path, id, relation ? { $eager: { [relation]: true } } : {});
      return linked ? found[relation].map((link: any) => link[linked]) : (found[relation ?? name] ?? []);
    },
    save: (client, now, was, requestId) =>
      client.patch(path, id, { [name]: sent(now) }, { ...query, $was: { [name]: sent(was) }, $extras: { requestId } }),
  };
}

const phones = {
  fields: { number: ['2135550101', '2135550102', '2135550103'], label: [null, 'Home', 'Office'] },
  newRow: { type: 'mobile', isPrimary: false },
};
const observed = { bodyPlaneId: 'front-left', bodyPartId: 'chest', bodyAbnormalityId: 'bruise', isNew: true };
const times = ['08:00', '12:00', '18:00', '21:00'].map((time) => ({ time }));
const daily = { dtstart: new Date().toISOString(), frequencyTypeId: 'daily' };
const drug = { genericName: 'Example', formId: 'tablet', strength: '25', measurementId: 'mg', doseMeasurementId: 'mg' };
const report = { summary: 'Fell', description: 'Fell out of bed' };

/** The lists in the app's records, as fields or as records of their own. */
type ListField<Of> = keyof {
  [Name in keyof Of as NonNullable<Of[Name]> extends readonly unknown[] ? Name : never]: true;
};
type Named<Of, Name> = `${Of & string}.${Name & string}`;
/**
 * The object below must have a key for each of these names, so a new list in the records doesn't
 * compile until somebody has entered it there.
 */
type Listed =
  | { [Of in keyof RecordTypes]: Named<Of, ListField<RecordTypes[Of]>> }[keyof RecordTypes]
  | { [Of in keyof typeof lists]: Named<Of, keyof (typeof lists)[Of]> }[keyof typeof lists];

/** Each of them. A text says why two people can't change it at once. */
const inRecords: Record<Listed, string | (() => Promise<List>)> = {
  'facilities.phones': async () =>
    within('facilities', 'phones', await first('facilities'), { relation: 'phoneNumbers', ...phones }),
  'pharmacies.phones': () =>
    within('pharmacies', 'phones', { name: 'Elm Pharmacy' }, { relation: 'pharmacyPhones', ...phones }),
  'medicalProfessionals.phones': () => {
    const professional = { firstName: 'Ida', lastName: 'Lowe', typeId: 'doctor' };
    return within('medical-professionals', 'phones', professional, { relation: 'phones', ...phones });
  },
  'residentContacts.phones': () => {
    const contact = { residentId: all.residentId, firstName: 'Ada', lastName: 'Ross', relationshipId: 'daughter' };
    return within('resident-contacts', 'phones', contact, { relation: 'phones', ...phones });
  },
  'bodyCheckLogs.observations': () => {
    const check = { residentId: all.residentId, observations: [{ ...observed, severityLevelId: 1 }] };
    const fields = { notes: ['red', 'blue', null], severityLevelId: [1, 2, 3] };
    return within('body-check-logs', 'observations', check, { relation: 'observations', newRow: observed, fields });
  },
  'seizureLogs.symptoms': async () => {
    const ids = await idsIn('symptoms', { seizure: true });
    return within(
      'seizure-logs',
      'symptoms',
      { residentId: all.residentId, duration: '00:30' },
      { relation: 'symptoms', ids },
    );
  },
  'incidentReports.incidentTypes': async () => {
    const $relations = { residents: [all.residentId] };
    const { id } = await all.admin.create('incident-reports', report, { $relations });
    return within('incident-reports', 'incidentTypes', { id }, { ids: Object.keys(incidentTypes).slice(0, 5) });
  },
  'incidentReports.notificationRecipients': async () => {
    const { id } = await all.admin.create('incident-reports', report, { $relations: { residents: [all.residentId] } });
    const fields = { name: ['Ann', 'Ben', null], phoneNumber: ['2135550101', '2135550102', null] };
    return within(
      'incident-reports',
      'notificationRecipients',
      { id },
      {
        fields,
        newRow: { type: 'licensing' },
        refuses: 'rivals',
      },
    );
  },
  'residentReports.configs': async () => {
    const configs = ['medications', 'care', 'logs', 'contacts'].map((id) => ({ id, isActive: false }));
    const template = { name: 'For the doctor', configs };
    return within('resident-reports', 'configs', template, {
      fields: { isActive: [true, false] },
      isFixed: true,
      isMovable: true,
    });
  },
  'facilitySettings.jsonValue': async () => {
    const code = 'notification.medication.missedMedicationAlert';
    const people = (await idsIn('facility-users')).map((id) => ({ id, type: 'user' }));
    // The list lies deeper than a field, in the rules of the setting's jsonValue, so within()
    // can't read it. The old value is nested in the same way as the new one.
    return {
      read: async () => (await first('facility-settings', { code })).jsonValue.rules ?? [],
      save: (client, rules, was, requestId) => {
        const query = { code, $was: { jsonValue: { rules: was } }, $extras: { requestId } };
        return client.patch('facility-settings', null, { jsonValue: { rules } }, query);
      },
      fields: { minutes: [30, 60, 90, null] },
      sets: { recipients: people },
      isMovable: true,
    };
  },
  'carePlanItems.schedules': () => {
    const item = { residentId: all.residentId, name: 'Walk', schedules: [{ ...daily, typeId: 'scheduled', times }] };
    return within('care-plan-items', 'schedules', item, {
      relation: 'carePlanItemSchedules',
      newRow: { ...daily, typeId: 'scheduled' },
      fields: { interval: [1, 2, 3] },
      sets: { times },
      refuses: 'rivals',
    });
  },
  'medications.schedules': () => {
    const dosed = { ...daily, doseTypeId: 'value', doseMeasurementId: 'mg' };
    const medication = { residentId: all.residentId, ...drug, schedules: [{ ...dosed, dose: { value: '25' }, times }] };
    return within('medications', 'schedules', medication, {
      relation: 'schedules',
      newRow: dosed,
      fields: { dose: ['12.5', '25', '50'].map((value) => ({ value })) },
      sets: { times },
      refuses: 'rivals',
    });
  },
  'prns.amounts': async () => {
    // The range is wide enough for the amounts that the rounds can draw. One row gives at least
    // 0.5 times 10 mg, which is 5 mg, and five rows, the most there can be, give 5 times 2 times
    // 25 mg, which is 250 mg.
    const dosing = { isPrn: true, doseTypeId: 'range', dose: { min: '1', max: '1000' }, schedules: [] };
    const { id: medicationId } = await all.admin.create('medications', {
      residentId: all.residentId,
      ...drug,
      ...dosing,
    });
    const measure = { amountTypeId: 'qty', medicationInventoryItemId: null };
    const amounts = [{ ...measure, amount: '1', strength: '25 mg' }];
    const dose = { residentId: all.residentId, medicationId, reason: 'Pain', amounts };
    return within('prns', 'amounts', dose, {
      relation: 'amounts',
      newRow: measure,
      fields: { amount: ['1', '2', '0.5'], strength: ['25 mg', '10 mg'] },
      isNeeded: true,
      refuses: 'everything',
    });
  },
  'medicationTasks.amounts': 'refused if the dose has changed since',
  'omittedMedications.amounts': 'never changed afterwards',
  'medicationSchedules.times': 'part of medications.schedules',
  'carePlanItemSchedules.times': 'part of carePlanItems.schedules',
  'medications.givenElsewhere': 'filled by the server when a resident moves',
  'libraryCollections.tags': 'the same for everybody',
};

/** Links that switches create and remove one by one. */
function switches(path: string, owner: object, field: string, ids: readonly string[]): List {
  const links = async (): Promise<any[]> => (await all.admin.find(path, owner)).data;
  return {
    ids,
    read: async () => (await links()).map((link) => link[field]),
    async save(client, now, was, requestId) {
      // One save is several calls here, so each link adds its own id to the requestId. Sent again,
      // a call has the same one as before.
      const sent = (id: string) => ({ $extras: { requestId: `${requestId} ${id}` } });
      for (const id of missingIn(was, now)) await client.create(path, { ...owner, [field]: id }, sent(id));
      // Removing takes the id of the link record, which the form doesn't know. Reading the links
      // again finds it, and a link that somebody else has already removed needs no call.
      const stored = await links();
      for (const link of stored)
        if (missingIn(now, was).includes(link[field])) await client.remove(path, link.id, sent(link[field]));
    },
  };
}

/** Links that are sent as what the user has added and removed. */
function packet(path: string, id: string, what: string, name: string, { ids, read }: Pick<List, 'ids' | 'read'>): List {
  return {
    ids: ids!,
    read,
    save: (client, now, was, requestId) => {
      const [added, removed] = [missingIn(was, now), missingIn(now, was)];
      const $actions = [
        { [`link${what}ToPacket`]: { [name]: added } },
        { [`unlink${what}FromPacket`]: { [name]: removed } },
      ];
      return client.patch(path, id, {}, { $actions, $extras: { requestId } });
    },
  };
}

/** Records that link two others, and that nobody can create twice. */
const links: Partial<Record<Key, string | (() => Promise<List>)>> = {
  residentGroupMembers: async () => {
    const { id } = await all.admin.create('resident-groups', { name: 'Walkers' });
    return switches('resident-group-members', { residentGroupId: id }, 'residentId', await idsIn('residents'));
  },
  facilityUserGroupMembers: async () => {
    const { id } = await all.admin.create('facility-user-groups', { name: 'Night shift' });
    const staff = await idsIn('facility-users', { employmentStatus: 'active' });
    return switches('facility-user-group-members', { facilityUserGroupId: id }, 'facilityUserId', staff);
  },
  rolePermissions: async () => {
    const { id } = await all.admin.create('roles', { name: 'Volunteer' });
    const ids = ['resident.medical.create', 'resident.medical.update', 'resident.medical.delete'];
    return switches('role-permissions', { roleId: id }, 'permissionId', ids);
  },
  residentLogTypes: async () =>
    switches('resident-log-types', { residentId: all.residentId }, 'logTypeId', ['mood', 'sleep', 'water', 'food']),
  residentMedicalProfessionals: async () => {
    const ids = await idsIn('medical-professionals');
    return switches('resident-medical-professionals', { residentId: all.residentId }, 'medicalProfessionalId', ids);
  },
  facilityUserRoles: async () => {
    const { people, admin } = all;
    const id = people['dana']!;
    return {
      ids: await idsIn('roles'),
      read: async () =>
        (await admin.find('facility-user-roles', { facilityUserId: id })).data.map((one: any) => one.roleId),
      save: (client, now, was, requestId) => {
        const query = { $actions: [{ updateRoles: { roleIds: idsOf(now) } }], $was: { roleIds: idsOf(was) } };
        return client.patch('facility-users', id, {}, { ...query, $extras: { requestId } });
      },
    };
  },
  incidentReportResidents: async () => {
    const ids = (await idsIn('residents')).slice(0, 4);
    const { id } = await all.admin.create('incident-reports', report, { $relations: { residents: ids.slice(0, 1) } });
    const of = { incidentReportId: id };
    return {
      ids,
      isNeeded: true,
      read: async () => (await all.admin.find('incident-report-residents', of)).data.map((one: any) => one.residentId),
      save: (client, now, was, requestId) => {
        const query = {
          $relations: { residents: idsOf(now) },
          $was: { residents: idsOf(was) },
          $extras: { requestId },
        };
        return client.patch('incident-reports', id, {}, query);
      },
    };
  },
  activityResidents: async () => {
    const batchId = randomUUID();
    const [activityId] = await idsIn('activities');
    const ids = await idsIn('residents');
    const $actions = [{ createActivityResidents: { residentIds: ids.slice(0, 2) } }];
    const { id } = await all.admin.create('activity-logs', { activityId, batchId }, { $actions });
    return {
      ids,
      read: async () =>
        (await all.admin.find('activity-residents', { activityLogId: id })).data.map((one: any) => one.residentId),
      save: (client, now, was, requestId) => {
        const handleLogChanges = {
          batchId,
          addedActivities: [],
          removedActivities: [],
          addedActivityResidents: missingIn(was, now),
          removedActivityResidents: missingIn(now, was),
        };
        return client.patch(
          'activity-logs',
          null,
          {},
          { batchId, $actions: [{ handleLogChanges }], $extras: { requestId } },
        );
      },
    };
  },
  documentTemplatePacketTemplates: async () => {
    const { id } = await all.admin.create('document-template-packets', { name: 'Welcome', scope: 'res' });
    const found = async () =>
      (await all.admin.find('document-template-packet-templates', { documentTemplatePacketId: id })).data;
    return packet('document-template-packets', id, 'DocumentTemplates', 'documentTemplateIds', {
      ids: await idsIn('document-templates', { scope: 'res' }),
      read: async () => (await found()).map((one: any) => one.documentTemplateId),
    });
  },
  documentPacketDocuments: async () => {
    const { residentId, admin } = all;
    const { id } = await admin.create('document-packets', { name: 'Welcome', residentId });
    const documents: any[] = (await admin.find('documents', { residentId, isCurrentVersion: true })).data;
    // Links are made with a document's batchId but come back with its documentId. This turns one
    // into the other, so that read() speaks of the same ids as the list.
    const batchOf = (id: string) => documents.find((one) => one.id === id).batchId;
    const found = async () => (await admin.find('document-packet-documents', { documentPacketId: id })).data;
    return packet('document-packets', id, 'Documents', 'documentBatchIds', {
      ids: documents.map(({ batchId }) => batchId).slice(0, 4),
      read: async () => (await found()).map((one: any) => batchOf(one.documentId)),
    });
  },
  documentParticipants: 'invited one by one',
  acknowledgements: 'made by the server',
};

test('every kind of link is among them', () => {
  // The type of the links is partial, so it doesn't demand a new kind. This test does: a record
  // with something unique needs a function or a reason there.
  const unique = keys.filter((key) => specials(key).some((one) => one.unique));
  assert.deepEqual(
    unique.filter((key) => !(key in links)),
    [],
  );
});

// These tests are registered while the module loads, before the server has started. The entries
// are therefore functions that are called inside the test, and a text makes no test.
for (const [name, start] of Object.entries({ ...inRecords, ...links }))
  if (typeof start !== 'string')
    test(`${name} hold what two people meant`, async () => {
      const list = await start!();
      // Both are signed in as the administrator, on two connections, so a difference in
      // permissions can't get in the way.
      const people: [Client, Client] = [all.admin, all.server.connect()];
      await people[1].signIn('admin');
      for (let count = 0; count < Number(ROUNDS); count++) await round(list, people);
    });
