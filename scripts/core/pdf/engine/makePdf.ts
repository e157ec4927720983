import { cutPages, heightOf, marksIn } from './cutPages';
import { loadFonts } from './fonts';
import { type Content, printCopy } from './layout/printCopy';
import { openSheet, type Sheet } from './layout/sheet';
import type { Layout, Span, Strip } from './marks';
import { pace } from './pace';
import { type Paper, sidesOf } from './paper';
import { pictureStore } from './reading/pictures';
import { readLayout } from './reading/readLayout';
import { openWriter, type Writer } from './writing/writer';

export interface PdfRequest {
  title: string;
  /** A print copy; it is used up. */
  body: HTMLElement;
  /** On every page, within the margins. */
  header?: Content;
  footer?: (number: number, count: number) => Content;
  styles: readonly string[];
  paper: Paper;
  /** Selects the elements that no page break may cut. */
  keepTogether: string;
}

type Read = (copy: HTMLElement, room?: number) => Promise<Layout>;

const empty: Layout = { width: 0, height: 0, marks: [], atoms: [], blocks: [], heads: [], breaks: [] };
const whole = ({ height }: Layout): Span => ({ top: 0, bottom: height });

async function writePages(request: PdfRequest, readBody: Read, readEdge: Read, writer: Writer): Promise<void> {
  const { margin, scale } = request.paper;
  const [width, height] = sidesOf(request.paper).map((side) => side - 2 * margin) as [number, number];
  const edge = async (content?: Content) => (content ? readEdge(await printCopy(content)) : empty);
  const header = await edge(request.header);
  const widestFooter = await edge(request.footer?.(888, 888));

  // Whatever the header and footer hold, half of the page is the body's.
  const edgeScale = Math.min(scale, height / 2 / (header.height + widestFooter.height));
  const room = height - (header.height + widestFooter.height) * edgeScale;
  const body = await readBody(request.body, room / scale);
  // What is too wide for the paper is made smaller, as a browser's own printing does.
  const bodyScale = Math.max(scale / 2, Math.min(scale, width / body.width));
  await pace();
  const cuts = cutPages(body, room / bodyScale);

  const edgeAt = (y: number, part: Layout): Strip => ({
    ...whole(part),
    marks: part.marks,
    x: margin,
    y,
    scale: edgeScale,
  });
  for (const [index, { heads, top, bottom }] of cuts.entries()) {
    await pace();
    const strips = [edgeAt(margin, header)];
    let y = margin + header.height * edgeScale;
    for (const span of [...heads, { top, bottom }]) {
      strips.push({ ...span, marks: marksIn(body.marks, span), x: margin, y, scale: bodyScale });
      y += heightOf(span) * bodyScale;
    }
    const footer = await edge(request.footer?.(index + 1, cuts.length));
    writer.addPage([...strips, edgeAt(margin + height - footer.height * edgeScale, footer)]);
  }
}

/** Lets the browser lay the content out, reads that, cuts it into pages and writes them. Answers the PDF in base64. */
export async function makePdf(request: PdfRequest): Promise<string> {
  const { paper, styles, title, keepTogether } = request;
  const sides = sidesOf(paper);
  const [width, height] = sides.map((side) => Math.floor((side - 2 * paper.margin) / paper.scale)) as [number, number];
  const fonts = await loadFonts();
  const pictures = pictureStore();
  const writer = openWriter({ title, sides, fonts });
  const sheets: Sheet[] = [];

  async function reader(): Promise<Read> {
    const sheet = await openSheet({ width, height, styles, fonts });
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
