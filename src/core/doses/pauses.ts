/** When a medication is on hold or ends. Planned changes have these times, too, before they begin. */
export interface Pauses {
  statusId: string;
  heldAt?: string | null;
  holdTill?: string | null;
  discontinuedAt?: string | null;
}
type Moment = string | number;

const isFrom = (start: string | null | undefined, moment: Moment) => !!start && Date.parse(start) <= +new Date(moment);

/** Whether the medication is on hold at a moment, whatever its status is now. */
export const isHeldAt = ({ statusId, heldAt, holdTill }: Pauses, moment: Moment) =>
  (heldAt ? isFrom(heldAt, moment) : statusId === 'hold') && !isFrom(holdTill, moment);

/** The same in a query of scheduled doses: those that were not due during a hold. An ended medication keeps its last one. */
export const dueWithoutHold = {
  $allowRefs: true,
  $or: [
    { 'medication.statusId': { $ne: 'hold' }, 'medication.heldAt': null },
    { 'medication.heldAt': { $gt: 'ref(scheduledFor)' } },
  ],
};

/** Whether the medication has ended by then. */
export const isEndedAt = ({ statusId, discontinuedAt }: Pauses, moment: Moment) =>
  discontinuedAt ? isFrom(discontinuedAt, moment) : statusId === 'dc';

/** When a dose is given: now, or at an earlier time that its giver has entered. */
export interface Giving {
  now: Moment;
  givenAt?: Moment | null;
  /** It was taken at that time. If that was by mistake during a hold, nobody can prevent it any more: the server asks. */
  isFact?: boolean;
}

/**
 * Whether a medication is stopped for a dose. What counts is when it is given, not when it was due: during a hold and
 * after the end nothing is given, and what was given before can still be recorded with its time. A dose that is due in a
 * planned hold can't be given ahead of it.
 */
export function stopOf(medication: Pauses, scheduledFor: string, { now, givenAt, isFact }: Giving) {
  const moments = givenAt ? [givenAt] : [now, scheduledFor];
  // a screen's own time is some seconds old, but a stop applies at once
  if (!givenAt && medication.statusId === 'dc') return 'ended';
  if (!givenAt && medication.statusId === 'hold' && !isFrom(medication.holdTill, now)) return 'hold';
  if (moments.some((moment) => isEndedAt(medication, moment))) return 'ended';
  return !isFact && moments.some((moment) => isHeldAt(medication, moment)) ? 'hold' : undefined;
}
