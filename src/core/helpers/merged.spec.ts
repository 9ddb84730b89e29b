/*
 * Tests `merged` in two ways. Random edits of small lists are merged thousands of times, and
 * `fault` and `misplaced` judge each result by rules of their own, without calling `merged`. Fixed
 * tables then show single cases, first for plain records and lists, then for doses, whose parts
 * mostly can't be combined. All random values come from one seeded generator, so a run of the
 * whole file draws the same ones each time.
 */
import { isEqual } from './is-equal';
import { without } from './without';
import { merged } from './merged';

interface Row {
  id: string;
  a: number;
  b: number;
  tags: string[];
}

/**
 * The tests share this state, so one that runs alone draws other numbers than in a full run. It
 * must not start at 0: shifts and XOR would keep it there forever.
 */
let seed = 11;
function random() {
  seed ^= seed << 13;
  seed ^= seed >>> 17;
  seed ^= seed << 5;
  // `>>> 0` makes the signed result of the XOR unsigned, so the quotient is at least 0 and below
  // 1.
  return (seed >>> 0) / 2 ** 32;
}
const upTo = (n: number) => Math.floor(random() * n);
/**
 * Counts on over all lists, so rows that two people add never get the same id by chance.
 */
let rows = 0;
const tag = () => `t${upTo(1e6)}`;
const newRow = (): Row => ({
  id: `r${rows++}`,
  a: upTo(1e6),
  b: upTo(1e6),
  tags: Array.from({ length: upTo(3) }, tag),
});
const newList = () => Array.from({ length: upTo(4) }, newRow);

/** What somebody does to a list: adds, removes, moves and changes rows. */
function edited(list: readonly Row[]) {
  // Some steps change a row in place. Without the deep copy they would change `was` too, and the
  // edit would look like no change.
  const result = structuredClone(list) as Row[];
  for (let steps = 1 + upTo(3); steps--;) {
    // In an empty list `at` is 0 and `row` is undefined, but then the first branch adds a row
    // whatever `what` says.
    const [what, at] = [upTo(5), upTo(result.length)];
    const row = result[at]!;
    if (!result.length || what === 0) result.push(newRow());
    else if (what === 1) result.splice(at, 1);
    else if (what === 2) result.push(...result.splice(at, 1));
    else if (what === 3) row.tags = random() < 0.5 ? [...row.tags, tag()] : row.tags.slice(1);
    else row[random() < 0.5 ? 'a' : 'b'] = upTo(1e6);
  }
  return result;
}

/** The order of the rows that were there from the start and still are. */
const orderOf = (list: readonly Row[], ...others: (readonly Row[])[]) =>
  list.map(({ id }) => id).filter((id) => others.every((other) => other.some((row) => row.id === id)));

function misplaced(was: Row[], mine: Row[], theirs: Row[], result: Row[]) {
  // Only rows in both lists are compared, so adding or removing rows doesn't count as moving. If
  // the sender has moved some, their order is expected, otherwise the stored one.
  const hasMoved = !isEqual(orderOf(was, mine), orderOf(mine, was));
  const all = [was, mine, theirs, result];
  return isEqual(orderOf(result, ...all), orderOf(hasMoved ? mine : theirs, ...all)) ? undefined : 'the order is wrong';
}

/** The list after each live event about one row. */
function events(was: readonly Row[], theirs: readonly Row[]) {
  const lists: (readonly Row[])[] = [];
  let now = was;
  for (const row of theirs) {
    const at = now.findIndex(({ id }) => id === row.id);
    if (at >= 0 && isEqual(now[at], row)) continue;
    // A new row goes to the end, whatever its place in `theirs`, so the lists on the way can have
    // another order than the final one.
    now = at < 0 ? [...now, row] : now.with(at, row);
    lists.push(now);
  }
  for (const { id } of was)
    if (!theirs.some((row) => row.id === id)) lists.push((now = now.filter((row) => row.id !== id)));
  return lists;
}

function fault(...lists: [was: readonly Row[], mine: readonly Row[], theirs: readonly Row[], result: readonly Row[]]) {
  const [was, mine, theirs, now] = lists.map((list) => new Map(list.map((row) => [row.id, row]))) as [
    Map<string, Row>,
    Map<string, Row>,
    Map<string, Row>,
    Map<string, Row>,
  ];
  // The map keeps one row for each id, so it is smaller than its list if an id occurs twice.
  if (now.size !== lists[3].length) return 'a row is there twice';
  for (const id of new Set([...was.keys(), ...mine.keys(), ...theirs.keys()])) {
    const [old, one, other, row] = [was.get(id), mine.get(id), theirs.get(id), now.get(id)];
    // A version is news if its row is new or differs from the old one. News has to survive even if
    // the other person has removed the row; a row without news has to go once either has removed
    // it.
    const isNews = (version?: Row) => !!version && (!old || !isEqual(version, old));
    if (!row && (isNews(one) || isNews(other))) return 'a change is missing';
    if (row && !isNews(one) && !isNews(other) && (!one || !other)) return 'a removed row is back';
    if (!row) continue;
    for (const key of ['a', 'b'] as const) {
      // If `a` was 1, the sender has 2 and the other 3, then 2 is expected; if the sender still
      // has 1, it is 3. A removed version is undefined and so never counts as a change.
      const [ours, others] = [one, other].map((version) => version && version[key] !== old?.[key]);
      if (row[key] !== (ours ? one : others ? other : old)![key]) return `"${key}" is wrong`;
    }
    const added = [...(one?.tags ?? []), ...(other?.tags ?? [])].filter((entry) => !old?.tags.includes(entry));
    if (added.some((entry) => !row.tags.includes(entry))) return 'an entry is missing';
  }
  return undefined;
}

const kinds: Record<string, () => string | undefined> = {
  'the other one saved first': () => {
    const was = newList();
    const [mine, theirs] = [edited(was), edited(was)];
    const result = merged(was, mine, theirs);
    return fault(was, mine, theirs, result) ?? misplaced(was, mine, theirs, result);
  },
  'rows without ids count by their content': () => {
    const times = () => [7, 8, 9, 10].filter(() => random() < 0.5).map((time) => ({ time }));
    const [was, mine, theirs] = [times(), times(), times()] as const;
    const has = (list: readonly { time: number }[], time: number) => list.some((row) => row.time === time);
    // From 7 and 8, one makes 8 and 9, the other 7, 8 and 10. Expected are 8, 9 and 10: an old
    // time needs both to keep it, a new one needs only one to add it.
    const expected = [7, 8, 9, 10].filter((time) =>
      has(was, time) ? has(mine, time) && has(theirs, time) : has(mine, time) || has(theirs, time),
    );
    const result = merged(was, mine, theirs).map(({ time }) => time);
    return isEqual(
      result.toSorted((a, b) => a - b),
      expected,
    )
      ? undefined
      : 'a row is missing, back or there twice';
  },
  'the reply was lost, and the same is sent again': () => {
    const was = newList();
    const mine = edited(was);
    // The inner call is the first save, which finds `was` still stored. The outer one sends the
    // same again, with the old `was`, because the sender never heard of the success.
    return isEqual(merged(was, mine, merged(was, mine, was)), mine) ? undefined : 'saved twice is not saved once';
  },
  'an open form follows events, some of them late': () => {
    const was = newList();
    const [mine, theirs] = [edited(was), edited(was)];
    // The state after the first 0 to 4 events, or `was` if there are none. The form takes it in,
    // and is then saved with it as the new `was` against the final `theirs`.
    const halfway = events(was, theirs).slice(0, upTo(5)).at(-1) ?? was;
    const form = merged(was, mine, halfway) as Row[];
    return fault(was, mine, theirs, merged(halfway, form, theirs));
  },
};

it.each(Object.entries(kinds))('what two people change in one list is kept: %s', (_, run) => {
  // The set keeps each different fault once, so a failure lists the kinds of fault instead of
  // thousands of results.
  const faults = new Set(Array.from({ length: 20_000 }, run));
  expect([...faults]).toEqual([undefined]);
});

// Each row holds a title, `was`, `sent`, `stored` and the expected result. No `settle` is given,
// so the sender wins where both have changed a value. For the new rows, the stored order x, y,
// theirs is the base, and the sent rows are placed from the last to the first: "last" goes to the
// end, "new" directly before y.
it.each([
  [
    'of rows that nothing tells apart, the later list wins as a whole',
    [{ a: 1, b: 1 }],
    [{ a: 2, b: 1 }],
    [
      { a: 1, b: 3 },
      { a: 4, b: 4 },
    ],
    [{ a: 2, b: 1 }],
  ],
  ['both change one value: the later one wins', { a: 1 }, { a: 2 }, { a: 3 }, { a: 2 }],
  [
    'a part that one has removed is gone',
    { min: 1, max: 2, unit: 'mg' },
    { value: 2, unit: 'mg' },
    { min: 1, max: 2, unit: 'g' },
    { unit: 'g', value: 2 },
  ],
  ['an empty text is no change', { a: null, b: 1 }, { a: '', b: 2 }, { a: 'new', b: 1 }, { a: 'new', b: 2 }],
  [
    'rows from before rows had ids go by their place',
    [
      { a: 1, b: 1 },
      { a: 2, b: 2 },
    ],
    [
      { id: '0', a: 5, b: 1 },
      { id: '1', a: 2, b: 2 },
    ],
    [
      { a: 1, b: 6 },
      { a: 2, b: 2 },
    ],
    [
      { id: '0', a: 5, b: 6 },
      { id: '1', a: 2, b: 2 },
    ],
  ],
  [
    'a new row is where its user has put it',
    [{ id: 'x' }, { id: 'y' }],
    [{ id: 'x' }, { id: 'new' }, { id: 'y' }, { id: 'last' }],
    [{ id: 'x', a: 1 }, { id: 'y' }, { id: 'theirs' }],
    [{ id: 'x', a: 1 }, { id: 'new' }, { id: 'y' }, { id: 'theirs' }, { id: 'last' }],
  ],
  [
    'a row that one removes and the other changes stays',
    [{ id: 'x', a: 1 }],
    [],
    [{ id: 'x', a: 2 }],
    [{ id: 'x', a: 2 }],
  ],
])('%s', (_, was, sent, stored, result) => expect(merged(was, sent, stored)).toEqual(result));

const rule = (id: string, below: number, value: string) => ({
  id,
  conditions: [{ field: 'systolic', operator: '<', value: below }],
  action: { type: 'give', doseTypeId: 'value', dose: { value } },
});
const log = (...rules: object[]) => ({ type: 'bp', rules });
/**
 * The first rule that applies counts: 90 gives 10, and 150 gives 25. Swapped, the rule below 200
 * would also take 90, so the order is part of the dose.
 */
const prescribed = log(rule('a', 100, '10'), rule('b', 200, '25'));

it.each([
  ['a range', { min: '1', max: '2' }, { min: '1', max: '3' }, { min: '0.5', max: '2' }],
  ['options', ['1', '2'], ['1', '3'], ['2', '4']],
  [
    'condition and amount of one rule',
    prescribed,
    log(rule('a', 90, '10'), rule('b', 200, '25')),
    log(rule('a', 100, '5'), rule('b', 200, '25')),
  ],
  ['a rule that one removes', prescribed, log(rule('b', 200, '25')), log(rule('a', 100, '5'), rule('b', 200, '25'))],
  [
    'the order of its rules',
    prescribed,
    log(rule('b', 200, '25'), rule('a', 100, '10')),
    log(rule('a', 100, '10'), rule('b', 150, '25')),
  ],
  ['the type of its log', prescribed, { ...prescribed, type: 'pulse' }, log(rule('a', 90, '10'), rule('b', 200, '25'))],
])('never mixes a dose of two: %s', (_, was, sent, stored) => {
  const rivals: string[] = [];
  // Records where it is asked to decide. Exactly one call, at `dose`, shows that the dose was
  // settled as a whole and not somewhere inside it.
  const settle = ({ sent }: { sent: unknown }, path: readonly string[]) => (rivals.push(path.join()), sent);
  expect([merged({ dose: was }, { dose: sent }, { dose: stored }, settle), rivals]).toEqual([{ dose: sent }, ['dose']]);
});

it('keeps different rules of one dose that two have changed', () => {
  // The sender replaces rule a by c, while the other changes only the amount of b. No rule was
  // changed by both and none has moved, so the rules may be merged.
  const sent = log(rule('c', 90, '20'), rule('b', 200, '25'));
  const stored = log(rule('a', 100, '10'), rule('b', 200, '12.5'));
  const dose = log(rule('c', 90, '20'), rule('b', 200, '12.5'));
  expect(merged({ dose: prescribed }, { dose: sent }, { dose: stored })).toEqual({ dose });
});

it('moves rules that were stored before they had ids', () => {
  const [first, second] = [rule('0', 100, '10'), rule('1', 200, '25')];
  // Without ids, the stored rules get their places, "0" and "1", and so match what the sender last
  // saw. Only the sender's move is then left as a change.
  const stored = log(...[first, second].map((one) => without(one, 'id')));
  const dose = log(second, first);
  expect(merged({ dose: log(first, second) }, { dose }, { dose: stored })).toEqual({ dose });
});
