import { v4 as uuid } from 'uuid';
import { singular } from '../entities/names';
import { toList } from '../entities/normaliser';
import type { Slices } from '../entities/query-test';
import { classOf } from '../server/service';
import type { PageEvent, Request } from './requests';

interface Lost {
  content: string;
  requestId: string;
  held: Slices;
}

/**
 * Gives each write the id of its request. If the response was lost, the user's next attempt has the same id, and the
 * server answers with the first result. A form has one id until it is saved, because its text may change before the user
 * tries again. For all others, the same content is another attempt until the screen shows what became of the first.
 */
export class Attempts {
  private readonly lost = new Map<string, Lost>();
  /** Ids of new records that came as replies: they are known not to be the lost ones. */
  private readonly answered = new Set<string>();

  /** `me` is the id by which records name the user as their author. */
  constructor(private readonly me: () => string | null | undefined) {}

  /** `lane` identifies the record, `held` is what the user sees. */
  begin(request: Request, event: PageEvent, { lane, content, held }: { lane: string; content: string; held: Slices }) {
    const own = event.params?.requestId;
    const isNew = request.verb === 'create' && !!recordIn(request, event);
    const name = own ?? (isNew ? content : lane);
    const earlier = this.lost.get(name);
    // what the store never shows, such as features that the operator turns on, can't be judged here
    const isSame = () =>
      earlier?.content === content && !request.detached && !this.hasArrived(request, event, earlier.held, held);
    const isRepeated = !!earlier && (!!own || isSame());
    if (!isRepeated) this.lost.delete(name);
    const requestId = own ?? (isRepeated ? earlier.requestId : uuid());

    return {
      requestId,
      /** Whether an earlier attempt may have been saved. */
      isRepeated,
      ended: ({ reply, error }: { reply?: unknown; error?: unknown }) => {
        const reason = classOf(error);
        if (isNew) for (const { id } of toList(reply)) this.answered.add(id);
        if (reason === 'timeout') this.lost.set(name, { content, requestId, held });
        // any other failure says nothing about the earlier attempts
        else if (!error || reason === 'conflict') this.lost.delete(name);
      },
    };
  }

  /** Whether the user has seen what became of the write. Then they know, and mean another one. */
  private hasArrived(request: Request, event: PageEvent, before: Slices, now: Slices) {
    const { entity, verb } = request;
    const [earlier = {}, current = {}] = [before, now].map((slices) => slices[entity]?.entities);
    if (verb === 'create') {
      const sent = toList(recordIn(request, event));
      return Object.values(current).some(
        (record) =>
          record &&
          !(record.id in earlier) &&
          !this.answered.has(record.id) &&
          (record as { createdBy?: string }).createdBy === this.me() &&
          sent.some((one) => isAboutSame(one, record)),
      );
    }
    const ids = event.id ? [event.id] : toList(event.changes).flatMap(({ id }) => id ?? []);
    return ids.length ? ids.some((id) => earlier[id] !== current[id]) : earlier !== current;
  }
}

const recordIn = ({ entity }: Request, event: PageEvent) =>
  (event[singular(entity)] ?? event[entity]) as object | undefined;

/** A new record may have been corrected since, but it stays with its resident, its announcement and the like. */
const isAboutSame = (sent: object, record: object) =>
  Object.entries(sent).every(
    ([name, value]) => !name.endsWith('Id') || (record as typeof sent)[name as never] === value,
  );
