import { dataUrlOf } from '../dataUrlOf';
import type { Fonts } from '../fonts';
import type { TextRun } from '../shapes';
import { addFonts, ascentRatio, cssFontOf } from '../typeface';

/** Writes a run where the browser had it, in the colour that is set. */
export type TextWriter = (run: TextRun) => Promise<void>;

/** The writer keeps its font to itself, and has no other way of telling its name or its letters. */
type WithFont = { _font: { id: string; font: { hasGlyphForCodePoint(code: number): boolean } } };

/** The writer can't put a line in order that runs both ways. */
const rightToLeft = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;
const density = 3;

/** The run as the device's own fonts draw it, with half a line of room above and below. */
async function pictureOf({ text, format, width, height }: TextRun): Promise<string> {
  const canvas = new OffscreenCanvas(Math.ceil(width * density), Math.ceil(height * 2 * density));
  const pen = canvas.getContext('2d', { willReadFrequently: true })!;
  pen.scale(density, density);
  pen.font = cssFontOf(format);
  pen.fillStyle = `rgb(${format.colour.slice(0, 3)})`;
  pen.textAlign = 'left';
  pen.fillText(text, 0, height * (0.5 + ascentRatio), width);
  return dataUrlOf(await canvas.convertToBlob());
}

export function createTextWriter(pdf: PDFKit.PDFDocument, fonts: Fonts): TextWriter {
  pdf.registerFont('regular', fonts.regular).registerFont('bold', fonts.bold);
  const inUse = () => (pdf as unknown as WithFont)._font;
  const has = (letter: string) => inUse().font.hasGlyphForCodePoint(letter.codePointAt(0)!);
  const isWritable = (text: string) => /^[ -~]*$/.test(text) || (!rightToLeft.test(text) && [...text].every(has));
  const drawn = new Map<string, string>();
  let canvasFonts: Promise<void> | undefined;

  function write({ text, x, y, width, height, format }: TextRun): void {
    const spare = width - pdf.widthOfString(text) - format.spacing * text.length;
    const gaps = text.split(' ').length - 1;
    // Justified lines are wider than their letters; what else differs is spread over the run.
    const isJustified = spare > 0.5 && gaps > 0 && !/\s\s|\u00a0/.test(text);
    pdf.text(text, x, y + height * ascentRatio, {
      lineBreak: false,
      baseline: 'alphabetic',
      oblique: format.italic && 12,
      characterSpacing: format.spacing + (!isJustified && Math.abs(spare) > 0.5 ? spare / text.length : 0),
      wordSpacing: isJustified ? spare / gaps : 0,
    });
  }

  /** The words lie unseen under their picture, so that they can still be found and copied. */
  async function draw(run: TextRun): Promise<void> {
    const { text, x, y, width, height, format } = run;
    canvasFonts ??= addFonts((self as unknown as Document).fonts, fonts).catch(() => undefined);
    await canvasFonts;
    const key = JSON.stringify([text, format, Math.round(width)]);
    if (!drawn.has(key)) drawn.set(key, await pictureOf(run));
    pdf.image(drawn.get(key)!, x, y - height / 2, { width, height: height * 2 });
    pdf.save().fillOpacity(0).markContent('Span', { actual: text });
    write({ ...run, text: [...text].map((letter) => (has(letter) ? letter : '\ufffd')).join('') });
    // Some readers place the words by the font and axes that hold where their mark ends.
    pdf.transform(1, 0, 0, -1, 0, pdf.page.height).addContent(`/${inUse().id} ${format.size} Tf`);
    pdf.endMarkedContent().restore();
  }

  return async (run) => {
    const { bold, size, underline, strike } = run.format;
    if (!run.text) return;
    pdf.font(bold ? 'bold' : 'regular', size);
    if (isWritable(run.text)) write(run);
    else await draw(run);
    const line = (above: number) =>
      pdf.rect(run.x, run.y + run.height * ascentRatio - size * above, run.width, size / 16).fill();
    if (underline) line(-0.1);
    if (strike) line(0.3);
  };
}
