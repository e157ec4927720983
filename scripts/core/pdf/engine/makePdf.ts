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

export interface PdfRequest {
  title: string;
  /** A print copy of the document. It can't be used again afterwards. */
  body: HTMLElement;
  header?: PrintContent;
  footer?: (number: number, count: number) => PrintContent;
  styles: readonly string[];
  paper: PaperFormat;
  /** Elements that shouldn't be split between two pages. */
  keepTogetherSelector: string;
}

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
 * A page consists of strips: the header, repeated table heads, a part of the document, and the footer. Layouts are
 * measured in CSS pixels, the paper in points.
 */
async function writePages(
  request: PdfRequest,
  readBody: LayoutReader,
  readHeaderOrFooter: LayoutReader,
  writer: PdfWriter,
): Promise<void> {
  const { margin, scale } = request.paper;
  const [width, height] = paperSizeOf(request.paper).map((side) => side - 2 * margin) as [number, number];
  const layOutHeaderOrFooter = async (content?: PrintContent) =>
    content ? readHeaderOrFooter(await createPrintCopy(content)) : emptyLayout;
  const header = await layOutHeaderOrFooter(request.header);
  // Measure a footer with page numbers of three digits, because the number of pages isn't known yet.
  const sampleFooter = await layOutHeaderOrFooter(request.footer?.(888, 888));

  // Shrink the header and the footer if they would need more than half of the page.
  const headerFooterScale = Math.min(scale, height / 2 / (header.height + sampleFooter.height));
  const bodyHeight = height - (header.height + sampleFooter.height) * headerFooterScale;
  const body = await readBody(request.body, bodyHeight / scale);
  // Shrink a document that is too wide, as a browser does when it prints, but at most to half of its size.
  const bodyScale = Math.max(scale / 2, Math.min(scale, width / body.width));
  await yieldIfNeeded();
  const pages = cutPages(body, bodyHeight / bodyScale);

  const createHeaderFooterStrip = (y: number, headerOrFooter: Layout): Strip => ({
    top: 0,
    bottom: headerOrFooter.height,
    shapes: headerOrFooter.shapes,
    x: margin,
    y,
    scale: headerFooterScale,
  });
  for (const [index, { tableHeads, top, bottom }] of pages.entries()) {
    await yieldIfNeeded();
    const strips = [createHeaderFooterStrip(margin, header)];
    let y = margin + header.height * headerFooterScale;
    for (const span of [...tableHeads, { top, bottom }]) {
      strips.push({ ...span, shapes: shapesIn(body.shapes, span), x: margin, y, scale: bodyScale });
      y += heightOf(span) * bodyScale;
    }
    const footer = await layOutHeaderOrFooter(request.footer?.(index + 1, pages.length));
    writer.addPage([...strips, createHeaderFooterStrip(margin + height - footer.height * headerFooterScale, footer)]);
  }
}

/**
 * The browser lays out the document in a hidden frame. Then the positions of all texts, boxes and pictures are read
 * from the frame and written to the PDF. So its texts can be searched and copied. Returns the PDF in base64.
 */
export async function makePdf(request: PdfRequest): Promise<string> {
  const { paper, styles, title, keepTogetherSelector } = request;
  const paperSize = paperSizeOf(paper);
  const toPrintablePixels = (side: number) => Math.floor((side - 2 * paper.margin) / paper.scale);
  const [width, height] = paperSize.map(toPrintablePixels) as [number, number];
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
    // Headers and footers have their own frame. Otherwise each page number would cause a new layout of the document.
    await writePages(request, await createLayoutReader(), await createLayoutReader(), writer);
    return await writer.finish();
  } finally {
    writer.close();
    for (const frame of frames) frame.close();
  }
}
