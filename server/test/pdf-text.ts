import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';

/** The text of each page, as a search in a viewer finds it. What stands beside the paper is left out. */
export async function textOfPdf(data: Uint8Array): Promise<string[]> {
  const task = getDocument({ data: new Uint8Array(data), verbosity: 0 });
  const file = await task.promise;
  const pages = Array.from({ length: file.numPages }, async (_, index) => {
    const page = await file.getPage(index + 1);
    const right = page.view[2]!;
    const { items } = await page.getTextContent();
    return items
      .map((item) =>
        'str' in item && item.transform[4] + item.width <= right ? item.str + (item.hasEOL ? ' ' : '') : '',
      )
      .join('');
  });
  const texts = await Promise.all(pages);
  await task.destroy();
  return texts.map((text) => text.replace(/\s+/g, ' '));
}

/** All text of the PDF at a URL. */
export const printedAt = async (url: string) =>
  (await textOfPdf(new Uint8Array(await (await fetch(url)).arrayBuffer()))).join(' ');
