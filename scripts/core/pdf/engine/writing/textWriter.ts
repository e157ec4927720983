import { dataUrlOf } from '../dataUrlOf';
import type { Fonts } from '../fonts';
import type { TextRun } from '../shapes';
import { addFonts, ascentRatio, cssFontOf } from '../typeface';

/** Writes in the current colour of the PDF, so set the colour before. */
export type TextWriter = (run: TextRun) => Promise<void>;

/** Private parts of the PDF library. It has no other way to find out the name of the current font and its letters. */
type WithFont = { _font: { id: string; font: { hasGlyphForCodePoint(code: number): boolean } } };

/** Letters of Hebrew, Arabic and similar scripts. The PDF library can't put them in the right order. */
const rightToLeftLetter = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;

/** Pixels for each CSS pixel. */
const PIXEL_DENSITY = 3;

/** The picture has half a line of empty space above and below the text, so that no tall letter is cut off. */
async function drawText({ text, format, width, height }: TextRun): Promise<string> {
  const canvas = new OffscreenCanvas(Math.ceil(width * PIXEL_DENSITY), Math.ceil(height * 2 * PIXEL_DENSITY));
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.scale(PIXEL_DENSITY, PIXEL_DENSITY);
  context.font = cssFontOf(format);
  context.fillStyle = `rgb(${format.colour.slice(0, 3)})`;
  context.textAlign = 'left';
  context.fillText(text, 0, height * (0.5 + ascentRatio), width);
  return dataUrlOf(await canvas.convertToBlob());
}

/** A text with letters that our fonts don't have, such as Chinese ones, is inserted as a picture. */
export function createTextWriter(pdf: PDFKit.PDFDocument, fonts: Fonts): TextWriter {
  pdf.registerFont('regular', fonts.regular).registerFont('bold', fonts.bold);
  const currentFont = () => (pdf as unknown as WithFont)._font;
  const hasLetter = (letter: string) => currentFont().font.hasGlyphForCodePoint(letter.codePointAt(0)!);
  const isWritable = (text: string) => {
    const isPlainText = /^[ -~]*$/.test(text);
    return isPlainText || (!rightToLeftLetter.test(text) && [...text].every(hasLetter));
  };
  const picturesByText = new Map<string, string>();
  let canvasFonts: Promise<void> | undefined;

  /** The text becomes exactly as wide as in the browser. */
  function write({ text, x, y, width, height, format }: TextRun): void {
    const missingWidth = width - pdf.widthOfString(text) - format.spacing * text.length;
    const spaces = text.split(' ').length - 1;
    // The spaces of a justified line are wider. Any other difference is spread over all letters.
    const isJustified = missingWidth > 0.5 && spaces > 0 && !/\s\s|\u00a0/.test(text);
    const letterSpacing = !isJustified && Math.abs(missingWidth) > 0.5 ? missingWidth / text.length : 0;
    pdf.text(text, x, y + height * ascentRatio, {
      lineBreak: false,
      baseline: 'alphabetic',
      oblique: format.italic && 12,
      characterSpacing: format.spacing + letterSpacing,
      wordSpacing: isJustified ? missingWidth / spaces : 0,
    });
  }

  /** The text itself is invisible below the picture, so that it can still be found and copied. */
  async function insertPicture(run: TextRun): Promise<void> {
    const { text, x, y, width, height, format } = run;
    canvasFonts ??= addFonts((self as unknown as Document).fonts, fonts).catch(() => undefined);
    await canvasFonts;
    const key = JSON.stringify([text, format, Math.round(width)]);
    if (!picturesByText.has(key)) picturesByText.set(key, await drawText(run));
    pdf.image(picturesByText.get(key)!, x, y - height / 2, { width, height: height * 2 });
    pdf.save().fillOpacity(0).markContent('Span', { actual: text });
    const writableText = [...text].map((letter) => (hasLetter(letter) ? letter : '\ufffd')).join('');
    write({ ...run, text: writableText });
    // Some PDF readers look for the position of the text in the font and coordinates that are set at the end of the
    // mark.
    pdf.transform(1, 0, 0, -1, 0, pdf.page.height).addContent(`/${currentFont().id} ${format.size} Tf`);
    pdf.endMarkedContent().restore();
  }

  return async (run) => {
    const { bold, size, underline, strike } = run.format;
    if (!run.text) return;
    pdf.font(bold ? 'bold' : 'regular', size);
    if (isWritable(run.text)) write(run);
    else await insertPicture(run);
    /** The height is a part of the font size. */
    const drawLine = (heightAboveBaseline: number) =>
      pdf.rect(run.x, run.y + run.height * ascentRatio - size * heightAboveBaseline, run.width, size / 16).fill();
    if (underline) drawLine(-0.1);
    if (strike) drawLine(0.3);
  };
}
