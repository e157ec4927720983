import type { OfficeRow } from '../createRows';
import { createJpeg } from './jpeg';
import { type ColouredBox, createPng } from './png';

const steps = (count: number, box: (step: number) => ColouredBox): ColouredBox[] =>
  Array.from({ length: count }, (_, step) => box(step));

const room: ColouredBox[] = [
  ['e9e2d3', 0, 0, 640, 340],
  ['b08d62', 0, 340, 640, 140],
];

const house = (wall: string): ColouredBox[] => [
  ['bfe0f5', 0, 0, 640, 380],
  ['7fae6a', 0, 380, 640, 100],
  [wall, 150, 190, 340, 200],
  ...steps(110, (step) => ['5b4a45', 310 - Math.round(step * 1.7), 80 + step, 20 + Math.round(step * 3.4), 1]),
  ...steps(2, (step) => ['f4fbff', 185 + step * 200, 235, 70, 70]),
  ['0f3d66', 290, 270, 60, 120],
  ['cfc8bb', 280, 390, 80, 90],
];

const stairs: ColouredBox[] = [
  ...room,
  ...steps(8, (step) => ['8a6a45', 160 + step * 60, 360 - step * 40, 480, 40]),
  ...steps(8, (step) => ['ffffff', 186 + step * 60, 260 - step * 40, 8, 100]),
];

const scratchedTable: ColouredBox[] = [
  ...room,
  ...steps(2, (step) => ['4d3019', 120 + step * 376, 270, 24, 160]),
  ['7a4a25', 90, 180, 460, 100],
  ...steps(130, (step) => ['ecd7b5', 260 + step, 205 + Math.round(step / 3), 3, 3]),
];

const painting: ColouredBox[] = [
  ['8a6a45', 0, 0, 640, 480],
  ['f6c89a', 24, 24, 592, 260],
  ['3f6f8f', 24, 284, 592, 172],
  ['4d3019', 200, 300, 180, 26],
  ...steps(130, (step) => ['f4fbff', 290, 164 + step, Math.round(step * 0.6), 1]),
];

const handwriting: ColouredBox[] = [
  ['ffffff', 0, 0, 1024, 576],
  ...steps(4000, (step) => {
    const [turn, height] = [step / 70, 130 / (1 + step / 900) + 20 * Math.sin(step / 230)];
    return [
      '000000',
      Math.round(170 + step / 6 + 34 * Math.cos(turn)),
      Math.round(300 - height * Math.sin(turn)),
      4,
      4,
    ];
  }),
];

const filed = (rpidnumber: string, fitype: string, firef: string, fidesc: string, picture: Buffer): OfficeRow => ({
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

const photo = (job: string, ref: string, desc: string, boxes: ColouredBox[]): OfficeRow => ({
  ...filed(job, 'Photo', ref, desc, createJpeg(640, 480, boxes)),
  fiencoding: 'image/jpeg',
  fitable: 'removal',
});

/** What the surveyors brought back, and a photo for each inventory line that says the office has one. */
export const createPhotos = (inventory: OfficeRow[]): OfficeRow[] => [
  photo('R10234', 'Survey', 'Front of the house', house('c8745a')),
  photo('R10234', 'Survey', 'Narrow stairs', stairs),
  photo('R10251', 'Origin', 'Front door', house('e6d9a8')),
  filed('R10234', 'Signature', 'SurveySummary_canvasSigClient', 'Client Signature', createPng(1024, 576, handwriting)),
  // It belongs to no job: the warehouse's screens fetch it by its name.
  {
    fifilename: 'Harbour at dawn.png',
    fiencoding: 'image/png',
    fidata: createPng(640, 480, painting).toString('base64'),
  },
  ...inventory
    .filter(({ rchasimage }) => rchasimage)
    .map(({ rpidnumber, riid, rcdesc }) => ({
      ...photo(rpidnumber!, rcdesc!, rcdesc!, scratchedTable),
      fitable: 'Remcost',
      riid: riid!,
    })),
];
