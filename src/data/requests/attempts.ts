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
      earlier?.content === content && !request.detached && !hasArrived(request, event, earlier.held, held, this.me());
    const isRepeated = !!earlier && (!!own || isSame());
    if (!isRepeated) this.lost.delete(name);
    const requestId = own ?? (isRepeated ? earlier.requestId : uuid());

    return {
      requestId,
      /** Whether an earlier attempt may have been saved. */
      isRepeated,
      ended: (error?: unknown) => {
        const reason = classOf(error);
        if (reason === 'timeout') this.lost.set(name, { content, requestId, held });
        // any other failure says nothing about the earlier attempts
        else if (!error || reason === 'conflict') this.lost.delete(name);
      },
    };
  }
}

const recordIn = ({ entity }: Request, event: PageEvent) =>
  (event[singular(entity)] ?? event[entity]) as object | undefined;

/** Whether the user has seen what became of the write. Then they know, and mean another one. */
function hasArrived({ entity, verb }: Request, event: PageEvent, before: Slices, now: Slices, me?: string | null) {
  const [earlier = {}, current = {}] = [before, now].map((slices) => slices[entity]?.entities);
  // a new record may have been corrected since, so its content says nothing
  if (verb === 'create')
    return Object.values(current).some(
      (record) => record && !(record.id in earlier) && (record as { createdBy?: string }).createdBy === me,
    );
  const ids = event.id ? [event.id] : toList(event.changes).flatMap(({ id }) => id ?? []);
  return ids.length ? ids.some((id) => earlier[id] !== current[id]) : earlier !== current;
}
