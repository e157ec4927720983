import { shrinkToJpeg } from '#core/media/photos/pictures';
import { USER_PICTURES_FOLDER } from '#core/view/shell/backgroundPicture';
import { folders } from '#device/folders';
import { camera } from '#device/hardware/camera';
import { base64ToBytes } from '#values/text/base64';
import { plainDates } from '#values/time/dates';

/** Answers the address of the app's own copy: the one that the photo library gives does not outlast this run. */
export async function pickBackground(): Promise<string | undefined> {
  const picture = await camera.getPicture('gallery').catch(() => undefined);
  const shrunk = picture && (await shrinkToJpeg(picture, 1600).catch(() => undefined));
  if (!shrunk) return undefined;
  const path = [USER_PICTURES_FOLDER, `${plainDates.toToken()}.jpg`];
  await folders.write(path, new Blob([base64ToBytes(shrunk.slice(shrunk.indexOf(',') + 1))]));
  return path.join('/');
}
