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

/** Only loads pictures of the app, which are available offline. Returns undefined for others, or after an error. */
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

/** Turns the pictures into data URLs, because the hidden page that lays out the PDF can't load anything. */
export async function embedPictures(copy: Element): Promise<void> {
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

/** Also resolves if the picture is damaged, or after 10 seconds. */
export const waitForPicture = (image: HTMLImageElement): Promise<void> =>
  new Promise((resolve) => {
    if (image.complete) return resolve();
    for (const event of ['load', 'error']) image.addEventListener(event, () => resolve());
    setTimeout(resolve, LOAD_TIMEOUT);
  });

export const waitForPictures = (copy: Element): Promise<unknown> =>
  Promise.all([...copy.querySelectorAll('img')].map(waitForPicture));
