import { folders } from '#device/folders';

/** The app's folder for the pictures that users chose as their background. */
export const USER_PICTURES_FOLDER = 'backgrounds';

/** Nothing for a picture that was chosen on another device, and for what is no address. */
async function urlOf(address: string): Promise<string> {
  if (!address.startsWith(`${USER_PICTURES_FOLDER}/`)) return new URL(address, document.baseURI).href;
  return URL.createObjectURL(await folders.read(address.split('/')));
}

const shown = { address: '', url: '' };

/** Lays a picture behind the pages; with no address, none. */
export async function showBackgroundPicture(address: string): Promise<void> {
  if (address === shown.address) return;
  shown.address = address;
  const url = address && (await urlOf(address).catch(() => ''));
  if (address !== shown.address) return URL.revokeObjectURL(url);
  URL.revokeObjectURL(shown.url);
  shown.url = url;
  // As a URL, it can't end the declaration that it stands in.
  document.documentElement.style.setProperty('--ground-image', url && `url("${url}")`);
}
