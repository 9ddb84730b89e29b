import { Pipe, PipeTransform } from '@angular/core';
import { LookupEntry, LOOKUPS_BY_ID, LookupTableName } from '../../core/lookups/lookups';

type Field = { [Name in LookupTableName]: Name | `${Name}.${keyof LookupEntry<Name> & string}` }[LookupTableName];

/** The name for an id of a lookup table, or another field: `{{ unit | lookup: 'measurements.abbreviation' }}`. */
@Pipe({ name: 'lookup' })
export class LookupPipe implements PipeTransform {
  transform(id: string | number | null | undefined, place: Field): string | null {
    const [table, field = 'name'] = place.split('.') as [LookupTableName, string?];
    const entry = LOOKUPS_BY_ID[table][id ?? ''] as Record<string, any> | undefined;
    return entry?.[field] || null;
  }
}
