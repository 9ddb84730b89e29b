import { createHash } from 'node:crypto';
import { DateTime } from 'luxon';
import type { PhoneDetails } from '../../src/data/entities/records.ts';
import { serverIn } from '../records/access.ts';
import type { Call, Event } from '../records/call.ts';
import { keepFile } from '../records/files.ts';
import type { CheckedBody, Fields } from '../records/query-types.ts';
import type { Key } from '../records/record-types.ts';

/** The app's configuration names the organisation and the first facility: its built-in features are for them. */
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

/** What a file in `demo/` exports, if it furnishes something. */
export interface Furniture {
  /** The files whose records this one refers to. */
  after?: readonly string[];
  default: (house: House) => void;
}

/** The same name gives the same id in every new database, so that links and tests stay valid. */
export function fixedId(name: string) {
  const hex = createHash('sha256').update(name).digest('hex');
  return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-4${hex.slice(13, 16)}-a${hex.slice(17, 20)}-${hex.slice(20, 32)}`;
}

/** Nobody is there yet to hear of half a million new records. */
class Nowhere extends Map<string, Event> {
  override set() {
    return this;
  }
}

/** One facility while it is being furnished: names become ids, days and times of its own zone become instants. */
export class House {
  readonly place: Place;
  /** Creates, patches and reads as the administrator of this facility, with every right. */
  readonly call: Call;
  /** The first facility shows everything, the second is there to change to. */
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

  /** Creates a record that others refer to by its name. */
  add<Type extends Key, const Body extends object>(key: Type, name: string, fields: Body & CheckedBody<Type, Body>) {
    return this.call.create(key, { id: this.idOf(name), ...fields } as Fields).id;
  }

  /** `at(-1, '08:30')`: yesterday at half past eight */
  at(days: number, time = '00:00') {
    const [hour, minute] = time.split(':').map(Number);
    return this.today.plus({ days }).set({ hour, minute }).toUTC().toISO()!;
  }

  /** The same, but never still to come: before half past eight, `ago(0, '08:30')` was yesterday. */
  ago(days: number, time: string) {
    const at = this.at(-days, time);
    return at <= new Date().toISOString() ? at : this.at(-days - 1, time);
  }

  /** A calendar date travels as the first moment of its day. */
  date(day: string) {
    return DateTime.fromISO(day, { zone: this.place.zone }).toUTC().toISO()!;
  }

  /** A number that rings nowhere: 555-01xx is kept free for stories. */
  phone(label: string, type: PhoneDetails['type'], isPrimary = true): PhoneDetails {
    return { number: `21355501${String(this.phones++ % 100).padStart(2, '0')}`, label, type, isPrimary };
  }

  picture(svg: string) {
    return keepFile(this.call, Buffer.from(svg), 'portrait.svg', 'image/svg+xml').id;
  }
}

export const cycle = <const T>(list: readonly T[], index: number) => list[index % list.length]!;
