import { Conflict } from '@feathersjs/errors';
import { mayKeepAll } from '../session/session.ts';
import type { Call } from './call.ts';

/**
 * Lets the user confirm something unusual before it is saved: it may have happened, or be a slip. The client shows all
 * reasons of a call in one question and sends those that its user has confirmed in `$confirmed`, word for word. So what
 * has changed since then is asked about again. What is seldom meant comes with `advice`, which ends the question: the filled
 * button then goes back.
 */
export function askFirst(call: Call, reason: string, advice?: string) {
  // what is copied was asked about before
  if (mayKeepAll(call.session)) return;
  const reasons: string[] = (call.options.$reasons ??= []);
  const advices: string[] = (call.options.$advice ??= []);
  if (!reasons.includes(reason)) reasons.push(reason);
  if (advice && !advices.includes(advice)) advices.push(advice);
  const confirmed: unknown[] = [call.options.$confirmed ?? []].flat();
  call.atEnd('reasons to ask', () => {
    if (!reasons.every((one) => confirmed.includes(one)))
      throw new Conflict(reasons.join(' '), { reasons, advice: advices });
  });
}
