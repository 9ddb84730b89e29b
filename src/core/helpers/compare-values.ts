const toNumber = (value: unknown) =>
  typeof value === 'number' || (typeof value === 'string' && value.trim()) ? Number(value) : NaN;

/** Negative, 0 or positive. `NaN` for a missing reading, so that no comparison holds: it is not "less than 60". */
function order(a: unknown, b: unknown) {
  const difference = toNumber(a) - toNumber(b);
  if (typeof a !== 'string' || typeof b !== 'string' || !Number.isNaN(difference)) return difference;
  return a < b ? -1 : Number(a > b);
}

/** The operators that a rule may use. The first spelling is the operator's id. */
const operators = [
  { spellings: ['<'], name: 'Less Than', symbol: '<', holds: (a, b) => order(a, b) < 0 },
  { spellings: ['<=', '≤'], name: 'Less Than or Equal To', symbol: '≤', holds: (a, b) => order(a, b) <= 0 },
  { spellings: ['=', '=='], name: 'Equal To', symbol: '=', holds: (a, b) => a === b },
  { spellings: ['!=', '≠'], name: 'Not Equal To', symbol: '≠', holds: (a, b) => a !== b },
  { spellings: ['>=', '≥'], name: 'Greater Than or Equal To', symbol: '≥', holds: (a, b) => order(a, b) >= 0 },
  { spellings: ['>'], name: 'Greater Than', symbol: '>', holds: (a, b) => order(a, b) > 0 },
] as const satisfies { spellings: string[]; name: string; symbol: string; holds(a: unknown, b: unknown): boolean }[];

export type ComparisonSpelling = (typeof operators)[number]['spellings'][number];
export const COMPARISON_OPERATORS: readonly ComparisonSpelling[] = operators.flatMap(({ spellings }) => [...spellings]);

export interface ComparisonOperator {
  id: ComparisonSpelling;
  name: string;
  symbol: string;
}
export const getComparisonOperators = (...ids: ComparisonSpelling[]): ComparisonOperator[] =>
  operators.map(({ spellings: [id], name, symbol }) => ({ id, name, symbol })).filter(({ id }) => ids.includes(id));

const operatorOf = (text: string) => operators.find(({ spellings }) => (spellings as readonly string[]).includes(text));

/** "≥" for ">=". */
export const symbolOf = (operator: string) => operatorOf(operator)?.symbol ?? operator;

/** Whether the comparison holds. Stored conditions contain "true" and "false" as texts. */
export function compareValues(a: unknown, operator: string, b: unknown): boolean {
  const found = operatorOf(operator);
  if (!found) throw new Error(`The operator '${operator}' is not a valid operator`);
  return found.holds(a, b === 'true' ? true : b === 'false' ? false : b);
}
