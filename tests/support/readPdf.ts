import { createRequire } from 'node:module';
import type { Page } from '@playwright/test';

export interface PdfPage {
  /** In the order in which it was written, with single blanks between the pieces. */
  text: string;
  /** In points. */
  width: number;
  height: number;
  /** How many pictures are painted on it. */
  pictures: number;
}

const { resolve } = createRequire(import.meta.url);
const reader = 'http://localhost/pdfReader/';

/** Reads a PDF, given in base64, with another program than the one that wrote it; in a window of its own, online or not. */
export async function readPdfPages(beside: Page, base64: string): Promise<PdfPage[]> {
  const page = await beside.context().newPage();
  await page.route(`${reader}*`, (route) => {
    const name = route.request().url().slice(reader.length);
    return route.fulfill(
      name ? { path: resolve(`pdfjs-dist/legacy/build/${name}`) } : { contentType: 'text/html', body: '' },
    );
  });
  await page.goto(reader);
  const pages = await page.evaluate(
    async ({ base64, reader }) => {
      const pdfjs: typeof import('pdfjs-dist') = await import(`${reader}pdf.min.mjs`);
      pdfjs.GlobalWorkerOptions.workerSrc = `${reader}pdf.worker.min.mjs`;
      const pdf = await pdfjs.getDocument({ data: atob(base64) as never }).promise;
      const read = async (_: unknown, index: number) => {
        const sheet = await pdf.getPage(index + 1);
        const [{ items }, { fnArray }] = await Promise.all([sheet.getTextContent(), sheet.getOperatorList()]);
        const { width, height } = sheet.getViewport({ scale: 1 });
        const text = items.map((item) => ('str' in item ? item.str : '')).join(' ');
        const pictures = fnArray.filter((step) => step === pdfjs.OPS.paintImageXObject).length;
        return {
          text: text.replace(/\s+/g, ' ').trim(),
          width: Math.round(width),
          height: Math.round(height),
          pictures,
        };
      };
      return Promise.all(Array.from({ length: pdf.numPages }, read));
    },
    { base64, reader },
  );
  await page.close();
  return pages;
}

/** All its text, a line for each page. */
export const readPdfText = async (beside: Page, base64: string): Promise<string> =>
  (await readPdfPages(beside, base64)).map(({ text }) => text).join('\n');
