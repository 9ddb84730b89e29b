/**
 * What is due of one prescription, said as simply as possible and without any code of the server: the random run of
 * `prescriptions.test.ts` compares both. Times are hours since the first midnight.
 */
export interface ModelVersion {
  start: number;
  /** Hours of the day. `null` if it is taken as needed. */
  times: number[] | null;
  /** Every how many days, counted from the first one. */
  every?: number;
  amount: number;
  endsAt: number;
  /** Shared by all versions until the medication ends. */
  hold: { from: number; till: number };
}
export const noHold = () => ({ from: Infinity, till: Infinity });
interface Recorded {
  state: 'prepared' | 'given' | 'omitted';
  version: ModelVersion;
}

const dayOf = (hour: number) => Math.floor(hour / 24);
const timesOn = (day: number, { start, times, every = 1 }: ModelVersion) =>
  day >= dayOf(start) && (day - dayOf(start)) % every === 0 ? (times ?? []) : [];

export class PrescriptionModel {
  now = 0;
  versions: ModelVersion[] = [];
  away: { from: number; till: number }[] = [];
  recorded = new Map<number, Recorded>();

  get newest() {
    return this.versions.at(-1)!;
  }

  /** The newest version that has begun. The first one applies from the beginning. */
  inForce(hour: number) {
    return this.versions.findLast(({ start }, at) => !at || start <= hour)!;
  }

  /** The hour at which another version wants the dose of this hour: the closest times of both belong together. */
  private moved(hour: number, from: ModelVersion, to: ModelVersion) {
    const day = dayOf(hour) * 24;
    let old = timesOn(dayOf(hour), from);
    let next = timesOn(dayOf(hour), to);
    while (old.length && next.length) {
      let best = [old[0]!, next[0]!] as const;
      for (const one of old)
        for (const other of next) if (Math.abs(one - other) < Math.abs(best[0] - best[1])) best = [one, other];
      if (day + best[0] === hour) return day + best[1];
      old = old.filter((one) => one !== best[0]);
      next = next.filter((one) => one !== best[1]);
    }
    return undefined;
  }

  /** Whether another version has taken over a dose, and is in force at the hour that it wants it. */
  private isMovedTo(version: ModelVersion, hour: number, own: ModelVersion) {
    const isOlder = this.versions.indexOf(version) < this.versions.indexOf(own);
    if (version === own || (isOlder && this.inForce(hour) === own)) return undefined;
    const there = this.moved(hour, own, version);
    return there !== undefined && this.inForce(there) === version ? there : undefined;
  }

  private isDue(hour: number) {
    const version = this.inForce(hour);
    const isPlanned =
      timesOn(dayOf(hour), version).includes(hour % 24) && hour >= version.start && hour < version.endsAt;
    if (!isPlanned || this.away.some(({ from, till }) => from < hour && hour < till)) return false;
    if (this.versions.some((other) => this.isMovedTo(other, hour, version) !== undefined)) return false;
    return ![...this.recorded].some(
      ([given, { state, version: own }]) => state === 'given' && this.isMovedTo(version, given, own) === hour,
    );
  }

  /** Every dose until an hour, such as "32 10 open": 8:00 AM on the second day, 10 mg. */
  doses(until: number) {
    const lines: string[] = [];
    for (let hour = 0; hour < until; hour++) {
      const known = this.recorded.get(hour);
      if (known) lines.push(`${hour} ${known.version.amount} ${known.state}`);
      else if (this.isDue(hour)) lines.push(`${hour} ${this.inForce(hour).amount} open`);
    }
    return lines;
  }

  /** Whether a dose can be given now, or could have been at an earlier hour. What was prepared may have changed since. */
  mayGive(hour: number, givenAt?: number) {
    const own = this.recorded.get(hour)?.version ?? this.inForce(hour);
    const { endsAt, hold } = own;
    if (own !== this.inForce(hour) || this.versions.some((one) => this.isMovedTo(one, hour, own) !== undefined))
      return false;
    return (givenAt === undefined ? [this.now, hour] : [givenAt]).every(
      (one) => (one < hold.from || one >= hold.till) && one < endsAt,
    );
  }

  /** The end of a hold: what was due in it is withheld. */
  release(at: number) {
    const { hold } = this.newest;
    for (const line of this.doses(at)) {
      const [hour, , state] = line.split(' ');
      const version = this.recorded.get(Number(hour))?.version ?? this.inForce(Number(hour));
      if ((state === 'open' || state === 'prepared') && Number(hour) >= hold.from)
        this.recorded.set(Number(hour), { state: 'omitted', version });
    }
    Object.assign(hold, noHold());
  }
}
