import './polyfills';
import { GlobalWorkerOptions, getDocument, type PDFPageProxy } from 'pdfjs-dist/legacy/build/pdf.mjs';
import jbig2 from 'pdfjs-dist/wasm/jbig2.wasm?url';
import openjpeg from 'pdfjs-dist/wasm/openjpeg.wasm?url';
import { database } from '#database/database';
import { translate } from '#session/language/translation';
import worker from './pdfWorker?worker&url';

GlobalWorkerOptions.workerSrc = worker;

/** Scanned pages, in black and white or as JPEG 2000, are read by programs that the library asks for by these names. */
const decoders = new Map([
  ['jbig2.wasm', jbig2],
  ['openjpeg.wasm', openjpeg],
]);

class Decoders {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const address = decoders.get(filename);
    if (!address) throw new Error(`Not among the app's files: ${filename}`);
    return new Uint8Array(await (await fetch(address)).arrayBuffer());
  }
}

/** In pixels: phones refuse larger canvases. */
const LONGEST_SIDE = 4000;

interface PdfPages {
  canvases: HTMLCanvasElement[];
  close(): void;
}

/** A page has pixels only while it is in sight, as many as the screen gives it: a hundred would take a gigabyte. */
function sheetFor(page: PDFPageProxy, count: number) {
  const { width, height } = page.getViewport({ scale: 1 });
  const ariaLabel = translate('Page %1 of %2', [page.pageNumber, count]);
  const canvas = Object.assign(document.createElement('canvas'), { width: 0, height: 0, role: 'img', ariaLabel });
  canvas.style.aspectRatio = `${width} / ${height}`;
  let drawing: ReturnType<PDFPageProxy['render']> | undefined;
  let inSight = false;

  function draw(): void {
    drawing?.cancel();
    const wanted = Math.min((canvas.clientWidth * devicePixelRatio) / width, LONGEST_SIDE / Math.max(width, height));
    const viewport = page.getViewport({ scale: inSight ? wanted : 0 });
    Object.assign(canvas, { width: viewport.width, height: viewport.height });
    drawing = canvas.width ? page.render({ canvas, viewport }) : undefined;
    drawing?.promise.catch(
      (error) => error?.name === 'RenderingCancelledException' || database.logError(`PDF: ${error}`),
    );
  }

  const sight = new IntersectionObserver((seen) => {
    inSight = !!seen.at(-1)?.isIntersecting;
    draw();
  });
  const watchers = [sight, new ResizeObserver(draw)];
  for (const watcher of watchers) watcher.observe(canvas);
  return { canvas, watchers };
}

/** The pages as pictures: scripts, links and forms in the document do nothing. Rejects when it is no PDF. */
export async function openPdf(content: Blob): Promise<PdfPages> {
  const loading = getDocument({ data: await content.arrayBuffer(), BinaryDataFactory: Decoders });
  try {
    const pdf = await loading.promise;
    const pages = await Promise.all(Array.from({ length: pdf.numPages }, (_, place) => pdf.getPage(place + 1)));
    const sheets = pages.map((page) => sheetFor(page, pages.length));
    return {
      canvases: sheets.map(({ canvas }) => canvas),
      close() {
        for (const watcher of sheets.flatMap(({ watchers }) => watchers)) watcher.disconnect();
        void loading.destroy();
      },
    };
  } catch (error) {
    void loading.destroy();
    throw error;
  }
}
