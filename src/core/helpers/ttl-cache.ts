/*
 * Holds values by key, each with its own expiry. `get` hides an expired entry but leaves it in the
 * map; the next `set` removes it.
 */
import { now } from '../time/clock';

/** A `Date`, a date-time or milliseconds. */
type Moment = { valueOf(): number };

/** Keeps values until they expire, for example signed file URLs. */
export class TtlCache<Value> {
  private readonly entries = new Map<string, { value: Value; expiresAt: Moment }>();

  get(key: string): Value | undefined {
    const entry = this.entries.get(key);
    return entry && !isOver(entry) ? entry.value : undefined;
  }

  set(key: string, value: Value, expiresAt: Moment) {
    // Without this, entries that nobody asks for again would pile up.
    this.forgetOver();
    this.entries.set(key, { value, expiresAt });
  }

  delete(key: string) {
    this.entries.delete(key);
  }

  clear() {
    this.entries.clear();
  }

  private forgetOver() {
    for (const [key, entry] of this.entries) if (isOver(entry)) this.entries.delete(key);
  }
}

/**
 * An entry still counts at the very millisecond of its expiry.
 */
const isOver = ({ expiresAt }: { expiresAt: Moment }) => expiresAt.valueOf() < now();
