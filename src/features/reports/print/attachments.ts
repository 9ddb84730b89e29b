import {
  concatTransformationMatrix,
  PageSizes,
  PDFBool,
  PDFDocument,
  PDFName,
  PDFPage,
  popGraphicsState,
  pushGraphicsState,
  StandardFonts,
} from '@cantoo/pdf-lib';
import { heading, Sheet } from './blocks';
import { PAPER } from './paper-size';

const { side: SIDE, footer: FOOTER } = PAPER;

/** A file of somebody in the report. */
export interface Attachment {
  owner: string;
  name: string;
  /** `undefined` for a file that the report only names. */
  bytes: Uint8Array | undefined;
}

/** Opens PDF and JPEG files, and says in a sheet for each person which ones can't be read. */
export async function openAttachments(attachments: readonly Attachment[], typeface: Uint8Array) {
  const opened = await Promise.all(attachments.map(({ bytes }) => open(bytes, typeface).catch(() => undefined)));
  const missing = attachments.filter((_, index) => !opened[index]);
  const owners = [...new Set(missing.map(({ owner }) => owner))];
  const namesOf = (person: string) => missing.filter(({ owner }) => owner === person).map(({ name }) => name);
  return {
    files: opened.filter((file) => !!file),
    missing: owners.map((owner) => missingFiles(owner, namesOf(owner))),
  };
}

/** A scan may be a picture, which gets a page of its own. */
async function open(file: Uint8Array | undefined, typeface: Uint8Array) {
  if (!file) return undefined;
  const isPicture = file[0] === 0xff;
  if (!isPicture) {
    const document = await openPdf(file, typeface);
    // in a damaged file, pages may fail only once they are copied: that must not stop the whole report
    await copyPages(document, await PDFDocument.create());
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

async function openPdf(file: Uint8Array, typeface: Uint8Array) {
  // the library opens a file that was cut off, too, with blank pages for what is missing
  const text = new TextDecoder('latin1').decode(file);
  const end = text.lastIndexOf('%%EOF');
  if (end < 0 || /\d obj\b/.test(text.slice(end))) throw new Error('The file is incomplete');
  const document = await PDFDocument.load(file);
  const form = document.getForm();
  const fields = form.getFields();
  // some programs leave it to the viewer to draw what was filled in
  const isUndrawn = form.acroForm.dict.get(PDFName.of('NeedAppearances')) === PDFBool.True;
  if (isUndrawn) fields.forEach(({ ref }) => form.markFieldAsDirty(ref));
  if (fields.some((field) => field.needsAppearancesUpdate())) {
    // the typeface that the library brings has only Western European letters
    document.registerFontkit(await import('fontkit'));
    form.updateFieldAppearances(await document.embedFont(typeface, { subset: true }));
  }
  // fields are no part of a page: without this, what was filled in could be lost
  form.flatten({ updateFieldAppearances: false });
  return document;
}

/** Says which files are missing, so that nobody takes the report for complete. */
const missingFiles = (owner: string, names: readonly string[]): Sheet => ({
  owner,
  content: [
    heading('Files Not Included'),
    'This report does not include these files. Open and print them separately if you need them.',
    { ul: names, margin: [0, 3, 0, 0] },
  ],
});

/** Adds the pages of a file to another one, ready to be drawn on, and returns them with how wide they are. */
async function copyPages(from: PDFDocument, to: PDFDocument) {
  const pages = await to.copyPages(from, from.getPageIndices());
  return pages.map((page) => ({ page: to.addPage(page), right: asSeen(page) }));
}

/** Adds their pages to a report. They are numbered on, and name nobody. */
export async function append(report: Uint8Array, files: readonly PDFDocument[], logo: Uint8Array) {
  const all = await PDFDocument.load(report);
  const first = all.getPageCount();
  const added = [];
  for (const file of files) added.push(...(await copyPages(file, all)));
  const [picture, font] = [await all.embedPng(logo), await all.embedFont(StandardFonts.Helvetica)];
  const [{ width, height }, size] = [FOOTER.logo, FOOTER.fontSize];
  added.forEach(({ page, right }, index) => {
    const text = `Page ${first + index + 1} of ${first + added.length}`;
    page.drawImage(picture, { x: (right - width) / 2, y: SIDE - height / 2, width, height });
    page.drawText(text, { x: right - SIDE - font.widthOfTextAtSize(text, size), y: SIDE, size, font });
    page.pushOperators(popGraphicsState());
  });
  return all.save();
}

/** Lets drawing begin at the lower left corner of a page as its readers see it, and returns how wide it is. */
function asSeen(page: PDFPage) {
  const { x, y, width, height } = page.getCropBox();
  const turns = (((page.getRotation().angle / 90) % 4) + 4) % 4;
  const [cos, sin] = [[1, 0, -1, 0][turns]!, [0, 1, 0, -1][turns]!];
  const [left, bottom] = [turns === 1 || turns === 2 ? x + width : x, turns > 1 ? y + height : y];
  page.pushOperators(pushGraphicsState(), concatTransformationMatrix(cos, sin, -sin, cos, left, bottom));
  return turns % 2 ? height : width;
}
