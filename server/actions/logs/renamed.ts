import { counted } from '../../../src/core/helpers/plural.ts';
import type { Call } from '../../records/call.ts';
import { askFirst } from '../../records/confirmations.ts';

interface Named {
  name: string;
}

/** Records show the present name of what they refer to: a new one would change what they say. */
export function askIfRenamed(
  call: Call,
  [before, after]: readonly [Named | null, Named],
  kind: string,
  records: () => number,
  advice: string,
) {
  if (!before || before.name.trim() === after.name.trim()) return;
  const count = records();
  if (!count) return;
  const reason = `${counted(count, 'record')} of this ${kind} would say so, too. Is it right for ${count === 1 ? 'that one' : 'all of them'}?`;
  askFirst(call, reason, `If not, ${advice}, and create a new one.`);
}
