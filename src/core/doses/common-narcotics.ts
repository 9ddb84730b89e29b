/** Controlled drugs that facilities usually count, by generic name. */
const COUNTED = new Set([
  'alprazolam',
  'buprenorphine',
  'clonazepam',
  'codeine',
  'diazepam',
  'fentanyl',
  'hydrocodone',
  'hydromorphone',
  'lorazepam',
  'meperidine',
  'methadone',
  'morphine',
  'oxycodone',
  'oxymorphone',
  'tapentadol',
  'temazepam',
  'tramadol',
  'zolpidem',
]);

/** "Oxycodone" for "OXYCODONE HCL/acetaminophen". `undefined` if no word of the name is one of them. */
export function commonNarcoticIn(genericName: string | null | undefined) {
  const found = genericName
    ?.toLowerCase()
    .split(/[^a-z]+/)
    .find((word) => COUNTED.has(word));
  return found && found[0]!.toUpperCase() + found.slice(1);
}
