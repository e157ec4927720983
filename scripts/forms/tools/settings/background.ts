import { shrink } from '#core/media/photos/pictures';
import { OWN_PICTURES } from '#core/view/shell/groundPicture';
import { folders } from '#device/folders';
import { camera } from '#device/hardware/camera';
import { bytesOf } from '#values/text/base64';
import { dates } from '#values/time/dates';

/** Answers the address of the app's own copy: the one that the photo library gives does not outlast this run. */
export async function pickBackground(): Promise<string | undefined> {
  const picture = await camera.getPicture('gallery').catch(() => undefined);
  const shrunk = picture && (await shrink(picture, 1600).catch(() => undefined));
  if (!shrunk) return undefined;
  const path = [OWN_PICTURES, `${dates.toToken()}.jpg`];
  await folders.write(path, new Blob([bytesOf(shrunk.slice(shrunk.indexOf(',') + 1))]));
  return path.join('/');
}
