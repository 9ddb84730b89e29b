import pdfMake from 'pdfmake/build/pdfmake.js';
import { withoutLigatures } from '../../../core/helpers/ligatures';
import { append, Attachment, openAttachments } from './attachments';
import { Block, INK, Sheet } from './blocks';
import { inPoints } from './column-widths';
import { PAPER } from './paper-size';

/** Draws sheets on letter paper: the same in a worker of the browser and on the server. */
export interface Frame {
  /** "Jan 5, 2026 at 3:05 PM": the same on all pages. */
  time: string;
  /** A PNG, three times as wide as high. */
  logo: Uint8Array;
  /** PDF and JPEG files, which follow the sheets. */
  attachments?: readonly Attachment[];
}

const { side, footer: FOOTER } = PAPER;
const PAGE = {
  pageSize: 'LETTER',
  pageMargins: [side, side, side, PAPER.bottom],
  defaultStyle: { font: 'Report', fontSize: 8 },
};

const every = (points: number) => () => points;
const layouts = {
  rows: {
    hLineWidth: every(0),
    vLineWidth: every(0),
    paddingTop: every(3),
    paddingBottom: every(3),
    fillColor: (row: number) => (row > 1 && row % 2 ? INK.stripe : null),
  },
  grid: {
    hLineWidth: every(0.5),
    vLineWidth: every(0.5),
    paddingTop: every(1),
    paddingBottom: every(1),
    paddingLeft: every(1),
    paddingRight: every(1),
  },
};

let typeface: Uint8Array;
/** Two cuts of one typeface as TrueType files: the library reads no WOFF2. Once is enough. */
export function useFonts(fonts: { normal: Uint8Array; bold: Uint8Array }) {
  typeface = fonts.normal;
  const files = Object.entries(fonts).map(([cut, data]) => [`${cut}.ttf`, { data }]);
  pdfMake.addVirtualFileSystem(Object.fromEntries(files));
  pdfMake.setFonts({
    Report: { normal: 'normal.ttf', bold: 'bold.ttf', italics: 'normal.ttf', bolditalics: 'bold.ttf' },
  });
  pdfMake.setTableLayouts(layouts);
}

type Around = Record<'getFollowingNodesOnPage' | 'getPreviousNodesOnPage', () => Block[]>;
const isContent = ({ style, stack }: Block) => style !== 'headline' && !stack;
/** Whether to move it. Where only headlines are above it, what follows is too long for their page, and also for the next. */
const isLastOnPage = (block: Block, { getFollowingNodesOnPage, getPreviousNodesOnPage }: Around) =>
  !!block.headlineLevel &&
  getFollowingNodesOnPage().every(({ style }) => style === 'headline') &&
  getPreviousNodesOnPage().some(isContent);
const headlinesIn = (blocks: readonly Block[]): Block[] =>
  blocks.flatMap((block) => [
    ...(block?.headlineLevel ? [block] : []),
    ...headlinesIn(block?.stack ?? block?.columns ?? []),
  ]);

/** Each sheet begins a page. */
const startOf = (index: number): Block => ({ text: '', pageBreak: index ? 'before' : undefined });

/**
 * A headline never ends a page, nor do several in a row. For each one that moves to the next page, the library lays out
 * everything again. That would take far too long for many sheets, so this moves one in each of them at a time, and goes on
 * with the sheets that have changed.
 */
async function moveHeadlines(contents: readonly Block[][]) {
  for (let sheets = contents; sheets.length;) {
    const headlines = sheets.flatMap((content, sheet) => headlinesIn(content).map((block) => ({ block, sheet })));
    headlines.forEach(({ block }, index) => (block.headlineLevel = index + 1));
    const moved = new Map<number, Block>();
    const pageBreakBefore = (drawn: Block, around: Around) => {
      const { block, sheet } = headlines[drawn.headlineLevel - 1] ?? {};
      if (block && !moved.has(sheet!) && isLastOnPage(drawn, around)) moved.set(sheet!, block);
      return false;
    };
    // a copy: the library writes into what it draws
    const content = structuredClone(sheets).flatMap((blocks, index) => [startOf(index), ...blocks]);
    await pdfMake.createPdf({ ...PAGE, content, pageBreakBefore, maxPagesNumber: 1 }).getStream();
    for (const block of moved.values()) block.pageBreak = 'before';
    sheets = sheets.filter((_, sheet) => moved.has(sheet));
  }
}

/** Without the space below the last block: where that doesn't fit on the page, the library adds an empty one. */
const trimmed = (blocks: readonly Block[]): Block[] =>
  blocks.map((block, index) => (index === blocks.length - 1 ? withoutSpaceBelow(block) : block));
function withoutSpaceBelow(block: Block): Block {
  const { margin, stack, columns } = block;
  return {
    ...(typeof block === 'object' ? block : { text: block }),
    ...(margin && { margin: [...margin.slice(0, 3), 0] }),
    ...(stack && { stack: trimmed(stack) }),
    ...(columns && { columns: columns.map(withoutSpaceBelow) }),
  };
}

export async function print(all: readonly Sheet[], { time, logo, attachments = [] }: Frame): Promise<Uint8Array> {
  const { files, missing } = await openAttachments(attachments, typeface);
  const sheets: Sheet[] = JSON.parse(withoutLigatures(JSON.stringify([...all, ...missing])));
  const attached = files.reduce((sum, file) => sum + file.getPageCount(), 0);

  // the library notes on every block where it came to stand
  const starts = sheets.map((_, index) => startOf(index));
  const ownerOf = (page: number) =>
    sheets[starts.findLastIndex((start) => start.positions[0].pageNumber <= page)]!.owner;
  const footer = (page: number, pages: number) => ({
    columns: [
      { text: ['Generated for ', { text: ownerOf(page), bold: true, fontSize: 8 }, ` on ${time}`] },
      { image: 'logo', ...FOOTER.logo, alignment: 'center' },
      { text: `Page ${page} of ${pages + attached}`, alignment: 'right' },
    ],
    margin: [side, 6, side, 0],
    fontSize: FOOTER.fontSize,
  });
  const contents = sheets.map(({ content }) =>
    trimmed(content).map((block) => inPoints(block, PAPER.width - 2 * side)),
  );
  if (sheets.length > 1) await moveHeadlines(contents);
  const content = contents.flatMap((blocks, index) => [starts[index], ...blocks]);
  const bytes: Uint8Array = await pdfMake
    .createPdf({
      ...PAGE,
      footer,
      images: { logo },
      tagged: true,
      language: 'en-US',
      pageBreakBefore: isLastOnPage,
      content,
    })
    .getBuffer();
  return files.length ? append(bytes, files, logo) : bytes;
}
