import { Camera } from '@capacitor/camera';
import { device } from '../device';

export type PhotoSource = 'camera' | 'gallery';

async function pick(source: PhotoSource): Promise<string | undefined> {
  if (source === 'camera') return (await Camera.takePhoto({ webUseInput: true, correctOrientation: true })).webPath;
  return (await Camera.chooseFromGallery({ correctOrientation: true })).results[0]?.webPath;
}

const isCancel = (error: unknown): boolean => /cancel|no files? selected/i.test(String((error as Error)?.message));

export const camera = {
  /** The picture as it was taken or picked, empty when the file was none; nothing when the user came back without. */
  async getPicture(source: PhotoSource): Promise<Blob | undefined> {
    let address: string | undefined;
    try {
      address = await pick(source);
      return address ? await (await fetch(address)).blob() : new Blob();
    } catch (error) {
      if (isCancel(error)) return undefined;
      throw error;
    } finally {
      if (address) URL.revokeObjectURL(address);
    }
  },

  /** A browser opens its picker only right after a tap: asked without one, it never answers. */
  needsTap: (): boolean => !device.isNative(),
};
