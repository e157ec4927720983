import type { Fonts } from './fonts';
import type { Lettering } from './marks';

/** The device's own fonts stand in for the letters that ours lacks. */
export const family = 'PdfSans, sans-serif';

/** How much of a line's height lies above its baseline in this font. */
export const ascent = 0.797;

export const fontOf = ({ italic, bold, size }: Lettering): string =>
  `${italic ? 'italic ' : ''}${bold ? 'bold ' : ''}${size}px ${family}`;

export async function addFonts(to: FontFaceSet, { regular, bold }: Fonts): Promise<void> {
  const faces = [new FontFace('PdfSans', regular), new FontFace('PdfSans', bold, { weight: '700' })];
  for (const face of faces) to.add(await face.load());
}
