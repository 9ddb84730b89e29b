import type { Fields } from '../../records/relations.ts';

/** `Tylenol (Acetaminophen)`, or the one name that there is */
export const nameOf = ({ brandName, genericName }: Fields): string =>
  brandName && genericName ? `${brandName} (${genericName})` : (brandName ?? genericName ?? '');
