import { FeathersError, GeneralError, NotAuthenticated } from '@feathersjs/errors';
import type { HookContext, NextFunction } from '@feathersjs/feathers';
import { checkPosition } from '../session/geofence.ts';
import type { Settings } from '../settings.ts';

/** Takes the client's account of itself out of the query; its number for the call goes into the log and into errors. */
export const named = (log: Settings['log']) => async (context: HookContext, next: NextFunction) => {
  const { $extras = {}, ...query } = context.params.query ?? {};
  context.params = { ...context.params, query, extras: $extras };
  const from = performance.now();
  let outcome = 'ok';
  try {
    await next();
  } catch (error) {
    outcome = error instanceof FeathersError ? error.className : `failed: ${(error as Error).stack}`;
    const told =
      error instanceof FeathersError ? error : new GeneralError('The server failed at this. Its log says why.');
    throw Object.assign(told, { data: { ...told.data, requestId: $extras.requestId } });
  } finally {
    const spent = `${Math.round(performance.now() - from)} ms`;
    const asked = JSON.stringify([$extras.userAction, $extras.requestId]);
    log(`${new Date().toISOString()} ${context.method} ${context.path} ${spent} ${outcome} ${asked}`);
  }
};

/** Lets in who is signed in, and where they have to be. `open` are the paths that come before that, or do without. */
export const admitted = (open: readonly string[]) => async (context: HookContext, next: NextFunction) => {
  const { connection, extras } = context.params as any;
  if (!open.includes(context.path)) {
    if (!connection.session) throw new NotAuthenticated('Please sign in');
    if (connection.session.fence) checkPosition(connection.session.fence, extras.geolocation);
  }
  await next();
};
