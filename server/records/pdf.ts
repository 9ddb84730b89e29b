import type { Picture } from './picture.ts';

/** What a PDF is made of: lines of text, headings, and pictures over what is said of them. */
export type PdfBlock = string | { heading: string } | { picture: Picture; caption: string };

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
const shown = (text: string) => `(${western(text.trim()).replace(/[\\()]/g, '\\$&')})`;
const wrapped = (line: string, most = perLine) =>
  line.match(new RegExp(`.{1,${most}}(?=\\s|$)|\\S{${most}}`, 'g')) ?? [''];

const words = (text: string, font = '/Plain 11'): Piece => ({
  height: leading,
  draw: (y) => `BT ${font} Tf ${page.margin} ${y + 4} Td ${shown(text)} Tj ET`,
});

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

/** Creates a simple PDF. PDF libraries are asynchronous, and work on records can't be. */
export function pdf(title: string, blocks: readonly PdfBlock[]): Uint8Array {
  const pictures: Picture[] = [];
  const pieces = blocks.flatMap((block): Piece[] => {
    if (typeof block === 'string') return wrapped(block).map((line) => words(line));
    if ('picture' in block)
      return [picture(block.picture, `/Picture${pictures.push(block.picture)}`), words(block.caption)];
    const lines = wrapped(block.heading).map((line) => words(line, '/Bold 12'));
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
