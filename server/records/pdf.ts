import type { Picture } from './picture.ts';
import { Letters, widthOf, type Cut } from './typeface.ts';

/** What a PDF is made of: text, headings, answers to questions, and pictures over what is said of them. */
export type PdfBlock =
  | string
  | { heading: string; isMinor?: boolean }
  | { question: string; answer: string }
  | { picture: Picture; caption: string }
  /** What belongs on one page, such as signatures. */
  | { together: readonly PdfBlock[] };

const page = { width: 612, height: 792, margin: 56 };
const leading = 16;
const PLAIN = { cut: 'normal', size: 10.5 } as const;
/** Of a signature. */
const largest = { width: 220, height: 48 };

interface Piece {
  height: number;
  /** No page ends between this and the next piece. */
  withNext?: boolean;
  /** Draws it with its lower edge at `y`. Space has nothing to draw. */
  draw?(y: number, letters: Record<Cut, Letters>): string;
}

interface Style {
  cut: Cut;
  size: number;
}

/** Breaks a text into lines, and a word that is longer than a line. */
function wrapped(text: string, { cut, size }: Style = PLAIN) {
  const most = page.width - 2 * page.margin;
  const lines = [''];
  for (const word of text.split(/ +/)) {
    const longer = `${lines.at(-1)} ${word}`.trimStart();
    if (widthOf(cut, size, longer) <= most) {
      lines[lines.length - 1] = longer;
      continue;
    }
    if (lines.at(-1)) lines.push('');
    for (const letter of word) {
      if (widthOf(cut, size, lines.at(-1)! + letter) > most) lines.push('');
      lines[lines.length - 1] += letter;
    }
  }
  return lines;
}

const soft = '0.4 g';
/** `softLength`: how many letters at its start are gray. */
const words = (text: string, { cut, size }: Style = PLAIN, softLength = 0): Piece => ({
  height: leading,
  draw(y, { [cut]: letters }) {
    const start = softLength > 0 ? `${soft} ${letters.write(text.slice(0, softLength))} Tj 0 g ` : '';
    const rest = letters.write(text.slice(Math.max(softLength, 0)));
    return `BT /${cut} ${size} Tf ${page.margin} ${y + 4} Td ${start}${rest} Tj ET`;
  },
});
/** No line of a paragraph stands alone on a page. */
const paragraph = (lines: readonly Piece[]) =>
  lines.map((line, at) => ({ ...line, withNext: lines.length > 1 && (at === 0 || at === lines.length - 2) }));
const linesOf = (text: string, style?: Style) => paragraph(wrapped(text, style).map((line) => words(line, style)));
const together = (pieces: readonly Piece[]) =>
  pieces.map((piece, at) => (at < pieces.length - 1 ? { ...piece, withNext: true } : piece));
const space = (height: number): Piece => ({ height, withNext: true });

/** The question is gray, so that the answers stand out. */
function answered({ question, answer }: { question: string; answer: string }) {
  let left = question.length;
  const lines = `${question} ${answer}`.split(/\r?\n/).flatMap((line) => wrapped(line));
  return paragraph(
    lines.map((line) => {
      const piece = words(line, undefined, Math.min(left, line.length));
      left -= line.length + 1;
      return piece;
    }),
  );
}

/** Sheets of paper come apart: each says what it belongs to. */
function footer(text: string, number: number, count: number, { normal }: Record<Cut, Letters>) {
  const lines = wrapped(`Page ${number} of ${count} | ${text}`, { cut: 'normal', size: 9 });
  const top = page.margin / 2 + (lines.length - 1) * 5.5;
  const drawn = lines.map((line) => `${normal.write(line)} Tj 0 -11 Td`).join(' ');
  return `${soft} BT /normal 9 Tf ${page.margin} ${top} Td ${drawn} ET 0 g`;
}

function picture({ width, height }: Picture, name: string): Piece {
  // a pixel of a screen is 3/4 of a point, and signatures have at least two for each
  const scale = Math.min(0.375, largest.width / width, largest.height / height);
  const place = [width * scale, 0, 0, height * scale, page.margin].map((number) => number.toFixed(2)).join(' ');
  return {
    height: height * scale + leading / 2,
    withNext: true,
    draw: (y) => `q ${place} ${y} cm ${name} Do Q`,
  };
}

/**
 * Creates a simple PDF. PDF libraries are asynchronous, and work on records can't be. `about` says on each page whose it
 * is, after the title.
 */
export function pdf(title: string, blocks: readonly PdfBlock[], about = ''): Uint8Array {
  const pictures: Picture[] = [];
  const isSpace = (block: PdfBlock | undefined) => !block || (typeof block === 'object' && 'heading' in block);
  const piecesOf = (blocks: readonly PdfBlock[]): Piece[] =>
    blocks.flatMap((block, at): Piece[] => {
      if (!block) return isSpace(blocks[at - 1]) ? [] : [space(leading)];
      if (typeof block === 'string') return linesOf(block);
      if ('together' in block) return together(piecesOf(block.together));
      if ('question' in block) return answered(block);
      if ('picture' in block)
        return [picture(block.picture, `/Picture${pictures.push(block.picture)}`), ...linesOf(block.caption)];
      const lines = linesOf(block.heading, { cut: 'bold', size: block.isMinor ? 10.5 : 12 });
      return [space(leading / 2), ...lines.map((line) => ({ ...line, withNext: true }))];
    });
  const pieces = [...linesOf(title, { cut: 'bold', size: 14 }), space(leading), ...piecesOf(blocks)];

  const top = page.height - page.margin;
  const pages: string[][] = [[]];
  const letters = { normal: new Letters('normal'), bold: new Letters('bold') };
  let y = top;
  pieces.forEach(({ height, draw }, at) => {
    if (!draw) {
      if (y < top) y -= height;
      return;
    }
    let needed = height;
    for (let next = at; pieces[next]?.withNext; next++) needed += pieces[next + 1]?.height ?? 0;
    // what is longer than a page has to break somewhere
    if (y - (needed > top - page.margin ? height : needed) < page.margin) {
      pages.push([]);
      y = top;
    }
    y -= height;
    pages.at(-1)!.push(draw(y, letters));
  });

  const source = [title, about].filter(Boolean).join(', ');
  pages.forEach((lines, at) => lines.push(footer(source, at + 1, pages.length, letters)));

  const stream = (about: string, content: string | Buffer) =>
    `<< ${about} /Length ${content.length} >>\nstream\n${content.toString('latin1')}\nendstream`;
  const [firstFont, ofFont] = [3, 5];
  const firstPicture = firstFont + 2 * ofFont;
  const firstPage = firstPicture + pictures.length;
  const named = pictures.map((_, at) => `/Picture${at + 1} ${firstPicture + at} 0 R`).join(' ');
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, at) => `${firstPage + 2 * at} 0 R`).join(' ')}]
    /MediaBox [0 0 ${page.width} ${page.height}]
    /Resources << /Font << /normal ${firstFont} 0 R /bold ${firstFont + ofFont} 0 R >> /XObject << ${named} >> >> >>`,
    ...letters.normal.objects(firstFont, stream),
    ...letters.bold.objects(firstFont + ofFont, stream),
    ...pictures.map(({ width, height, shades }) =>
      stream(
        `/Type /XObject /Subtype /Image /Width ${width} /Height ${height} /ColorSpace /DeviceGray /BitsPerComponent 8
        /Filter /FlateDecode`,
        shades,
      ),
    ),
    ...pages.flatMap((lines, at) => [
      `<< /Type /Page /Parent 2 0 R /Contents ${firstPage + 2 * at + 1} 0 R >>`,
      stream('', lines.join('\n')),
    ]),
  ];
  let file = '%PDF-1.4\n';
  const places = objects.map((object, index) => {
    const place = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const table = file.length;
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`;
  file += `trailer << /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${table}\n%%EOF\n`;
  return Buffer.from(file, 'latin1');
}
