/** An id of the lookup table with this name. */
export type LookupId<Table extends string> = Table extends string ? string : never;
