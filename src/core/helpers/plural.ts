/** "Tablet" → "Tablets", "Patch" → "Patches", "Suppository" → "Suppositories" */
export const plural = (word: string) =>
  /[^aeiou]y$/i.test(word) ? `${word.slice(0, -1)}ies` : /(s|x|ch|sh)$/i.test(word) ? `${word}es` : `${word}s`;

/** "1 member", "3 members" */
export const counted = (count: number, one: string, many = plural(one)) => `${count} ${count === 1 ? one : many}`;
