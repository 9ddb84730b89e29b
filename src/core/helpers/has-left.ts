/** Employment statuses of former staff. Who is on leave comes back. */
export const hasLeft: readonly string[] = ['terminated', 'quit', 'resigned'];

interface Stay {
  statusId: string;
  deceasedAt: string | null;
  dischargedAt: string | null;
}

/** Whether a resident was here at a time: what was done for them until they left can still be recorded. */
export function wasHere({ statusId, deceasedAt, dischargedAt }: Stay, moment: string | number) {
  const leftAt = statusId === 'deceased' ? deceasedAt : dischargedAt;
  return statusId === 'active' || (!!leftAt && Date.parse(leftAt) >= +new Date(moment));
}

/** What a former resident did: "died", "moved out". */
export const howLeft = (resident: { statusId: string } | undefined) =>
  resident?.statusId === 'deceased' ? 'died' : 'moved out';
