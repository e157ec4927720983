import { Camera } from '@capacitor/camera';
import { device } from '../device';

export type PhotoSource = 'camera' | 'gallery';

/** Lets the user take or choose a photo. Returns its address, or undefined if the chosen file has none. */
async function takeOrChoosePhoto(source: PhotoSource): Promise<string | undefined> {
  if (source === 'camera') return (await Camera.takePhoto({ webUseInput: true, correctOrientation: true })).webPath;
  return (await Camera.chooseFromGallery({ correctOrientation: true })).results[0]?.webPath;
}

const isCancel = (error: unknown): boolean => /cancel|no files? selected/i.test(String((error as Error)?.message));

/** Lets the user take photos, or select them from the gallery of the device. */
export const camera = {
  /**
   * Returns the photo that the user takes or selects, or undefined if they cancel. Returns an empty file if the camera
   * reports success, but no photo.
   */
  async getPicture(source: PhotoSource): Promise<Blob | undefined> {
    let address: string | undefined;
    try {
      address = await takeOrChoosePhoto(source);
      return address ? await (await fetch(address)).blob() : new Blob();
    } catch (error) {
      if (isCancel(error)) return undefined;
      throw error;
    } finally {
      if (address) URL.revokeObjectURL(address);
    }
  },

  /** Whether `getPicture` only works immediately after a tap. Otherwise, a browser never opens its file dialog. */
  needsTap: (): boolean => !device.isNative(),
};
