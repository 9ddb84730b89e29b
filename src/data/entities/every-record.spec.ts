import { TestBed } from '@angular/core/testing';
import { colleague, startApp, startLocalServer } from '../testing/local-server';
import { entities, EntityKey, entityKeys, forEveryEntity } from './entities';
import { singular, pathOf } from './names';
import { TableEntity } from './records';
import { entitySelectors } from './slice';
import { ask, pageEvent, paramsProps } from '../requests/page-events';

type Held = TableEntity & Record<string, unknown>;

const events = forEveryEntity((key) => ({
  load: pageEvent(`[Test Records] Load ${key}`, ask.load(key)),
  create: pageEvent(
    `[Test Records] Create ${key}`,
    ask.create(key, { payload: paramsProps<Record<string, unknown>>() }),
  ),
  update: pageEvent(`[Test Records] Update ${key}`, ask.update(key)),
  delete: pageEvent(`[Test Records] Delete ${key}`, ask.delete(key)),
}));

/** What the server makes, or somebody above the facility, or what needs more than a copy of another one. */
const onlyLoaded = new Set<EntityKey>([
  ...['medicationDestructions', 'medicationInventoryItemCounts', 'medicationOrders', 'prns'],
  ...[
    'medicationInventoryMovements',
    'acknowledgements',
    'notifications',
    'organizations',
    'pharmacyApiMessages',
    'proposedChanges',
  ],
  ...entityKeys.filter((key) => key.startsWith('library')),
] as EntityKey[]);
/** What has to differ from the record that is copied. */
const own: Partial<Record<EntityKey, object>> = {
  facilitySettings: { code: 'dashboard.general.test' }, // others belong to the operator
  facilityUsers: { email: 'new.colleague@example.org', userId: null },
  documentTemplates: { requirement: 'optional' }, // one that has documents stays
  // a prescription of its own
  medications: {
    batchId: null,
    givenElsewhere: undefined,
    changedBy: undefined,
    changedAt: undefined,
    heldBy: undefined,
    holdReason: undefined,
  },
  medicationInventoryItems: { dispensedAmount: undefined },
  // a dose has one log, and soon after midnight, the newest one belongs to a dose
  bloodPressureLogs: { medicationTaskId: null },
  medicationDestructionItems: { status: 'ready-for-destruction', medicationDestructionId: null },
};
const stamps = [
  'id',
  'orgId',
  'facilityId',
  'createdAt',
  'createdBy',
  'updatedAt',
  'updatedBy',
  'deletedAt',
  'deletedBy',
];

/** `undefined` for what clients change only along with other records, or not at all. */
const allowed = (reply: Promise<any>) =>
  reply.catch((error: Error) => {
    if (!/ by themselves$|^Only the operator /.test(error.message)) throw error;
  });

it('every type of record is loaded, made, changed and removed, here and at a colleague', async () => {
  const server = await startLocalServer();
  const email = 'admin@example.org';
  const { read, request } = await startApp(server.address, email);
  const other = await colleague(server.address, email);
  const held = (key: EntityKey) => read(entitySelectors(key).selectAll) as unknown as readonly Held[];
  const inOrder = (key: EntityKey) => {
    const { order } = entities[key];
    const places = order ? held(key).map((record) => order.placeOf(record)) : [];
    return places.every((place, at) => at === 0 || order!.compare(places[at - 1], place) <= 0);
  };

  for (const key of entityKeys) {
    if (key === 'files') continue; // come with their records only
    const { load, create, update, delete: remove } = events[key];
    const path = pathOf(key);
    for (const event of ['created', 'removed']) other.listen(`${path} ${event}`);
    await request(load);
    const { total } = await other.call('find', path);
    expect.soft([held(key).length, inOrder(key)], `${key} loaded`).toEqual([total, true]);
    if (onlyLoaded.has(key) || key === 'facilities') continue;

    const copied = Object.entries(held(key)[0] ?? {}).filter(([field]) => !stamps.includes(field));
    // a resident has each diet once
    const diets = held('diets').filter(({ id }) => !held('residentDiets').some(({ dietId }) => dietId === id));
    const record = {
      ...Object.fromEntries(copied),
      ...own[key],
      ...(key === 'residentDiets' && { dietId: diets[0]!.id }),
    };
    const made = await allowed(request(create, { [singular(key)]: record })).catch(({ message }: Error) => {
      throw new Error(`${key}: ${message}${total ? '' : '. It needs demo data, which is copied here.'}`);
    });
    const isNew = held(key).length > total;
    const id = made?.id ?? held(key)[0]?.id;
    if (!id) continue;
    expect.soft([held(key).some((record) => record.id === id), inOrder(key)], `${key} made`).toEqual([true, true]);

    // resident log types are switched on and off, never changed
    if (key !== 'residentLogTypes') await allowed(request(update, { id, changes: {} }));
    if (!(await allowed(request(remove, { id })))) continue;
    await expect.poll(() => other.heard).toContain(`${path} removed ${id}`);
    expect.soft(other.heard.includes(`${path} created ${id}`), `${key} made, at the colleague`).toBe(isNew);
    expect
      .soft(
        held(key).map((record) => record.id),
        `${key} removed`,
      )
      .not.toContain(id);
  }
  other.leave();
  TestBed.resetTestingModule();
}, 90_000);
