import { html } from '../components/html';
import type { OverlayService } from '../overlay/overlay.service';

interface Options<Row> {
  /** "dose" */
  what: string;
  /** When it goes on if its first times are over: see `core/time/restart.ts`. */
  restartOf(row: Row): string | null | undefined;
  /** "Jan 3 at 8:00 AM" */
  say(moment: string, row: Row): string;
}

/**
 * Whoever copies a start from paper doesn't mean that everything since then was missed. Asks whether schedules begin with
 * their next time instead, and returns them as they are wanted. `undefined` if the user closed the question.
 */
export async function withLaterStart<Row extends { dtstart: string | null }>(
  rows: readonly Row[],
  overlay: OverlayService,
  { what, restartOf, say }: Options<Row>,
): Promise<readonly Row[] | undefined> {
  const late = rows.map((row) => ({ row, next: restartOf(row) }));
  const [first] = late
    .flatMap(({ row, next }) => (next ? [{ row, next }] : []))
    .sort((a, b) => a.next.localeCompare(b.next));
  if (!first) return rows;
  const question = html`<p>Earlier ${what}s would be due as well.</p>
    <p>Begin with the next ${what}, <b>${say(first.next, first.row)}</b>?</p>`;
  const answer = await overlay.ask(question, 'Start in the Past');
  if (answer === undefined) return undefined;
  // nothing would remain of a schedule that has ended but missed ones
  return answer ? late.flatMap(({ row, next }) => (next === null ? [] : next ? { ...row, dtstart: next } : row)) : rows;
}
