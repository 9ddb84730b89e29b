/** Employment statuses of former staff. Who is on leave comes back. */
export const hasLeft: readonly string[] = ['terminated', 'quit', 'resigned'];
