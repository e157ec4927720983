import PDFDocument from 'pdfkit';
import { dataUrlOf } from '../dataUrlOf';
import { drawPage } from './drawPage';
import { createTextWriter, type TextWriter } from './textWriter';
import type { WriterCommand, WriterOptions, WriterReply } from './writer';

interface OpenPdf {
  pdf: PDFKit.PDFDocument;
  writeText: TextWriter;
  file: Promise<Blob>;
}

function createPdf({ title, paperSize, fonts }: WriterOptions): OpenPdf {
  // Pass a font, because otherwise the PDF library loads its default font, which the app doesn't contain. The types of
  // the library only allow the name of a font, but it also takes the font itself.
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
  const file = new Promise<Blob>((resolve, reject) => {
    pdf.on('data', (chunk) => chunks.push(chunk));
    pdf.on('end', () => resolve(new Blob(chunks)));
    pdf.on('error', reject);
  });
  return { pdf, file, writeText: createTextWriter(pdf, fonts) };
}

let openPdf: OpenPdf;

async function runCommand(command: WriterCommand): Promise<WriterReply> {
  if ('open' in command) openPdf = createPdf(command.open);
  else if ('page' in command) await drawPage(openPdf.pdf, openPdf.writeText, command.page);
  else {
    openPdf.pdf.end();
    const dataUrl = await dataUrlOf(await openPdf.file);
    const base64 = dataUrl.replace(/^.*?,/, '');
    return { pdf: base64 };
  }
  return {};
}

/** After an error, no other command is run, because a page would be missing in the PDF. */
let commandQueue = Promise.resolve();

self.onmessage = ({ data }: MessageEvent<WriterCommand>) => {
  commandQueue = commandQueue.then(async () => self.postMessage(await runCommand(data)));
  commandQueue.catch((error) => self.postMessage({ error: String(error) } satisfies WriterReply));
};
