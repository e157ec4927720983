import './polyfills';
import { GlobalWorkerOptions, getDocument, type PDFPageProxy } from 'pdfjs-dist/legacy/build/pdf.mjs';
import jbig2 from 'pdfjs-dist/wasm/jbig2.wasm?url';
import openjpeg from 'pdfjs-dist/wasm/openjpeg.wasm?url';
import { database } from '#database/database';
import { translate } from '#session/language/translation';
import workerAddress from './pdfWorker?worker&url';

GlobalWorkerOptions.workerSrc = workerAddress;

/** The PDF library asks for these decoders of scanned pages by name, because it doesn't know where the files are. */
const decoderAddresses = new Map([
  ['jbig2.wasm', jbig2],
  ['openjpeg.wasm', openjpeg],
]);

class DecoderLoader {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const address = decoderAddresses.get(filename);
    if (!address) throw new Error(`Not among the app's files: ${filename}`);
    return new Uint8Array(await (await fetch(address)).arrayBuffer());
  }
}

/** In pixels. Phones can't create larger canvases. */
const MAX_CANVAS_SIDE = 4000;

interface PdfPages {
  canvases: HTMLCanvasElement[];
  close(): void;
}

/** A page is only drawn while it is visible, because a hundred drawn pages would need a gigabyte of memory. */
function createPageCanvas(page: PDFPageProxy, pageCount: number) {
  const { width, height } = page.getViewport({ scale: 1 });
  const ariaLabel = translate('Page %1 of %2', [page.pageNumber, pageCount]);
  const canvas = Object.assign(document.createElement('canvas'), { width: 0, height: 0, role: 'img', ariaLabel });
  canvas.style.aspectRatio = `${width} / ${height}`;
  let rendering: ReturnType<PDFPageProxy['render']> | undefined;
  let isVisible = false;

  function draw(): void {
    rendering?.cancel();
    const scaleOnScreen = (canvas.clientWidth * devicePixelRatio) / width;
    const scale = Math.min(scaleOnScreen, MAX_CANVAS_SIDE / Math.max(width, height));
    // An invisible page gets an empty canvas, which frees its memory.
    const viewport = page.getViewport({ scale: isVisible ? scale : 0 });
    Object.assign(canvas, { width: viewport.width, height: viewport.height });
    rendering = canvas.width ? page.render({ canvas, viewport }) : undefined;
    rendering?.promise.catch(
      (error) => error?.name === 'RenderingCancelledException' || database.logError(`PDF: ${error}`),
    );
  }

  const visibilityObserver = new IntersectionObserver((entries) => {
    isVisible = !!entries.at(-1)?.isIntersecting;
    draw();
  });
  const observers = [visibilityObserver, new ResizeObserver(draw)];
  for (const observer of observers) observer.observe(canvas);
  return { canvas, observers };
}

/** Throws if the file isn't a PDF. Links, forms and scripts in the PDF don't work. */
export async function openPdf(content: Blob): Promise<PdfPages> {
  const loading = getDocument({ data: await content.arrayBuffer(), BinaryDataFactory: DecoderLoader });
  try {
    const pdf = await loading.promise;
    const pages = await Promise.all(Array.from({ length: pdf.numPages }, (_, index) => pdf.getPage(index + 1)));
    const pageCanvases = pages.map((page) => createPageCanvas(page, pages.length));
    return {
      canvases: pageCanvases.map(({ canvas }) => canvas),
      close() {
        for (const observer of pageCanvases.flatMap(({ observers }) => observers)) observer.disconnect();
        void loading.destroy();
      },
    };
  } catch (error) {
    void loading.destroy();
    throw error;
  }
}
