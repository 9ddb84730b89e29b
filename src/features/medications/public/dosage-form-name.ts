import { plural } from '../../../core/helpers/plural';
import { LookupId, lookupValue } from '../../../core/lookups/lookups';

/** Names that are already plural: "Drops". */
const isMany = /[^s]s$/;

/** A dosage form for a number: 1 Tablet, 2 Patches, 0.5 Tablets. Without a number it is plural. */
export function dosageFormName(
  form: LookupId<'medicationForms'> | null | undefined,
  amount: string | number | null = 0,
) {
  // an inhaler's strength is that of one puff, so puffs are counted
  const name = form === 'inhaler' ? 'Puff' : (lookupValue('medicationForms', form) ?? '');
  if (Number(amount) === 1 || !name || isMany.test(name)) return name;
  return plural(name);
}
