import { Camera } from '@capacitor/camera';
import { device } from '../device';

export type PhotoSource = 'camera' | 'gallery';

async function takeOrChoosePhoto(source: PhotoSource): Promise<string | undefined> {
  if (source === 'camera') return (await Camera.takePhoto({ webUseInput: true, correctOrientation: true })).webPath;
  return (await Camera.chooseFromGallery({ correctOrientation: true })).results[0]?.webPath;
}

const isCancel = (error: unknown): boolean => /cancel|no files? selected/i.test(String((error as Error)?.message));

export const camera = {
  /** Returns undefined if the user cancels, and an empty file if the camera reports success, but no photo. */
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
