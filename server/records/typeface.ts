import { readFileSync } from 'node:fs';
import { deflateSync } from 'node:zlib';
import { create, type Font } from 'fontkit';
import { withoutLigatures } from '../../src/core/helpers/ligatures.ts';

const folder = new URL('../../node_modules/@expo-google-fonts/inter/', import.meta.url);
const read = (name: string) => readFileSync(new URL(`${name}/Inter_${name}.ttf`, folder));

/** The typeface of everything that is printed, as TrueType files. */
export const typeface = { normal: read('400Regular'), bold: read('600SemiBold') };
export type Cut = keyof typeof typeface;
const fonts = { normal: create(typeface.normal) as Font, bold: create(typeface.bold) as Font };

/** Tabs and soft hyphens, as in texts that were pasted, have no letter of their own. */
const glyphsOf = (cut: Cut, text: string) =>
  fonts[cut].glyphsForString(withoutLigatures(text.normalize('NFC')).replace(/\s/g, ' ').replaceAll('\u00ad', ''));

/** In points. */
export const widthOf = (cut: Cut, size: number, text: string) =>
  glyphsOf(cut, text).reduce((sum, { advanceWidth }) => sum + advanceWidth, 0) * (size / fonts[cut].unitsPerEm);

const hex = (number: number) => number.toString(16).padStart(4, '0');
const utf16 = (text: string) => [...Array(text.length).keys()].map((at) => hex(text.charCodeAt(at))).join('');

/** The letters of a cut that one PDF uses. Only they are embedded. */
export class Letters {
  private readonly cut: Cut;
  private readonly font: Font;
  private readonly subset;
  private readonly used = new Map<number, { width: number; text: string }>();

  constructor(cut: Cut) {
    this.cut = cut;
    this.font = fonts[cut];
    this.subset = this.font.createSubset();
  }

  /** A text as a PDF writes it: the number of each letter in this subset. */
  write(text: string) {
    const numbers = glyphsOf(this.cut, text).map((glyph) => {
      const number = this.subset.includeGlyph(glyph.id);
      const width = Math.round((glyph.advanceWidth * 1000) / this.font.unitsPerEm);
      this.used.set(number, { width, text: String.fromCodePoint(...glyph.codePoints) });
      return hex(number);
    });
    return `<${numbers.join('')}>`;
  }

  /** The objects of the font in a PDF. The first one is the font, and has the number `first`. */
  objects(first: number, stream: (about: string, content: Buffer) => string) {
    const { ascent, descent, capHeight, bbox, unitsPerEm } = this.font;
    const scaled = (value: number) => Math.round((value * 1000) / unitsPerEm);
    const letters = [...this.used].sort(([a], [b]) => a - b);
    const name = `/VERIMO+${this.font.postscriptName}`;
    const packed = (about: string, content: string | Uint8Array) =>
      stream(`/Filter /FlateDecode ${about}`, deflateSync(content));
    const file = this.subset.encode();
    // what a search finds, and what is copied
    const texts = letters.map(([number, { text }]) => `1 beginbfchar\n<${hex(number)}> <${utf16(text)}>\nendbfchar`);
    return [
      `<< /Type /Font /Subtype /Type0 /BaseFont ${name} /Encoding /Identity-H /DescendantFonts [${first + 1} 0 R]
      /ToUnicode ${first + 4} 0 R >>`,
      `<< /Type /Font /Subtype /CIDFontType2 /BaseFont ${name} /CIDToGIDMap /Identity /FontDescriptor ${first + 2} 0 R
      /CIDSystemInfo << /Registry (Adobe) /Ordering (Identity) /Supplement 0 >>
      /W [${letters.map(([number, { width }]) => `${number} [${width}]`).join(' ')}] >>`,
      `<< /Type /FontDescriptor /FontName ${name} /Flags 4 /ItalicAngle 0 /StemV 80 /Ascent ${scaled(ascent)}
      /Descent ${scaled(descent)} /CapHeight ${scaled(capHeight)} /FontFile2 ${first + 3} 0 R
      /FontBBox [${[bbox.minX, bbox.minY, bbox.maxX, bbox.maxY].map(scaled).join(' ')}] >>`,
      packed(`/Length1 ${file.length}`, file),
      packed(
        '',
        `/CIDInit /ProcSet findresource begin 12 dict begin begincmap /CMapName /Texts def /CMapType 2 def
        1 begincodespacerange <0000> <ffff> endcodespacerange
        ${texts.join('\n')}
        endcmap CMapName currentdict /CMap defineresource pop end end`,
      ),
    ];
  }
}
