interface Named {
  brandName?: string | null;
  genericName?: string | null;
  rxcui?: string | null;
}

const namesOf = ({ brandName, genericName }: Named) =>
  [brandName, genericName].flatMap((name) => name?.trim().replace(/\s+/g, ' ').toLowerCase() || []);

/** Parts of a combination in one order: "hydrocodone-acetaminophen 5-325 mg" has "acetaminophen 5" and "hydrocodone". */
const partsOf = (name: string) =>
  name
    .split(/[/,+-]|\b(?:and|with)\b/)
    .map((part) => part.trim())
    .filter((part) => /^[a-z]/.test(part))
    .sort();

/** Whether one name begins with the other: "metoprolol" and "metoprolol tartrate". */
const isSameName = (one: string, other: string) =>
  `${one} `.startsWith(`${other} `) || `${other} `.startsWith(`${one} `);

function hasSameParts(one: string, other: string) {
  const [its, others] = [partsOf(one), partsOf(other)];
  return its.length > 1 && its.length === others.length && its.every((part, at) => isSameName(part, others[at]!));
}

/**
 * Whether two prescriptions seem to be of the same drug, in any strength: "Lanoxin" and "Lanoxin (Digoxin)", or "Metoprolol"
 * and "METOPROLOL TARTRATE". Good for a question, not for a decision.
 */
export const isSameDrug = (one: Named, other: Named) =>
  (!!one.rxcui && one.rxcui === other.rxcui) ||
  namesOf(one).some((name) => namesOf(other).some((its) => isSameName(name, its) || hasSameParts(name, its)));
