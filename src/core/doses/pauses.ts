/** When a medication is on hold or ends. Planned changes have these times, too, before they begin. */
interface Pauses {
  statusId: string;
  heldAt?: string | null;
  holdTill?: string | null;
  discontinuedAt?: string | null;
}

const isFrom = (start: string | null | undefined, moment: string) => !!start && Date.parse(start) <= Date.parse(moment);

/** Whether a dose of this time is on hold, whatever the medication's status is now. */
export const isHeldAt = ({ statusId, heldAt, holdTill }: Pauses, moment: string) =>
  (heldAt ? isFrom(heldAt, moment) : statusId === 'hold') && !isFrom(holdTill, moment);

/** Whether the medication has ended before a dose of this time. */
export const isEndedAt = ({ statusId, discontinuedAt }: Pauses, moment: string) =>
  discontinuedAt ? isFrom(discontinuedAt, moment) : statusId === 'dc';
