const PARTS = ['address1', 'address2', 'city', 'state', 'postalCode'] as const;
export type AddressPart = (typeof PARTS)[number];

/** A postal address on one line. `parts` selects its parts; their order is always that of a letter. */
export const fullAddress = (
  record: { [Part in AddressPart]?: string | null },
  parts: readonly AddressPart[] = PARTS,
): string =>
  PARTS.filter((part) => parts.includes(part))
    // the id of a state ends with its postal code: US-CA
    .map((part) => (part === 'state' ? record.state?.split('-')[1] : record[part]))
    .filter(Boolean)
    .join(', ');
