import { plural } from '../../../core/helpers/plural';
import { LookupId, lookupValue } from '../../../core/lookups/lookups';

/** Already more than one: "Drops". */
const isMany = /[^s]s$/;

/** A dosage form after a number: 1 Tablet, 2 Patches, 0.5 Tablets. Without a number, as in "how many Tablets". */
export function dosageFormName(
  form: LookupId<'medicationForms'> | null | undefined,
  amount: string | number | null = 0,
) {
  // its strength is that of one puff, and so it is counted
  const name = form === 'inhaler' ? 'Puff' : (lookupValue('medicationForms', form) ?? '');
  if (Number(amount) === 1 || !name || isMany.test(name)) return name;
  return plural(name);
}
