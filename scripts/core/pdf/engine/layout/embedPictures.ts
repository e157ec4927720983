import { dataUrlOf } from '../dataUrlOf';

const patience = 10_000;

const isEmbedded = (url: string): boolean => /^(data|blob):/i.test(url);

function isOwn(url: string): boolean {
  try {
    return new URL(url, document.baseURI).origin === location.origin;
  } catch {
    return false;
  }
}

/** A picture of the app itself is read from here, where the copy kept for offline work answers. No other is fetched. */
export async function readAsDataUrl(url: string): Promise<string | undefined> {
  if (isEmbedded(url)) return url;
  if (!url || !isOwn(url)) return undefined;
  try {
    const reply = await fetch(url, { mode: 'same-origin', signal: AbortSignal.timeout(patience) });
    return await dataUrlOf(await reply.blob());
  } catch {
    return undefined;
  }
}

export async function embedPictures(copy: Element): Promise<void> {
  const known = new Map<string, Promise<string | undefined>>();
  const bring = async (image: HTMLImageElement) => {
    image.loading = 'eager';
    image.removeAttribute('srcset');
    const source = image.getAttribute('src') ?? '';
    if (isEmbedded(source)) return;
    if (!known.has(source)) known.set(source, readAsDataUrl(source));
    const url = await known.get(source);
    if (url) image.src = url;
    else image.removeAttribute('src');
  };
  await Promise.all([...copy.querySelectorAll('img')].map(bring));
}

/** Ends when the picture is there, is broken, or has taken too long. */
export const waitForPicture = (image: HTMLImageElement): Promise<void> =>
  new Promise((resolve) => {
    if (image.complete) return resolve();
    for (const event of ['load', 'error']) image.addEventListener(event, () => resolve());
    setTimeout(resolve, patience);
  });

export const waitForPictures = (copy: Element): Promise<unknown> =>
  Promise.all([...copy.querySelectorAll('img')].map(waitForPicture));
