import { FeathersError, GeneralError, NotAuthenticated } from '@feathersjs/errors';
import type { HookContext, NextFunction } from '@feathersjs/feathers';
import type { Fields } from '../records/relations.ts';
import { checkPosition } from '../session/geofence.ts';
import type { Settings } from '../settings.ts';

/** All of them are texts but the position. A condition in place of a request's id would find the requests of others. */
const detailsOf = ($extras: unknown): Fields =>
  Object.fromEntries(
    Object.entries($extras ?? {}).filter(([name, value]) => name === 'geolocation' || typeof value === 'string'),
  );

/** Moves the client's details out of the query, and adds the request id to the log and to errors. */
export const named = (log: Settings['log']) => async (context: HookContext, next: NextFunction) => {
  const { $extras, ...query } = context.params.query ?? {};
  const extras = detailsOf($extras);
  context.params = { ...context.params, query, extras };
  const from = performance.now();
  let outcome = 'ok';
  try {
    await next();
  } catch (error) {
    outcome = error instanceof FeathersError ? error.className : `failed: ${(error as Error).stack}`;
    const told =
      error instanceof FeathersError ? error : new GeneralError('Something went wrong on the server. See its log.');
    throw Object.assign(told, { data: { ...told.data, requestId: extras.requestId } });
  } finally {
    const spent = `${Math.round(performance.now() - from)} ms`;
    const asked = JSON.stringify([extras.userAction, extras.requestId]);
    log(`${new Date().toISOString()} ${context.method} ${context.path} ${spent} ${outcome} ${asked}`);
  }
};

/** Requires signing in and the right location, except for the `open` paths. */
export const admitted = (open: readonly string[]) => async (context: HookContext, next: NextFunction) => {
  const { connection, extras } = context.params as any;
  connection.geolocation = extras.geolocation;
  if (!open.includes(context.path)) {
    if (!connection.session) throw new NotAuthenticated('Please log in');
    if (connection.session.fence) checkPosition(connection.session.fence, extras.geolocation);
  }
  await next();
};
