import { BadRequest, Conflict } from '@feathersjs/errors';
import { DateTime } from 'luxon';
import { isEndedAt } from '../../src/core/doses/pauses.ts';
import { plannedDoses } from '../../src/core/doses/replaced.ts';
import { versionsInForce } from '../../src/core/doses/versions-in-force.ts';
import type { Resident } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { keepFile } from '../records/files.ts';
import { occurrences } from '../../src/core/time/occurrences.ts';
import { only, unstamped, without, type Entry, type Fields } from '../records/relations.ts';
import type { Found } from '../records/query-types.ts';
import type { Key, Records } from '../records/record-types.ts';
import { sessionOf } from '../session/login.ts';
import { checkRight } from '../session/rights.ts';
import { quantityLeft } from './medications/package-history.ts';
import { ahead, givenOf } from './medications/plan.ts';
import { clearAfter, momentOf, stopCarePlan } from './residents.ts';

/** Copied unchanged. Contacts, medications and the care plan have nested records and follow below. */
const facesheet = `allergies diagnoses medicalHistories medicalEvents residentInsurances residentDiets
  residentMedicalProfessionals behaviors`.split(/\s+/) as Key[];
/** Days that are stored as their start in the facility. In another time zone this is another instant. */
const dates = /^(dateReturned|fillDate|expireDate|startDate|endDate|until)$/;
const isId = /^[\da-f]{8}-([\da-f]{4}-){3}[\da-f]{12}$/;

/** Copies records from one facility to another, with what they refer to. */
class Relocation {
  private readonly here: Call;
  private readonly there: Call;
  private readonly zones: [DateTime['zone'], DateTime['zone']];
  /** Ids in the old facility, with their counterparts in the new one. */
  private readonly ids = new Map<string, string | null>();

  constructor(here: Call, there: Call) {
    this.here = here;
    this.there = there;
    this.zones = [here.now().zone, there.now().zone];
  }

  copy<Type extends Key>(key: Type, entry: { id: string }, changes: Fields = {}): Records[Type] {
    const copied = this.there.create(key, { ...this.fields(entry), ...changes });
    this.ids.set(entry.id, copied.id);
    return copied;
  }

  fields(entry: { id: string }): Fields {
    const moved = Object.entries(unstamped(entry)).map(([name, value]) => {
      if (typeof value === 'string' && isId.test(value)) return [name, this.idOf(name, value)];
      return [name, value && dates.test(name) ? this.sameDay(String(value)) : value];
    });
    return Object.fromEntries(moved);
  }

  sameDay(time: string) {
    const [from, to] = this.zones;
    return DateTime.fromISO(time, { zone: from }).setZone(to, { keepLocalTime: true }).toISO();
  }

  /** Brings pharmacies, doctors, diets and pictures along. Staff, rooms and orders stay. */
  private idOf(name: string, id: string) {
    if (!this.ids.has(id)) this.ids.set(id, this.bring(name, id));
    return this.ids.get(id)!;
  }

  private bring(name: string, id: string): string | null {
    if (name === 'pharmacyId' || name === 'preferredPharmacyId')
      return this.known('pharmacies', id, ['name'], { isPrimary: false }, 'pharmacyPhones');
    if (name === 'medicalProfessionalId')
      return this.known('medicalProfessionals', id, ['firstName', 'lastName', 'npi'], {}, 'phones');
    if (name === 'dietId') return this.known('diets', id, ['name']);
    if (name !== 'imageFileId' && name !== 'scriptImageFileId') return null;
    const { path, contentType } = this.here.get('files', id);
    return keepFile(this.there, this.here.database.contents(id)!, path.split('/').at(-1)!, contentType).id;
  }

  private known(key: Key, id: string, by: string[], changes: Fields = {}, phones?: string): string {
    const entry: Entry = this.here.get(key, id, phones ? { $eager: { [phones]: true } } : {});
    const [twin] = this.there.list(key, only(entry, by));
    if (twin) return twin.id;
    const { [phones ?? '']: numbers, ...own } = entry;
    const list = numbers && { phones: numbers.map(phoneOf) };
    return this.there.create(key, { ...this.fields(own as Entry), ...changes, ...list }).id;
  }
}

const phoneOf = (phone: Entry) => only(phone, ['number', 'label', 'type', 'isPrimary']);

/** Continues schedules from the day of the move, in the same rhythm. */
function schedulesFrom(call: Call, relocation: Relocation, schedules: Entry[], movedAt: string) {
  const moved = DateTime.fromISO(movedAt, { zone: call.now().zone });
  return schedules.flatMap((schedule) => {
    if (schedule.until && schedule.until <= movedAt) return [];
    const fields = without(relocation.fields(schedule), ['carePlanItemId', 'medicationId']);
    if (schedule.dtstart > movedAt) return [{ ...fields, dtstart: relocation.sameDay(schedule.dtstart) }];
    const [next] = occurrences(schedule, moved, moved.plus({ years: 1 })).sort();
    const day = next && DateTime.fromISO(next, { zone: moved.zone }).startOf('day');
    const dtstart = relocation.sameDay((day && day > moved ? day : moved).toISO()!);
    return [{ ...fields, dtstart }];
  });
}

const withAmounts = { $eager: { medicationTaskAmounts: true, prnAmounts: true } } as const;
const withSchedules = { $eager: { schedules: { $modify: 'active' } } } as const;
type Prescribed = Found<'medications', typeof withSchedules>;
type Package = Found<'medicationInventoryItems', typeof withAmounts>;

/** Remaining amount of a package. The doses given from it are not copied. */
function left(call: Call, item: Package) {
  const { amount, amountTypeId, medicationTaskAmounts, prnAmounts } = item;
  if (amountTypeId === 'qty' && Number(amount)) return String(Math.max(0, quantityLeft(call, item)));
  const given = [...medicationTaskAmounts, ...prnAmounts]
    .map((one) => Number(one.amount) / (one.amountTypeId === amountTypeId ? 1 : Number(one.strength)))
    .filter(Number.isFinite);
  const rest = given.reduce((sum, one) => sum - one, Number(amount));
  return Number.isNaN(rest) ? amount : String(Math.max(0, Number(rest.toFixed(4))));
}

/**
 * The doses from the day of the move on that the versions of a prescription want, but that aren't due any more: they were
 * given ahead of their hour, or before a change that moved them to a later one.
 */
function settled(call: Call, versions: Prescribed[], movedAt: string) {
  const day = DateTime.fromISO(movedAt, { zone: call.now().zone }).startOf('day');
  const until = day.plus(ahead);
  const $in = versions.map(({ id }) => id);
  const of = { scheduledFor: { $gte: day.toISO() }, medicationId: { $in } };
  const tasks = [...call.list('medicationTasks', of), ...call.list('dosesElsewhere', of)];
  const due = plannedDoses(versions, day, until, givenOf(versions, tasks));
  const isDue = new Set(due.map(({ schedule, scheduledFor }) => `${schedule.id} ${scheduledFor}`));
  return plannedDoses(versions, day, until).filter(
    ({ schedule, scheduledFor }) => !isDue.has(`${schedule.id} ${scheduledFor}`),
  );
}

function move(call: Call, resident: Resident, toFacilityId: string, movedAt: string) {
  const { session } = call;
  if (toFacilityId === session.facilityId) throw new BadRequest('This resident already lives at this facility');
  if (movedAt > new Date().toISOString()) throw new BadRequest("Date can't be in the future");
  if (resident.statusId !== 'active') throw new Conflict('This resident has already left');
  const there = call.as(sessionOf(call, session.userId!, toFacilityId));
  checkRight(there.session, 'create', 'residents');

  const here = call.as({ ...session, isServer: true }); // copies fields that the user can't see as well
  const relocation = new Relocation(here, there);
  const residentId = resident.id;
  clearAfter(call, residentId, movedAt);

  // like a birthday, the same day in every time zone
  const dayOfMove = DateTime.fromISO(movedAt, { zone: there.now().zone }).startOf('day');
  const admissionDate = dayOfMove.setZone('utc', { keepLocalTime: true }).toISO();
  const { id } = relocation.copy('residents', here.get('residents', residentId), { admissionDate });
  const wanted = here.list('residentLogTypes', { residentId }).map(({ logTypeId }) => logTypeId);
  for (const type of there.list('residentLogTypes', { residentId: id, logTypeId: { $nin: wanted } }))
    there.remove('residentLogTypes', type.id);
  for (const key of facesheet) for (const entry of here.list(key, { residentId })) relocation.copy(key, entry);
  for (const { phones, ...contact } of here.list('residentContacts', { residentId, $eager: { phones: true } }))
    relocation.copy('residentContacts', contact, { phones: phones.map(phoneOf) });

  const prescribed = here.list('medications', { residentId, ...withSchedules });
  for (const [medicationBatchId, versions] of Map.groupBy(prescribed, (one) => one.batchId)) {
    // a change may be planned: until then, the version before it goes on
    const goOn = versionsInForce(versions, Date.parse(movedAt)).filter(({ version }) => !isEndedAt(version, movedAt));
    if (!goOn.length) continue;
    const batchId = crypto.randomUUID();
    const given = settled(here, versions, movedAt);
    let parentId: string | null = null;
    for (const [index, { version: stored }] of goOn.entries()) {
      const { schedules, ...medication } = stored;
      const own: Fields = { batchId, version: index + 1, active: true, parentId, needsOrdering: false };
      own.schedules = schedulesFrom(call, relocation, schedules, movedAt);
      parentId = relocation.copy('medications', medication, own).id;
      for (const { scheduledFor } of given.filter(({ version }) => version === stored))
        there.asServer().create('dosesElsewhere', {
          ...{ medicationId: parentId, medicationBatchId: batchId },
          scheduledFor: DateTime.fromISO(relocation.sameDay(scheduledFor)!).toUTC().toISO()!,
        });
    }
    const medicationId = parentId;
    const packages = { medicationBatchId, emptyOn: null, ...withAmounts };
    for (const item of here.list('medicationInventoryItems', packages)) {
      const of = { medicationId, medicationBatchId: batchId, amount: left(here, item) };
      relocation.copy('medicationInventoryItems', without(item, Object.keys(withAmounts.$eager)), of);
    }
  }
  const plan = { residentId, isActive: true, $eager: { carePlanItemSchedules: { $modify: 'active' } } };
  for (const { carePlanItemSchedules, ...item } of here.list('carePlanItems', plan))
    relocation.copy('carePlanItems', item, {
      schedules: schedulesFrom(call, relocation, carePlanItemSchedules, movedAt),
    });

  call.patch('residents', residentId, { statusId: 'discharged', dischargedAt: movedAt });
  stopCarePlan(call, residentId);
}

export default {
  records: {
    residents: {
      actions: {
        moveResident: (call, resident, { toFacilityId, movedAt }: { toFacilityId: string; movedAt: string }) =>
          move(call, resident, toFacilityId, momentOf(movedAt)),
      },
    },
  },
} satisfies Area;
