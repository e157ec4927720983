import regularUrl from 'dejavu-fonts-ttf/ttf/DejaVuSans.ttf?url';
import boldUrl from 'dejavu-fonts-ttf/ttf/DejaVuSans-Bold.ttf?url';

/** The browser lays out with the very files that are embedded. Italics are these two, slanted. */
export interface Fonts {
  regular: ArrayBuffer;
  bold: ArrayBuffer;
}

async function load(url: string): Promise<ArrayBuffer> {
  const reply = await fetch(url);
  if (!reply.ok) throw new Error(`The font ${url} could not be loaded`);
  return reply.arrayBuffer();
}

export async function loadFonts(): Promise<Fonts> {
  const [regular, bold] = await Promise.all([load(regularUrl), load(boldUrl)]);
  return { regular, bold };
}
