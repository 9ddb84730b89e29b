import { Enum } from 'typebox';
import { lookupIds, LookupTableName } from '../lookups/lookups';

/** An id of a lookup table. */
export const IdOf = <Name extends LookupTableName>(table: Name) => Enum(lookupIds(table));
