/** Employment statuses of former staff. Who is on leave comes back. */
export const hasLeft: readonly string[] = ['terminated', 'quit', 'resigned'];

/** What a former resident did: "died", "moved out". */
export const howLeft = (resident: { statusId: string } | undefined) =>
  resident?.statusId === 'deceased' ? 'died' : 'moved out';
