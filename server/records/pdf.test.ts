/*
 * Creates PDFs with `pdf` and reads their text back, one string for each page, to check letters,
 * line breaks and page breaks. The tests of page breaks repeat this with more and more content, so
 * that the end of a page falls on different pieces.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { textOfPdf } from '../test/pdf-text.ts';
import { pdf, type PdfBlock } from './pdf.ts';

test('names are printed as they are written, and long words break', async () => {
  const names = [
    'José Müller-Strauß',
    'Łukasz Żółć',
    'Đặng Thị Ngọc',
    'İbrahim Yıldız',
    'Dvořák',
    'Kaʻiulani O’Neil (Ana)',
  ];
  const link = `https://portal.example.org/${'residents/'.repeat(20)}`;
  // Decomposed accents go in, but the composed names have to come out.
  const answers = names.map((answer) => ({ question: 'Name:', answer: answer.normalize('NFD') }));
  const [text] = await textOfPdf(pdf('Żółć', [...answers, link, 'pasted\ttext, hyphen\u00adated']));
  assert.ok(text!.includes('pasted text, hyphenated'), text);
  for (const name of names) assert.ok(text!.includes(`Name: ${name}`), `${name} is not in ${text}`);
  // The link is wider than a line and has no spaces, so it breaks between letters: whitespace is
  // ignored here.
  assert.ok(text!.replace(/\s/g, '').includes(link));
});

test('no heading, signature or single line stands alone, wherever a page ends', async () => {
  const end: PdfBlock[] = [
    { heading: 'Contacts' },
    { heading: 'Contact 1', isMinor: true },
    { question: 'Address:', answer: 'long '.repeat(60).trim() + ' end' },
    '',
    { together: [{ heading: 'Signatures' }, 'Signed by Ana', '', 'Signed by Omar', ''] },
  ];
  // 40 lines fit under the title, so the end of the page moves through all of `end`.
  for (let lines = 20; lines < 42; lines++) {
    const pages = await textOfPdf(pdf('Form', [...Array.from({ length: lines }, () => 'line'), ...end]));
    // Page ends become `|`, which `[^|]*` can't cross: a match lies on one page.
    const all = pages.join('|');
    assert.match(all, /Contacts Contact 1 Address: long [^|]*long/);
    assert.match(all, /long [^|]*long end/);
    assert.match(all, /Signatures Signed by Ana Signed by Omar/);
    // The footer has none of these words, so a page with nothing else fails.
    assert.ok(
      pages.every((text) => /(line|long|Signed)/.test(text)),
      `an empty page after ${lines} lines`,
    );
  }
});

test('what belongs together is on one page, and the pages are full', async () => {
  // A block takes 136 points, 8 of space and 8 lines of 16, so four fit on the first page.
  const block = (_: unknown, at: number): PdfBlock => ({
    together: [{ heading: `Part ${at}` }, ...Array.from({ length: 6 }, () => 'line'), `end ${at}`],
  });
  for (let blocks = 4; blocks < 14; blocks++) {
    const pages = await textOfPdf(pdf('Order', ['Letterhead', ...Array.from({ length: blocks }, block)]));
    for (const [at, page] of pages.entries()) {
      const begun = page.match(/(?<=Part )\d+/g);
      // A block split between pages would leave its `Part` and `end` numbers on different ones.
      assert.deepEqual(page.match(/(?<=end )\d+/g), begun, `${blocks} blocks`);
      assert.ok(begun!.length > 3 || at === pages.length - 1, `${blocks} blocks`);
    }
  }
});
