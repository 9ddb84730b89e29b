import { fullAddress } from '../../../core/helpers/full-address';
import { fullName } from '../../../core/helpers/person-names';
import { lookupValue } from '../../../core/lookups/lookups';
import type { MedicalProfessional, Pharmacy } from '../../../data/entities/records';
import { groupBy } from '../../../store/shared/selector-helpers';
import type { Option } from '../../../ui/controls/option';

/** Names to choose from. Where several contacts share one, each has the first detail beside it that the others don't have. */
const distinctly =
  <T extends { id: string }>(nameOf: (one: T) => string, ...details: ((one: T) => string | null | undefined)[]) =>
  (all: readonly T[]) => {
    const known = groupBy(all, (one) => nameOf(one).toLowerCase());
    return (one: T) => {
      const name = nameOf(one);
      const others = (known[name.toLowerCase()] ?? []).filter(({ id }) => id !== one.id);
      const detail = details.find((of) => of(one) && others.every((other) => of(other) !== of(one)));
      return others.length && detail ? `${name} (${detail(one)})` : name;
    };
  };

/** "Elm Street Pharmacy", or "Elm Street Pharmacy (12 Elm Street, Reno)" beside another branch. */
export const pharmacyNames = distinctly<Pharmacy>(
  ({ name }) => name?.trim() ?? '',
  (one) => fullAddress(one, ['address1', 'city']),
  (one) => fullAddress(one),
);
export function pharmacyOptions(all: readonly Pharmacy[]): Option<string>[] {
  const nameOf = pharmacyNames(all);
  return all.map((one) => ({ id: one.id, name: nameOf(one), isName: true }));
}

/** "Ana Lee", or "Ana Lee (Dentist)" beside somebody else of that name. */
export const professionalNames = distinctly<MedicalProfessional>(
  fullName,
  ({ typeId }) => lookupValue('medicalProfessionalTypes', typeId),
  ({ specialty }) => specialty,
  (one) => fullAddress(one, ['address1', 'city']),
  ({ npi }) => npi && `NPI ${npi}`,
);
