/*
 * Draws one page of the PDF from strips, each a vertical section of the layout that is moved and
 * scaled to its place on the paper. Shapes are painted in array order, so later ones cover earlier
 * ones. Rectangles, pictures and text share the current fill colour, while stroked borders set
 * their own colour.
 */
import { alphaOf, type BorderLine, type Colour, type Fill, type Picture, type Shape, type Strip } from '../shapes';
import type { TextWriter } from './textWriter';

type Pdf = PDFKit.PDFDocument;

const rgbOf = ([red, green, blue]: Colour): [number, number, number] => [red, green, blue];

function drawRect(pdf: Pdf, { x, y, width, height, radius }: Omit<Fill, 'kind'>): void {
  if (radius) pdf.roundedRect(x, y, width, height, radius);
  else pdf.rect(x, y, width, height);
  pdf.fill();
}

const isDashed = ({ lineStyle }: BorderLine): boolean => lineStyle === 'dashed' || lineStyle === 'dotted';

function drawBorder(pdf: Pdf, border: BorderLine): void {
  const { x, y, width, height, lineStyle, roundedOutline, colour } = border;
  const thickness = roundedOutline?.thickness ?? Math.min(width, height);
  // The PDF library draws along the middle of a line.
  const half = thickness / 2;
  pdf.save().lineWidth(thickness).strokeColor(rgbOf(colour), alphaOf(colour));
  // At a thickness of 2, dashes are 6 long and dots 2, both with gaps of 3.
  if (isDashed(border)) pdf.dash(thickness * (lineStyle === 'dashed' ? 3 : 1), { space: thickness * 1.5 });
  if (roundedOutline)
    pdf.roundedRect(
      x + half,
      y + half,
      width - thickness,
      height - thickness,
      Math.max(0, roundedOutline.radius - half),
    );
  else if (width > height) pdf.moveTo(x, y + half).lineTo(x + width, y + half);
  else pdf.moveTo(x + half, y).lineTo(x + half, y + height);
  pdf.stroke().restore();
}

const drawPicture = (pdf: Pdf, { url, x, y, width, height }: Picture): unknown =>
  pdf.image(url, x, y, { width, height });

function clipsOf(shape: Shape, { top, bottom }: Strip) {
  const tolerance = shape.kind === 'rule' ? 1 : 0;
  // Text is not cut at the edge of a strip, and a rule may stick out by up to 1 pixel.
  const isCut = shape.kind !== 'text' && (shape.y < top - tolerance || shape.y + shape.height > bottom + tolerance);
  const stripClip = isCut && { x: shape.x, y: top, width: shape.width, height: bottom - top };
  return [shape.clip, stripClip].filter((clip) => !!clip);
}

function fillColourOf(shape: Shape): Colour {
  // Only the alpha matters here, because a picture takes its opacity from the fill.
  if (shape.kind === 'picture') return [0, 0, 0, shape.opacity];
  return shape.kind === 'text' ? shape.format.colour : shape.colour;
}

async function drawStrip(pdf: Pdf, writeText: TextWriter, strip: Strip): Promise<void> {
  // With `top` 1000, `scale` 0.75 and `strip.y` 40, a shape at 1200 lands at 40 + 200 × 0.75 =
  // 190.
  pdf.save().translate(strip.x, strip.y).scale(strip.scale).translate(0, -strip.top);
  let currentColour = '';
  for (const shape of strip.shapes) {
    const colour = fillColourOf(shape);
    // Set the colour before the `save` for the clips. Otherwise `restore` would undo it while
    // `currentColour` still counts it as set.
    if (String(colour) !== currentColour) pdf.fillColor(rgbOf(colour), alphaOf(colour));
    currentColour = String(colour);

    const clips = clipsOf(shape, strip);
    if (clips.length) pdf.save();
    for (const { x, y, width, height } of clips) pdf.rect(x, y, width, height).clip();
    if (shape.kind === 'text') await writeText(shape);
    else if (shape.kind === 'picture') drawPicture(pdf, shape);
    else if (shape.kind === 'rule' && (shape.roundedOutline || isDashed(shape))) drawBorder(pdf, shape);
    else drawRect(pdf, shape);
    if (clips.length) pdf.restore();
  }
  pdf.restore();
}

export async function drawPage(pdf: Pdf, writeText: TextWriter, strips: Strip[]): Promise<void> {
  pdf.addPage();
  // One strip has to finish before the next starts, because they share the graphics state of the
  // document.
  for (const strip of strips) await drawStrip(pdf, writeText, strip);
}
