import type { Pin } from '#device/maps/provider';

const look = { rotation: 180, fillColor: '#cc0000', fillOpacity: 0.7, strokeColor: '#333333', strokeWeight: 1 };

/** Drawn upside down, from the tip on, and turned by `rotation`. */
const drop = (x: number, y: number, radius: number): string =>
  `M${x} ${y}l${-radius * 0.87} ${radius * 1.5}a${radius} ${radius} 0 1 0 ${radius * 1.74} 0z`;

export const pin: Pin = { ...look, path: drop(256, -86, 170), x: 256, y: -86, scale: 0.08 };
export const kpin: Pin = { ...look, path: drop(568, -190, 360), x: 568, y: -190, scale: 0.04 };

export const pins = {
  def: pin,
  kdef: kpin,
  office: { ...kpin, fillColor: '#ffa500' },
  user: { ...kpin, fillColor: '#009900' },
} satisfies Record<string, Pin>;

export const detectPin = (desc = ''): Pin => (/^user/i.test(desc) ? pins.user : pins.kdef);
