interface Named {
  brandName?: string | null;
  genericName?: string | null;
  rxcui?: string | null;
}

const namesOf = ({ brandName, genericName }: Named) =>
  [brandName, genericName].flatMap((name) => name?.trim().replace(/\s+/g, ' ').toLowerCase() || []);

/**
 * Whether two prescriptions seem to be of the same drug, in any strength: "Lanoxin" and "Lanoxin (Digoxin)", or "Metoprolol"
 * and "METOPROLOL TARTRATE". Good for a question, not for a decision.
 */
export const isSameDrug = (one: Named, other: Named) =>
  (!!one.rxcui && one.rxcui === other.rxcui) ||
  namesOf(one).some((name) =>
    namesOf(other).some((its) => `${name} `.startsWith(`${its} `) || `${its} `.startsWith(`${name} `)),
  );
