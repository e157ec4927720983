import type { Fonts } from '../fonts';
import { addFonts, fontFamily } from '../typeface';
import { appendInSteps } from './appendInSteps';
import { embedPictures, waitForPictures } from './embedPictures';
import { addStandIns, standInStyle } from './standIns';

export interface LayoutFrame {
  /** Lays a print copy out in place of the one before. No picture becomes higher than `room`. */
  layOut(copy: HTMLElement, room: number): Promise<HTMLElement>;
  close(): void;
}

/** Whatever markup or style name, the browser fetches nothing for this page and runs nothing in it. */
const blank = `<!doctype html><meta http-equiv="Content-Security-Policy"
  content="default-src 'none'; img-src data: blob:; style-src 'unsafe-inline'">`;

/** What is important in the first layer outweighs every other rule; what is not, gives way to every other. */
const paperStyle = `@layer paper {
  *, ::before, ::after {
    font-family: ${fontFamily} !important; font-variant: normal !important; text-rendering: geometricPrecision !important;
    content-visibility: visible !important; animation: none !important; transition: none !important;
    hyphens: none !important;
  }
  html { font-size: 16px !important; overflow: hidden !important; text-size-adjust: none !important; }
  html, body { display: block !important; position: static !important; height: auto !important;
    margin: 0 !important; padding: 0 !important; }
  body { overflow-wrap: break-word; }
  body > div { display: flow-root !important; position: relative !important; }
  body > div > * { max-height: none !important; overflow: visible !important; }
  img, canvas { max-width: 100%; max-height: var(--room); }
  ${standInStyle}
}`;

async function openFrame(width: number, height: number): Promise<HTMLIFrameElement> {
  const frame = Object.assign(document.createElement('iframe'), { srcdoc: blank, inert: true });
  frame.style.cssText = `all: initial; position: fixed; top: 0; right: 200vw; visibility: hidden;
    width: ${width}px; height: ${height}px`;
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve));
  document.documentElement.append(frame);
  await loaded;
  return frame;
}

interface SheetRequest {
  width: number;
  height: number;
  styles: readonly string[];
  fonts: Fonts;
}

/** A hidden window of the paper's size, so that `vw`, `vh` and media queries mean the paper. */
export async function openLayoutFrame({ width, height, styles, fonts }: SheetRequest): Promise<LayoutFrame> {
  const frame = await openFrame(width, height);
  const page = frame.contentDocument!;
  try {
    await addFonts(page.fonts, fonts);
  } catch (error) {
    frame.remove();
    throw error;
  }
  for (const textContent of [paperStyle, ...styles]) {
    page.head.append(Object.assign(page.createElement('style'), { textContent }));
  }

  async function layOut(copy: HTMLElement, room: number): Promise<HTMLElement> {
    page.body.replaceChildren();
    // A picture needs some room for the row around it, and for a table's head.
    copy.style.setProperty('--room', `${Math.floor(room * 0.9)}px`);
    await embedPictures(copy);
    await appendInSteps(page.body, copy);
    await waitForPictures(copy);
    await addStandIns(copy);
    return copy;
  }
  return { layOut, close: () => frame.remove() };
}
