/** `Tylenol (Acetaminophen)`, or the only name */
export const medicationName = ({
  brandName,
  genericName,
}: Partial<Record<'brandName' | 'genericName', string | null>>): string =>
  brandName && genericName ? `${brandName} (${genericName})` : (brandName ?? genericName ?? '');
