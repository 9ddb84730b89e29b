import { Block, textOf } from './blocks';

/** On both sides of each column, as the layouts in `paper.ts` have it. */
const PADDING: Record<string, number> = { rows: 8, grid: 2.5 };
/** A longer word breaks before it takes the room of other columns. */
const LONGEST = 20;

/**
 * Gives all columns a width in points. Left to themselves, flexible columns become as wide as the longest word in any of
 * them: an email address would push the others off the paper. With a width, long words break.
 */
export function inPoints(block: Block, room: number): Block {
  if (typeof block !== 'object' || !block) return block;
  if (block.stack) return { ...block, stack: block.stack.map((part: Block) => inPoints(part, room)) };
  if (block.columns) {
    const { columns, columnGap: gap = 0 } = block;
    const widths = shared(
      columns.map((column: Block) => column.fit?.[0] ?? column.width),
      room - gap * (columns.length - 1),
    );
    const drawn = columns.map((column: Block, index: number) => {
      const width = widths[index]!;
      return { ...(typeof column === 'object' ? inPoints(column, width) : { text: column }), width };
    });
    return { ...block, columns: drawn };
  }
  if (block.table) {
    const { widths, body, absent = 0 } = block.table;
    const all = [...widths, ...Array(absent)];
    const free = room - PADDING[block.layout]! * all.length;
    // the days of a calendar are all alike
    const needs = block.layout === 'rows' ? longestWords(body) : [];
    return { ...block, table: { ...block.table, widths: shared(all, free, needs).slice(0, widths.length) } };
  }
  return block;
}

/**
 * What the others leave is shared equally among those without a width. Who needs more for a word gets more; if there isn't
 * enough for all words, the longest ones break.
 */
function shared(widths: readonly unknown[], room: number, needs: readonly number[] = []): number[] {
  const result = widths.map((width) => (typeof width === 'number' ? width : 0));
  const needOf = (index: number) => needs[index] ?? 0;
  const flexible = [...widths.keys()].filter((index) => !result[index]).sort((a, b) => needOf(b) - needOf(a));
  let left = room - result.reduce((sum, width) => sum + width, 0);
  const isTight = flexible.reduce((sum, index) => sum + needOf(index), 0) > left;
  (isTight ? flexible.reverse() : flexible).forEach((index, place) => {
    const equal = left / (flexible.length - place);
    left -= result[index] = isTight ? Math.min(equal, needOf(index)) : Math.max(equal, needOf(index));
  });
  return result;
}

/** How wide the longest word of each column is, roughly. What stands across several columns doesn't count. */
function longestWords(body: readonly (readonly Block[])[]) {
  const rows = body.filter((row) => !row[0]?.colSpan);
  return (rows[0] ?? []).map((_, column) => {
    const lengths = rows.flatMap((row) => textOf(row[column]).split(/\s+/)).map(({ length }) => length);
    return Math.min(LONGEST, Math.max(...lengths)) * 5.5;
  });
}
