import type { Fonts } from './fonts';
import type { TextFormat } from './shapes';

/** The device's own fonts are used for letters that ours doesn't have, such as Chinese ones. */
export const fontFamily = 'PdfSans, sans-serif';

/** The part of a line's height that is above the baseline in our font. */
export const ascentRatio = 0.797;

export const cssFontOf = ({ italic, bold, size }: TextFormat): string =>
  `${italic ? 'italic ' : ''}${bold ? 'bold ' : ''}${size}px ${fontFamily}`;

export async function addFonts(fontSet: FontFaceSet, { regular, bold }: Fonts): Promise<void> {
  const faces = [new FontFace('PdfSans', regular), new FontFace('PdfSans', bold, { weight: '700' })];
  for (const face of faces) fontSet.add(await face.load());
}
