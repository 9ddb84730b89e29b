/*
 * Checks what ruleProblems reports for a dose whose rules apply in order. Cases write their rules
 * as short lines, which a helper turns into the stored form. The last case runs a long list over
 * three fields, where trying single readings would take too long.
 */
import type { LogDependencyDose } from '../schemas/dose.schema';
import { ruleProblems } from './rule-problems';

type Type = LogDependencyDose['type'];

/** "systolic<100 pulse<55: hold", ": 25" for a rule without conditions. Numbers are typed, and so stored as texts. */
const dose = (type: Type, ...lines: string[]): LogDependencyDose => ({
  type,
  rules: lines.map((line) => {
    const [conditions, action] = line.split(': ') as [string, string];
    // A value ends at the next space. In ": hold" nothing stands before the colon, so there are no
    // matches, and the rule is met by every reading.
    const found = [...conditions.matchAll(/(\w+)([<>!=]+)(\S+)/g)];
    return {
      conditions: found.map(([, field, operator, value]) => ({ field, operator, value }) as never),
      action: action === 'hold' ? { type: 'hold' } : { type: 'give', doseTypeId: 'value', dose: { value: action } },
    };
  }),
});

describe('the rules of a dose', () => {
  // Indexes start at 0. In the first row, levels 70 to 150 meet no rule, and their middle, 110,
  // becomes the example. In the fourth, a systolic under 100 is on hold anyway, so the example has
  // to be one where a dose applies: 100.
  it.each<[string, LogDependencyDose, object]>([
    [
      'from the lowest reading up, as papers have them',
      dose('bs', 'level<70: hold', 'level>150: 2', 'level>200: 4', 'level>250: 6', 'level>300: 8'),
      { never: [2, 3, 4], neverExample: { reading: { level: 320 }, applied: 1, rule: 4 }, uncovered: { level: 110 } },
    ],
    [
      'in the order in which they count',
      dose('bs', 'level<70: hold', 'level>300: 8', 'level>250: 6', 'level>200: 4', 'level>150: 2', ': hold'),
      { never: [] },
    ],
    [
      'with a "Hold" that a dose above it prevents',
      dose('bp', 'systolic>=160: 50', 'pulse<55: hold', ': 25'),
      { notHeld: { reading: { systolic: 160, pulse: 50 }, applied: 0, rule: 1 } },
    ],
    [
      'with a "Hold" that never counts',
      dose('bp', 'systolic<100: hold', 'systolic>=100: 25', 'pulse<55: hold'),
      { never: [2], neverExample: { reading: { systolic: 100, pulse: 50 }, applied: 1, rule: 2 } },
    ],
    ['with all else on hold at the end', dose('bp', 'systolic>=160: 25', ': hold'), { never: [] }],
    ['in whole numbers', dose('bs', 'level<=150: hold', 'level>=151: 2'), { never: [] }],
    ['in tenths of a degree', dose('temp', 'temperature<=100.3: hold', 'temperature>=100.4: 500'), { never: [] }],
    ['with a gap of a tenth', dose('weight', 'weight<150: 20', 'weight>150: 40'), { uncovered: { weight: 150 } }],
    ['that no log can meet', dose('bs', 'level>3000: 9', 'level<70 level>90: 8', ': 2'), { never: [0, 1] }],
    ['of which one repeats another', dose('bs', 'level>150: 2', 'level>200: 2', ': hold'), { never: [] }],
    ['for moods', dose('mood', 'mood=happy: hold'), { uncovered: { mood: expect.anything() } }],
  ])('%s', (_, rules, found) => {
    // A row names just the problems it expects. The others must be absent, or the row fails.
    const { never = [], ...others } = found as ReturnType<typeof ruleProblems>;
    const none = { neverExample: undefined, notHeld: undefined, uncovered: undefined };
    expect(ruleProblems(rules)).toEqual({ ...none, never, ...others });
  });

  // one by one, 76 million readings would take minutes
  it('are checked at once, however many there are', () => {
    const lines = Array.from({ length: 60 }, (_, at) => {
      // Both moduli are primes above 60, so no limit repeats. The second line reads "systolic>117
      // diastolic<159 pulse<83: 2". Sixty rules don't fit the 32 bits of number operators, so sets
      // of rules have to stay bigint.
      const [systolic, pulse] = [80 + ((at * 37) % 97), 30 + ((at * 53) % 101)];
      return `systolic>${systolic} diastolic<${160 - at} pulse${at % 2 ? '<' : '>'}${pulse}: ${at + 1}`;
    });
    expect(ruleProblems(dose('bp', ...lines)).uncovered).toBeDefined();
  });
});
