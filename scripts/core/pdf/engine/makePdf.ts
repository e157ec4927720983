import { cutPages, heightOf, shapesIn } from './cutPages';
import { loadFonts } from './fonts';
import { type LayoutFrame, openLayoutFrame } from './layout/layoutFrame';
import { createPrintCopy, type PrintContent } from './layout/printCopy';
import { type PaperFormat, paperSizeOf } from './paper';
import { createPictureEncoder } from './reading/pictures';
import { readLayout } from './reading/readLayout';
import type { Layout, Span, Strip } from './shapes';
import { openPdfWriter, type PdfWriter } from './writing/writer';
import { yieldIfNeeded } from './yieldIfNeeded';

export interface PdfRequest {
  title: string;
  /** A print copy; it is used up. */
  body: HTMLElement;
  /** On every page, within the margins. */
  header?: PrintContent;
  footer?: (number: number, count: number) => PrintContent;
  styles: readonly string[];
  paper: PaperFormat;
  /** Selects the elements that no page break may cut. */
  keepTogether: string;
}

type Read = (copy: HTMLElement, room?: number) => Promise<Layout>;

const empty: Layout = {
  width: 0,
  height: 0,
  shapes: [],
  unbreakableSpans: [],
  blocks: [],
  tableHeads: [],
  forcedBreaks: [],
};
const whole = ({ height }: Layout): Span => ({ top: 0, bottom: height });

async function writePages(request: PdfRequest, readBody: Read, readEdge: Read, writer: PdfWriter): Promise<void> {
  const { margin, scale } = request.paper;
  const [width, height] = paperSizeOf(request.paper).map((side) => side - 2 * margin) as [number, number];
  const edge = async (content?: PrintContent) => (content ? readEdge(await createPrintCopy(content)) : empty);
  const header = await edge(request.header);
  const widestFooter = await edge(request.footer?.(888, 888));

  // Whatever the header and footer hold, half of the page is the body's.
  const edgeScale = Math.min(scale, height / 2 / (header.height + widestFooter.height));
  const room = height - (header.height + widestFooter.height) * edgeScale;
  const body = await readBody(request.body, room / scale);
  // What is too wide for the paper is made smaller, as a browser's own printing does.
  const bodyScale = Math.max(scale / 2, Math.min(scale, width / body.width));
  await yieldIfNeeded();
  const cuts = cutPages(body, room / bodyScale);

  const edgeAt = (y: number, part: Layout): Strip => ({
    ...whole(part),
    shapes: part.shapes,
    x: margin,
    y,
    scale: edgeScale,
  });
  for (const [index, { tableHeads, top, bottom }] of cuts.entries()) {
    await yieldIfNeeded();
    const strips = [edgeAt(margin, header)];
    let y = margin + header.height * edgeScale;
    for (const span of [...tableHeads, { top, bottom }]) {
      strips.push({ ...span, shapes: shapesIn(body.shapes, span), x: margin, y, scale: bodyScale });
      y += heightOf(span) * bodyScale;
    }
    const footer = await edge(request.footer?.(index + 1, cuts.length));
    writer.addPage([...strips, edgeAt(margin + height - footer.height * edgeScale, footer)]);
  }
}

/** Lets the browser lay the content out, reads that, cuts it into pages and writes them. Answers the PDF in base64. */
export async function makePdf(request: PdfRequest): Promise<string> {
  const { paper, styles, title, keepTogether } = request;
  const sides = paperSizeOf(paper);
  const [width, height] = sides.map((side) => Math.floor((side - 2 * paper.margin) / paper.scale)) as [number, number];
  const fonts = await loadFonts();
  const pictures = createPictureEncoder();
  const writer = openPdfWriter({ title, paperSize: sides, fonts });
  const sheets: LayoutFrame[] = [];

  async function reader(): Promise<Read> {
    const sheet = await openLayoutFrame({ width, height, styles, fonts });
    sheets.push(sheet);
    return async (copy, room = height) => readLayout(await sheet.layOut(copy, room), keepTogether, pictures);
  }

  try {
    // Header and footer have a sheet of their own: each page number would else stir up the whole body.
    await writePages(request, await reader(), await reader(), writer);
    return await writer.finish();
  } finally {
    writer.close();
    for (const sheet of sheets) sheet.close();
  }
}
