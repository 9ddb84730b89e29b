import { Signal } from '@angular/core';
import { mapWithConcurrency } from '../../core/helpers/map-with-concurrency';
import type { TableEntity } from '../entities/records';

/** One page of a list. */
export interface Page<T> {
  total: number;
  limit: number;
  skip: number;
  data: T[];
}

/** Conditions on fields, and options for the server: nest relations, run actions, sort. */
export interface Query {
  $limit?: number;
  $skip?: number;
  $eager?: object | string;
  $modifyEager?: object;
  $joinRelation?: object | string;
  $sort?: Record<string, 1 | -1>;
  $select?: string[];
  $actions?: object[];
  /** What the changed fields were when the form took them over: the server merges with them. */
  $was?: object;
  /** What the user has confirmed: see `reasonsToAsk`. */
  $confirmed?: readonly string[];
  /** When the form was opened. The server asks about what colleagues have recorded since. */
  $openedAt?: string;
  $paginate?: boolean;
  [field: string]: unknown;
}

export interface CallParams {
  query?: Query;
  /** The type of the page event that caused the call, for the server's log and for support. */
  userAction?: string;
  /** The same for each attempt to create a record: the server then saves it only once. */
  requestId?: string;
  /** Cancels the call. If the server was faster, it succeeds nevertheless. */
  signal?: AbortSignal;
}

/** One service of the server. An `id` of null means every record that the query selects. */
export interface Service {
  find(params?: CallParams): Promise<unknown>;
  get(id: string | null, params?: CallParams): Promise<unknown>;
  create(data: unknown, params?: CallParams): Promise<unknown>;
  patch(id: string | null, changes: unknown, params?: CallParams): Promise<unknown>;
  remove(id: string | null, params?: CallParams): Promise<unknown>;
  on(event: string, listener: (message: unknown) => void): void;
}

/** The services of the server. Tests replace them. */
export abstract class ServiceClient {
  /** Counts restored connections. What was loaded before may be out of date. */
  abstract readonly reconnects: Signal<number>;
  /** Why the server has ended the session: until the next one, it refuses everything. */
  abstract readonly sessionEnded: Signal<string>;
  abstract service(path: string): Service;
}

/** How a call failed. `className` decides what the app does about it. */
export interface ServerError {
  name?: string;
  message: string;
  className: string;
  code: number;
  data?: Record<string, unknown>;
}

export const classOf = (error: unknown) => (error as Partial<ServerError> | null | undefined)?.className;

/** The current records, if the server refused a change because a colleague was faster. */
export const outdatedBy = (error: unknown) =>
  ((error as Partial<ServerError> | undefined)?.data?.['outdated'] ?? []) as TableEntity[];

/** What the server wants its user to confirm before it saves. It expects these texts in `$confirmed`, word for word. */
export const reasonsToAsk = (error: unknown) =>
  (error as Partial<ServerError> | undefined)?.data?.['reasons'] as readonly string[] | undefined;

const holds = (reply: unknown, ...names: string[]) =>
  !!reply && typeof reply === 'object' && !Array.isArray(reply) && names.every((name) => name in reply);

export const isPage = (reply: unknown): reply is Page<TableEntity> => holds(reply, 'total', 'limit', 'skip', 'data');

/** Whether an event contains several records, which were written at once. */
export const isBulk = (reply: unknown): reply is { bulkRecords: TableEntity[] } => holds(reply, 'bulkRecords');

/** More pages at once would only share the line, and none would come in time. */
const PAGES_AT_ONCE = 4;
const ATTEMPTS = 3;

/**
 * Loads a list to its last page and returns all of it as one. If a colleague removes a record meanwhile, all later ones
 * move up, and the next page would begin too late. So each page begins with records of the one before it. If it doesn't,
 * some are missing in between, and the list is loaded again.
 */
export async function findAll(service: Service, params: CallParams): Promise<unknown> {
  for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
    const first = await service.find(params);
    if (!isPage(first) || !first.limit) return first;
    const pages = await followPages(service, params, first);
    if (!pages) continue;
    const records = new Map(pages.flatMap(({ data }) => data).map((record) => [record.id, record]));
    // callers that want more continue after the last page
    return { ...pages.at(-1), data: [...records.values()] };
  }
  throw new Error('This list kept changing while it was loaded. Try again.');
}

/** `undefined` if records are missing between two pages. */
async function followPages(service: Service, params: CallParams, first: Page<TableEntity>) {
  const { limit } = first;
  const overlap = Math.min(10, Math.floor(limit / 10));
  const pages = [first];
  // once, unless the list has grown meanwhile
  for (let last = first; last.skip + limit < last.total; last = pages.at(-1)!) {
    const starts: number[] = [];
    for (let start = last.skip + limit - overlap; start + overlap < last.total; start += limit - overlap)
      starts.push(start);
    const next = await mapWithConcurrency(
      starts,
      ($skip) => service.find({ ...params, query: { ...params.query, $skip, $limit: limit } }),
      { concurrency: PAGES_AT_ONCE },
    );
    for (const page of next as Page<TableEntity>[]) {
      const [begin] = page.data;
      const isJoined = begin && pages.at(-1)!.data.some(({ id }) => id === begin.id);
      if (overlap && !isJoined) return undefined;
      pages.push(page);
    }
  }
  return pages;
}
