import { isRead, PageEvent, Request } from './requests';

/** Requests that affect each other: reads of one page event, or writes to one record. */
interface Lane {
  /** Identifies the latest request. */
  latest: object;
  /** What it sends. The same again, while it is unfinished, is a double tap. */
  content: string;
  /** Resolves when the latest request has been sent. Only then the next write to the record is sent. */
  sent: Promise<unknown>;
}

/** The order of unfinished requests. */
export class Lanes {
  private lanes = new Map<string, Lane>();

  /** Replies to earlier requests don't count any more. */
  forgetAll() {
    this.lanes = new Map();
  }

  /** Returns `undefined` for a double tap. */
  enter(request: Request, event: PageEvent) {
    const { lanes } = this;
    const reads = isRead(request);
    const name = laneOf(request, event, reads);
    const content = reads ? '' : contentOf(event);
    const before = lanes.get(name);
    if (!reads && before?.content === content) return undefined;

    const latest = {};
    let isSent = () => undefined as void;
    lanes.set(name, { latest, content, sent: new Promise<void>((resolve) => (isSent = resolve)) });
    const isLatest = () => this.lanes.get(name)?.latest === latest;
    /** False as soon as the user works in another facility, or nobody is signed in. */
    const isHere = () => this.lanes === lanes;
    return {
      name,
      content,
      isHere,
      /** Of reads, only the newest counts. */
      isWanted: () => (reads ? isLatest() : isHere()),
      /** Resolves when the earlier write to the record has been sent. */
      before: reads ? undefined : before?.sent,
      /** Lets the next write to the record go. */
      isSent: () => isSent(),
      end() {
        isSent();
        if (isLatest()) lanes.delete(name);
      },
    };
  }
}

function laneOf({ entity, verb, keepAllReplies }: Request, event: PageEvent, reads: boolean) {
  const read = `${event.type} ${event.params?.reader ?? ''}`;
  if (keepAllReplies) return `${read} ${contentOf(event)}`;
  if (reads) return verb === 'fetch' ? `${read} ${event.id}` : read;
  return `${entity} ${event.id ?? event.type}`;
}

/** The content of an event as text. Callbacks in `params` don't count. */
export function contentOf(event: PageEvent) {
  return JSON.stringify({ ...event, params: event.params?.query }, (_, value) =>
    value instanceof File ? [value.name, value.size, value.lastModified] : value,
  );
}
