import pageStyle from '#styles/shared/pdfPage.css?inline';
import { readAppStyles } from './engine/layout/appStyles';
import { createPrintCopy, type PrintContent } from './engine/layout/printCopy';
import { makePdf } from './engine/makePdf';
import type { PaperFormat } from './engine/paper';
import { extractPageParts, type PageParts } from './pageParts';

/** 2 cm in points, which are 1/72 inch. */
const MARGIN = (2 / 2.54) * 72;

/**
 * Copies the report first, so that the user can go on working. The returned function creates the PDF from this copy, in
 * base64.
 */
export async function prepareReport(
  content: PrintContent,
  pageOptions: PageParts & { styles?: readonly string[] },
  paper: Pick<PaperFormat, 'size' | 'landscape'>,
): Promise<(title: string) => Promise<string>> {
  const [body, appStyles] = await Promise.all([createPrintCopy(content), readAppStyles()]);
  const pageParts = extractPageParts(body, pageOptions);
  return (title) =>
    makePdf({
      title,
      body,
      ...pageParts,
      styles: [...appStyles, pageStyle, ...(pageOptions.styles ?? [])],
      paper: { ...paper, margin: MARGIN, scale: 0.6 },
      keepTogetherSelector: '.prevent-split',
    });
}
