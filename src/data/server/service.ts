import { Signal } from '@angular/core';
import type { TableEntity } from '../entities/records';

/** A list of which the server sends a page at a time. */
export interface Page<T> {
  total: number;
  limit: number;
  skip: number;
  data: T[];
}

/** Conditions on fields, and what the server is to do with them: nest relations, run actions, sort. */
export interface Query {
  $limit?: number;
  $skip?: number;
  $eager?: object | string;
  $modifyEager?: object;
  $joinRelation?: object | string;
  $sort?: Record<string, 1 | -1>;
  $select?: string[];
  $actions?: object[];
  $paginate?: boolean;
  [field: string]: unknown;
}

export interface CallParams {
  query?: Query;
  /** The type of the page event behind the call. It travels along, for the server's log and for support. */
  userAction?: string;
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

/** The way to the server, as requests and tests see it. */
export abstract class ServiceClient {
  /** Grows when a lost connection is back and signed in: what was loaded before may be out of date. */
  abstract readonly reconnects: Signal<number>;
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

const holds = (reply: unknown, ...names: string[]) =>
  !!reply && typeof reply === 'object' && !Array.isArray(reply) && names.every((name) => name in reply);

export const isPage = (reply: unknown): reply is Page<TableEntity> => holds(reply, 'total', 'limit', 'skip', 'data');

/** Many records that were written at once come in one envelope. */
export const isBulk = (reply: unknown): reply is { bulkRecords: TableEntity[] } => holds(reply, 'bulkRecords');

/** Follows a list to its last page and answers all of it as one. */
export async function findAll(service: Service, params: CallParams): Promise<unknown> {
  const first = await service.find(params);
  if (!isPage(first) || !first.limit) return first;
  const starts: number[] = [];
  for (let next = first.skip + first.limit; next < first.total; next += first.limit) starts.push(next);
  const rest = starts.map(($skip) =>
    service.find({ ...params, query: { ...params.query, $skip, $limit: first.limit } }),
  );
  const pages = [first, ...((await Promise.all(rest)) as Page<TableEntity>[])];
  // who wants more goes on after the last page
  return { ...(pages.at(-1) as Page<TableEntity>), data: pages.flatMap(({ data }) => data) };
}
