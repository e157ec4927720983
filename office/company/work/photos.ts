/*
 * Draws the sample pictures from lists of boxes and returns them as file rows with base64 data.
 * Boxes are painted in the order of their list and later ones cover earlier ones, so each list
 * begins with its background. Photos of jobs and items become JPEG, while the signature and the
 * painting become PNG. `createPhotos` encodes the pictures anew at each call.
 */
import type { OfficeRow } from '../createRows';
import { createJpeg } from './jpeg';
import { type ColouredBox, createPng } from './png';

/*
 * The sample photos are drawings made of coloured boxes: colour, x, y, width and height. Many thin boxes give a slanted
 * line or a curve.
 */

const repeatBox = (count: number, createBox: (index: number) => ColouredBox): ColouredBox[] =>
  Array.from({ length: count }, (_, index) => createBox(index));

/**
 * Wall and floor together fill the 640 x 480 pixels, as 340 + 140 = 480. Pixels without a box
 * would stay black.
 */
const room: ColouredBox[] = [
  ['e9e2d3', 0, 0, 640, 340],
  ['b08d62', 0, 340, 640, 140],
];

/**
 * The roof grows by 3.4 pixels a line and moves left by half of that, so it stays centred at 320.
 * It begins 20 wide at y = 80 and ends 391 wide at y = 189, directly above the wall.
 */
const drawHouse = (wallColour: string): ColouredBox[] => [
  ['bfe0f5', 0, 0, 640, 380],
  ['7fae6a', 0, 380, 640, 100],
  [wallColour, 150, 190, 340, 200],
  // The roof and two windows.
  ...repeatBox(110, (line) => ['5b4a45', 310 - Math.round(line * 1.7), 80 + line, 20 + Math.round(line * 3.4), 1]),
  ...repeatBox(2, (index) => ['f4fbff', 185 + index * 200, 235, 70, 70]),
  ['0f3d66', 290, 270, 60, 120],
  ['cfc8bb', 280, 390, 80, 90],
];

/**
 * The upper steps reach beyond the right edge, and the last post begins at y = -20; `drawPixels`
 * cuts both off. Each post ends where its step begins: 260 + 100 = 360 for the first.
 */
const stairs: ColouredBox[] = [
  ...room,
  ...repeatBox(8, (step) => ['8a6a45', 160 + step * 60, 360 - step * 40, 480, 40]),
  // The posts of the handrail.
  ...repeatBox(8, (step) => ['ffffff', 186 + step * 60, 260 - step * 40, 8, 100]),
];

/**
 * `createJpeg` reads one pixel in each 4 x 4 part, so a smaller box can vanish. The 3 x 3 boxes of
 * the scratch overlap to form a continuous line.
 */
const scratchedTable: ColouredBox[] = [
  ...room,
  // The legs, the top, and the scratch on it.
  ...repeatBox(2, (index) => ['4d3019', 120 + index * 376, 270, 24, 160]),
  ['7a4a25', 90, 180, 460, 100],
  ...repeatBox(130, (index) => ['ecd7b5', 260 + index, 205 + Math.round(index / 3), 3, 3]),
];

/** A boat in a harbour. */
const painting: ColouredBox[] = [
  ['8a6a45', 0, 0, 640, 480],
  ['f6c89a', 24, 24, 592, 260],
  ['3f6f8f', 24, 284, 592, 172],
  ['4d3019', 200, 300, 180, 26],
  ...repeatBox(130, (line) => ['f4fbff', 290, 164 + line, Math.round(line * 0.6), 1]),
];

const signature: ColouredBox[] = [
  ['ffffff', 0, 0, 1024, 576],
  ...repeatBox(4000, (index) => {
    // 4000 steps make about nine turns, since a full turn takes about 440 steps.
    const angle = index / 70;
    // The loops shrink from 130 at the start to 65 at index 900, before the slow wave of up to 20
    // is added.
    const height = 130 / (1 + index / 900) + 20 * Math.sin(index / 230);
    // The pen swings by 34 pixels around a point that moves right from 170 to about 836, which
    // stays inside the width of 1024.
    const x = Math.round(170 + index / 6 + 34 * Math.cos(angle));
    const y = Math.round(300 - height * Math.sin(angle));
    // Neighbouring boxes are less than 4 pixels apart, so they join into a solid line.
    return ['000000', x, y, 4, 4];
  }),
];

const createFileRow = (
  rpidnumber: string,
  fitype: string,
  firef: string,
  fidesc: string,
  picture: Buffer,
): OfficeRow => ({
  rpidnumber,
  fitype,
  firef,
  fidesc,
  fifilename: `${rpidnumber}-${fitype}-${fidesc}`,
  fidate: '@-9',
  fidateiso: '@-9',
  fitime: '10:20',
  fiencoding: 'image/png',
  fidata: picture.toString('base64'),
});

/**
 * `fiencoding` must come after the spread, because `createFileRow` sets "image/png" and these
 * bytes are JPEG.
 */
const createPhotoRow = (
  jobNumber: string,
  reference: string,
  description: string,
  boxes: ColouredBox[],
): OfficeRow => ({
  ...createFileRow(jobNumber, 'Photo', reference, description, createJpeg(640, 480, boxes)),
  fiencoding: 'image/jpeg',
  fitable: 'removal',
});

/**
 * Any non-empty `rchasimage` gives an item a photo. There, `fitable` replaces "removal", and
 * `riid` ties the photo to its item.
 */
export const createPhotos = (items: OfficeRow[]): OfficeRow[] => [
  createPhotoRow('R10234', 'Survey', 'Front of the house', drawHouse('c8745a')),
  createPhotoRow('R10234', 'Survey', 'Narrow stairs', stairs),
  createPhotoRow('R10251', 'Origin', 'Front door', drawHouse('e6d9a8')),
  createFileRow(
    'R10234',
    'Signature',
    'SurveySummary_canvasSigClient',
    'Client Signature',
    createPng(1024, 576, signature),
  ),
  // The photo of a warehouse object belongs to no job. The app requests it by its name.
  {
    fifilename: 'Harbour at dawn.png',
    fiencoding: 'image/png',
    fidata: createPng(640, 480, painting).toString('base64'),
  },
  ...items
    .filter(({ rchasimage }) => rchasimage)
    .map(({ rpidnumber, riid, rcdesc }) => ({
      ...createPhotoRow(rpidnumber!, rcdesc!, rcdesc!, scratchedTable),
      fitable: 'Remcost',
      riid: riid!,
    })),
];
