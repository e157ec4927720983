import regularUrl from 'dejavu-fonts-ttf/ttf/DejaVuSans.ttf?url';
import boldUrl from 'dejavu-fonts-ttf/ttf/DejaVuSans-Bold.ttf?url';

/**
 * The browser uses the same files for the layout, so that the texts in the PDF have the same width. Italics are drawn
 * by slanting these fonts.
 */
export interface Fonts {
  regular: ArrayBuffer;
  bold: ArrayBuffer;
}

async function loadFont(url: string): Promise<ArrayBuffer> {
  const reply = await fetch(url);
  if (!reply.ok) throw new Error(`The font ${url} could not be loaded`);
  return reply.arrayBuffer();
}

export async function loadFonts(): Promise<Fonts> {
  const [regular, bold] = await Promise.all([loadFont(regularUrl), loadFont(boldUrl)]);
  return { regular, bold };
}
