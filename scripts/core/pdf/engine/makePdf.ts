import { cutPages, heightOf, shapesIn } from './cutPages';
import { loadFonts } from './fonts';
import { type LayoutFrame, openLayoutFrame } from './layout/layoutFrame';
import { createPrintCopy, type PrintContent } from './layout/printCopy';
import { type PaperFormat, paperSizeOf } from './paper';
import { createPictureEncoder } from './reading/pictures';
import { readLayout } from './reading/readLayout';
import type { Layout, Strip } from './shapes';
import { openPdfWriter, type PdfWriter } from './writing/writer';
import { yieldIfNeeded } from './yieldIfNeeded';

/** What a PDF is made from. */
export interface PdfRequest {
  title: string;
  /** A print copy of the document. It can't be used again afterwards. */
  body: HTMLElement;
  /** The header and the footer of each page. They are within the margins. */
  header?: PrintContent;
  footer?: (number: number, count: number) => PrintContent;
  styles: readonly string[];
  paper: PaperFormat;
  /** A selector for the elements that may not be split between two pages. */
  keepTogetherSelector: string;
}

/** Lays out a print copy and reads the result. No picture becomes higher than `maxPictureHeight`. */
type LayoutReader = (copy: HTMLElement, maxPictureHeight?: number) => Promise<Layout>;

const emptyLayout: Layout = {
  width: 0,
  height: 0,
  shapes: [],
  unbreakableSpans: [],
  avoidBreakSpans: [],
  tableHeads: [],
  forcedBreaks: [],
};

/**
 * Lays out the document, cuts it into pages, and sends each page with its header and footer to the writer. The sizes of
 * layouts are CSS pixels, those on the paper are points. `scale` converts them.
 */
async function writePages(
  request: PdfRequest,
  readBody: LayoutReader,
  readHeaderOrFooter: LayoutReader,
  writer: PdfWriter,
): Promise<void> {
  const { margin, scale } = request.paper;
  const [width, height] = paperSizeOf(request.paper).map((side) => side - 2 * margin) as [number, number];
  const layOutPart = async (content?: PrintContent) =>
    content ? readHeaderOrFooter(await createPrintCopy(content)) : emptyLayout;
  const header = await layOutPart(request.header);
  // The number of pages isn't known yet. With three digits, the footer is as high as it can become.
  const highestFooter = await layOutPart(request.footer?.(888, 888));

  // Header and footer are made smaller if they would need more than half of the page.
  const partScale = Math.min(scale, height / 2 / (header.height + highestFooter.height));
  const bodyHeight = height - (header.height + highestFooter.height) * partScale;
  const body = await readBody(request.body, bodyHeight / scale);
  // A document that is too wide for the paper is made smaller, as a browser does when it prints.
  const bodyScale = Math.max(scale / 2, Math.min(scale, width / body.width));
  await yieldIfNeeded();
  const pages = cutPages(body, bodyHeight / bodyScale);

  const createPartStrip = (y: number, part: Layout): Strip => ({
    top: 0,
    bottom: part.height,
    shapes: part.shapes,
    x: margin,
    y,
    scale: partScale,
  });
  for (const [index, { tableHeads, top, bottom }] of pages.entries()) {
    await yieldIfNeeded();
    const strips = [createPartStrip(margin, header)];
    let y = margin + header.height * partScale;
    for (const span of [...tableHeads, { top, bottom }]) {
      strips.push({ ...span, shapes: shapesIn(body.shapes, span), x: margin, y, scale: bodyScale });
      y += heightOf(span) * bodyScale;
    }
    const footer = await layOutPart(request.footer?.(index + 1, pages.length));
    writer.addPage([...strips, createPartStrip(margin + height - footer.height * partScale, footer)]);
  }
}

/**
 * Creates a PDF and returns it in base64. The browser lays out the document in a hidden frame. The positions of all
 * texts, boxes and pictures are then read from there and written to the PDF, so that its texts can be searched and
 * copied.
 */
export async function makePdf(request: PdfRequest): Promise<string> {
  const { paper, styles, title, keepTogetherSelector } = request;
  const paperSize = paperSizeOf(paper);
  /** Returns a side of the page without its margins, in CSS pixels. */
  const toPixels = (side: number) => Math.floor((side - 2 * paper.margin) / paper.scale);
  const [width, height] = paperSize.map(toPixels) as [number, number];
  const fonts = await loadFonts();
  const encodePicture = createPictureEncoder();
  const writer = openPdfWriter({ title, paperSize, fonts });
  const frames: LayoutFrame[] = [];

  async function createLayoutReader(): Promise<LayoutReader> {
    const frame = await openLayoutFrame({ width, height, styles, fonts });
    frames.push(frame);
    return async (copy, maxPictureHeight = height) =>
      readLayout(await frame.layOut(copy, maxPictureHeight), keepTogetherSelector, encodePicture);
  }

  try {
    // Headers and footers have a frame of their own. Otherwise each page number would cause a new layout of the
    // document.
    await writePages(request, await createLayoutReader(), await createLayoutReader(), writer);
    return await writer.finish();
  } finally {
    writer.close();
    for (const frame of frames) frame.close();
  }
}
