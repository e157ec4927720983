import { folders } from '#device/folders';

/** The app's folder for the background pictures that users have chosen. */
export const USER_PICTURES_FOLDER = 'backgrounds';

/**
 * Returns the URL of a background picture: a file that the user has chosen, or any other address. Throws if the file
 * isn't here because the user chose it on another device, or if the address isn't valid.
 */
async function createPictureUrl(address: string): Promise<string> {
  if (!address.startsWith(`${USER_PICTURES_FOLDER}/`)) return new URL(address, document.baseURI).href;
  return URL.createObjectURL(await folders.read(address.split('/')));
}

const currentPicture = { address: '', url: '' };

/**
 * Shows a picture behind the pages. An empty address removes the picture. If another picture is requested while this
 * one is being read, the later request wins.
 */
export async function showBackgroundPicture(address: string): Promise<void> {
  if (address === currentPicture.address) return;
  currentPicture.address = address;
  const url = address && (await createPictureUrl(address).catch(() => ''));
  const isSuperseded = address !== currentPicture.address;
  if (isSuperseded) return URL.revokeObjectURL(url);
  URL.revokeObjectURL(currentPicture.url);
  currentPicture.url = url;
  // Quotes are encoded in a URL, so an address from the settings can't inject other styles here.
  document.documentElement.style.setProperty('--ground-image', url && `url("${url}")`);
}
