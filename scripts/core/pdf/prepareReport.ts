import pageStyle from '#styles/shared/pdfPage.css?inline';
import { readAppStyles } from './engine/layout/appStyles';
import { createPrintCopy, type PrintContent } from './engine/layout/printCopy';
import { makePdf } from './engine/makePdf';
import type { PaperFormat } from './engine/paper';
import { extractPageParts, type PageParts } from './pageParts';

/** The margin of the pages: 2 cm in points, of which an inch (2.54 cm) has 72. */
const MARGIN = (2 / 2.54) * 72;

/**
 * Copies a report as it is now, so that the user can go on working while its PDF is created. Returns the function that
 * creates the PDF from this copy, which takes longer. The function returns the PDF in base64.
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
