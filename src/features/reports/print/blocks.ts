/**
 * What reports are made of. Blocks are plain data, so that they can be sent to a worker, laid out on paper
 * (`paper.ts`), and drawn as a preview. Whatever else the PDF library can draw may stand between them.
 */

/** A text, or an object such as `{ text, bold, fillColor }`. */
export type Block = any;
/** `undefined` and `null` print as an empty cell. */
export type Column<Row> = readonly [title: string, cell: (row: Row) => Block, width?: number];

/** What is printed about one person, on pages of their own. */
export interface Sheet {
  owner: string;
  content: Block[];
}

export const INK = { soft: '#5b6672', head: '#e4e8ec', stripe: '#f4f6f8' };

/** The text of a block, without that of a table or a picture in it. */
export const textOf = (block: Block): string =>
  typeof block === 'string' || typeof block === 'number'
    ? String(block)
    : Array.isArray(block)
      ? block.map(textOf).join('')
      : textOf(block?.text ?? '');

/** Across the page. */
export const line = (lineWidth: number): Block => ({
  canvas: [{ type: 'line', x1: 0, y1: 0, x2: 576, y2: 0, lineWidth }],
});
export const heading = (text: string): Block => headline({ text, fontSize: 10, bold: true, margin: [0, 6, 0, 3] });

/** Belongs to what follows, and so never ends a page. The mark tells its own parts from what follows. */
export function headline(block: Block): Block {
  const marked = (part: Block): Block => {
    if (typeof part !== 'object') return { text: part, style: 'headline' };
    const { stack, columns } = part;
    return {
      ...part,
      style: 'headline',
      ...(stack && { stack: stack.map(marked) }),
      ...(columns && { columns: columns.map(marked) }),
    };
  };
  return { ...marked(block), headlineLevel: 1 };
}
/** Says why something isn't printed. */
export const note = (text: string): Block => ({ text, color: INK.soft, alignment: 'center', margin: [0, 4, 0, 4] });
/** Says that there is nothing to print. */
export const none = (text: string): Block => ({ ...note(text), isNone: true });
/** Whether it only says that there is nothing to print. */
export const isEmpty = ({ content }: Sheet) => content.every(({ style, isNone }) => style === 'headline' || isNone);

/** A picture from a data URL: a drawing as it is, a photo in a circle. */
export function portrait(url: string, width = 72): Block {
  const [type = '', data = ''] = url.split(';base64,');
  if (type.includes('svg')) {
    const bytes = Uint8Array.from(atob(data), (letter) => letter.charCodeAt(0));
    return { svg: new TextDecoder().decode(bytes), width };
  }
  const svg = `<svg viewBox="0 0 80 80"><clipPath id="round"><circle cx="40" cy="40" r="40"/></clipPath>
    <image href="${url}" width="80" height="80" preserveAspectRatio="xMidYMid slice" clip-path="url(#round)"/></svg>`;
  return { svg, width };
}

/** What must not be torn apart by the end of a page. */
export const together = (...stack: Block[]): Block => ({ stack, unbreakable: true });

/** A caption with its value. */
export const fact = (label: string, value: string | number | null | undefined): Block => ({
  stack: [
    { text: label, fontSize: 7, color: INK.soft },
    { text: String(value ?? '').trim() || '-', margin: [0, 0, 0, 3] },
  ],
});
/** Facts side by side, `perRow` in a row. */
export function facts(perRow: number, all: readonly Block[]): Block {
  const rows = Array.from({ length: Math.ceil(all.length / perRow) }, (_, row) =>
    all.slice(row * perRow).slice(0, perRow),
  );
  const filled = (row: readonly Block[]) => Array.from({ length: perRow }, (_, index) => row[index] ?? '');
  return { stack: rows.map((row) => ({ columns: filled(row), columnGap: 8 })) };
}

/** Its name and the titles of its columns stand on every page that it reaches; no row is torn apart. */
export function table<Row>(name: string, columns: readonly Column<Row>[], rows: readonly Row[]): Block {
  const across = (cell: object) => [{ ...cell, colSpan: columns.length }, ...columns.slice(1).map(() => '')];
  const body = rows.map((row) => columns.map(([, cell]) => cell(row) ?? ''));
  return {
    table: {
      headerRows: 2,
      keepWithHeaderRows: 1,
      dontBreakRows: true,
      widths: columns.map(([, , width = '*']) => width),
      body: [
        across({ text: name, fontSize: 10, bold: true }),
        columns.map(([text]) => ({ text: text.toUpperCase(), bold: true, fillColor: INK.head, fontSize: 7 })),
        ...(rows.length ? body : [across({ text: 'No records found', alignment: 'center', color: INK.soft })]),
      ],
    },
    layout: 'rows',
    margin: [0, 4, 0, 4],
    isNone: !rows.length,
  };
}

/** Small cells with a line around each, such as the days of a month. It leaves room for as many columns as are absent. */
export const grid = (widths: (number | '*')[], body: Block[][], absent = 0): Block => ({
  table: { headerRows: 2, widths, body, absent, dontBreakRows: true },
  layout: 'grid',
  fontSize: 6.5,
});
