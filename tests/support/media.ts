import type { Locator } from '@playwright/test';
import { createPng } from '../../office/company/work/png';
import { expect, type Phone } from './phone';

export interface PictureFile {
  name: string;
  mimeType: string;
  buffer: Buffer;
}

export const plainPicture = (width = 320, height = 240): PictureFile => ({
  name: 'picture.png',
  mimeType: 'image/png',
  buffer: createPng(width, height, [['4a86e8', 0, 0, width, height]]),
});

/** Taps the button that opens the camera or the gallery, and comes back from there with this picture. */
export async function pickPicture(phone: Phone, button: string, picture = plainPicture()): Promise<void> {
  const chooser = phone.page.waitForEvent('filechooser');
  await phone.button(button).last().click();
  await (await chooser).setFiles(picture);
}

/** After the tap on a photo button: takes one photo, and wants no more. It is stored when this comes back. */
export async function takePhoto(phone: Phone, picture = plainPicture()): Promise<void> {
  await expect(phone.button('Phone Gallery')).toBeVisible();
  await pickPicture(phone, 'Camera', picture);
  const question = phone.page.locator('.layer').filter({ hasText: 'Take More Photos?' });
  await question.getByRole('button', { name: 'Cancel' }).click();
}

/** Where the surface is once its window has risen, and nothing lies over it. A busy machine may hold it still on the way. */
async function restingPlace(surface: Locator) {
  await surface.evaluate(async (element) => {
    const moving = document
      .getAnimations()
      .filter(({ effect }) => (effect as KeyframeEffect).target?.contains(element));
    await Promise.allSettled(moving.map(({ finished }) => finished));
  });
  await surface.hover();
  return (await surface.boundingBox())!;
}

/** Draws through these points, given as shares of the surface's width and height. */
export async function draw(surface: Locator, ...points: [number, number][]): Promise<void> {
  const { mouse } = surface.page();
  const { x, y, width, height } = await restingPlace(surface);
  for (const [place, [across, down]] of points.entries()) {
    await mouse.move(x + across * width, y + down * height, { steps: 3 });
    if (!place) await mouse.down();
  }
  await mouse.up();
}

/**
 * Several fingers at once on a surface. Each is moved through these points, given as shares of its width and height; without
 * any, it lifts.
 */
export async function startMultiTouch(surface: Locator) {
  const browser = await surface.page().context().newCDPSession(surface.page());
  const { x, y, width, height } = await restingPlace(surface);
  const down = new Map<number, { id: number; x: number; y: number }>();
  return async (id: number, ...points: [number, number][]): Promise<void> => {
    const tell = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints = [...down.values()]) =>
      browser.send('Input.dispatchTouchEvent', { type, touchPoints });
    for (const [across, along] of points) {
      const type = down.has(id) ? 'touchMove' : 'touchStart';
      down.set(id, { id, x: x + across * width, y: y + along * height });
      await tell(type);
    }
    if (points.length) return;
    await tell('touchEnd', [down.get(id)!]);
    down.delete(id);
  };
}

/** Signs on the pad that is open, in its window or in the page, and saves. */
export async function sign(phone: Phone): Promise<void> {
  const pad = phone.page.getByRole('img', { name: 'Signature pad' });
  await draw(pad, [0.2, 0.7], [0.3, 0.3], [0.45, 0.7], [0.8, 0.4]);
  const frame = pad.locator('xpath=ancestor::*[.//button[normalize-space()="Save"]][1]');
  await frame.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(pad).toBeHidden();
}

/** A page may have its place and size, and stay white. */
export async function expectNotBlank(page: Locator): Promise<void> {
  const hasInk = (canvas: HTMLCanvasElement) =>
    canvas.width > 0 &&
    canvas
      .getContext('2d')!
      .getImageData(0, 0, canvas.width, 600)
      .data.some((value, at) => at % 4 === 0 && value > 0 && value < 99);
  await expect.poll(() => page.evaluate(hasInk)).toBe(true);
}

export const sendAllFiles = async (phone: Phone): Promise<void> =>
  (await phone.appModules()).evaluate(async ({ database, sync }) => {
    const waiting = () => database.q({ table: 'Sync', conditions: [{ name: 'stable', op: 'eq', val: 'File' }] });
    while ((await waiting()).length) await sync.sendRequest({ fileSync: true, silent: true });
  });

/** A page that was scanned in three ways, with a picture of each side by side: two are black, the last one is grey. */
export function scannedPdf(): Buffer {
  const pictures = [
    ['CCITTFaxDecode', 1, '26a2fffe002002'],
    ['JBIG2Decode', 1, '000000003000010000001300000008000000080000000000000000040000'],
    [
      'JPXDecode',
      8,
      `ff4fff510029000000000008000000080000000000000000000000080000000800000000000000000001070101ff52000c00000001000004040001ff5c00044040ff90000a00000000000f0001ff9300ffd9`,
    ],
  ].map(
    ([filter, bits, bytes]) => `<< /Subtype /Image /Width 8 /Height 8 /ColorSpace /DeviceGray /BitsPerComponent ${bits}
      /Filter [/ASCIIHexDecode /${filter}] /DecodeParms [null << /K -1 /Columns 8 >>] >>\nstream\n${bytes}>\nendstream`,
  );
  const drawing = pictures.map((_, place) => `q 10 0 0 10 ${place * 10} 0 cm /P${place} Do Q`).join(' ');
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Count 1 /Kids [3 0 R] >>',
    `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 30 10] /Contents 4 0 R
      /Resources << /XObject << /P0 5 0 R /P1 6 0 R /P2 7 0 R >> >> >>`,
    `<< /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`,
    ...pictures,
  ].map((content, index) => `${index + 1} 0 obj\n${content}\nendobj\n`);
  return Buffer.from(`%PDF-1.4\n${objects.join('')}trailer << /Root 1 0 R >>`);
}
