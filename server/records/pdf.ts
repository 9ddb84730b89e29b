import type { Picture } from './picture.ts';

/** What a PDF is made of: text, headings, answers to questions, and pictures over what is said of them. */
export type PdfBlock =
  | string
  | { heading: string; isMinor?: boolean }
  | { question: string; answer: string }
  | { picture: Picture; caption: string };

const page = { width: 612, height: 792, margin: 56 };
const leading = 16;
const perLine = 92;
/** Of a signature. */
const largest = { width: 220, height: 48 };

interface Piece {
  height: number;
  /** The space that must be left on the page, so that no heading stands alone at its end. */
  needed?: number;
  /** Draws it with its lower edge at `y`. */
  draw(y: number): string;
}

/** What the fonts lack and Unicode can't take apart into a letter and its accents. */
const alike: Record<string, string> = {
  ...{ Ł: 'L', ł: 'l', Đ: 'D', đ: 'd', Ħ: 'H', ħ: 'h', Ŧ: 'T', ŧ: 't', Ŋ: 'N', ŋ: 'n', ı: 'i' },
  ...{ Œ: 'OE', œ: 'oe', Ə: 'A', ə: 'a', ẞ: 'SS' },
  ...{ '–': '-', '—': '-', '‑': '-', '•': '-', '‘': "'", '’': "'", ʻ: "'", ʼ: "'", '“': '"', '”': '"', '…': '...' },
};
/** The fonts have Western European letters only: others lose their accents, so that every Latin name can be read. */
const western = (text: string) =>
  text
    .normalize('NFC')
    .replace(/[^ -~¡-ÿ]/gu, (letter) =>
      /\p{M}/u.test(letter) ? '' : (alike[letter] ?? /^[ -~]/.exec(letter.normalize('NFKD'))?.[0] ?? '?'),
    );
const shown = (text: string) => `(${western(text).replace(/[\\()]/g, '\\$&')})`;
const wrapped = (line: string, most = perLine) =>
  line.match(new RegExp(`.{1,${most}}(?=\\s|$)|\\S{${most}}`, 'g'))?.map((part) => part.trim()) ?? [''];

const soft = '0.4 g';
/** `softLength`: how many letters at its start are gray. */
const words = (text: string, font = '/Plain 11', softLength = 0): Piece => ({
  height: leading,
  draw(y) {
    const start = softLength > 0 ? `${soft} ${shown(text.slice(0, softLength))} Tj 0 g ` : '';
    return `BT ${font} Tf ${page.margin} ${y + 4} Td ${start}${shown(text.slice(Math.max(softLength, 0)))} Tj ET`;
  },
});

/** The question is gray, so that the answers stand out. */
function answered({ question, answer }: { question: string; answer: string }) {
  let left = question.length;
  return `${question} ${answer}`.split(/\r?\n/).flatMap((line) =>
    wrapped(line).map((part) => {
      const piece = words(part, undefined, Math.min(left, part.length));
      left -= part.length + 1;
      return piece;
    }),
  );
}

/** Sheets of paper come apart: each says what it belongs to. */
const footer = (text: string, number: number, count: number) =>
  `${soft} BT /Plain 9 Tf ${page.margin} ${page.margin / 2} Td ${shown(`Page ${number} of ${count}  |  ${text}`)} Tj ET 0 g`;

function picture({ width, height }: Picture, name: string): Piece {
  // a pixel of a screen is 3/4 of a point, and signatures have at least two for each
  const scale = Math.min(0.375, largest.width / width, largest.height / height);
  const place = [width * scale, 0, 0, height * scale, page.margin].map((number) => number.toFixed(2)).join(' ');
  return {
    height: height * scale + leading / 2,
    needed: height * scale + 2 * leading,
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
  const pieces = blocks.flatMap((block, at): Piece[] => {
    if (!block && isSpace(blocks[at - 1])) return [];
    if (typeof block === 'string') return wrapped(block).map((line) => words(line));
    if ('question' in block) return answered(block);
    if ('picture' in block)
      return [picture(block.picture, `/Picture${pictures.push(block.picture)}`), words(block.caption)];
    const lines = wrapped(block.heading).map((line) => words(line, block.isMinor ? '/Bold 11' : '/Bold 12'));
    return [{ height: leading / 2, needed: 4 * leading, draw: () => '' }, ...lines];
  });

  const top = page.height - page.margin;
  const pages: string[][] = [[]];
  let y = top;
  pieces.unshift(...wrapped(title, 60).map((line) => words(line, '/Bold 14')), words(''));
  for (const { height, needed = height, draw } of pieces) {
    if (y - needed < page.margin) {
      pages.push([]);
      y = top;
    }
    y -= height;
    pages.at(-1)!.push(draw(y));
  }

  const source = [title, about].filter(Boolean).join(', ');
  pages.forEach((lines, at) => lines.push(footer(source, at + 1, pages.length)));

  const font = (name: string) => `<< /Type /Font /Subtype /Type1 /BaseFont /${name} /Encoding /WinAnsiEncoding >>`;
  const stream = (about: string, content: string) =>
    `<< ${about} /Length ${content.length} >>\nstream\n${content}\nendstream`;
  const firstPicture = 5;
  const firstPage = firstPicture + pictures.length;
  const named = pictures.map((_, at) => `/Picture${at + 1} ${firstPicture + at} 0 R`).join(' ');
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, at) => `${firstPage + 2 * at} 0 R`).join(' ')}]
    /MediaBox [0 0 ${page.width} ${page.height}]
    /Resources << /Font << /Plain 3 0 R /Bold 4 0 R >> /XObject << ${named} >> >> >>`,
    font('Helvetica'),
    font('Helvetica-Bold'),
    ...pictures.map(({ width, height, shades }) =>
      stream(
        `/Type /XObject /Subtype /Image /Width ${width} /Height ${height} /ColorSpace /DeviceGray /BitsPerComponent 8
        /Filter /FlateDecode`,
        shades.toString('latin1'),
      ),
    ),
    ...pages.flatMap((lines, at) => [
      `<< /Type /Page /Parent 2 0 R /Contents ${firstPage + 2 * at + 1} 0 R >>`,
      stream('', lines.filter(Boolean).join('\n')),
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
