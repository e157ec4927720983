import pageStyle from '#styles/shared/pdfPage.css?inline';
import { readAppStyles } from './engine/layout/appStyles';
import { createPrintCopy, type PrintContent } from './engine/layout/printCopy';
import { makePdf } from './engine/makePdf';
import type { PaperFormat } from './engine/paper';
import { extractPageParts, type PageParts } from './pageParts';

const twoCentimetres = (2 / 2.54) * 72;

/** Takes down what the screen has at this moment. The answer draws it, whenever there is time, as a PDF in base64. */
export async function prepareReport(
  content: PrintContent,
  params: PageParts & { styles?: readonly string[] },
  paper: Pick<PaperFormat, 'size' | 'landscape'>,
): Promise<(title: string) => Promise<string>> {
  const [body, loaded] = await Promise.all([createPrintCopy(content), readAppStyles()]);
  const parts = extractPageParts(body, params);
  return (title) =>
    makePdf({
      title,
      body,
      ...parts,
      styles: [...loaded, pageStyle, ...(params.styles ?? [])],
      paper: { ...paper, margin: twoCentimetres, scale: 0.6 },
      keepTogether: '.prevent-split',
    });
}
