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

export async function pickPicture(phone: Phone, button: string, picture = plainPicture()): Promise<void> {
  const chooser = phone.page.waitForEvent('filechooser');
  await phone.button(button).last().click();
  await (await chooser).setFiles(picture);
}

/** Call this after the tap on a photo button. Afterwards, the photo is stored. */
export async function takePhoto(phone: Phone, picture = plainPicture()): Promise<void> {
  await expect(phone.button('Phone Gallery')).toBeVisible();
  await pickPicture(phone, 'Camera', picture);
  const question = phone.page.locator('.layer').filter({ hasText: 'Take More Photos?' });
  await question.getByRole('button', { name: 'Cancel' }).click();
}

/** Waits until the dialog no longer slides in, and until nothing covers the surface. */
async function findRestingBox(surface: Locator) {
  await surface.evaluate(async (element) => {
    const animations = document
      .getAnimations()
      .filter(({ effect }) => (effect as KeyframeEffect).target?.contains(element));
    await Promise.allSettled(animations.map(({ finished }) => finished));
  });
  await surface.hover();
  return (await surface.boundingBox())!;
}

/** The points are fractions of the surface's width and height: `[0.5, 0.5]` is its middle. */
export async function draw(surface: Locator, ...points: [number, number][]): Promise<void> {
  const { mouse } = surface.page();
  const { x, y, width, height } = await findRestingBox(surface);
  for (const [index, [across, down]] of points.entries()) {
    await mouse.move(x + across * width, y + down * height, { steps: 3 });
    if (index === 0) await mouse.down();
  }
  await mouse.up();
}

/** The returned function moves a finger to these points, given as for `draw`. Without points, it lifts the finger. */
export async function startMultiTouch(surface: Locator) {
  const browser = await surface.page().context().newCDPSession(surface.page());
  const { x, y, width, height } = await findRestingBox(surface);
  const touchingFingers = new Map<number, { id: number; x: number; y: number }>();
  return async (fingerId: number, ...points: [number, number][]): Promise<void> => {
    const dispatch = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints = [...touchingFingers.values()]) =>
      browser.send('Input.dispatchTouchEvent', { type, touchPoints });
    for (const [across, down] of points) {
      const type = touchingFingers.has(fingerId) ? 'touchMove' : 'touchStart';
      touchingFingers.set(fingerId, { id: fingerId, x: x + across * width, y: y + down * height });
      await dispatch(type);
    }
    if (points.length) return;
    await dispatch('touchEnd', [touchingFingers.get(fingerId)!]);
    touchingFingers.delete(fingerId);
  };
}

export async function sign(phone: Phone): Promise<void> {
  const pad = phone.page.getByRole('img', { name: 'Signature pad' });
  await draw(pad, [0.2, 0.7], [0.3, 0.3], [0.45, 0.7], [0.8, 0.4]);
  // The page may have another "Save" button, so find the one that is closest to the pad.
  const padWithButtons = pad.locator('xpath=ancestor::*[.//button[normalize-space()="Save"]][1]');
  await padWithButtons.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(pad).toBeHidden();
}

/** Waits for dark pixels, because a page has its size already before its content is drawn. */
export async function expectNotBlank(pdfPage: Locator): Promise<void> {
  const hasDarkPixels = (canvas: HTMLCanvasElement) =>
    canvas.width > 0 &&
    canvas
      .getContext('2d')!
      .getImageData(0, 0, canvas.width, 600)
      // Each pixel has four values, and the first one is its red.
      .data.some((value, index) => index % 4 === 0 && value > 0 && value < 99);
  await expect.poll(() => pdfPage.evaluate(hasDarkPixels)).toBe(true);
}

/** Each request sends one file. */
export const sendAllFiles = async (phone: Phone): Promise<void> =>
  (await phone.appModules()).evaluate(async ({ database, sync }) => {
    const readPendingFiles = () =>
      database.q({ table: 'Sync', conditions: [{ name: 'stable', op: 'eq', val: 'File' }] });
    while ((await readPendingFiles()).length) await sync.sendRequest({ fileSync: true, silent: true });
  });

/**
 * Scanners write such PDFs. The page has three pictures side by side, each compressed in another way. The first two are
 * black, and the last one is grey.
 */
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
  const drawing = pictures.map((_, index) => `q 10 0 0 10 ${index * 10} 0 cm /P${index} Do Q`).join(' ');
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
