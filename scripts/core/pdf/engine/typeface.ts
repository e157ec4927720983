import type { Fonts } from './fonts';
import type { TextFormat } from './shapes';

/** The device's own fonts stand in for the letters that ours lacks. */
export const fontFamily = 'PdfSans, sans-serif';

/** How much of a line's height lies above its baseline in this font. */
export const ascentRatio = 0.797;

export const cssFontOf = ({ italic, bold, size }: TextFormat): string =>
  `${italic ? 'italic ' : ''}${bold ? 'bold ' : ''}${size}px ${fontFamily}`;

export async function addFonts(to: FontFaceSet, { regular, bold }: Fonts): Promise<void> {
  const faces = [new FontFace('PdfSans', regular), new FontFace('PdfSans', bold, { weight: '700' })];
  for (const face of faces) to.add(await face.load());
}
