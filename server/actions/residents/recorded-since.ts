/*
 * Looks for records that would be deleted with a discharge but were entered by others after the
 * dialog opened, and puts them all into one question. Doses, prns and logs each become a sentence,
 * and without any there is no question. It reads the stored records, so it has to run before
 * clearAfter removes them.
 */
import { medicationName } from '../../../src/core/doses/texts.ts';
import { logDetails } from '../../../src/core/logs/log-types.ts';
import type { Call } from '../../records/call.ts';
import { askFirst } from '../../records/confirmations.ts';
import { sentence } from '../../records/outdated.ts';

const words = { pass: 'gave', omit: 'omitted' } as const;

/**
 * Whoever enters when a resident left reads what will be deleted, and then types a confirmation. What colleagues have
 * recorded since the question was asked was not in it.
 */
export function askAboutNews(call: Call, residentId: string, moment: string) {
  const { $openedAt } = call.options;
  if (!$openedAt) return;
  const later = { $gt: moment };
  // Selects by time of entry, while `later` selects by the time it happened: both must match.
  const news = { residentId, createdAt: { $gte: String($openedAt) }, createdBy: { $ne: call.author } };
  const nameOf = (id: string) => medicationName(call.list('medications', { id })[0], 'a medication');
  // Both times must be later: with a moment of 10:00, a dose due at 9:00 and given at 10:05 isn't
  // mentioned, since clearAfter keeps its task.
  const steps = { ...news, state: { $in: ['pass', 'omit'] as const }, performedAt: later };
  const told = [
    ...call
      .list('medicationMars', { ...steps, 'medicationTasks.scheduledFor': later })
      .map((one) =>
        sentence(call, one.performedBy, `${words[one.state as 'pass']} ${nameOf(one.medicationId)}`, one.performedAt),
      ),
    ...call
      .list('prns', { ...news, givenAt: later })
      .map((one) => sentence(call, one.givenBy, `gave ${nameOf(one.medicationId)}`, one.givenAt)),
    ...Object.values(logDetails)
      .filter(({ table }) => table !== 'shiftNotes')
      .flatMap(({ table, name }) =>
        call
          .list(table, { ...news, recordAt: later } as object)
          .map((log) => sentence(call, log.recordedBy, `recorded a log (${name})`, log.recordAt)),
      ),
  ];
  if (!told.length) return;
  const question = 'This was recorded after you were asked what may be deleted. Delete it, too?';
  askFirst(call, [...told, question].join(' '), 'If not, go back, and enter a later time.');
}
