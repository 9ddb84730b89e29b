import { PageSizes, PDFDocument, StandardFonts } from '@cantoo/pdf-lib';
import pdfMake from 'pdfmake/build/pdfmake.js';
import { Block, heading, INK, Sheet } from './blocks';
import { inPoints } from './column-widths';

/** A file of somebody in the report. */
export interface Attachment {
  owner: string;
  name: string;
  bytes: Uint8Array;
}

/** Draws sheets on letter paper: the same in a worker of the browser and on the server. */
export interface Frame {
  /** "Jan 5, 2026 at 3:05 PM": the same on all pages. */
  time: string;
  /** A PNG, three times as wide as high. */
  logo: Uint8Array;
  /** PDF and JPEG files, which follow the sheets. */
  attachments?: readonly Attachment[];
}

const INCH = 72;
const SIDE = 0.25 * INCH;
const ROOM = 8.5 * INCH - 2 * SIDE;
const FOOTER = { fontSize: 6, logo: { width: 0.45 * INCH, height: 0.15 * INCH } };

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

/** Two cuts of one typeface as TrueType files: the library reads no WOFF2. Once is enough. */
export function useFonts(fonts: { normal: Uint8Array; bold: Uint8Array }) {
  const files = Object.entries(fonts).map(([cut, data]) => [`${cut}.ttf`, { data }]);
  pdfMake.addVirtualFileSystem(Object.fromEntries(files));
  pdfMake.setFonts({
    Report: { normal: 'normal.ttf', bold: 'bold.ttf', italics: 'normal.ttf', bolditalics: 'bold.ttf' },
  });
  pdfMake.setTableLayouts(layouts);
}

/** A headline never ends a page, nor do several in a row. */
const isLastOnPage = (block: Block, { getFollowingNodesOnPage }: { getFollowingNodesOnPage(): Block[] }) =>
  !!block.headlineLevel && getFollowingNodesOnPage().every(({ style }) => style === 'headline');

/** A scan may be a picture, which gets a page of its own. */
async function openAttachment(file: Uint8Array) {
  const isPicture = file[0] === 0xff;
  if (!isPicture) {
    const document = await PDFDocument.load(file);
    // fields are no part of a page: without this, what was filled in could be lost
    document.getForm().flatten();
    return document;
  }
  const paper = await PDFDocument.create();
  const picture = await paper.embedJpg(file);
  const page = paper.addPage(PageSizes.Letter);
  const [width, height] = [page.getWidth() - 2 * SIDE, page.getHeight() - 4 * SIDE];
  const size = picture.scaleToFit(width, height);
  page.drawImage(picture, { x: SIDE + (width - size.width) / 2, y: 2 * SIDE + (height - size.height) / 2, ...size });
  return paper;
}

/** Says which files are missing, so that nobody takes the report for complete. */
const missingFiles = (owner: string, names: readonly string[]): Sheet => ({
  owner,
  content: [
    heading('Files Not Included'),
    'These files could not be included in the report. Open and print them separately.',
    { ul: names, margin: [0, 3, 0, 0] },
  ],
});

export async function print(all: readonly Sheet[], { time, logo, attachments = [] }: Frame): Promise<Uint8Array> {
  const opened = await Promise.all(attachments.map(({ bytes }) => openAttachment(bytes).catch(() => undefined)));
  const files = opened.filter((file) => !!file);
  const missing = attachments.filter((_, index) => !opened[index]);
  const owners = [...new Set(missing.map(({ owner }) => owner))];
  const namesOf = (person: string) => missing.filter(({ owner }) => owner === person).map(({ name }) => name);
  const sheets = [...all, ...owners.map((owner) => missingFiles(owner, namesOf(owner)))];
  const attached = files.reduce((sum, file) => sum + file.getPageCount(), 0);

  // each sheet begins a page; the library notes on every block where it came to stand
  const starts = sheets.map((_, index): Block => ({ text: '', pageBreak: index ? 'before' : undefined }));
  const ownerOf = (page: number) =>
    sheets[starts.findLastIndex((start) => start.positions[0].pageNumber <= page)]!.owner;
  const footer = (page: number, pages: number) => ({
    columns: [
      { text: ['Generated for ', { text: ownerOf(page), bold: true, fontSize: 8 }, ` on ${time}`] },
      { image: 'logo', ...FOOTER.logo, alignment: 'center' },
      { text: `Page ${page} of ${pages + attached}`, alignment: 'right' },
    ],
    margin: [SIDE, 6, SIDE, 0],
    fontSize: FOOTER.fontSize,
  });
  const bytes: Uint8Array = await pdfMake
    .createPdf({
      pageSize: 'LETTER',
      pageMargins: [SIDE, SIDE, SIDE, 0.375 * INCH],
      footer,
      images: { logo },
      defaultStyle: { font: 'Report', fontSize: 8 },
      tagged: true,
      language: 'en-US',
      pageBreakBefore: isLastOnPage,
      content: sheets.flatMap(({ content }, index) => [
        starts[index],
        ...content.map((block) => inPoints(block, ROOM)),
      ]),
    })
    .getBuffer();
  return files.length ? append(bytes, files, logo) : bytes;
}

/** Their pages are numbered on, and name nobody. */
async function append(bytes: Uint8Array, files: readonly PDFDocument[], logo: Uint8Array) {
  const all = await PDFDocument.load(bytes);
  const first = all.getPageCount();
  for (const file of files) for (const page of await all.copyPages(file, file.getPageIndices())) all.addPage(page);
  const [picture, font] = [await all.embedPng(logo), await all.embedFont(StandardFonts.Helvetica)];
  const [{ width, height }, size, pages] = [FOOTER.logo, FOOTER.fontSize, all.getPages()];
  pages.slice(first).forEach((page, index) => {
    const text = `Page ${first + index + 1} of ${pages.length}`;
    page.drawImage(picture, { x: (page.getWidth() - width) / 2, y: SIDE - height / 2, width, height });
    page.drawText(text, { x: page.getWidth() - SIDE - font.widthOfTextAtSize(text, size), y: SIDE, size, font });
  });
  return all.save();
}
