import { createRequire } from 'node:module';
import type { Page } from '@playwright/test';

export interface PdfPage {
  /** The texts in the order in which they were written, with a single space between them. */
  text: string;
  /** In points, of which an inch has 72. */
  width: number;
  height: number;
  pictures: number;
}

const { resolve } = createRequire(import.meta.url);
/** No server has this address. The browser gets the files of the PDF reader from the test. */
const READER_ADDRESS = 'http://localhost/pdfReader/';

/**
 * Uses another program than the one that wrote the PDF, so that a fault in the file is noticed. The reader runs in
 * another tab beside `appPage`, and also works while the phone is offline.
 */
export async function readPdfPages(appPage: Page, base64: string): Promise<PdfPage[]> {
  const page = await appPage.context().newPage();
  await page.route(`${READER_ADDRESS}*`, (route) => {
    const fileName = route.request().url().slice(READER_ADDRESS.length);
    return route.fulfill(
      fileName ? { path: resolve(`pdfjs-dist/legacy/build/${fileName}`) } : { contentType: 'text/html', body: '' },
    );
  });
  await page.goto(READER_ADDRESS);
  const pages = await page.evaluate(
    async ({ base64, readerAddress }) => {
      const pdfjs: typeof import('pdfjs-dist') = await import(`${readerAddress}pdf.min.mjs`);
      pdfjs.GlobalWorkerOptions.workerSrc = `${readerAddress}pdf.worker.min.mjs`;
      const pdf = await pdfjs.getDocument({ data: atob(base64) as never }).promise;
      const readPage = async (_: unknown, index: number) => {
        const pdfPage = await pdf.getPage(index + 1);
        const [{ items }, { fnArray: drawingSteps }] = await Promise.all([
          pdfPage.getTextContent(),
          pdfPage.getOperatorList(),
        ]);
        const { width, height } = pdfPage.getViewport({ scale: 1 });
        const text = items.map((item) => ('str' in item ? item.str : '')).join(' ');
        const pictures = drawingSteps.filter((step) => step === pdfjs.OPS.paintImageXObject).length;
        return {
          text: text.replace(/\s+/g, ' ').trim(),
          width: Math.round(width),
          height: Math.round(height),
          pictures,
        };
      };
      return Promise.all(Array.from({ length: pdf.numPages }, readPage));
    },
    { base64, readerAddress: READER_ADDRESS },
  );
  await page.close();
  return pages;
}

/** Each page is one line. */
export const readPdfText = async (appPage: Page, base64: string): Promise<string> =>
  (await readPdfPages(appPage, base64)).map(({ text }) => text).join('\n');
