import './newer-functions';
import { AnnotationLayer, AnnotationMode, getDocument, PDFPageProxy, PDFWorker } from 'pdfjs-dist/legacy/build/pdf.mjs';

/** The most pixels that phones can draw on one canvas. */
const MOST_PIXELS = 16_000_000;
/** Resolution of a printed page in pixels per point: 150 dpi. */
const PRINTED = 150 / 72;
const ASSETS = '/assets/pdf/';
const SHOWN = ['Link', 'Widget'];

/** The target of a link in a document. */
interface LinkTarget {
  toPage(number: number): void;
}

/** An open PDF. This file imports the whole PDF library, so load it lazily. */
export class PdfFile {
  private saved?: { hash: string; file: Blob };

  private constructor(
    private readonly task: ReturnType<typeof getDocument>,
    private readonly document: Awaited<ReturnType<typeof getDocument>['promise']>,
    private readonly port: Worker,
  ) {}

  static async open(url: string) {
    const port = new Worker(new URL('./pdf.worker', import.meta.url), { type: 'module' });
    const task = getDocument({
      url,
      worker: PDFWorker.create({ port }),
      verbosity: 0,
      // our content security policy forbids WebAssembly, so scanned pictures are decoded by scripts
      useWasm: false,
      wasmUrl: `${ASSETS}wasm/`,
      cMapUrl: `${ASSETS}cmaps/`,
      standardFontDataUrl: `${ASSETS}standard_fonts/`,
    });
    try {
      return new PdfFile(task, await task.promise, port);
    } catch (error) {
      port.terminate();
      throw error;
    }
  }

  get pageCount() {
    return this.document.numPages;
  }

  /** Whether fields were changed since the document was opened. */
  get hasChanged() {
    return this.document.annotationStorage.size > 0;
  }

  page(number: number) {
    return this.document.getPage(number);
  }

  /**
   * The document including the contents of its fields. The same contents are the same file, without a new date in it: so
   * the server recognizes a second attempt to store it.
   */
  async save() {
    const { hash } = this.document.annotationStorage.serializable;
    if (this.saved?.hash !== hash) this.saved = { hash, file: await this.written() };
    return this.saved.file;
  }

  private async written() {
    const bytes = this.hasChanged ? await this.document.saveDocument() : await this.document.getData();
    return new Blob([bytes as Uint8Array<ArrayBuffer>], { type: 'application/pdf' });
  }

  /** Draws a page at the given width, and puts its fields and links into the layer above it. */
  async draw(page: PDFPageProxy, width: number, canvas: HTMLCanvasElement, layer: HTMLDivElement, links: LinkTarget) {
    const scale = width / page.getViewport({ scale: 1 }).width;
    const viewport = page.getViewport({ scale });
    const density = Math.min(devicePixelRatio, Math.sqrt(MOST_PIXELS / (viewport.width * viewport.height)));
    await paint(page, canvas, scale * density, { annotationMode: AnnotationMode.ENABLE_FORMS });

    const { annotationStorage } = this.document;
    const linkService = this.linksOf(links) as never;
    const annotations = (await page.getAnnotations()).filter(({ subtype }) => SHOWN.includes(subtype));
    const shown = { div: layer, page, viewport: viewport.clone({ dontFlip: true }), linkService, annotationStorage };
    layer.style.setProperty('--total-scale-factor', `${scale}`);
    layer.replaceChildren();
    const above = { accessibilityManager: null, annotationCanvasMap: null, annotationEditorUIManager: null };
    await new AnnotationLayer({ ...shown, ...above, structTreeLayer: null, commentManager: null }).render({
      ...shown,
      annotations,
      renderForms: true,
    });
    // the library's own size needs newer browsers
    const [left = 0, bottom = 0, right = 0, top = 0] = page.view;
    Object.assign(layer.style, { width: `${(right - left) * scale}px`, height: `${(top - bottom) * scale}px` });
    for (const field of layer.querySelectorAll<HTMLInputElement>('input, select, textarea'))
      field.ariaLabel ??= field.closest('section')?.title || field.name;
  }

  async print() {
    const pictures: Blob[] = [];
    for (let number = 1; number <= this.pageCount; number++) {
      const canvas = document.createElement('canvas');
      await paint(await this.page(number), canvas, PRINTED, {
        intent: 'print',
        annotationMode: AnnotationMode.ENABLE_STORAGE,
        printAnnotationStorage: this.document.annotationStorage.print,
      });
      pictures.push(await new Promise<Blob>((resolve) => canvas.toBlob((picture) => resolve(picture!), 'image/png')));
    }
    await printPictures(pictures);
  }

  async close() {
    await this.task.destroy();
    this.port.terminate();
  }

  private linksOf({ toPage }: LinkTarget) {
    const nowhere = () => '#';
    return {
      addLinkAttributes(link: HTMLAnchorElement, url: string) {
        Object.assign(link, { href: url, target: '_blank', rel: 'noopener noreferrer' });
      },
      goToDestination: async (name: string | unknown[]) => {
        const target = typeof name === 'string' ? await this.document.getDestination(name) : name;
        if (target) toPage((await this.document.getPageIndex(target[0] as never)) + 1);
      },
      getDestinationHash: nowhere,
      getAnchorUrl: nowhere,
      executeNamedAction() {},
    };
  }
}

async function paint(page: PDFPageProxy, canvas: HTMLCanvasElement, scale: number, options: object) {
  const viewport = page.getViewport({ scale });
  canvas.width = viewport.width;
  canvas.height = viewport.height;
  await page.render({ canvas, viewport, ...options }).promise;
}

/** Prints from a separate frame, so that only the document is printed. */
async function printPictures(pictures: readonly Blob[]) {
  const frame = document.createElement('iframe');
  frame.style.cssText = 'position: fixed; width: 0; height: 0; border: 0';
  frame.ariaHidden = 'true';
  document.body.append(frame);
  const inside = frame.contentDocument!;
  const style = inside.createElement('style');
  const urls = pictures.map((picture) => URL.createObjectURL(picture));
  style.textContent = '@page { margin: 0 } body { margin: 0 } img { display: block; width: 100%; break-after: page }';
  inside.head.append(style);
  const images = urls.map((src) => Object.assign(inside.createElement('img'), { src }));
  inside.body.append(...images);
  await Promise.all(images.map((image) => image.decode()));
  frame.contentWindow!.addEventListener('afterprint', () => {
    urls.forEach((url) => URL.revokeObjectURL(url));
    frame.remove();
  });
  frame.contentWindow!.print();
}
