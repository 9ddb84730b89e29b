import { createHash } from 'node:crypto';
import { DateTime } from 'luxon';
import type { PhoneDetails } from '../../src/data/entities/records.ts';
import { serverIn } from '../records/access.ts';
import type { Call, Event } from '../records/call.ts';
import { keepFile } from '../records/files.ts';
import type { CheckedBody, Fields } from '../records/query-types.ts';
import type { Key } from '../records/record-types.ts';

/** The app's configuration refers to the organization and the main facility by these ids. */
export const ids = {
  organization: '5b0f7c1e-3d52-4a86-9c0e-1f2a6b7d8e01',
  A: '5b0f7c1e-3d52-4a86-9c0e-1f2a6b7d8e02',
  B: '5b0f7c1e-3d52-4a86-9c0e-1f2a6b7d8e03',
};

export interface Place {
  id: string;
  name: string;
  zone: string;
  address: Fields;
  point: { latitude: number; longitude: number };
  rooms: number[];
  residents: number;
  accounts: readonly string[];
}

/** Exports of a file in `demo/` that creates records. */
export interface DemoFile {
  /** Files that have to run before, because this one refers to their records. */
  after?: readonly string[];
  default: (facility: DemoFacility) => void;
}

/** An id that is the same in every new database, so that links and tests stay valid. */
export function fixedId(name: string) {
  const hex = createHash('sha256').update(name).digest('hex');
  return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-4${hex.slice(13, 16)}-a${hex.slice(17, 20)}-${hex.slice(20, 32)}`;
}

/** Drops events: there are no clients yet, and the large facility has half a million records. */
class Nowhere extends Map<string, Event> {
  override set() {
    return this;
  }
}

/** A facility while its demo data is created, with helpers for ids, dates and times. */
export class DemoFacility {
  readonly place: Place;
  /** Works as the administrator of this facility, with all permissions. */
  readonly call: Call;
  /** The main facility has data for every screen, the second one is for switching. */
  readonly isMain: boolean;
  private readonly today: DateTime;
  private phones = 0;

  constructor(call: Call, place: Place) {
    this.place = place;
    this.isMain = place.id === ids.A;
    this.today = DateTime.now().setZone(place.zone).startOf('day');
    this.call = call.as(serverIn(ids.organization, place.id, this.idOf('staff admin')), new Nowhere());
  }

  idOf(name: string) {
    return fixedId(`${this.place.id} ${name}`);
  }

  /** Creates a record with a name, so that other files can refer to it with `idOf(name)`. */
  add<Type extends Key, const Body extends object>(key: Type, name: string, fields: Body & CheckedBody<Type, Body>) {
    return this.call.create(key, { id: this.idOf(name), ...fields } as Fields).id;
  }

  /** `at(-1, '08:30')` is yesterday at 8:30 AM in the facility. */
  at(days: number, time = '00:00') {
    const [hour, minute] = time.split(':').map(Number);
    return this.today.plus({ days }).set({ hour, minute }).toUTC().toISO()!;
  }

  /** A time that has passed in any case: before 8:30 AM, `ago(0, '08:30')` is yesterday. */
  ago(days: number, time: string) {
    const at = this.at(-days, time);
    return at <= new Date().toISOString() ? at : this.at(-days - 1, time);
  }

  /** A calendar date, as the start of that day. */
  date(day: string) {
    return DateTime.fromISO(day, { zone: this.place.zone }).toUTC().toISO()!;
  }

  /** Numbers from 555-0100 to 555-0199 are reserved for fiction. */
  phone(label: string, type: PhoneDetails['type'], isPrimary = true): PhoneDetails {
    return { number: `21355501${String(this.phones++ % 100).padStart(2, '0')}`, label, type, isPrimary };
  }

  picture(svg: string) {
    return keepFile(this.call, Buffer.from(svg), 'portrait.svg', 'image/svg+xml').id;
  }
}

export const cycle = <const T>(list: readonly T[], index: number) => list[index % list.length]!;
