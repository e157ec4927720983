import { dataUrlOf } from '../dataUrlOf';

/** In milliseconds. */
const LOAD_TIMEOUT = 10_000;

const isEmbedded = (url: string): boolean => /^(data|blob):/i.test(url);

function isFromApp(url: string): boolean {
  try {
    return new URL(url, document.baseURI).origin === location.origin;
  } catch {
    return false;
  }
}

/**
 * Returns the picture at an address as a data URL, so that a PDF can contain it. Only loads pictures of the app, which
 * are also available offline. Returns undefined for pictures of other websites, or if the download fails.
 */
export async function readAsDataUrl(url: string): Promise<string | undefined> {
  if (isEmbedded(url)) return url;
  if (!url || !isFromApp(url)) return undefined;
  try {
    const reply = await fetch(url, { mode: 'same-origin', signal: AbortSignal.timeout(LOAD_TIMEOUT) });
    return await dataUrlOf(await reply.blob());
  } catch {
    return undefined;
  }
}

/**
 * Replaces the addresses of all pictures in a report by their content (data URLs), because the hidden page that lays
 * out the PDF can't load anything. `copy` is the copy of the report in this page.
 */
export async function embedPictures(copy: Element): Promise<void> {
  // A picture that the report shows several times is only loaded once.
  const urlsBySource = new Map<string, Promise<string | undefined>>();
  const embed = async (image: HTMLImageElement) => {
    image.loading = 'eager';
    image.removeAttribute('srcset');
    const source = image.getAttribute('src') ?? '';
    if (isEmbedded(source)) return;
    if (!urlsBySource.has(source)) urlsBySource.set(source, readAsDataUrl(source));
    const url = await urlsBySource.get(source);
    if (url) image.src = url;
    else image.removeAttribute('src');
  };
  await Promise.all([...copy.querySelectorAll('img')].map(embed));
}

/** Waits until the picture is loaded. Stops waiting if it is damaged, or after 10 seconds. */
export const waitForPicture = (image: HTMLImageElement): Promise<void> =>
  new Promise((resolve) => {
    if (image.complete) return resolve();
    for (const event of ['load', 'error']) image.addEventListener(event, () => resolve());
    setTimeout(resolve, LOAD_TIMEOUT);
  });

export const waitForPictures = (copy: Element): Promise<unknown> =>
  Promise.all([...copy.querySelectorAll('img')].map(waitForPicture));
