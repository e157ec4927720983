import pageStyle from '#styles/shared/pdfPage.css?inline';
import { appStyles } from './engine/layout/appStyles';
import { type Content, printCopy } from './engine/layout/printCopy';
import { makePdf } from './engine/makePdf';
import type { Paper } from './engine/paper';
import { type PageParts, takePageParts } from './pageParts';

const twoCentimetres = (2 / 2.54) * 72;

/** Takes down what the screen has at this moment. The answer draws it, whenever there is time, as a PDF in base64. */
export async function prepareReport(
  content: Content,
  params: PageParts & { styles?: readonly string[] },
  paper: Pick<Paper, 'size' | 'landscape'>,
): Promise<(title: string) => Promise<string>> {
  const [body, loaded] = await Promise.all([printCopy(content), appStyles()]);
  const parts = takePageParts(body, params);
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
