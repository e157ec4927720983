import PDFDocument from 'pdfkit';
import { dataUrlOf } from '../dataUrlOf';
import { drawPage } from './drawPage';
import { createTextWriter, type TextWriter } from './textWriter';
import type { WriterCommand, WriterOptions, WriterReply } from './writer';

interface Work {
  pdf: PDFKit.PDFDocument;
  scribe: TextWriter;
  written: Promise<Blob>;
}

function open({ title, paperSize, fonts }: WriterOptions): Work {
  // Without a font of our own it would look for its built-in one, which is not shipped.
  const font = new Uint8Array(fonts.regular) as unknown as string;
  const pdf = new PDFDocument({
    font,
    size: [...paperSize],
    margin: 0,
    autoFirstPage: false,
    pdfVersion: '1.5',
    info: { Title: title },
  });
  const chunks: BlobPart[] = [];
  const written = new Promise<Blob>((resolve, reject) => {
    pdf.on('data', (chunk) => chunks.push(chunk));
    pdf.on('end', () => resolve(new Blob(chunks)));
    pdf.on('error', reject);
  });
  return { pdf, written, scribe: createTextWriter(pdf, fonts) };
}

let work: Work;

async function follow(order: WriterCommand): Promise<WriterReply> {
  if ('open' in order) work = open(order.open);
  else if ('page' in order) await drawPage(work.pdf, work.scribe, order.page);
  else {
    work.pdf.end();
    return { pdf: (await dataUrlOf(await work.written)).replace(/^.*?,/, '') };
  }
  return {};
}

/** After a failure no further order is followed: a document with a page missing must not come about. */
let orders = Promise.resolve();

self.onmessage = ({ data }: MessageEvent<WriterCommand>) => {
  orders = orders.then(async () => self.postMessage(await follow(data)));
  orders.catch((error) => self.postMessage({ error: String(error) } satisfies WriterReply));
};
