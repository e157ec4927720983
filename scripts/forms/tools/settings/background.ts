import { shrinkToJpeg } from '#core/media/photos/pictures';
import { USER_PICTURES_FOLDER } from '#core/view/shell/backgroundPicture';
import { folders } from '#device/folders';
import { camera } from '#device/hardware/camera';
import { base64ToBytes } from '#values/text/base64';
import { plainDates } from '#values/time/dates';

/** Stores a smaller copy, because the photo's address in the library is valid only until the app ends. */
export async function pickBackground(): Promise<string | undefined> {
  const picture = await camera.getPicture('gallery').catch(() => undefined);
  const maxSize = 1600; // pixels
  const dataUrl = picture && (await shrinkToJpeg(picture, maxSize).catch(() => undefined));
  if (!dataUrl) return undefined;
  const path = [USER_PICTURES_FOLDER, `${plainDates.toToken()}.jpg`];
  const base64 = dataUrl.slice(dataUrl.indexOf(',') + 1);
  await folders.write(path, new Blob([base64ToBytes(base64)]));
  return path.join('/');
}
