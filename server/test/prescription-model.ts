import { isDeepStrictEqual } from 'node:util';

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
  /** What was prepared or given: the prescription may have been corrected since. */
  amount?: number;
}
/** When a version wants a dose. */
interface Step {
  hour: number;
  version: ModelVersion;
}
const isSame = (one: Step, other: Step) => one.hour === other.hour && one.version === other.version;

const dayOf = (hour: number) => Math.floor(hour / 24);
const timesOn = (day: number, { start, times, every = 1 }: ModelVersion) =>
  day >= dayOf(start) && (day - dayOf(start)) % every === 0 ? (times ?? []) : [];

const isListed = (hour: number, version: ModelVersion) =>
  hour >= version.start && timesOn(dayOf(hour), version).includes(hour % 24);

export class PrescriptionModel {
  now = 0;
  versions: ModelVersion[] = [];
  away: { from: number; till: number }[] = [];
  recorded = new Map<number, Recorded>();
  /** Doses that were given on another day, before theirs was corrected. */
  private readonly elsewhere: Step[] = [];

  get newest() {
    return this.versions.at(-1)!;
  }

  /** The newest version that has begun. The first one applies from the beginning. */
  inForce(hour: number) {
    return this.versions.findLast(({ start }, at) => !at || start <= hour)!;
  }

  /**
   * A mistake in a version is corrected. What was recorded at times that it doesn't have any more counts for the closest ones
   * of that day without a record: first what was prepared or given, and then what was omitted, for a time that has passed.
   */
  correct(wrong: ModelVersion, right: Pick<ModelVersion, 'start' | 'times' | 'every' | 'amount'>) {
    const open = () => this.doses(dayOf(this.now) * 24).flatMap((line) => (/open/.test(line) ? parseInt(line) : []));
    const known = open();
    // whoever only corrects the dose moves nothing
    const timesOf = ({ start, times, every = 1 }: typeof right) => [start, times, every];
    const isMoved = !isDeepStrictEqual(timesOf(wrong), timesOf(right));
    Object.assign(wrong, right);
    for (const day of new Set(isMoved ? [...this.recorded.keys()].map(dayOf) : []))
      for (const isOmitted of [false, true]) {
        const hours = timesOn(day, wrong).map((time) => day * 24 + time);
        const lost = [...this.recorded]
          .filter(
            ([hour, { version, state }]) =>
              version === wrong && (state === 'omitted') === isOmitted && dayOf(hour) === day,
          )
          .map(([hour]) => hour)
          .filter((hour) => !hours.includes(hour));
        const free = hours.filter((hour) => !this.recorded.has(hour) && (!isOmitted || hour <= this.now));
        for (const [from, to] of this.pairs(
          lost.sort((a, b) => a - b),
          free,
        )) {
          this.recorded.set(to, this.recorded.get(from)!);
          this.recorded.delete(from);
        }
      }
    // what was given on another day is not missed on the new one
    const given = [...this.recorded].flatMap(([hour, { state }]) => (state === 'given' ? hour : []));
    for (const hour of open().filter((one) => !known.includes(one))) {
      const version = this.inForce(hour);
      const last = Math.max(...given.filter((one) => one < hour));
      const days = dayOf(hour) - dayOf(last);
      if (days ? days < (version.every ?? 1) : version.times!.length < 2) this.elsewhere.push({ hour, version });
    }
  }

  /** The version in force and those that are planned: others can't be corrected. */
  get standing() {
    const { now, versions } = this;
    return versions.filter((one) => this.inForce(one === this.inForce(now) ? now : Math.max(now, one.start)) === one);
  }

  /** The closest hours of two lists belong together: 8 PM becomes 9 PM, and 8 AM stays. */
  private pairs(old: number[], next: number[]) {
    const found = new Map<number, number>();
    while (old.length && next.length) {
      let best = [old[0]!, next[0]!] as const;
      for (const one of old)
        for (const other of next) if (Math.abs(one - other) < Math.abs(best[0] - best[1])) best = [one, other];
      found.set(...best);
      old = old.filter((one) => one !== best[0]);
      next = next.filter((one) => one !== best[1]);
    }
    return found;
  }

  /**
   * The doses of a day, each with the hours that one version after another has given it. Every change finds the doses
   * where the last one has left them. `extra` was given, although its version doesn't name it any more.
   */
  private courses(day: number, versions = this.versions, extra?: Step) {
    const midnight = day * 24;
    const inForce = (hour: number) => versions.findLast(({ start }, at) => !at || start <= hour)!;
    const starts = versions.map(({ start }) => start).filter((start) => start > midnight && start < midnight + 24);
    const periods = [midnight, ...starts.sort((a, b) => a - b)]
      .map((from) => ({ from, version: inForce(from) }))
      .filter(({ version }, at, all) => version !== all[at - 1]?.version);
    const hoursOf = (version: ModelVersion) => timesOn(day, version).map((time) => midnight + time);
    const isDueIn = (hour: number, version: ModelVersion) => hour >= version.start && inForce(hour) === version;
    let courses: Step[][] = [];
    for (const [index, { from, version }] of periods.entries()) {
      const hours = hoursOf(version);
      const isLast = index === periods.length - 1;
      if (index && !isLast && !hours.some((hour) => isDueIn(hour, version))) continue;
      courses = courses.filter(([...steps]) => {
        const last = steps.at(-1)!;
        return (
          last.hour >= from || (last === extra ? inForce(last.hour) === last.version : isDueIn(last.hour, last.version))
        );
      });
      const next = this.pairs(
        courses.map((steps) => steps.at(-1)!.hour),
        hours,
      );
      courses = courses.flatMap((steps) => {
        const { hour } = steps.at(-1)!;
        const there = next.get(hour) ?? -1;
        if (there >= from && (hour >= from || isDueIn(there, version))) return [[...steps, { hour: there, version }]];
        return hour >= from ? [] : [steps];
      });
      const taken = [...next.values()];
      for (const hour of hours)
        if (hour >= from && hour >= version.start && !taken.includes(hour)) courses.push([{ hour, version }]);
      if (extra?.version === version && extra.hour >= from) courses.push([extra]);
    }
    return courses;
  }

  /** What has become of a dose that a version planned, or of the one that it was planned in place of. */
  private followed(hour: number, own: ModelVersion, extra?: Step) {
    const find = (all: Step[][], at: number, by: ModelVersion) =>
      all.find((steps) => steps.some((step) => step.hour === at && step.version === by));
    const known = this.versions.slice(0, this.versions.indexOf(own) + 1);
    const before = find(this.courses(dayOf(hour), known), hour, own) ?? [];
    for (const step of [{ hour, version: own }, ...before.toReversed()]) {
      const course = find(this.courses(dayOf(hour), this.versions, extra), step.hour, step.version);
      if (course) return course.at(-1)!;
    }
    return undefined;
  }

  /** What is due instead of a dose that was dropped. */
  private closest(hour: number, own: ModelVersion, taken: readonly Step[] = []) {
    const rank = (version: ModelVersion) => this.versions.indexOf(version);
    const isEarly = rank(own) > rank(this.inForce(hour));
    const goesOn = !isListed(hour, own) && !!this.followed(hour, own, { hour, version: own });
    const others = this.courses(dayOf(hour))
      .map((steps) => steps.at(-1)!)
      .filter(({ version }) =>
        rank(version) > rank(own) ? !goesOn : version !== own && (isEarly || !isListed(hour, own)),
      );
    const planned = timesOn(dayOf(hour), own).map((time) => dayOf(hour) * 24 + time);
    const free = others.filter((one) => !taken.some((other) => isSame(one, other)));
    const closestOf = (hours: number[], among: Step[]) => {
      const there = this.pairs(
        hours,
        among.map((one) => one.hour),
      ).get(hour);
      return among.find((one) => one.hour === there);
    };
    const usual = closestOf([...new Set([...planned, hour])], others);
    return !usual || free.includes(usual) ? usual : closestOf([hour], free);
  }

  /** What the given doses of a day stand for. No two of them stand for the same. */
  private settled(day: number) {
    const recorded = [...this.recorded].flatMap(([hour, { state, version }]) =>
      state === 'given' ? { hour, version } : [],
    );
    const given = [...recorded, ...this.elsewhere].filter(({ hour }) => dayOf(hour) === day);
    const found: Step[] = [];
    const due = this.courses(day).map((steps) => steps.at(-1)!);
    const became = (hour: number, version: ModelVersion) => {
      const own = { hour, version };
      const step = this.followed(hour, version, isListed(hour, version) ? undefined : own);
      return step && isSame(step, own) ? undefined : step;
    };
    let left = given.sort((one, other) => one.hour - other.hour);
    for (const way of [
      (hour: number) => due.find((step) => step.hour === hour),
      became,
      (hour: number, version: ModelVersion) => this.closest(hour, version, found),
      (hour: number, version: ModelVersion) => {
        if (!became(hour, version)) return undefined;
        const free = due.filter((one) => !found.some((other) => isSame(one, other)));
        return free.sort((one, other) => Math.abs(one.hour - hour) - Math.abs(other.hour - hour))[0];
      },
    ])
      left = left.filter(({ hour, version }) => {
        const step = way(hour, version);
        if (!step || found.some((other) => isSame(step, other))) return true;
        found.push(step);
        return false;
      });
    return found;
  }

  private isDue(hour: number) {
    const step = { hour, version: this.inForce(hour) };
    if (!this.courses(dayOf(hour)).some((steps) => isSame(steps.at(-1)!, step))) return false;
    if (hour >= step.version.endsAt || this.away.some(({ from, till }) => from < hour && hour < till)) return false;
    return !this.settled(dayOf(hour)).some((one) => isSame(one, step));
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

  /**
   * Whether a dose can be prepared or given now, or was at an earlier hour: by mistake also during a hold. What was prepared
   * may have changed since.
   */
  mayTake(state: 'prepared' | 'given', hour: number, givenAt?: number) {
    const known = this.recorded.get(hour);
    const own = known?.version ?? this.inForce(hour);
    if (known && known.amount !== own.amount) return false;
    const { endsAt, hold } = own;
    const due = this.followed(hour, own) ?? this.closest(hour, own);
    if (due?.hour !== hour || due.version !== own) return false;
    const isFact = state === 'given' && givenAt !== undefined && givenAt < this.now;
    return (givenAt === undefined ? [this.now, hour] : [givenAt]).every(
      (one) => (isFact || one < hold.from || one >= hold.till) && one < endsAt,
    );
  }

  /** What was due in a hold is withheld when it ends, or the medication. */
  withhold(until: number) {
    const { hold } = this.newest;
    for (const line of this.doses(until)) {
      const [hour, , state] = line.split(' ');
      const version = this.recorded.get(Number(hour))?.version ?? this.inForce(Number(hour));
      if ((state === 'open' || state === 'prepared') && Number(hour) >= hold.from)
        this.recorded.set(Number(hour), { state: 'omitted', version });
    }
  }

  release(at: number) {
    this.withhold(at);
    Object.assign(this.newest.hold, noHold());
  }
}
