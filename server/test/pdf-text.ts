import { getDocument, Util } from 'pdfjs-dist/legacy/build/pdf.mjs';

/** The text of each page, as a search in a viewer finds it. What stands beside the paper or sideways is left out. */
export async function textOfPdf(data: Uint8Array): Promise<string[]> {
  const task = getDocument({ data: new Uint8Array(data), verbosity: 0 });
  const file = await task.promise;
  const pages = Array.from({ length: file.numPages }, async (_, index) => {
    const page = await file.getPage(index + 1);
    const { transform, width: right } = page.getViewport({ scale: 1 });
    const { items } = await page.getTextContent();
    return items
      .map((item) => {
        if (!('str' in item)) return '';
        const [width, rise, , , x] = Util.transform(transform, item.transform) as number[];
        const isSeen = width! > 0 && Math.abs(rise!) < 0.01 && x! + item.width <= right;
        return isSeen ? item.str + (item.hasEOL ? ' ' : '') : '';
      })
      .join('');
  });
  const texts = await Promise.all(pages);
  await task.destroy();
  return texts.map((text) => text.replace(/\s+/g, ' '));
}

/** All text of the PDF at a URL. */
export const printedAt = async (url: string) =>
  (await textOfPdf(new Uint8Array(await (await fetch(url)).arrayBuffer()))).join(' ');
