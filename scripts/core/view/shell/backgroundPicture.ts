import { folders } from '#device/folders';

export const USER_PICTURES_FOLDER = 'backgrounds';

/** Throws an error if the user has chosen the file on another device, or if the address isn't valid. */
async function createPictureUrl(address: string): Promise<string> {
  if (!address.startsWith(`${USER_PICTURES_FOLDER}/`)) return new URL(address, document.baseURI).href;
  return URL.createObjectURL(await folders.read(address.split('/')));
}

const currentPicture = { address: '', url: '' };

/** An empty address removes the picture. */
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
