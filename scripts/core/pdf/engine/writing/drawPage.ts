import type { BorderLine, Colour, Fill, Picture, Shape, Strip } from '../shapes';
import type { TextWriter } from './textWriter';

type Pdf = PDFKit.PDFDocument;

const rgb = ([red, green, blue]: Colour): [number, number, number] => [red, green, blue];

function fill(pdf: Pdf, { x, y, width, height, radius }: Omit<Fill, 'kind'>): void {
  if (radius) pdf.roundedRect(x, y, width, height, radius);
  else pdf.rect(x, y, width, height);
  pdf.fill();
}

const isBroken = ({ line }: BorderLine): boolean => line === 'dashed' || line === 'dotted';

function stroke(pdf: Pdf, mark: BorderLine): void {
  const { x, y, width, height, line, outline, colour } = mark;
  const thickness = outline?.thickness ?? Math.min(width, height);
  const half = thickness / 2;
  pdf.save().lineWidth(thickness).strokeColor(rgb(colour), colour[3]);
  if (isBroken(mark)) pdf.dash(thickness * (line === 'dashed' ? 3 : 1), { space: thickness * 1.5 });
  if (outline)
    pdf.roundedRect(x + half, y + half, width - thickness, height - thickness, Math.max(0, outline.radius - half));
  else if (width > height) pdf.moveTo(x, y + half).lineTo(x + width, y + half);
  else pdf.moveTo(x + half, y).lineTo(x + half, y + height);
  pdf.stroke().restore();
}

const picture = (pdf: Pdf, { url, x, y, width, height }: Picture): unknown => pdf.image(url, x, y, { width, height });

/** Text belongs to one page as a whole; everything else ends where its strip does. */
function clipsOf(mark: Shape, { top, bottom }: Strip) {
  const border = mark.kind === 'rule' ? 1 : 0;
  const isCut = mark.kind !== 'text' && (mark.y < top - border || mark.y + mark.height > bottom + border);
  return [mark.clip, isCut && { x: mark.x, y: top, width: mark.width, height: bottom - top }].filter((clip) => !!clip);
}

async function drawStrip(pdf: Pdf, scribe: TextWriter, strip: Strip): Promise<void> {
  pdf.save().translate(strip.x, strip.y).scale(strip.scale).translate(0, -strip.top);
  let ink = '';
  for (const mark of strip.shapes) {
    const colour: Colour =
      mark.kind === 'picture' ? [0, 0, 0, mark.opacity] : mark.kind === 'text' ? mark.format.colour : mark.colour;
    if (String(colour) !== ink) pdf.fillColor(rgb(colour), colour[3]);
    ink = String(colour);

    const clips = clipsOf(mark, strip);
    if (clips.length) pdf.save();
    for (const { x, y, width, height } of clips) pdf.rect(x, y, width, height).clip();
    if (mark.kind === 'fill') fill(pdf, mark);
    else if (mark.kind === 'rule') (mark.outline || isBroken(mark) ? stroke : fill)(pdf, mark);
    else if (mark.kind === 'picture') picture(pdf, mark);
    else await scribe(mark);
    if (clips.length) pdf.restore();
  }
  pdf.restore();
}

export async function drawPage(pdf: Pdf, scribe: TextWriter, strips: Strip[]): Promise<void> {
  pdf.addPage();
  for (const strip of strips) await drawStrip(pdf, scribe, strip);
}
