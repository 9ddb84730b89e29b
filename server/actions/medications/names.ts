import { measurements } from '../../../src/core/lookups/medications.ts';

/** `Tylenol (Acetaminophen)`, or the only name */
export const medicationName = ({
  brandName,
  genericName,
}: Partial<Record<'brandName' | 'genericName', string | null>>): string =>
  brandName && genericName ? `${brandName} (${genericName})` : (brandName ?? genericName ?? '');

/** `500 mg`, `5 mg/325 mg`, `160 mg/5 mL`, `100 units/mL`, `0.5%` */
export function strengthOf({ strength, measurementId }: Record<'strength' | 'measurementId', string | null>): string {
  const unit = measurements[measurementId as keyof typeof measurements]?.abbreviation ?? '';
  const [first = '', last = first] = unit.endsWith('/mL') ? unit.split('/') : [unit];
  const parts: string[] = String(strength ?? '').split('/');
  const withUnit = (part: string, index: number) => {
    const isVolume = last !== first && index > 0 && index === parts.length - 1;
    if (isVolume && part === '1') return last;
    return `${part} ${isVolume ? last : first}`.trim().replace(' %', '%');
  };
  return parts.map(withUnit).join('/');
}
