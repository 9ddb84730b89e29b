import { DateTime } from 'luxon';
import type { Call } from '../../records/call.ts';
import { keepFile } from '../../records/files.ts';
import { listsOf } from '../../records/parts.ts';
import type { Key, Records } from '../../records/record-types.ts';
import { only, unstamped, without, type Entry, type Fields } from '../../records/relations.ts';

/** Days that are stored as their start in the facility. In another time zone this is another instant. */
const dates = /^(dateReturned|fillDate|expireDate|startDate|endDate|until|ownUntil)$/;
const isId = /^[\da-f]{8}-([\da-f]{4}-){3}[\da-f]{12}$/;

/** Copies records from one facility to another, with what they refer to. */
export class Relocation {
  readonly here: Call;
  readonly there: Call;
  /** When the resident moves. */
  readonly movedAt: string;
  private readonly zones: [DateTime['zone'], DateTime['zone']];
  /** Ids in the old facility, with their counterparts in the new one. */
  private readonly ids = new Map<string, string | null>();

  constructor(here: Call, there: Call, movedAt: string) {
    this.here = here;
    this.there = there;
    this.movedAt = movedAt;
    this.zones = [here.now().zone, there.now().zone];
  }

  copy<Type extends Key>(key: Type, entry: { id: string }, changes: Fields = {}, there = this.there): Records[Type] {
    const copied = there.create(key, { ...this.fields(entry), ...changes });
    this.ids.set(entry.id, copied.id);
    return copied;
  }

  /** Copies all records of a type that belong to the resident, with the lists in them. */
  copyAll(key: Key, residentId: string) {
    const lists = Object.entries(listsOf(key));
    const $eager = Object.fromEntries(lists.map(([, relation]) => [relation, true]));
    // staff don't come along, and rules must not enter whoever moves the resident in their place
    const { author: createdBy, session } = this.there;
    const unsigned = this.there.as({ ...session, facilityUserId: null });
    for (const stored of this.here.list(key, { residentId, $eager } as Fields) as Entry[]) {
      const parts = lists.map(([name, relation]) => [name, stored[relation].map((part: Entry) => this.fields(part))]);
      const entry = without(stored, Object.keys($eager));
      this.copy(key, entry, { ...Object.fromEntries(parts), createdBy }, unsigned);
    }
  }

  /** The fields of a copy, which refers to what the new facility has. */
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

  /** Brings pharmacies, doctors, diets and files along. Staff, rooms and orders stay. */
  private idOf(name: string, id: string) {
    if (!this.ids.has(id)) this.ids.set(id, this.bring(name, id));
    return this.ids.get(id)!;
  }

  private bring(name: string, id: string): string | null {
    if (name === 'seriesId') return id; // no record has it: it only says which schedules belong together
    if (name === 'pharmacyId' || name === 'preferredPharmacyId')
      return this.known('pharmacies', id, ['name'], { isPrimary: false }, 'pharmacyPhones');
    if (name === 'medicalProfessionalId')
      return this.known('medicalProfessionals', id, ['firstName', 'lastName', 'npi'], {}, 'phones');
    if (name === 'dietId') return this.known('diets', id, ['name']);
    if (!/fileId$/i.test(name)) return null;
    const { path, contentType, neededRight } = this.here.get('files', id);
    const bytes = this.here.database.contents(id)!;
    return keepFile(this.there, bytes, path.split('/').at(-1)!, contentType, neededRight).id;
  }

  private known(key: Key, id: string, by: string[], changes: Fields = {}, phones?: string): string {
    const entry: Entry = this.here.get(key, id, phones ? { $eager: { [phones]: true } } : {});
    const twins: Entry[] = this.there.list(key, only(entry, by));
    // a pharmacy may have several branches there
    const twin = twins.find(({ address1 }) => address1 === entry.address1) ?? twins[0];
    if (twin) return twin.id;
    const { [phones ?? '']: numbers, ...own } = entry;
    const list = numbers && { phones: numbers.map(phoneOf) };
    return this.there.create(key, { ...this.fields(own as Entry), ...changes, ...list }).id;
  }
}

const phoneOf = (phone: Entry) => only(phone, ['number', 'label', 'type', 'isPrimary']);
