import { measurements } from '../../../src/core/lookups/medications.ts';
import type { Fields } from '../../records/relations.ts';

/** `Tylenol (Acetaminophen)`, or the one name that there is */
export const nameOf = ({ brandName, genericName }: Fields): string =>
  brandName && genericName ? `${brandName} (${genericName})` : (brandName ?? genericName ?? '');

/** `500 mg`, `5 mg/325 mg`, `160 mg/5 mL` */
export function strengthOf({ strength, measurementId }: Fields): string {
  const unit = measurements[measurementId as keyof typeof measurements]?.abbreviation ?? '';
  const [first = '', last = first] = unit.endsWith('/mL') ? unit.split('/') : [unit];
  const parts: string[] = String(strength ?? '').split('/');
  return parts.map((part, index) => `${part} ${index && index === parts.length - 1 ? last : first}`.trim()).join('/');
}
